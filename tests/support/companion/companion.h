// The library that tests use in place of the device's companion library.
#pragma once
#include "vision/core/rows.h"
#include <dlfcn.h>

/// What the fake says, and what it was asked.
struct FakeCompanion {
    char version[8];
    u32 hardware;                                 // ZELVIHW_DSP, ZELVIHW_GPU
    void* (**allocate)(u32 bytes, u32 alignment); // variables that it exports
    int (**release)(void* memory);
    void* (**getScratch)(std::size_t bytes, std::size_t alignment);

    u32 domain; // the DSP that it shall use
    u32 filled; // the slots that it was asked to fill, a bit each. It leaves them as they are
    u32 cleanUps;
    u32 memoryUsers; // starts of its scratch memory without an end
    u32 lent;        // buffers of scratch memory that are out
};

/// The one that the library under test opens. Only the tests that are named in tests/CMakeLists.txt have it.
inline FakeCompanion& fakeCompanion()
{
    static void* library = dlopen("libzelviopt.so", RTLD_NOW);
    return *static_cast<FakeCompanion*>(dlsym(library, "companion"));
}
