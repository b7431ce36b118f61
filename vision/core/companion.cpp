#include "vision/core/companion.h"
#include "vision/core/dispatch.h"
#include "vision/core/hardware.h"
#include "vision/core/log.h"
#include "zel/zel_core.h"
#include <atomic>
#include <cstdio>
#include <cstring>

using namespace zel::core;

static std::atomic<void*> handle; // of the library when it was opened last

void* zelCheckRemoteLibPresent()
{
    void* opened = dlopen("libzelviopt.so", RTLD_NOW);
    if (opened) handle = opened;
    return opened;
}

/// A function of the library, which is opened for it.
template <class Signature> static Signature* find(const char* name)
{
    void* library = zelCheckRemoteLibPresent();
    return library ? find<Signature>(library, name) : nullptr;
}

int zelRemoteLibClean()
{
    void* opened = handle.exchange(nullptr);
    return opened ? dlclose(opened) : 0;
}

// ---- Implementations -------------------------------------------------------------------------

void zel::core::zelTableHWInitRemote(ZEL_FUNC_MANAGER& manager, zelOperationMode mode)
{
    const u32 hardware = zelAvailableHardware(mode);
    void* library = zelCheckRemoteLibPresent();
    if (!library) return;

    if (const auto start = find<s32(ZEL_FUNC_MANAGER*)>(library, "zelInitializeMasterFuncManager")) start(&manager);
    else ZEL_LOG(ERROR, "pzelInitializeMasterFuncManagerFn NULL %s\n", dlerror());

    const auto fill = [&](const char* name, u32 slot, const char* missing) {
        if (const auto fillSlot = find<s32(ZEL_FUNC_MANAGER*, u32)>(library, name)) fillSlot(&manager, slot);
        else ZEL_LOG(ERROR, missing, nullptr, dlerror());
    };
    if (hardware & ZELVIHW_DSP) {
        static constexpr const char* names[] = {"uQaTable", "uQcTable", "uQmTable"}; // by ZELVI_RDSP_DOMAINS
        const u32 domain = word(defaultDSP);
        if (domain < std::size(names)) fill(names[domain], ZEL_IMPL_ADSP + domain, "pTableFn uQaTable %p %s");
        else ZEL_LOG(ERROR, "%s", "defaultDSP Flag not set while doing Zelvi Table Hardware Init");
    }
    if (hardware & ZELVIHW_GPU) fill("uGTable", ZEL_IMPL_GPU, "pTableFn uGTable %p %s");
}

#define ZEL_REMOTE(row, pointer) static_assert(isNameOfRow(functionBehind(#pointer), row::name));
static constexpr std::string_view functionBehind(std::string_view pointer)
{
    constexpr std::string_view suffix = "R_";
    return pointer.substr(0, pointer.size() - suffix.size());
}
#include "vision/core/remotes.def"

void zel::core::uR(zelOperationMode mode, u32 slot)
{
    static constexpr struct {
        const char* pointer;
        AnyFunction* functions;
        u32* slot;
    } rows[] = {
#define ZEL_REMOTE(row, pointer) {#pointer, Place<row>::functions, &Place<row>::slot},
#include "vision/core/remotes.def"
    };
    void* library = zelCheckRemoteLibPresent();
    if (!library) return;
    if (const auto start = find<void(zelOperationMode)>(library, "zelInitRemoteLib")) start(mode);
    else ZEL_LOG(ERROR, "Error: uR pInitFn NULL. %s", dlerror());
    for (const auto& row : rows) {
        const AnyFunction* function = find<AnyFunction>(library, row.pointer);
        if (!function || !*function) continue;
        store(row.functions[slot], *function);
        store(*row.slot, slot);
    }
}

// ---- Hardware and memory ---------------------------------------------------------------------

bool zelCheckRemoteLibSupport()
{
    const auto getVersion = find<void(char*, u32)>("zelGetVersion");
    if (!getVersion) return false;
    char version[9] = ""; // the library may fill the 8 bytes that it is offered
    getVersion(version, 8);
    int major, minor, patch;
    return std::sscanf(version, "%d.%d.%d", &major, &minor, &patch) == 3 && major == std::atoi(TVK_VERSION);
}

/// Memory has to return to the library that it came from, so its two functions are taken together.
static void takeAllocator(void* library)
{
    const auto allocate = find<decltype(zelSharedMemAlloc_)>(library, "zelSharedMemAllocR_");
    const auto release = find<decltype(zelSharedMemFree_)>(library, "zelSharedMemFreeR_");
    if (!allocate || !*allocate || !release || !*release) return;
    store(zelSharedMemAlloc_, *allocate);
    store(zelSharedMemFree_, *release);
}

u32 zelRemoteLibAvailableHWComponent(zelOperationMode mode)
{
    void* library = zelCheckRemoteLibPresent();
    if (!library) return 0;
    if (const auto choose = find<void(u32)>(library, "setDefaultDSPValue")) choose(word(defaultDSP));
    else ZEL_LOG(DEBUG, "Warning: dlsym failed for setDefaultDSPValue %s", dlerror());

    using Query = u16(zelOperationMode);
    Query* query = find<Query>(library, "zelAvailableHWComponent");
    if (!query) {
        ZEL_LOG(DEBUG, "Warning: AvailableHwComponent is %p. %s", nullptr, dlerror());
        query = find<Query>(library, "zelAvailableHardware");
    }
    if (!query) ZEL_LOG(ERROR, "Error: AvailableHw is %p. %s", nullptr, dlerror());
    const u32 hardware = query ? query(mode) : 0;
    takeAllocator(library);
    return hardware;
}

void zelSelectRDSP6Mode(ZELVIHW_Dsx_MODE mode)
{
    if (const auto select = find<void(u32)>("zelSelectRDSP6Mode")) select(mode);
}

u64 zelDsxGetClk()
{
    const auto getClock = find<u64()>("zelDsxGetClk");
    return getClock ? getClock() : 0;
}

// ---- Version and end -------------------------------------------------------------------------

void zelGetVersion(char* version, u32 size)
{
    if (!version) return;
    if (size < sizeof TVK_VERSION) std::memset(version, 0, size);
    else std::memcpy(version, TVK_VERSION, sizeof TVK_VERSION);
}

void zelRemoteLibCleanUp()
{
    if (const auto cleanUp = find<void()>("zelCleanUp")) cleanUp();
}

void zelCleanUp()
{
    if (word(RDSP_initflag) || word(GPU_initflag)) zelRemoteLibCleanUp();
    store(RDSP_initflag, 0);
    store(GPU_initflag, 0);
}
