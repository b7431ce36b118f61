// Sums over the rows of windows of floats. Nothing is ever subtracted from them: what is large, infinite or not a number would
// stay behind in a sum that it has left, and the differences of large sums lose the digits of a window. So the rows are cut
// into blocks as long as a window, which then is the end of one block and the beginning of the next.
#pragma once
#include "vision/core/loops.h"
#include "vision/core/scratch.h"

namespace zel {

/// The columns, or the rows, of the windows in an image. At the edges a window is what of it lies in the image.
struct WindowSide {
    WindowSide(u32 patchSize, u32 imageSize)
        : before(std::min(patchSize / 2, imageSize)), onwards(std::min(patchSize - patchSize / 2, imageSize)), size(imageSize)
    {
    }
    std::size_t first(std::size_t pixel) const { return pixel - std::min(pixel, before); }
    std::size_t end(std::size_t pixel) const { return std::min(pixel + onwards, size); }
    std::size_t count(std::size_t pixel) const { return end(pixel) - first(pixel); }

    std::size_t before, onwards; // how many lie before the window's own pixel, and how many from it on
    std::size_t size;
};

/// The Sums of each column over the rows of its windows. Sums::of(pixel) is what a pixel adds.
template <class Sums> class ColumnSums {
public:
    ColumnSums(WindowSide rows, std::size_t width)
        : height_(rows.size), rowsBelow_(rows.onwards - 1), length_(rows.before + rows.onwards), width_(width),
          mostKept_(std::min(length_, height_)), memory_((mostKept_ + 2) * width)
    {
        if (memory_) std::fill_n(zeros(), 2 * width, Sums{});
    }
    explicit operator bool() const { return bool(memory_); }

    /// Calls use(y) for each row from the top, with the sums of its windows in `windows`. By then row y has been read, and it
    /// isn't read again: a result may take its place. Once only.
    template <class Use> void forEachRow(Plane<const f32> src, Sums* windows, Use use)
    {
        for (std::size_t bottom = 0; bottom < height_ + rowsBelow_; ++bottom) {
            if (bottom < height_) addRow(src.row(bottom), windows);
            else addUpWindows(windows); // what lies below the image is 0
            if (++next_ == length_) closeBlock();
            if (bottom >= rowsBelow_) use(bottom - rowsBelow_);
        }
    }

private:
    /// For i < next_: row i of the present block. From next_ on: the sums of the block before, from its row i to its end.
    /// Only rows of the image are kept.
    Sums* place(std::size_t i) const { return &memory_[i * width_]; }
    Sums* zeros() const { return place(mostKept_); }
    /// The sums of the present block so far.
    Sums* beginning() const { return place(mostKept_ + 1); }
    /// What the windows that end with row next_ have of the block before.
    const Sums* end() const { return next_ + 1 < keptBefore_ ? place(next_ + 1) : zeros(); }

    void addRow(const f32* pixels, Sums* windows)
    {
        const auto add = [=, kept = place(next_), beginning = beginning()](std::size_t x) {
            const Sums own = Sums::of(pixels[x]);
            kept[x] = own;
            return beginning[x] = beginning[x] + own;
        };
        ++kept_;
        // A single loop reads less. But for single floats Clang only unrolls shorter ones, which then take half the
        // instructions.
        if constexpr (sizeof(Sums) == sizeof(f32)) {
            forEach(width_, add);
            addUpWindows(windows);
        } else {
            forEach(width_, [=, end = end()](std::size_t x) { windows[x] = end[x] + add(x); });
        }
    }

    void addUpWindows(Sums* windows) const
    {
        forEach(width_, [=, end = end(), beginning = beginning()](std::size_t x) { windows[x] = end[x] + beginning[x]; });
    }

    void closeBlock()
    {
        // Its rows become sums to its end. Row 0 isn't needed: no window takes all of the block before.
        for (std::size_t i = kept_; i-- > 2;)
            forEach(width_, [upper = place(i - 1), lower = place(i)](std::size_t x) { upper[x] = upper[x] + lower[x]; });
        std::fill_n(beginning(), width_, Sums{});
        keptBefore_ = kept_;
        kept_ = next_ = 0;
    }

    const std::size_t height_, rowsBelow_, length_, width_, mostKept_;
    const Scratch<Sums> memory_;
    std::size_t next_ = 0, kept_ = 0, keptBefore_ = 0;
};

} // namespace zel
