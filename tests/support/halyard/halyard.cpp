// A shared library in the place of the device's libhalyard.so. It prints the calls that arrive, and lets them succeed.
#include "platform/remote_client.h"
#include <cstdio>
#include <cstring>

s32 remote_handle64_open(const char* uri, u64* handle)
{
    std::printf("opened %s\n", uri);
    *handle = 1;
    return 0;
}

s32 remote_handle64_invoke(u64, u32 scalars, RemoteBuffer* buffers)
{
    std::printf("called %08x\n", scalars);
    // Of the calls that open a session, only the question for the version has an answer.
    constexpr char version[] = "1.7.1";
    const u32 inputs = scalars >> 16 & 255, outputs = scalars >> 8 & 255;
    if (outputs == 1 && buffers[inputs].size >= sizeof version) std::memcpy(buffers[inputs].data, version, sizeof version);
    return 0;
}

s32 remote_handle64_close(u64) { return 0; }

s32 remote_handle_open(const char*, u32* handle)
{
    *handle = 1;
    return 0;
}

s32 remote_handle_invoke(u32 handle, u32 scalars, RemoteBuffer* buffers)
{
    return remote_handle64_invoke(handle, scalars, buffers);
}
s32 remote_handle_close(u32) { return 0; }
