/* Loads, uses and unloads the library again and again, as the host of plug-ins does, and prints what that loses. */
#include "VX/vx.h"
#include <dlfcn.h>
#include <malloc.h>
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>

static void fail(const char* reason)
{
    puts(reason);
    exit(1);
}

static void useOnce(const char* path)
{
    void* const library = dlopen(path, RTLD_NOW);
    if (!library) fail(dlerror());
    vx_context (*const createContext)(void) = dlsym(library, "vxCreateContext");
    vx_status (*const releaseContext)(vx_context*) = dlsym(library, "vxReleaseContext");
    int (*const isGpuInitialized)(void) = dlsym(library, "_isGpuInitialized");
    int (*const hasGpu)(void) = dlsym(library, "zelHasGPU"); /* opens OpenCL */
    vx_context context = createContext();
    if (releaseContext(&context) != VX_SUCCESS) fail("no context");
    isGpuInitialized();
    hasGpu();
    dlclose(library);
    if (dlopen(path, RTLD_NOW | RTLD_NOLOAD)) fail("the library stays loaded");
}

/* A loss shows in every round. The loader's own memory grows now and then, and swings between two sizes: so a round has two
 * loads. */
int main(int count, char** arguments)
{
    enum { rounds = 10 };
    if (count != 2) fail("usage: unload LIBRARY");
    size_t leastGrowth = SIZE_MAX;
    for (int i = 0; i < rounds; ++i) {
        const size_t before = mallinfo2().uordblks;
        useOnce(arguments[1]);
        useOnce(arguments[1]);
        const size_t after = mallinfo2().uordblks;
        const size_t growth = after > before ? after - before : 0;
        if (growth < leastGrowth) leastGrowth = growth;
    }
    printf("%zu bytes lost a round\n", leastGrowth);
    return 0;
}
