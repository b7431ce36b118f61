// Compares the versions of vision functions, portable, SIMD and on the DSP: the same images for all, in many sizes, and then
// the same results, with nothing written beside them.
#pragma once
#include "tests/support/fenced_memory.h"
#include "tests/support/on_dsp.h"
#include "vision/core/helpers.h"
#include "vision/core/rows.h"
#include <csignal>
#include <cstdio>
#include <cstring>
#include <gtest/gtest.h>
#include <memory>
#include <random>
#include <type_traits>
#include <vector>

#ifdef __aarch64__
inline constexpr bool neon = true; // some SIMD versions have results of their own
#else
inline constexpr bool neon = false; // the SIMD versions are the portable ones
#endif

/// A test is a list of functions with their arguments:
///
///     using PixelArithmetic = Versions;
///     TEST_F(PixelArithmetic, SimdEqualsPortable)
///     {
///         SAME(zelAdds16_v2, a, w, h, stride(a), b, stride(b), pick(0, 1), d, stride(d));
///     }
///
/// Images a, b and c are read; d, e and f are written. They have w x h elements, or as many as a call says: d(3 * w, h).
/// stride(a) is the distance of their rows in bytes, different for each; b.like(a) is b with the stride of a. Everything else
/// goes to the function as it is.
class Versions : public testing::Test {
protected:
    Versions() : previous_(std::signal(SIGSEGV, reportFence)) {}
    ~Versions() override { std::signal(SIGSEGV, previous_); }

    enum Run { portableRun, simdRun, dspRun };

    struct Image {
        char name;
        u32 columns = ~0u, rows = ~0u; // ~0: the size of the call
        char strideOf = name;
        Image operator()(u32 columns, u32 rows) const { return {name, columns, rows, strideOf}; }
        Image like(Image other) const { return {name, columns, rows, other.name}; }
    };
    struct Stride {
        char name;
    };

    const Image a{'a'}, b{'b'}, c{'c'}, d{'d'}, e{'e'}, f{'f'};
    u32 w = 0, h = 0; // the size in turn

    static Stride stride(Image image) { return {image.name}; }

    /// One of the values, another one for each size.
    template <class T, class... Others> T pick(T first, Others... others)
    {
        const T all[] = {first, T(others)...};
        choices_ = std::max(choices_, std::size(all));
        return all[(turn_ ? turn_ : random_()) % std::size(all)];
    }

    /// Many sizes, and a few where each value of pick() has its turn.
    template <class Call> void forEachSize(Call call)
    {
        constexpr struct {
            u32 width, height;
        } special[] = {{1, 1}, {2, 2}, {5, 3}, {1, 9}, {9, 7}, {11, 11}, {33, 17}, {47, 3}, {2120, 5}};
        differs_ = false;
        choices_ = 1;
        for (gap_ = 0; gap_ < 2; ++gap_) {
            turn_ = 0;
            for (h = 1; h <= 5; ++h)
                for (w = 0; w <= 140 && !differs_; ++w) call();
            for (const auto& size : special)
                for (turn_ = 1; turn_ <= choices_ && !differs_; ++turn_) {
                    w = size.width;
                    h = size.height;
                    call();
                }
        }
    }

    template <class Result, class... Parameters, class... Arguments>
    void compare(const char* name, Result (*portable)(Parameters...), Result (*simd)(Parameters...), Arguments... arguments)
    {
        (prepare<Parameters>(arguments), ...);
        std::snprintf(running_, sizeof running_, "%s at %u x %u reads or writes beyond an image\n", name, w, h);
        const auto run = [&](auto function, Run version) {
            if (version == portableRun) zel::core::uCHelper();
            else zel::core::uVHelper();
            if constexpr (std::is_void_v<Result>) {
                function(value<Parameters>(arguments, version)...);
                return 0;
            } else {
                return function(value<Parameters>(arguments, version)...);
            }
        };
        const auto expected = run(portable, portableRun);
        const auto test = [&](auto function, Run version) {
            const auto result = run(function, version);
            if (std::memcmp(&expected, &result, sizeof result))
                fail(name, testing::Message() << versions[version] << " returns " << result << ", portable " << expected);
            (check<Parameters>(name, arguments, version), ...);
        };
        test(simd, simdRun);
        const auto remote = dsp_ ? onDsp(reinterpret_cast<zel::core::AnyFunction>(portable)) : nullptr;
        if (remote) test(reinterpret_cast<decltype(portable)>(remote), dspRun);
    }

private:
    static constexpr std::size_t guard = 64; // bytes before and behind what a function may write
    static constexpr const char* versions[] = {"portable", "SIMD", "the DSP"};

    /// A copy of an image for each version. Those that are only read are exactly as large as the image, between two fences.
    struct Buffer {
        std::size_t rowBytes, rows, stride, size;
        std::unique_ptr<u8[]> before, bytes[std::size(versions)];
        FencedMemory fenced[std::size(versions)];
        const u8* read[std::size(versions)];
    };

    static bool isWritten(Image image) { return image.name >= 'd'; }
    Buffer& bufferOf(char name) { return buffers_[name - 'a']; }

    template <class Parameter, class Argument> void prepare(const Argument& argument)
    {
        if constexpr (std::is_same_v<Argument, Image>) {
            using Element = std::remove_cv_t<std::remove_pointer_t<Parameter>>;
            Buffer& buffer = bufferOf(argument.name);
            buffer.rowBytes = (argument.columns == ~0u ? w : argument.columns) * sizeof(Element);
            buffer.rows = argument.rows == ~0u ? h : argument.rows;
            buffer.stride = buffer.rowBytes + gap_ * 8 * (argument.strideOf - 'a' + 1);
            buffer.size = buffer.rows && buffer.rowBytes ? (buffer.rows - 1) * buffer.stride + buffer.rowBytes : 0;
            const std::size_t margin = isWritten(argument) ? guard : 0;
            buffer.before.reset(new u8[buffer.size + 2 * margin]);
            fill<Element>(buffer.before.get(), buffer.size + 2 * margin);
            for (std::size_t version = 0; version < std::size(versions); ++version) {
                u8* copy;
                if (isWritten(argument)) {
                    buffer.bytes[version].reset(copy = new u8[buffer.size + 2 * margin]);
                } else {
                    const bool endsAtFence = gap_ == 0; // the other round begins at one
                    buffer.read[version] = copy = buffer.fenced[version].place(buffer.size, endsAtFence);
                }
                std::memcpy(copy, buffer.before.get(), buffer.size + 2 * margin);
            }
        }
    }
    /// Many extreme bytes; for floats fractions, large numbers and both zeros.
    template <class Element> void fill(u8* bytes, std::size_t size)
    {
        static const std::vector<u8> noise = [] {
            std::minstd_rand random;
            std::vector<u8> bytes(1 << 16);
            for (u8& byte : bytes) byte = random() % 3 ? u8(random() >> 8) : u8(-int(random() >> 8 & 1));
            if constexpr (std::is_floating_point_v<Element>)
                for (std::size_t i = 0; i < bytes.size(); i += sizeof(Element)) {
                    const Element scales[] = {0, -0.0f, 1, 0.001f, 0.37f, 1000, 3e6f};
                    const Element number = scales[random() % std::size(scales)] * Element(s32(random()) >> 20);
                    std::memcpy(&bytes[i], &number, sizeof number);
                }
            return bytes;
        }();
        for (std::size_t count; size; bytes += count, size -= count) {
            const std::size_t start = random_() % (noise.size() / sizeof(Element)) * sizeof(Element);
            count = std::min(size, noise.size() - start);
            std::memcpy(bytes, &noise[start], count);
        }
    }
    template <class Parameter, class Argument> Parameter value(const Argument& argument, Run version)
    {
        if constexpr (std::is_same_v<Argument, Image>) {
            const Buffer& buffer = bufferOf(argument.name);
            const u8* const first = isWritten(argument) ? &buffer.bytes[version][guard] : buffer.read[version];
            return reinterpret_cast<Parameter>(const_cast<u8*>(first));
        } else if constexpr (std::is_same_v<Argument, Stride>) return Parameter(bufferOf(argument.name).stride);
        else return static_cast<Parameter>(argument);
    }
    template <class Parameter, class Argument> void check(const char* name, const Argument& argument, Run version)
    {
        if constexpr (std::is_same_v<Argument, Image>) {
            if (!isWritten(argument) || differs_) return;
            // Both have to hold the portable image, and beside it what was there before.
            const Buffer& buffer = bufferOf(argument.name);
            u8 *const expected = buffer.before.get(), *const portable = buffer.bytes[portableRun].get();
            const u8* const other = buffer.bytes[version].get();
            for (std::size_t y = 0; buffer.size && y < buffer.rows; ++y)
                std::memcpy(expected + guard + y * buffer.stride, portable + guard + y * buffer.stride, buffer.rowBytes);
            const std::size_t size = buffer.size + 2 * guard;
            if (!std::memcmp(expected, portable, size) && !std::memcmp(expected, other, size)) return;
            std::size_t i = 0;
            while (expected[i] == portable[i] && expected[i] == other[i]) ++i;
            const std::size_t offset = i - guard; // huge in the guard before the image
            const bool inside = offset < buffer.size && offset % buffer.stride < buffer.rowBytes;
            fail(name, testing::Message() << "byte " << s64(offset) << " of " << argument.name
                                          << (inside ? "" : ", outside the image,") << " is " << int(other[i]) << " with "
                                          << versions[version] << ", portable " << int(portable[i]));
        }
    }

    void fail(const char* name, const testing::Message& what)
    {
        differs_ = true;
        ADD_FAILURE() << name << " at " << w << " x " << h << (gap_ ? " with" : " without") << " gaps: " << what;
    }

    /// Says which function has met a fence, and ends the program as it would have ended.
    static void reportFence(int signal)
    {
        if (write(STDERR_FILENO, running_, std::strlen(running_)) < 0) std::abort();
        std::signal(signal, SIG_DFL);
    }
    inline static char running_[200];

    std::shared_ptr<void> dsp_ = serveDsp ? serveDsp() : nullptr;
    void (*previous_)(int);
    Buffer buffers_[6];
    bool differs_;
    u32 gap_ = 0;
    std::size_t choices_, turn_ = 0; // the most values of a pick(), and which of them is used; 0: any
    std::minstd_rand random_;
};

#define SAME(function, ...) SAME_RESULTS(function##C, function##V, __VA_ARGS__)
#define SAME_RESULTS(portable, simd, ...) forEachSize([&] { compare(#portable, portable, simd, __VA_ARGS__); })
/// For a function without a SIMD version: the same results with the SIMD versions of the helpers that it calls.
#define SAME_HELPERS(function, ...) SAME_RESULTS(function, function, __VA_ARGS__)
