// Memory in large blocks, and arrays in it that grow.
#include "vision/reference/segmentation/sequence.h"
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include <cstdlib>
#include <cstring>
#include <utility>

using namespace zel;

// ---- Storages --------------------------------------------------------------------------------

constexpr u32 header = sizeof(zelMemBlock), usualBlockSize = 65408;

// No block is allocated yet. With zero free space, the first request for at least one byte makes
// allocateMemBlock add one.
extern "C" void zelInitMemStorage(zelMemStorage* storage) { *storage = {nullptr, nullptr, usualBlockSize, 0}; }

// Frees the blocks but not the storage object, and keeps its blockSize, so the storage can be
// filled again. Pointers into its blocks dangle afterwards.
extern "C" void zelDeInitMemStorage(zelMemStorage* storage)
{
    if (!storage) {
        ZEL_LOG(ERROR, "NULL storage pointer\n");
        return;
    }
    // The exchange moves `block` on before the old one is freed, so `next` is never read from
    // freed memory.
    for (zelMemBlock* block = storage->first; block;) std::free(std::exchange(block, block->next));
    storage->first = storage->current = nullptr;
    storage->freeSpace = 0;
}

/// False without memory.
static bool addBlock(zelMemStorage& storage)
{
    const auto block = static_cast<zelMemBlock*>(std::malloc(storage.blockSize));
    if (!block) return false;
    *block = {storage.current, nullptr};
    if (storage.current) storage.current->next = block;
    else storage.first = block;
    storage.current = block;
    // Bytes still free in the previous block are given up, since only the current block is
    // allocated from.
    storage.freeSpace = storage.blockSize - header;
    return true;
}

/// From the current block, or from a new one. Null, and no line in the log, when the size is too large.
extern "C" void* allocateMemBlock(zelMemStorage* storage, u32 size)
{
    const u32 blockSize = storage ? storage->blockSize : 0;
    // The header test comes first because the unsigned subtraction would wrap for a smaller block.
    // A larger size would not fit even an empty block.
    if (storage && (blockSize < header || blockSize % 4 || size > blockSize - header)) return nullptr;
    if (!storage || (storage->freeSpace < size && !addBlock(*storage))) {
        ZEL_LOG(ERROR, "NULL storage pointer\n");
        return nullptr;
    }
    if (!storage->current) return nullptr; // no bytes of no block
    // Free space lies at the end of the block, so its start is found by counting back from there.
    void* const memory = reinterpret_cast<u8*>(storage->current) + blockSize - storage->freeSpace;
    // Rounding down keeps later offsets at multiples of 4. With a 16-byte header, 65392 bytes are
    // free; after a request for 10 there are 65380, so the next memory starts at offset 28 instead
    // of 26.
    storage->freeSpace = (storage->freeSpace - size) / 4 * 4;
    return memory;
}

extern "C" void* zelAllocateMemBlock(zelMemStorage* storage, u32 size)
{
    if (storage && (storage->blockSize < header || size > storage->blockSize - header)) {
        ZEL_LOG(ERROR, "Too large memory block is requested\n");
        return nullptr;
    }
    return allocateMemBlock(storage, size);
}

// The caller owns the result and releases it with freeMemStorage.
extern "C" zelMemStorage* allocateMemStorage()
{
    const auto storage = static_cast<zelMemStorage*>(std::malloc(sizeof(zelMemStorage)));
    if (storage) zelInitMemStorage(storage);
    else ZEL_LOG(ERROR, "NULL storage pointer\n");
    return storage;
}

// Takes the address of the caller's pointer to null it, so a second call does nothing.
extern "C" void freeMemStorage(zelMemStorage** storage)
{
    if (!storage || !*storage) return;
    zelDeInitMemStorage(*storage);
    std::free(std::exchange(*storage, nullptr));
}

// ---- Sequences -------------------------------------------------------------------------------

extern "C" void zelInitSeq(zelSeq* seq, s32 elementSize, zelMemStorage* storage)
{
    // With a 16-byte header, elements of 12 bytes give 65392 / 12 = 5449 per block. Zero, for a
    // size that isn't positive, makes hasRoom fail.
    const u32 perBlock = elementSize > 0 ? (storage->blockSize - header) / u32(elementSize) : 0;
    *seq = {0, elementSize, nullptr, nullptr, perBlock, s32(header), storage};
}

// Frees everything in the storage, including memory that others took from it. Null for both
// pointers makes the next push start a new block.
extern "C" void zelClearSeq(zelSeq* seq)
{
    zelDeInitMemStorage(seq->storage);
    seq->count = 0;
    seq->blockEnd = seq->next = nullptr;
}

// Holds only if the sequence has the storage to itself: its elements then start right after the
// header in every block.
static u8* elementsOf(const zelSeq& seq, zelMemBlock* block) { return reinterpret_cast<u8*>(block) + seq.headerOffset; }
static std::size_t bytesPerBlock(const zelSeq& seq) { return std::size_t{seq.elementsPerBlock} * u32(seq.elementSize); }

/// Makes sure that there is room for one more element.
static bool hasRoom(zelSeq& seq)
{
    // Equal pointers mean a full block or, when both are null, no block yet.
    if (seq.next != seq.blockEnd) return true;
    const auto memory = seq.elementsPerBlock ? zelAllocateMemBlock(seq.storage, u32(bytesPerBlock(seq))) : nullptr;
    if (!memory) {
        ZEL_LOG(ERROR, "cannot allocate new block\n");
        return false;
    }
    seq.next = static_cast<u8*>(memory);
    seq.blockEnd = seq.next + bytesPerBlock(seq);
    return true;
}

// The returned copy stays in place while the sequence grows, because blocks are never moved.
extern "C" void* zelSeqPush(zelSeq* seq, const void* element)
{
    if (!hasRoom(*seq)) return nullptr;
    void* const copy = std::memcpy(seq->next, element, u32(seq->elementSize));
    seq->next += seq->elementSize;
    ++seq->count;
    return copy;
}

// Fills an empty sequence only. If memory runs out midway, the elements copied so far stay, and
// `count` tells how many.
extern "C" void zelSeqPushMulti(zelSeq* seq, const void* elements, s32 n)
{
    if (seq->count && seq->next && seq->blockEnd) {
        ZEL_LOG(ERROR, "seq is not clear or initialized\n");
        return;
    }
    if (!seq->next && seq->blockEnd) {
        ZEL_LOG(ERROR, "seq ptr NULL\n");
        return;
    }
    const u8* source = static_cast<const u8*>(elements);
    while (n > 0 && hasRoom(*seq)) {
        // Takes what fits in the block: 6000 elements at 5449 per block are copied as 5449, then
        // 551.
        const s32 count = s32(std::min(u32(n), u32(seq->blockEnd - seq->next) / u32(seq->elementSize)));
        const std::size_t bytes = std::size_t(count) * u32(seq->elementSize);
        std::memcpy(seq->next, source, bytes);
        seq->next += bytes;
        seq->count += count;
        source += bytes;
        n -= count;
    }
}

extern "C" void* zelGetSeqElem(const zelSeq* seq, s32 index)
{
    if (index < 0 || index >= seq->count) {
        ZEL_LOG(ERROR, "bad index\n");
        return nullptr;
    }
    zelMemBlock* block = seq->storage->first;
    // Index 6000 at 5449 per block is one block on, at position 551.
    for (u32 i = u32(index) / seq->elementsPerBlock; i > 0; --i) block = block->next;
    return elementsOf(*seq, block) + std::size_t{u32(index) % seq->elementsPerBlock} * u32(seq->elementSize);
}

/// The elements stay in the sequence.
extern "C" void zelSeqPopMulti(const zelSeq* seq, void* destination, s32 n)
{
    // This also keeps the loop below from running past the last block.
    if (n > seq->count) {
        ZEL_LOG(ERROR, "require too pop too much elements\n");
        return;
    }
    u8* to = static_cast<u8*>(destination);
    for (zelMemBlock* block = seq->storage->first; n > 0; block = block->next) {
        const s32 count = s32(std::min(u32(n), seq->elementsPerBlock));
        const std::size_t bytes = std::size_t(count) * u32(seq->elementSize);
        std::memcpy(to, elementsOf(*seq, block), bytes);
        to += bytes;
        n -= count;
    }
}

/// A reader of a sequence without elements has null pointers.
static void enter(zelSeqReader& reader, zelMemBlock* block)
{
    reader.block = block;
    reader.element = block ? elementsOf(*reader.sequence, block) : nullptr;
    // The end of the block's capacity, not of the elements pushed, so a reader has to go by the
    // sequence's `count` to stop.
    reader.blockEnd = block ? reader.element + bytesPerBlock(*reader.sequence) : nullptr;
}

extern "C" void zelStartReadSeq(const zelSeq* seq, zelSeqReader* reader)
{
    reader->sequence = seq;
    enter(*reader, seq->storage ? seq->storage->first : nullptr);
}

/// Stays at the last element of the last block.
extern "C" void zelNextSeqElem(zelSeqReader* reader, s32 step)
{
    if (!reader->block) return;
    // `step` is in bytes. A step that would reach the block's end goes to the first element of the
    // next block, whatever its length.
    if (step < reader->blockEnd - reader->element) reader->element += step;
    else if (reader->block->next) enter(*reader, reader->block->next);
}
