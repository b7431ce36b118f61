// Memory in large blocks, and arrays in it that grow.
#pragma once
#include "platform/types.h"
#include "zel/zel_types.h"

/// The memory behind it belongs to the storage.
struct zelMemBlock {
    zelMemBlock *previous, *next;
};

struct zelMemStorage {
    zelMemBlock *first, *current;
    u32 blockSize; // with the links
    u32 freeSpace; // at the end of the current block
};

/// Elements of one size, from the first block of a storage on. So a storage serves one sequence.
struct zelSeq {
    s32 count, elementSize;
    u8 *blockEnd, *next; // of the block that is being filled
    u32 elementsPerBlock;
    s32 headerOffset;
    zelMemStorage* storage;
};

struct zelSeqReader {
    u8 *element, *blockEnd;
    zelMemBlock* block;
    const zelSeq* sequence;
};

// Functions for other programs. Failures are lines in the log.
ZEL_API void zelInitMemStorage(zelMemStorage* storage);
ZEL_API void zelDeInitMemStorage(zelMemStorage* storage);
ZEL_API void* zelAllocateMemBlock(zelMemStorage* storage, u32 size);
ZEL_API void zelInitSeq(zelSeq* seq, s32 elementSize, zelMemStorage* storage);
ZEL_API void zelClearSeq(zelSeq* seq);
ZEL_API void* zelSeqPush(zelSeq* seq, const void* element);
ZEL_API void* zelGetSeqElem(const zelSeq* seq, s32 index);
ZEL_API void zelSeqPushMulti(zelSeq* seq, const void* elements, s32 n);
ZEL_API void zelSeqPopMulti(const zelSeq* seq, void* destination, s32 n);
ZEL_API void zelStartReadSeq(const zelSeq* seq, zelSeqReader* reader);
ZEL_API void zelNextSeqElem(zelSeqReader* reader, s32 step);

// The same memory, with the storage itself from the heap.
ZEL_API zelMemStorage* allocateMemStorage();
ZEL_API void freeMemStorage(zelMemStorage** storage);
ZEL_API void* allocateMemBlock(zelMemStorage* storage, u32 size);
