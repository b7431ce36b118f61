#include "tests/support/companion/companion.h"
#include <cstdlib>
#include <cstring>

static void absDiff(const u8*, const u8*, u32, u32, u32, u8* dst, u32) { *dst = 99; }
static void copy(const u8*, u32, u8* dst) { *dst = 99; }

static void* getScratch(std::size_t bytes, std::size_t alignment);
static void* getUnaligned(std::size_t bytes) { return getScratch(bytes, 16); }
static void releaseScratch(void* buffer);
static s32 noteFilled(u32 slot);

extern "C" {

void* (*zelSharedMemAllocR_)(u32, u32);
int (*zelSharedMemFreeR_)(void*);
void* (*zelGetScratchBufferAligned_)(std::size_t, std::size_t) = getScratch;
void* (*zelGetScratchBufferUnaligned_)(std::size_t) = getUnaligned;
void (*zelReleaseScratchBuffer_)(void*) = releaseScratch;
FakeCompanion companion = {"1.9.0", 0, &zelSharedMemAllocR_, &zelSharedMemFreeR_, &zelGetScratchBufferAligned_, 0, 0, 0, 0, 0};

// Two functions, and one that is announced but missing.
auto* zelAbsDiffu8R_ = absDiff;
auto* zelCopyR_ = copy;
zel::core::AnyFunction zelAbsDiffs32R_ = nullptr;

void zelGetVersion(char* version, u32 size) { std::memcpy(version, companion.version, size); }
void setDefaultDSPValue(ZELVI_RDSP_DOMAINS domain) { companion.domain = domain; }
u16 zelAvailableHWComponent(zelOperationMode) { return companion.hardware; }
void zelCleanUp() { ++companion.cleanUps; }
void zelMemInit() { ++companion.memoryUsers; }
void zelMemDeInit() { --companion.memoryUsers; }
void zelInitRemoteLib(u32) {}

s32 zelInitializeMasterFuncManager(ZEL_FUNC_MANAGER*) { return 0; }
s32 uQaTable(ZEL_FUNC_MANAGER*, u32 slot) { return noteFilled(slot); }
s32 uQcTable(ZEL_FUNC_MANAGER*, u32 slot) { return noteFilled(slot); }
s32 uQmTable(ZEL_FUNC_MANAGER*, u32 slot) { return noteFilled(slot); }
s32 uGTable(ZEL_FUNC_MANAGER*, u32 slot) { return noteFilled(slot); }
}

static void* getScratch(std::size_t bytes, std::size_t alignment)
{
    ++companion.lent;
    return std::aligned_alloc(alignment, (bytes + alignment - 1) / alignment * alignment);
}
static void releaseScratch(void* buffer)
{
    std::free(buffer);
    --companion.lent;
}
static s32 noteFilled(u32 slot)
{
    companion.filled |= 1 << slot;
    return 0;
}
