// A DSP for tests: records the calls, answers with chosen results, runs methods on the CPU.
#pragma once
#include "platform/remote_client.h"
#include "tests/support/fake_dsp_methods.h"
#include <cstring>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <vector>

struct RemoteCall {
    static constexpr u32 methodInWord = 31; // methods from here on send their number as the first word

    u64 handle;
    u32 scalars, method;
    bool forKernels;                           // a method of the module for kernels, else of that for vision functions
    std::vector<u8> values;                    // the primary input
    std::vector<RemoteBuffer> inputs, outputs; // the others; a primary output is the first output

    u32 firstArgument() const { return method >= methodInWord ? sizeof(u32) : 0; } // its offset among the values
    u32 word(u32 offset) const
    {
        u32 w;
        std::memcpy(&w, &values.at(offset), 4);
        return w;
    }
};

/// A call of the utility service: 0 begins, 1 ends the DSP's work, ...
struct ServiceCall {
    u32 scalars;
    std::vector<u32> words; // of all inputs
};

/// While one exists, it answers the remote calls.
class FakeDsp {
public:
    static constexpr s32 restarted = 104; // the result of a call to a DSP that has been restarted

    std::deque<s32> results; // of the next calls; 0 when empty
    std::vector<RemoteCall> calls;
    std::vector<ServiceCall> serviceCalls;
    bool recording = true;              // of the calls
    bool spoiling = false;              // methods of kernels write nonsense and answer with a status
    bool writingBeforeFailure = false;  // a call that fails leaves nonsense in all its outputs
    std::map<u64, std::string> handles; // open ones, with their domains
    std::map<u32, std::function<void(RemoteCall&)>> methods, kernelMethods; // of the two modules
    std::function<void(RemoteCall&)> answer;                                // of every call, in place of the methods
    std::map<u32, void*> objects;                                           // by their numbers

    FakeDsp();
    ~FakeDsp();

    void serveRows();    // every method of functions.def by its portable function
    void serveObjects(); // ... for objects, contours and pyramids
    void serveKernels(); // the methods that kernels use, of their own module
    u32 count(u32 method) const;
    void restart(); // open handles answer `restarted` from now on

    s32 open(const char* uri, u64* handle);
    s32 invoke(u64 handle, u32 scalars, RemoteBuffer* buffers);
    s32 close(u64 handle);
    s32 invokeService(u32 scalars, RemoteBuffer* buffers);

private:
    s32 takeResult();

    std::mutex mutex_;
    std::set<u64> kernelHandles_;
    std::map<u64, std::string> dead_;
    u64 next_ = 100;
};
