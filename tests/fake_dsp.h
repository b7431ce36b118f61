// A DSP for tests: records the calls, answers with chosen results, runs methods on the CPU.
#pragma once
#include "platform/remote_client.h"
#include <cstring>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

struct RemoteCall {
    u64 handle;
    u32 scalars, method;
    std::vector<u8> values;                        // the primary input
    std::vector<RemoteBuffer> inputs, outputs;     // the others; a primary output is the first output

    u32 word(u32 offset) const
    {
        u32 w;
        std::memcpy(&w, &values.at(offset), 4);
        return w;
    }
};

/// While one exists, it answers the remote calls.
class FakeDsp {
public:
    std::deque<s32> results;                       // of the next calls; 0 when empty
    std::vector<RemoteCall> calls;
    bool recording = true;                         // of the calls
    std::map<u64, std::string> handles;            // open ones, with their domains
    std::map<u32, std::function<void(RemoteCall&)>> methods;
    std::map<u32, void*> objects;                  // by their numbers

    FakeDsp();
    ~FakeDsp();

    void serveRows();                              // every method of functions.def by its portable function
    void serveObjects();                           // ... for objects, contours and pyramids
    u32 count(u32 method) const;
    void restart();                                // open handles answer 104 from now on

    s32 open(const char* uri, u64* handle);
    s32 invoke(u64 handle, u32 scalars, RemoteBuffer* buffers);
    s32 close(u64 handle);

private:
    std::mutex mutex_;
    std::map<u64, std::string> dead_;
    u64 next_ = 100;
};
