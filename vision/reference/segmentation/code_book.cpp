// A background that knows several colours for each pixel.
#include "vision/reference/segmentation/code_book.h"
#include "vision/core/log.h"
#include "vision/core/pixels.h"
#include <array>
#include <cstdlib>
#include <utility>

using namespace zel;

using Colour = std::array<u8, 3>;

/// Colours that a pixel had.
struct zelBGCodeWord {
    zelBGCodeWord* next;        // of the same pixel
    u32 lastUpdate, stale;      // when it last matched, and the longest time without a match
    Colour boxMin, boxMax;      // all colours seen
    Colour learnLow, learnHigh; // those that match in an update
};
// The pointer, two u32 and four colours of three bytes make 28 bytes, and the alignment of the
// pointer rounds them up to 32. izelBGCodeWordListAllocate divides a block by this size.
static_assert(sizeof(zelBGCodeWord) == 32);

struct zelBGCodeBookModel {
    // The width is also the row length of the map of lists, whatever the width of a frame.
    u32 width, height, time; // the time counts updates
    Colour bounds;           // how far around a new colour its word learns
    Colour modMin, modMax;   // how far below and above its box a word still counts as background
    // Null stands for an empty list. Callers get this same array as cbMap, but the model owns it.
    zelBGCodeWord** words;   // a list for each pixel
    zelMemStorage* storage;
    // Shared by all pixels. clearStale puts words here, and learn takes them before it asks the
    // storage for more.
    zelBGCodeWord* unused;
};

// Near the ends of the range a bound would wrap in a u8: 5 - 10 becomes 0 here, and 250 + 10
// becomes 255.
static u8 clamped(s32 value) { return u8(std::clamp(value, 0, 255)); }

static bool isBetween(const Colour& low, const u8* pixel, const Colour& high)
{
    return low[0] <= pixel[0] && low[1] <= pixel[1] && low[2] <= pixel[2] && pixel[0] <= high[0] && pixel[1] <= high[1] &&
           pixel[2] <= high[2];
}

// ---- Models ----------------------------------------------------------------------------------

extern "C" zelBGCodeWord* izelBGCodeWordListAllocate(zelMemStorage* storage)
{
    constexpr u32 mostWords = 1024;
    // The subtraction below is unsigned, so a block no larger than its header has to be turned
    // away first.
    if (!storage || storage->blockSize <= sizeof(zelMemBlock)) return nullptr;
    // As many whole words as fit after the header: 1000 free bytes give 31 words, with 8 bytes
    // left over.
    const u32 count = std::min<u32>((storage->blockSize - sizeof(zelMemBlock)) / sizeof(zelBGCodeWord), mostWords);
    if (count == 0) return nullptr;
    const auto words = static_cast<zelBGCodeWord*>(allocateMemBlock(storage, count * sizeof(zelBGCodeWord)));
    if (!words) return nullptr;
    // This also sets the last word's next to null, which the loop below leaves alone, so the list
    // has an end.
    std::fill_n(words, count, zelBGCodeWord{});
    for (u32 i = 0; i + 1 < count; ++i) words[i].next = &words[i + 1];
    return words;
}

extern "C" void* zelCreateBGCodeBookModelC(u32 width, u32 height, zelBGCodeBookModel** model)
{
    const auto created = static_cast<zelBGCodeBookModel*>(std::malloc(sizeof(zelBGCodeBookModel)));
    zelMemStorage* storage = created ? allocateMemStorage() : nullptr;
    // calloc makes every list empty. A failure of either earlier allocation also ends up as null
    // here, so one test covers all three.
    const auto words =
        storage ? static_cast<zelBGCodeWord**>(std::calloc(std::size_t(width) * height, sizeof(void*))) : nullptr;
    if (!words) {
        if (!created) ZEL_LOG(ERROR, "NULL storage pointer\n");
        freeMemStorage(&storage);
        std::free(created);
        return nullptr;
    }
    *created = {.width = width,
                .height = height,
                .time = 0,
                .bounds = {10, 10, 10},
                .modMin = {3, 1, 1},
                .modMax = {10, 1, 1},
                .words = words,
                .storage = storage,
                .unused = nullptr};
    *model = created;
    // The map goes to the caller, who passes it back as cbMap. It must not be freed separately, as
    // zelReleaseBGCodeBookModelC does that.
    return words;
}

// Each array must have three elements. New modMin and modMax count for all words from the next
// comparison on, as words don't store them. New bounds only steer later learning: a smaller bound
// does not narrow a range that a word already has.
extern "C" void zelConfigBGCodeBookModelC(zelBGCodeBookModel* model, const u8* cbBounds, const u8* modMin, const u8* modMax)
{
    if (!model) return;
    std::copy_n(cbBounds, 3, model->bounds.begin());
    std::copy_n(modMin, 3, model->modMin.begin());
    std::copy_n(modMax, 3, model->modMax.begin());
}

extern "C" void zelReleaseBGCodeBookModelC(zelBGCodeBookModel** model)
{
    if (!model || !*model) return;
    // The lists need no walk, since their words were allocated from this storage.
    freeMemStorage(&(*model)->storage);
    std::free((*model)->words);
    // The caller's pointer becomes null, so a second release returns at the top.
    std::free(std::exchange(*model, nullptr));
}

// ---- Frames ----------------------------------------------------------------------------------

/// Calls f(x, y, words) for the pixels in the mask, as far as the model knows them, until it returns false.
template <class F>
static bool eachPixel(const zelBGCodeBookModel& model, void* cbMap, Plane<const u8> mask, u32 width, u32 height, F f)
{
    for (u32 y = 0; y < std::min(height, model.height); ++y) {
        // Rows of the map are as long as the model is wide, even when the frame is narrower.
        zelBGCodeWord** const words = static_cast<zelBGCodeWord**>(cbMap) + std::size_t{y} * model.width;
        for (u32 x = 0; x < std::min(width, model.width); ++x)
            if ((!mask.data || mask.row(y)[x]) && !f(x, y, words[x])) return false;
    }
    return true;
}

/// The box takes in the pixel at once. The range for learning only grows by a step towards `low` and `high`.
static void widen(zelBGCodeWord& word, const u8* pixel, const Colour& low, const Colour& high)
{
    // With bounds of 10, a word made from 100 learns 90 to 110. A match at 108 aims for 98 to 118:
    // the upper end moves to 111, the lower stays at 90, and the box becomes 100 to 108.
    for (std::size_t i = 0; i < 3; ++i) {
        word.boxMin[i] = std::min(word.boxMin[i], pixel[i]);
        word.boxMax[i] = std::max(word.boxMax[i], pixel[i]);
        if (word.learnLow[i] > low[i]) --word.learnLow[i];
        if (word.learnHigh[i] < high[i]) ++word.learnHigh[i];
    }
}

/// Learns a colour. False when there is no memory.
static bool learn(zelBGCodeBookModel& model, const u8* pixel, zelBGCodeWord*& words)
{
    Colour low, high;
    for (std::size_t i = 0; i < 3; ++i) {
        low[i] = clamped(pixel[i] - model.bounds[i]);
        high[i] = clamped(pixel[i] + model.bounds[i]);
    }
    bool known = false;
    // Only the first word that matches learns the colour, but the loop goes on so that the others
    // get their stale time updated.
    for (zelBGCodeWord* word = words; word; word = word->next) {
        if (!known && isBetween(word->learnLow, pixel, word->learnHigh)) {
            known = true;
            word->lastUpdate = model.time;
            widen(*word, pixel, low, high);
        }
        // For the word just matched the difference is 0, so its longest gap stays. A word last
        // matched in update 3 and passed over in update 7 has at least 4.
        word->stale = std::max(word->stale, model.time - word->lastUpdate);
    }
    if (known) return true;
    if (!model.unused) model.unused = izelBGCodeWordListAllocate(model.storage);
    if (!model.unused) return false;
    zelBGCodeWord* const word = std::exchange(model.unused, model.unused->next);
    // The box starts as this single colour, while the range for learning already has its full
    // width.
    const Colour colour{pixel[0], pixel[1], pixel[2]};
    *word = {words, model.time, 0, colour, colour, low, high};
    // The new word becomes the head, so it is the first one tried for the next frame.
    words = word;
    return true;
}

extern "C" void zelBGCodeBookUpdateu8C(zelBGCodeBookModel* model, const u8* image, u32 width, u32 height, u32 stride,
                                       const u8* mask, u32 maskStride, void* cbMap, u32* updateCount)
{
    // Counted before learning, so that words matched in this update carry its number. The first
    // update is 1.
    ++model->time;
    const auto learnPixel = [&](u32 x, u32 y, zelBGCodeWord*& words) {
        return learn(*model, image + std::size_t{y} * stride + 3 * x, words);
    };
    // When memory runs out, the remaining pixels are skipped and updateCount keeps its old value,
    // but what earlier pixels learned stays.
    if (eachPixel(*model, cbMap, {mask, maskStride}, width, height, learnPixel)) *updateCount = model->time;
}

static bool isBackground(const zelBGCodeBookModel& model, const u8* pixel, const zelBGCodeWord* words)
{
    for (const zelBGCodeWord* word = words; word; word = word->next) {
        // The sums are done in int, so they may pass 0 or 255 without wrapping. With the initial
        // margins, a box of 100 to 120 in channel 0 accepts 97 to 130.
        const auto fits = [&](std::size_t i) {
            return word->boxMin[i] - model.modMin[i] <= pixel[i] && pixel[i] <= word->boxMax[i] + model.modMax[i];
        };
        if (fits(0) && fits(1) && fits(2)) return true;
    }
    return false;
}

/// What the model does not know is foreground.
extern "C" void zelBGCodeBookDiffu8C(zelBGCodeBookModel* model, const u8* image, u32 width, u32 height, u32 stride, u8* fgMask,
                                     u32 fgMaskStride, void* cbMap, u32* numForeground)
{
    *numForeground = width * height;
    // Everything starts as foreground, and only matches are cleared. Pixels beyond the model's
    // size are not visited and so stay 255 and counted.
    for (u32 y = 0; y < height; ++y) std::fill_n(Plane<u8>{fgMask, fgMaskStride}.row(y), width, 255);
    eachPixel(*model, cbMap, {}, width, height, [&](u32 x, u32 y, const zelBGCodeWord* words) {
        if (isBackground(*model, image + std::size_t{y} * stride + 3 * x, words)) {
            Plane<u8>{fgMask, fgMaskStride}.row(y)[x] = 0;
            --*numForeground;
        }
        return true;
    });
}

/// Gives back the words that went too long without a match. The others begin anew.
static void clearStale(zelBGCodeBookModel& model, s32 staleThresh, zelBGCodeWord*& words)
{
    // Going by the link instead of the word lets the head of the list be removed like any other.
    // After a removal the link stays put, as it already leads to the next word.
    for (zelBGCodeWord** link = &words; *link;) {
        zelBGCodeWord* const word = *link;
        // A word exactly at the threshold stays: with 5, a stale time of 6 goes and 5 remains.
        if (s32(word->stale) > staleThresh) {
            *link = word->next;
            word->next = std::exchange(model.unused, word);
        } else {
            // Without this, the next update without a match would count the time before the
            // clearing again.
            word->lastUpdate = model.time;
            word->stale = 0;
            link = &word->next;
        }
    }
}

extern "C" void zelBGCodeBookClearStaleu8C(zelBGCodeBookModel* model, s32 staleThresh, const u8* mask, s32 width, s32 height,
                                           u32 maskStride, void* cbMap)
{
    // A negative size must become 0 before the conversion, or it would turn into a huge u32 and
    // take in the whole model.
    eachPixel(*model, cbMap, {mask, maskStride}, u32(std::max(width, 0)), u32(std::max(height, 0)),
              [&](u32, u32, zelBGCodeWord*& words) {
                  clearStale(*model, staleThresh, words);
                  return true;
              });
}
