// Lets a fake DSP do the work of kernels on the CPU. Each family of methods has a file of its own.
#pragma once
#include "openvx-dsp/module.h"
#include "tests/support/fake_dsp.h"
#include <tuple>

void serveColorKernels(FakeDsp&);
void serveFeatureKernels(FakeDsp&);
void servePixelKernels(FakeDsp&);
void serveTensorKernels(FakeDsp&);

// The numbers of all methods as the table has them: methodNumber::maxu8Q.
namespace methodNumber {
#define DSP_KERNEL_METHOD(number, method, ...) inline constexpr u32 method = number;
#include "openvx-dsp/methods.def"
} // namespace methodNumber

/// Takes a method's arguments from a call, in order. They have the types of its client function's parameters.
struct KernelArguments {
    RemoteCall& call;
    u32 read = call.firstArgument(), input = 0, output = 1, result = 0;

    template <class T> T next()
    {
        if constexpr (std::is_pointer_v<T>) {
            if (std::is_const_v<std::remove_pointer_t<T>>) return static_cast<T>(call.inputs.at(input++).data);
            if (output < call.outputs.size()) return static_cast<T>(call.outputs[output++].data);
            return reinterpret_cast<T>(static_cast<u32*>(call.outputs[0].data) + result++);
        } else {
            read = (read + sizeof(T) - 1) / sizeof(T) * sizeof(T);
            T value;
            std::memcpy(&value, &call.values.at(read), sizeof value);
            read += sizeof(T);
            return value;
        }
    }
};

/// Serves a method by a function with its client function's parameters but the handle. The status is 0 unless it sets another.
template <class... A> void serveMethod(FakeDsp& device, u32 number, s32 (*)(u64, A...), auto function)
{
    device.kernelMethods[number] = [function](RemoteCall& call) {
        if (call.values.empty()) return; // only the question whether the DSP is up
        KernelArguments arguments{call};
        std::apply(function, std::tuple<A...>{arguments.next<A>()...});
    };
}
/// SERVE_DSP_METHOD(device, maxu8Q, [](const u8* src1, s32, u32 src1Stride, ...) { ... });
#define SERVE_DSP_METHOD(device, method, ...) serveMethod(device, methodNumber::method, openvxdsp_##method, __VA_ARGS__)
