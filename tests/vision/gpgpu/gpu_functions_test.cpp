// Runs all GPU drivers and compares what they write with the CPU's versions.
#include "platform/log.h"
#include "vision/gpgpu/drivers.h"
#include "vision/gpgpu/frame.h"
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include <mutex>
#include <string>
#include <thread>

using namespace zel::gpu;

/// The lines of the log. Several threads write them.
static std::string logged;
static std::mutex logMutex;
static u32 timesLogged(std::string_view text)
{
    u32 count = 0;
    for (std::size_t at = 0; (at = logged.find(text, at)) != std::string::npos; ++at) ++count;
    return count;
}

namespace {

struct GpuFunctions : testing::Test {
    GpuFunctions()
    {
        logged.clear();
        receiveLog([](int, const char*, const char* text) {
            const std::lock_guard lock(logMutex);
            (logged += text) += '\n';
        });
        libLogPrint = 1;
    }
    ~GpuFunctions() override
    {
        libLogPrint = 0;
        receiveLog(nullptr);
    }
    void SetUp() override
    {
#ifdef __aarch64__
        if (zelGpuCreateSystem(0)) GTEST_SKIP() << "no OpenCL platform";
#else
        ASSERT_EQ(zelGpuCreateSystem(0), 0) << "no OpenCL platform: install pocl-opencl-icd";
#endif
    }
};

/// These need no GPU.
struct PlainGpuFunctions : GpuFunctions {
    void SetUp() override { zelGpuCreateSystem(0); }
};

} // namespace

// ---- Comparisons -----------------------------------------------------------------------------

static void addNoise(auto* data, u32 count)
{
    static thread_local u32 state = 1;
    for (u32 i = 0; i < count; ++i) {
        state = state * 1664525 + 1013904223;
        data[i] = u8(state >> 24);
    }
}

namespace {
/// Memory that both processors share, full of noise.
template <class T = u8> struct Block {
    explicit Block(u32 count) : data(static_cast<T*>(zelGpuMemAllocPro(count * sizeof(T), 16, nullptr)))
    {
        if (!data) throw std::bad_alloc();
        addNoise(data, count);
    }
    ~Block() { zelGpuMemFree(data); }
    Block(const Block&) = delete;
    Block& operator=(const Block&) = delete;
    operator T*() const { return data; }
    T* data;
};
} // namespace

/// The program's own memory. It ends with the last element, so that the address sanitizer notices a step beyond.
template <class T = u8> struct Plain {
    explicit Plain(u32 count) : data(new T[count]) { addNoise(data.get(), count); }
    operator T*() const { return data.get(); }
    std::unique_ptr<T[]> data;
};

static u32 countDifferences(const u8* one, const u8* other, u32 size, int tolerance)
{
    if (std::memcmp(one, other, size) == 0) return 0;
    u32 count = 0;
    for (u32 i = 0; i < size; ++i) count += std::abs(one[i] - other[i]) > tolerance;
    return count;
}

/// The driver and the CPU's version write the same, but for the tolerance and a few pixels on a limit, and nothing behind the
/// image. `call` gets one of them and the destination.
static void same(auto& driver, auto& cpu, u32 size, auto call, int tolerance = 0, u32 exceptions = 0,
                 int line = __builtin_LINE())
{
    size += 64;
    const Block one(size), other(size);
    std::memcpy(other, one, size);
    EXPECT_EQ(call(driver, one), 0) << "line " << line;
    call(cpu, other);
    EXPECT_LE(countDifferences(one, other, size, tolerance), exceptions) << "line " << line;
}

TEST_F(GpuFunctions, ConvertsColors)
{
    const u32 h = 37;
    u32 w = 156;
    const u32 srcStride = 3 * w + 5, dstStride = 3 * w + 2;
    const Block src(4 * (w + 16) * (h + 16));
    const auto packed = [&](auto& f, u8* dst) { return f(src, w, h, dst); };
    const auto strided = [&](auto& f, u8* dst) { return f(src, w, h, srcStride, dst, dstStride); };
    same(zelGpuColorYCrCbH1V1toRGB888u8, zelColorYCrCbH1V1toRGB888u8V, 3 * w * h, packed);
    same(zelGpuColorYCrCbH1V2toRGB888u8, zelColorYCrCbH1V2toRGB888u8V, 3 * w * h, packed);
    same(zelGpuColorYCrCbH2V1toRGB888u8, zelColorYCrCbH2V1toRGB888u8V, 3 * w * h, packed);
    same(zelGpuColorYCrCbH2V2toRGB888u8, zelColorYCrCbH2V2toRGB888u8V, 3 * w * h, packed);
    same(zelGpuColorRGB888toYCrCbu8, zelColorRGB888toYCrCbu8V, dstStride * h, strided);
    same(zelGpuColorRGB888ToGrayu8, zelColorRGB888ToGrayu8V, dstStride * h, strided);

    const auto rgb565 = [&](const u8* s, u32 w, u32 h, u8* dst) {
        zelColorYUV420toRGB565u8V(s, w, h, reinterpret_cast<u32*>(dst));
    };
    const auto rgba = [&](const u8* s, u32 w, u32 h, u8* dst) {
        zelColorYCrCb420PseudoPlanarToRGB8888u8V(s, w, h, w, w, reinterpret_cast<u32*>(dst), 4 * w);
    };
    for (w = 102; w > 100; --w) {
        same(zelGpuColorYUV420toRGB565u8, rgb565, 2 * w * h, packed);
        same(zelGpuColorYUV420toRGB8888u8, rgba, 4 * w * h, packed);
    }
}

TEST_F(GpuFunctions, ReachesEveryPixelOfLargeImages)
{
    for (const u32 w : {1000u, 1004u, 1008u}) {
        const Block src(3 * w * 1000);
        same(zelGpuColorRGB888ToGrayu8, zelColorRGB888ToGrayu8V, w * 1000,
             [&](auto& f, u8* dst) { return f(src, w, 1000, 3 * w, dst, w); });
    }
}

TEST_F(GpuFunctions, Warps)
{
    const u32 w = 70, h = 50, dw = 64, dh = 40;
    const Block src(3 * 80 * h);
    const f32 perspective[] = {0.9f, 0.1f, -3, -0.05f, 1.1f, 2, 0.0005f, 0.0002f, 1};
    const auto warp = [&](u32 channels) {
        return [&, channels](auto& f, u8* dst) { return f(src, w, h, 80 * channels, dst, dw, dh, 72 * channels, perspective); };
    };
    same(zelGpuWarpPerspectiveu8, zelWarpPerspectiveu8_v2V, 72 * dh, warp(1), 1, 8);
    same(zelGpu3ChannelWarpPerspectiveu8, zel3ChannelWarpPerspectiveu8_v2V, 3 * 72 * dh, warp(3), 1, 24);
    const f32 horizon[] = {1, 0, 0, 0, 1, 0, 0, 0.05f, -1}; // a row where the divisor is 0
    EXPECT_TRUE(zelGpuWarpPerspectiveu8(src, w, h, 80, Block(72 * dh), dw, dh, 72, horizon) == 0);

    const f32 tilted[] = {0.890625f, 0.109375f, -3, -0.046875f, 1.109375f, 2}, lastColumn[] = {1, 0, 1 - f32(dw), 0, 1, 0};
    const Block<u32> border(2 * dh);
    u32 expected[2 * dh];
    for (const zelInterpolationType interpolation : {ZELVI_INTERP_NEAREST, ZELVI_INTERP_BILINEAR})
        for (const f32* const affine : {tilted, lastColumn}) {
            const auto clipped = [&](u32* spans) {
                return [&, spans](auto& f, u8* dst) { return f(src, w, h, 80, affine, dst, dw, dh, 72, spans, interpolation); };
            };
            same(zelGpuTransformAffineClippedu8_v2, zelTransformAffineClippedu8_v2V, 72 * dh, clipped(nullptr), 1, 3);
            const Block one(72 * dh), other(72 * dh);
            EXPECT_TRUE(clipped(border)(zelGpuTransformAffineClippedu8_v2, one) == 0);
            clipped(expected)(zelTransformAffineClippedu8_v2V, other);
            EXPECT_TRUE(std::memcmp(border, expected, sizeof expected) == 0);
        }
}

/// With their 16 fraction bits these positions don't fit into 32 bits.
TEST_F(GpuFunctions, WarpFromFarAway)
{
    const u32 w = 40000, h = 8, dw = 512;
    const Block src(w * h);
    const f32 steep[] = {256, 0, 0, 0, 1, 0}, downwards[] = {1, 0, 0, 256, 1, 0}, moved[] = {256, 0, -100000, 0, 1, 0};
    for (const zelInterpolationType interpolation : {ZELVI_INTERP_NEAREST, ZELVI_INTERP_BILINEAR}) {
        const auto by = [&](const f32* matrix) {
            return [&, matrix](auto& f, u8* dst) { return f(src, w, h, w, matrix, dst, dw, h, dw, nullptr, interpolation); };
        };
        same(zelGpuTransformAffineClippedu8_v2, zelTransformAffineClippedu8_v2V, dw * h, by(steep));
        same(zelGpuTransformAffineClippedu8_v2, zelTransformAffineClippedu8_v2V, dw * h, by(downwards));
        same(zelTransformAffineClippedu8_v2G, zelTransformAffineClippedu8_v2V, dw * h, by(moved));
    }
}

TEST_F(GpuFunctions, CutsOutPatches)
{
    const u32 w = 70, h = 50;
    const Block src(80 * h), small(64);
    const s32 fixed[] = {24 * 65536 + 777, 14 * 65536 + 12345};
    const s32 turned[] = {60000, -5000, 5000, 60000}, identity[] = {65536, 0, 0, 65536};
    const auto fixedPatch = [&](const s32* middle, const s32* matrix) {
        return [=, &src](auto& f, u8* dst) { return f(src, w, h, 80, middle, matrix, dst, 8); };
    };
    same(zelGpuTransformAffine8x8u8, zelTransformAffine8x8u8V, 64, fixedPatch(fixed, turned), 2);
    const s32 corner[] = {4 * 65536, 4 * 65536}, outside[] = {3 * 65536, 4 * 65536}, last[] = {66 * 65536, 46 * 65536};
    same(zelGpuTransformAffine8x8u8, zelTransformAffine8x8u8V, 64, fixedPatch(corner, identity));
    same(zelGpuTransformAffine8x8u8, zelTransformAffine8x8u8V, 64, fixedPatch(last, identity));
    EXPECT_TRUE(fixedPatch(outside, identity)(zelGpuTransformAffine8x8u8, small) == 1);
    EXPECT_EQ(timesLogged("pos x=-65536,y=0   posR x=393216,y=0 "), 1u);
    const s32 wrapping[] = {1 << 30, 0, 0, 1 << 30}; // four steps are 2^32
    EXPECT_TRUE(fixedPatch(corner, wrapping)(zelGpuTransformAffine8x8u8, small) == 1);

    const f32 middle[] = {30.3f, 20.7f}, matrix[] = {0.9f, -0.1f, 0.1f, 0.9f}, edge[] = {62.5f, 20};
    const auto patch = [&](const f32* position) {
        return [=, &src](auto& f, u8* dst) { return f(src, w, h, 80, position, matrix, dst, 17, 12, 20); };
    };
    same(zelGpuTransformAffineu8, zelTransformAffineu8_v2V, 20 * 12, patch(middle), 1);
    EXPECT_TRUE(patch(edge)(zelGpuTransformAffineu8, Block(240)) == 1 && timesLogged("out of image ") == 1);
}

TEST_F(GpuFunctions, Remaps)
{
    const u32 w = 50, h = 40, dw = 36, dh = 30;
    const Block src(208 * h);
    const Block<f32> mapX(38 * dh), mapY(38 * dh);
    for (u32 i = 0; i < 38 * dh; ++i) {
        mapX[i] = mapX[i] / 4.5f - 3;
        mapY[i] = mapY[i] / 5.5f - 3;
    }
    const f32 awkward[] = {-0.5f, 2.5f, INFINITY, NAN, 3e9f};
    std::ranges::copy(awkward, mapX.data);
    const auto call = [&](auto& f, u8* dst) { return f(src, w, h, 208, dst, dw, dh, 160, mapX, mapY, 152); };
    same(zelGpuRemapRGBA8888NNu8, zelRemapRGBA8888NNu8V, 160 * dh, call, 0, 4);
}

TEST_F(GpuFunctions, Filters)
{
    for (const auto& size : {std::pair{10u, 10u}, {23u, 17u}, {84u, 17u}}) {
        const u32 w = size.first, h = size.second;
        const Block src(88 * h);
        const auto call = [&](auto& f, u8* dst) { return f(src, w, h, 88, dst, 90); };
        same(zelGpuBoxFilter3x3u8, zelBoxFilter3x3u8V, 90 * h, call);
        same(zelGpuBoxFilter5x5u8, zelBoxFilter5x5u8V, 90 * h, call);
        same(zelGpuBoxFilter11x11u8, zelBoxFilter11x11u8V, 90 * h, call);
        same(zelGpuBilateralFilter5x5u8, zelBilateralFilter5x5u8V, 90 * h, call, 1);
    }
}

TEST_F(GpuFunctions, FindsCorners)
{
    u32 found[2][2000], count[2];
    for (const auto& [w, stride] : {std::pair{64u, 64u}, {61u, 72u}, {10u, 64u}})
        for (const s32 threshold : {0, 1000, 200000}) {
            const Block src(stride * 50);
            const u32 room = threshold ? 1000 : 10;
            EXPECT_TRUE(zelGpuCornerHarrisu8(src, w, 50, stride, 3, found[0], room, &count[0], threshold) == 0);
            zelCornerHarrisu8V(src, w, 50, stride, 3, found[1], room, &count[1], threshold);
            EXPECT_TRUE(count[0] == count[1] && std::memcmp(found[0], found[1], 8 * count[0]) == 0);
        }

    // The pixels around the corners of a drawn chessboard respond alike.
    constexpr u32 side = 64, field = 16;
    const Block board(side * side);
    for (u32 i = 0; i < side * side; ++i) board[i] = (i / side / field + i % side / field) % 2 ? 200 : 40;
    EXPECT_EQ(zelGpuCornerHarrisu8(board, side, side, side, 5, found[0], 1000, &count[0], 100), 0);
    EXPECT_EQ(count[0], 9u);
}

// ---- The functions ---------------------------------------------------------------------------

/// A function's GPU version writes what its CPU version writes, with so many warnings. `call` gets one of them and the images.
template <class Memory>
static void sameFunction(auto& gpu, auto& cpu, u32 srcSize, u32 dstSize, auto call, u32 warnings, int tolerance = 0,
                         int line = __builtin_LINE())
{
    const Memory src(srcSize), one(dstSize), other(dstSize);
    std::memcpy(other, one, dstSize);
    logged.clear();
    call(gpu, src, one);
    EXPECT_EQ(timesLogged("Warning"), warnings) << "line " << line;
    call(cpu, src, other);
    EXPECT_EQ(countDifferences(one, other, dstSize, tolerance), 0u) << "line " << line;
}

/// Calls all functions and their CPU versions with images in one kind of memory. `warnings`: those of a call.
template <template <class> class Memory> static void testAll(u32 warnings)
{
    using Image = Memory<u8>;
    constexpr u32 w = 16, h = 16, size = w * h;

    const auto packed = [](auto& f, const u8* src, u8* dst) { f(src, w, h, dst); };
    sameFunction<Image>(zelColorYCrCbH1V1toRGB888u8G, zelColorYCrCbH1V1toRGB888u8V, 3 * size, 3 * size, packed, warnings);
    sameFunction<Image>(zelColorYCrCbH1V2toRGB888u8G, zelColorYCrCbH1V2toRGB888u8V, 2 * size, 3 * size, packed, warnings);
    sameFunction<Image>(zelColorYCrCbH2V1toRGB888u8G, zelColorYCrCbH2V1toRGB888u8V, 2 * size, 3 * size, packed, warnings);
    sameFunction<Image>(zelColorYCrCbH2V2toRGB888u8G, zelColorYCrCbH2V2toRGB888u8V, 3 * size / 2, 3 * size, packed, warnings);
    const auto rgb565 = [](auto& f, const u8* src, u8* dst) { f(src, w, h, reinterpret_cast<u32*>(dst)); };
    sameFunction<Image>(zelColorYUV420toRGB565u8G, zelColorYUV420toRGB565u8V, 3 * size / 2, 2 * size, rgb565, warnings);
    for (const u32 gap : {0, 4}) { // only packed images are for the GPU
        const auto rgba = [=](auto& f, const u8* src, u8* dst) {
            f(src, w, h, w + gap, w + gap, reinterpret_cast<u32*>(dst), 4 * w + gap);
        };
        sameFunction<Image>(zelColorYCrCb420PseudoPlanarToRGB8888u8G, zelColorYCrCb420PseudoPlanarToRGB8888u8V,
                            3 * (w + gap) * h / 2, (4 * w + gap) * h, rgba, 0);
    }

    const auto filter = [](u32 srcStride, u32 dstStride) {
        return [=](auto& f, const u8* src, u8* dst) { f(src, w, h, srcStride, dst, dstStride); };
    };
    sameFunction<Image>(zelColorRGB888toYCrCbu8G, zelColorRGB888toYCrCbu8V, 3 * size, 3 * size, filter(3 * w, 3 * w), warnings);
    sameFunction<Image>(zelColorRGB888ToGrayu8G, zelColorRGB888ToGrayu8V, 3 * size, size, filter(3 * w, w), warnings);
    sameFunction<Image>(zelBilateralFilter5x5u8G, zelBilateralFilter5x5u8V, size, size, filter(w, w), 0, 1);
    sameFunction<Image>(zelBoxFilter3x3u8G, zelBoxFilter3x3u8V, size, size, filter(w, w), warnings);
    sameFunction<Image>(zelBoxFilter5x5u8G, zelBoxFilter5x5u8V, size, size, filter(w, w), warnings);
    sameFunction<Image>(zelBoxFilter11x11u8G, zelBoxFilter11x11u8V, size, size, filter(w, w), warnings);

    const f32 moved[] = {1, 0, 3, 0, 1, 2, 0, 0, 1}, affine[] = {1, 0, 3, 0, 1, 2};
    const auto warp = [&](auto& f, const u8* src, u8* dst) { f(src, w, h, dst, w, h, moved); };
    const auto warp2 = [&](u32 stride) {
        return [&, stride](auto& f, const u8* src, u8* dst) { f(src, w, h, stride, dst, w, h, stride, moved); };
    };
    sameFunction<Image>(zelWarpPerspectiveu8G, zelWarpPerspectiveu8V, size, size, warp, warnings);
    sameFunction<Image>(zelWarpPerspectiveu8_v2G, zelWarpPerspectiveu8_v2V, size, size, warp2(w), warnings);
    sameFunction<Image>(zel3ChannelWarpPerspectiveu8G, zel3ChannelWarpPerspectiveu8V, 3 * size, 3 * size, warp, warnings);
    sameFunction<Image>(zel3ChannelWarpPerspectiveu8_v2G, zel3ChannelWarpPerspectiveu8_v2V, 3 * size, 3 * size, warp2(3 * w),
                        warnings);

    const Memory<u32> border(2 * h);
    const auto clipped = [&](auto... interpolation) {
        return [&, interpolation...](auto& f, const u8* src, u8* dst) {
            f(src, w, h, w, affine, dst, w, h, w, border, interpolation...);
            std::memcpy(dst + size, border, 8 * h);
        };
    };
    sameFunction<Image>(zelTransformAffineClippedu8G, zelTransformAffineClippedu8V, size, size + 8 * h, clipped(), warnings);
    sameFunction<Image>(zelTransformAffineClippedu8_v2G, zelTransformAffineClippedu8_v2V, size, size + 8 * h,
                        clipped(ZELVI_INTERP_NEAREST), warnings);

    const s32 middle[] = {8 << 16, 7 << 16}, identity[] = {65536, 0, 0, 65536};
    const f32 middle2[] = {8, 7}, identity2[] = {1, 0, 0, 1};
    const auto patch = [&](auto& f, const u8* src, u8* dst) { f(src, w, h, w, middle, identity, dst, 8); };
    const auto patch2 = [&](auto& f, const u8* src, u8* dst) { f(src, w, h, w, middle2, identity2, dst, 8, 8, 8); };
    sameFunction<Image>(zelTransformAffine8x8u8G, zelTransformAffine8x8u8V, size, 64, patch, warnings);
    sameFunction<Image>(zelTransformAffineu8_v2G, zelTransformAffineu8_v2V, size, 64, patch2, warnings);

    const Memory<f32> mapX(size), mapY(size);
    for (u32 i = 0; i < size; ++i) { // mirrored, the first column outside
        mapX[i] = f32(w - i % w);
        mapY[i] = f32(i / w);
    }
    const auto remap = [&](auto& f, const u8* src, u8* dst) { f(src, w, h, 4 * w, dst, w, h, 4 * w, mapX, mapY, 4 * w); };
    sameFunction<Image>(zelRemapRGBA8888NNu8G, zelRemapRGBA8888NNu8V, 4 * size, 4 * size, remap, warnings);

    const auto corners = [](auto& f, const u8* src, u8* dst) {
        u32* const list = reinterpret_cast<u32*>(dst);
        f(src, w, h, w, 0, list + 1, 4, list, 0);
    };
    sameFunction<Image>(zelCornerHarrisu8G, zelCornerHarrisu8V, size, 36, corners, warnings);
}
TEST_F(GpuFunctions, AnswerLikeTheCpu) { testAll<Block>(0); }
TEST_F(PlainGpuFunctions, AnswerLikeTheCpu) { testAll<Plain>(1); }

// ---- The frame -------------------------------------------------------------------------------

TEST_F(GpuFunctions, LeavesTheRestToTheCpu)
{
    const u32 w = 28, h = 20;
    const Block src(32 * h), dst(32 * h);
    u8 plain[32 * h], expected[32 * h];
    const auto box = [&](auto& f, u8* to, u32 stride = 32) { return f(src, w, h, stride, to, 32); };
    EXPECT_TRUE(box(zelGpuBoxFilter3x3u8, dst) == 0);
    EXPECT_TRUE(box(zelGpuBoxFilter3x3u8, plain) == notShared && box(zelGpuBoxFilter3x3u8, dst + 32) == notShared);
    EXPECT_TRUE(box(zelGpuBoxFilter3x3u8, dst, 65536) == refused && box(zelGpuBoxFilter3x3u8, dst, 27) == refused);
    EXPECT_TRUE(box(zelGpuBoxFilter3x3u8, src) == failed(CL_INVALID_VALUE)); // a block can't be lent twice
    EXPECT_TRUE(box(zelGpuBoxFilter3x3u8, dst) == 0);
    EXPECT_EQ(zelGpuBoxFilter3x3u8(src, 4, h, 32, dst, 32), refused);
    EXPECT_EQ(zelGpuBoxFilter11x11u8(src, w, 9, 32, dst, 32), refused);
    EXPECT_EQ(zelGpuColorYCrCbH1V2toRGB888u8(src, 7, 8, dst), refused);

    std::memset(plain, 7, sizeof plain);
    std::memset(expected, 7, sizeof expected);
    zelBilateralFilter5x5u8G(src, w, 7, 32, plain, 32); // too low for the GPU
    zelBilateralFilter5x5u8V(src, w, 7, 32, expected, 32);
    EXPECT_TRUE(std::memcmp(plain, expected, sizeof plain) == 0);
}

TEST_F(GpuFunctions, SharesMemory)
{
    std::vector<void*> blocks;
    while (void* const block = zelGpuMemAllocPro(1, 4096, nullptr)) blocks.push_back(block);
    EXPECT_TRUE(blocks.size() == 128);
    EXPECT_TRUE(zelGpuMemFree(blocks[5]) == 0 && zelGpuMemFree(blocks[5]) == -1 && zelGpuMemFree(nullptr) == -1);
    EXPECT_TRUE(zelGpuMemFree(static_cast<u8*>(blocks[6]) + 1) == -1);
    blocks[5] = zelGpuMemAllocPro(5000, 16, nullptr);
    EXPECT_TRUE(blocks[5] && !zelGpuMemAllocPro(1, 16, nullptr));

    zelGpuDestroySystem();
    EXPECT_TRUE(!zelGpuMemAllocPro(1, 16, nullptr) && !_gpuGetCLBuf(blocks[5]));
    std::memset(blocks[5], 1, 5000); // still the CPU's
    EXPECT_TRUE(zelGpuMemFree(blocks[5]) == 0);
    EXPECT_TRUE(zelGpuCreateSystem(0) == 0 && !_gpuGetCLBuf(blocks[6]));
    blocks.erase(blocks.begin() + 5);
    for (void* block : blocks) EXPECT_TRUE(zelGpuMemFree(block) == 0);
}

/// Programs from binaries: the first set is damaged, the second holds a single kernel. Then the text again.
TEST_F(GpuFunctions, TakesBinaries)
{
    const char* text = "kernel void FilterErode3x3u8C() {}";
    const ClBundle& gpu = *_gpuGetClBundle();
    cl_int code;
    const Program program = create<Program>(code, opencl().clCreateProgramWithSource, gpu.context.get(), 1, &text, nullptr);
    opencl().clBuildProgram(program.get(), 1, &gpu.device, nullptr, nullptr, nullptr);
    const OpenClFunction<decltype(clGetProgramInfo)> getProgramInfo{opencl().library, "clGetProgramInfo"};
    std::size_t size;
    getProgramInfo(program.get(), CL_PROGRAM_BINARY_SIZES, sizeof size, &size, nullptr);
    std::string binary(size, 0);
    char* place = binary.data();
    getProgramInfo(program.get(), CL_PROGRAM_BINARIES, sizeof place, &place, nullptr);

    binarySets.resize(2);
    binarySets[0].fill("damaged");
    binarySets[1].fill(binary);
    zelGpuDestroySystem();
    EXPECT_TRUE(zelGpuCreateSystem(1) == 0);
    EXPECT_TRUE(Kernel(_gpuCreateKernel(kernelNamed("FilterErode3x3u8C"), &code)) && code == 0);
    EXPECT_TRUE(!_gpuCreateKernel(kernelNamed("Box3x3u8_32_2"), &code) && code == CL_INVALID_KERNEL_NAME);
    zelGpuDestroySystem();
    EXPECT_TRUE(zelGpuCreateSystem(0) == 0);
}

static void inFourThreads(auto work)
{
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) threads.emplace_back(work);
    for (std::thread& thread : threads) thread.join();
}

/// Each thread has blocks of its own, and finds the corners of a square.
TEST_F(GpuFunctions, ServesSeveralThreads)
{
    inFourThreads([] {
        const u32 w = 24, h = 21;
        const Block src(w * h), dst(w * h);
        std::memset(src, 0, w * h);
        for (u32 y = 8; y < 13; ++y) std::memset(src + y * w + 8, 255, 5);
        const u32 square[] = {8, 8, 12, 8, 8, 12, 12, 12};
        for (int i = 0; i < 20; ++i) {
            u32 corners[20] = {}, count = 0;
            EXPECT_EQ(zelGpuCornerHarrisu8(src, 21, h, w, 5, corners, 10, &count, 1000), 0);
            EXPECT_TRUE(count == 4 && std::memcmp(corners, square, sizeof square) == 0) << count;
            EXPECT_EQ(zelGpuBoxFilter3x3u8(src, w, h, w, dst, w), 0);
            EXPECT_TRUE(dst[10 * w + 10] == 255 && dst[7 * w + 7] == 28);
        }
    });
}

TEST_F(GpuFunctions, StartForAllThreadsAtOnce)
{
    zelGpuDestroySystem();
    inFourThreads([] {
        EXPECT_EQ(zelGpuCreateSystem(0), 0);
        const Block own(100); // a thread that is told of a GPU can use it
    });
}

/// Two calls that read the same frame. The second one works on the CPU.
TEST_F(GpuFunctions, LendABlockToOneCallAtATime)
{
    const u32 w = 64, h = 48;
    const Block frame(w * h), result(w * h);
    std::memset(frame, 9, w * h);
    GpuPtrEntry* const blocks[] = {_gpuGetCLBuf(frame)};
    std::atomic<int> borrowers = 0;
    inFourThreads([&] {
        for (int i = 0; i < 5000; ++i) {
            const Loan loan(blocks, {});
            if (loan.failure) continue;
            EXPECT_EQ(++borrowers, 1);
            --borrowers;
        }
    });
    const auto filter = [&](auto& function) { return function(frame, w, h, w, result, w); };
    {
        const Loan loan(blocks, {});
        EXPECT_NE(filter(zelGpuBoxFilter11x11u8), 0);
        filter(zelBoxFilter11x11u8G);
        EXPECT_EQ(result[h / 2 * w + w / 2], 9);
    }
    EXPECT_EQ(filter(zelGpuBoxFilter11x11u8), 0);
}

// ---- Helpers ---------------------------------------------------------------------------------

TEST_F(PlainGpuFunctions, JoinsBuildOptions)
{
    const struct {
        u32 mask;
        const char* text;
    } cases[] = {
        {0, ""},
        {2, " -cl-fast-relaxed-math -D USETEXTURE"},
        {0x41, " -cl-fast-relaxed-math -cl-mad-enable"},
        {0xFC02, " -cl-fast-relaxed-math -D USETEXTURE"},
    };
    for (const auto& c : cases) {
        char text[64] = "";
        EXPECT_EQ(_gpuGetBuildOptionLen(c.mask), int(std::strlen(c.text)) + (c.mask != 0)) << c.mask;
        _gpuGetBuildOptionStr(c.mask, text, _gpuGetBuildOptionLen(c.mask));
        EXPECT_STREQ(text, c.text);
    }
    EXPECT_EQ(_gpuLoadKernelFile(1, std::string(2000, 'x').c_str()).bytes, nullptr);
}

TEST_F(PlainGpuFunctions, ChoosesWorkGroups)
{
    const u32 groups[][3] = {{3, 1, 1}, {4, 2, 2}, {13, 3, 4}, {31, 6, 4}, {48, 6, 8}, {100, 8, 8}};
    for (const auto& [limit, x, y] : groups) {
        u32 first, second;
        _gpuSetLocalWorkSize(limit, &first, &second);
        EXPECT_TRUE(first == x && second == y) << limit;
    }
    for (const auto& [count, expected] : {std::pair{3u, 2u}, {4u, 4u}, {5u, 8u}, {16u, 16u}, {40u, 32u}, {64u, 64u}}) {
        u64 size;
        _gpuCreateGroupSize1D(count, &size);
        EXPECT_EQ(size, expected) << count;
    }
    u64 x = 32, y = 16, high = 300;
    EXPECT_TRUE(_gpuCreateGroupSize2D(256, &x, &y) == 0 && x == 16 && y == 16);
    EXPECT_EQ(_gpuCreateGroupSize2D(256, &x, &high), -1);
}

TEST_F(GpuFunctions, LendsWorkingMemory)
{
    ClBundle* const gpu = _gpuGetClBundle();
    BufferObject small = _gpuGetBufferObjectFromCache(4296704), large = _gpuGetBufferObjectFromCache(4296705);
    EXPECT_TRUE(small.size == 4296704 && large.size == 35389440);
    const char text[] = "rows with gaps";
    char back[sizeof text] = "";
    EXPECT_EQ(_gpuInitializeMembufFromSrc(gpu, &small, text, sizeof text), 0);
    EXPECT_EQ(_gpuCopyResultBuff(gpu, &small, back, sizeof back), 0);
    EXPECT_STREQ(back, text);
    EXPECT_EQ(_gpuInitializeMembufFromDst(gpu, &small, "ROWS WITH", 4, 5, 2), 0);
    EXPECT_EQ(_gpuCopyResultBuff(gpu, &small, back, sizeof back), 0);
    EXPECT_STREQ(back, "ROWS WITH gaps");
    EXPECT_EQ(_gpuCopyResultBuff(gpu, &small, back, small.size + 1), -1);
    EXPECT_EQ(_gpuInitializeMembufFromSrc(gpu, &small, text, -1), -1);
    EXPECT_TRUE(_gpuReleaseSingleBufferObjectFromCache(&small) == 0 && _gpuReleaseSingleBufferObjectFromCache(&small) == -1);
    EXPECT_EQ(_gpuReleaseSingleBufferObjectFromCache(&large), 0);

    ImageObject image = _gpuGetImageObjectFromCache(20, 10, {CL_RGBA, CL_UNSIGNED_INT8});
    EXPECT_TRUE(image.mem && image.size == 800);
    EXPECT_TRUE(_gpuReleaseSingleImageObjectFromCache(&image) == 0 && _gpuReleaseSingleImageObjectFromCache(&image) == -1);
}

TEST_F(GpuFunctions, SharesImages)
{
    const cl_image_format rgba{CL_RGBA, CL_UNSIGNED_INT8}, unknown{1, CL_UNSIGNED_INT8};
    const struct {
        int width, height, depth, rowPitch;
        u32 size;
    } cases[] = {{640, 480, 1, 0, 1228800}, {16, 8, 3, 0, 1536}, {16, 100, 1, 256, 25600}};
    for (const auto& c : cases) {
        void* const image = zelGpuImageAlloc(c.width, c.height, c.depth, c.rowPitch, 0, &rgba);
        ASSERT_TRUE(image) << c.size;
        std::memset(image, 1, c.size);
        EXPECT_EQ(_gpuGetCLBuf(image), nullptr); // no buffer for a driver
        GpuPtrEntry entry = _gpuSearchRemovePtrlist(image);
        EXPECT_EQ(entry.size, c.size);
        EXPECT_EQ(_gpuAddPtrlist(image, entry.clBuffer.get(), entry.size, &entry.ion), 0);
        entry.clBuffer.release();
        EXPECT_EQ(zelGpuMemFree(image), 0);
    }
    EXPECT_EQ(zelGpuImageAlloc(16, 16, 1, 0, 0, &unknown), nullptr);
    EXPECT_EQ(zelGpuImageAlloc(32768, 32768, 1, 0, 0, &rgba), nullptr);
}
