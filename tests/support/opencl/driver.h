// The OpenCL driver that tests use in place of the device's, with two platforms.
#pragma once
#include <cstdlib>
#include <dlfcn.h>

struct FakePlatform {
    const char* vendor;
    unsigned gpus;
};

/// What the driver says. Only the tests that are named in tests/CMakeLists.txt have it.
inline FakePlatform* fakePlatforms()
{
    static void* driver = dlopen(std::getenv("OCL_ICD_VENDORS"), RTLD_NOW);
    return static_cast<FakePlatform*>(dlsym(driver, "platforms"));
}
