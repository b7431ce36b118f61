// Runs vision functions on a 1920 x 1080 image, for tools that count their instructions or measure their time.
//
//     vision_bench --list          prints the names of the operations
//     vision_bench OPERATION N     runs one N times on one thread
#include "framework/graph/kernel_record.h"
#include "kernels/pixels/arithmetic.h"
#include "kernels/pixels/color.h"
#include "kernels/pixels/depth.h"
#include "kernels/pixels/suppression.h"
#include "kernels/standard/tensors.h"
#include "vision/core/rows.h"
#include "vision/reference/filters/rank.h"
#include "vision/reference/mathematics/fft_steps.h"
#include "zel/zel.h"
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <vector>

// Looks up one operation by name in a table and calls its function pointer N times, on inputs made
// in memory from fixed seeds. The static objects are built in the order of their declaration
// before main starts, and later ones read earlier ones: bright and patch need photo, tree needs a,
// and voxels needs blocks, so the order of declarations matters. Results go to shared buffers,
// mostly d, which are not restored between runs. Since the setup also happens for each start of
// the program, comparing two values of N separates its cost from that of an operation.
constexpr u32 w = 1920, h = 1080, framePixels = w * h;

// Functions of kernels.
ZEL_API u32 halfScaleGaussian(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, s32 kernelSize, u8* dst,
                              u32 dstStride, zelBorderType border, u8 borderValue);
ZEL_API u32 laplacianpyramidu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 levels,
                               zelPyramidLevel_v2* table, u8* dst, u32 dstWidth, u32 dstHeight, u32 dstStride);
ZEL_API u32 fastcornersu8(contextMode mode, const u8* src, u32 width, u32 height, u32 srcStride, u32 threshold,
                          u32 nonMaxSuppression, u32 capacity, u32* numCorners, vx_keypoint_t* corners);

/// Noise, as an image of any type.
class Image {
public:
    // The compiler picks T from the parameter that an image is passed to, so the same memory
    // serves as u8, s16, f32 or void without a cast at the call. The size does not travel with the
    // pointer: each call must keep its strides and heights within memory_. Where no parameter type
    // settles T, a static_cast names it, as in copyOfBright.
    template <class T> operator T*() { return reinterpret_cast<T*>(memory_.data()); }

private:
    // Makes the next stretch of one pseudo-random sequence, long enough for one image.
    static std::vector<u64> noise()
    {
        // Kept between calls, so that a, b, c and d continue one sequence and differ from each
        // other, yet hold the same numbers in each start of the program.
        static u64 random = 1;
        // Eight bytes for each pixel and a margin: 1928 * 1088 words are 16,781,312 bytes. The
        // margin is needed, as the transform of 2048 x 1024 numbers with 8 bytes each fills
        // 16,777,216 of them. A larger operation needs a larger buffer here.
        std::vector<u64> words((w + 8) * (h + 8));
        for (u64& word : words) {
            // Unsigned arithmetic wraps at 2^64, which is the modulus of this linear congruential
            // generator.
            random = random * 6364136223846793005 + 1442695040888963407;
            // The shift binds tighter than the exclusive or. It mixes the upper half into the
            // lower one, because the low bits of such a generator repeat quickly: the lowest bit
            // of random merely alternates.
            word = random ^ random >> 32;
        }
        return words;
    }
    // The initializer runs once for each Image, so constructing one is what advances the sequence.
    std::vector<u64> memory_ = noise();
};
// Images are both sources and destinations. Some operations write to a, b or c too, for example
// the contour searches through copyOfBright, so what these hold after a run need not be noise any
// more.
static Image a, b, c, d;

/// A turn to the left, as maps and as matrices.
static struct Turn {
    // Fills the maps from the affine matrix, so that remapping and affine warping read the same
    // places of the source. The vectors have their size already, since member initializers run
    // before this body.
    Turn()
    {
        for (u32 y = 0; y < h; ++y)
            for (u32 x = 0; x < w; ++x) {
                // For the pixel (100, 200) the maps hold x = 99.50 - 19.97 + 60 = 139.53 and y =
                // 9.98 + 199.00 - 90 = 118.98. The pixel (0, 0) gets (60, -90), which is outside
                // the image, so the functions also meet places without source pixels.
                mapX[y * w + x] = affine[0] * f32(x) + affine[1] * f32(y) + affine[2];
                mapY[y * w + x] = affine[3] * f32(x) + affine[4] * f32(y) + affine[5];
            }
    }
    // Cosine and sine. Within Turn this c hides the image of the same name; elsewhere it is
    // written Turn::c. Being constexpr, both can also be used in pose.
    static constexpr f32 c = 0.995004f, s = 0.0998334f; // 0.1 radians
    // Rows of three numbers. The third row of perspective gives the divisor, which grows from 1 at
    // (0, 0) to 1 + 0.01919 + 0.02158 = 1.04077 at (1919, 1079), so it stays well away from zero
    // inside the image.
    static constexpr f32 affine[6] = {c, -s, 60, s, c, -90}, perspective[9] = {c, -s, 60, s, c, -90, 1e-5f, 2e-5f, 1};
    // mapY copies mapX to get the same size, so mapX has to be declared first. Several operations
    // also use the maps as plain f32 images with 4 * w bytes to a row.
    std::vector<f32> mapX = std::vector<f32>(w * h), mapY = mapX;
} turn;

/// Blocks of different brightness under a little noise: corners, edges and flat parts as on photographs.
static const std::vector<u8> photo = [] {
    std::vector<u8> pixels;
    // A fixed seed gives the same photo in each start, and so the same number of corners and
    // contours to work on.
    u32 random = 12345;
    for (u32 y = 0; y < h; ++y)
        for (u32 x = 0; x < w; ++x) {
            random = random * 1664525 + 1013904223;
            // Blocks are 48 x 40 pixels. For (100, 50) the block gives (2 * 37 + 1 * 91) % 160 =
            // 5, then come 40, a slow slope of 150 / 96 = 1 and noise from 0 to 7, so the pixel is
            // between 46 and 53. The largest sum is 159 + 40 + 31 + 7 = 237, so the limit of 255
            // only matters if these numbers change.
            pixels.push_back(u8(std::min((x / 48 * 37 + y / 40 * 91) % 160 + 40 + (x + y) / 96 + (random >> 29), 255u)));
        }
    return pixels;
}();
// Takes the number of results from whichever operation reports one. The parameter of main has the
// same name and hides it there, but the lambdas in the table refer to this one.
static u32 count;

/// What is bright in the photo. A search for contours overwrites its image, so that each gets a copy.
static const std::vector<u8> bright = [] {
    std::vector<u8> pixels;
    // The comparison yields 1 or 0, so this is a mask with the values 0 and 1 and not with 255.
    for (const u8 pixel : photo) pixels.push_back(pixel > 120);
    return pixels;
}();
// std::copy returns the end of what it wrote, and going back w * h bytes gives the start of a. The
// copy is made in each run, so its cost is part of what the contour operations show.
static u8* copyOfBright() { return std::copy(bright.begin(), bright.end(), static_cast<u8*>(a)) - w * h; }
// Capacities: 65,536 contours and 1,048,576 for their points. The arrays below are sized by the
// first, so the limits passed to the functions must not exceed them.
static constexpr u32 contours = 1 << 16, contourPoints = 1 << 20;
static std::vector<u32> holes(contours), lengths(contours);
// Four numbers for each contour.
static std::vector<s32> hierarchy(4 * contours);
// Without any edge, so a flood fill from the middle meets equal neighbours everywhere. Its first
// 81 bytes, none of them zero, also serve median9_u8 as a 9 x 9 mask.
static const std::vector<u8> plain(framePixels, 7);
static zelConnectedComponent component;

/// Places inside and at the edges of the blocks.
static const std::vector<u32> corners = [] {
    std::vector<u32> places;
    for (u32 i = 0; i < 1000; ++i) {
        places.push_back(48 + i % 38 * 48);
        places.push_back(40 + i / 38 * 40);
    }
    return places;
}();
// A piece of 32 x 32 pixels cut from photo, with its upper left pixel at (500, 500), stored
// without gaps between its rows. As it is an exact copy, patch_search has a perfect match to find.
static const std::vector<u8> patch = [] {
    std::vector<u8> pixels;
    for (u32 i = 0; i < 32 * 32; ++i) pixels.push_back(photo[(500 + i / 32) * w + 500 + i % 32]);
    return pixels;
}();

/// Descriptors of noise.
static const std::vector<f32> inverseLengths(2000, 0.0023f);
// Built once before main from the first 2000 * 36 = 72,000 bytes of a, so that descriptor_tree
// shows the queries without the construction. It happens whichever operation is wanted, even for a
// list of the names.
static void* const tree = [] {
    void* handle;
    zelKDTreeCreate36s8f32C(a, inverseLengths.data(), 2000, &handle);
    return handle;
}();

/// Voxels of 1 cm between a camera and a wall.
static const std::vector<zelDepthFusionBlockConfig> blocks = [] {
    std::vector<zelDepthFusionBlockConfig> all;
    // A grid of 90 x 45 blocks, 0.08 apart, which is 8 voxels of 0.01, so that neighbours touch.
    // Block 91 starts at (0.08, 0.08, 9). The last member numbers the blocks and thereby gives
    // each its own place in voxels.
    for (u32 i = 0; i < 4050; ++i) // 512 * 4050 are as many as an image has pixels
        all.push_back({0, 1, {f32(i % 90) * 0.08f, f32(i / 90) * 0.08f, 9}, {0.01f, 0, 0}, {0, 0.01f, 0}, {0, 0, 0.01f}, i});
    return all;
}();
// The depth 9.3 lies a little behind the blocks, which start at 9. The two support vector
// operations borrow these numbers as well.
static const std::vector<f32> wall(framePixels, 9.3f);
// Each block has 2 * 729 values of two bytes, which are 2916 bytes. depth_fusion passes that
// number, so the two have to change together.
static std::vector<s16> voxels(blocks.size() * 2 * 729);

static constexpr zelCameraCalibration lens{0.002f, 0.002f, 960, 540, 0.1f, -0.05f, 0.002f, -0.001f};
// Takes a pixel to a direction: (480, 270) becomes (0, 0, 1), and 500 pixels further to the right
// add 1 to x.
static constexpr f32 pinhole[9] = {0.002f, 0, -0.96f, 0, 0.002f, -0.54f, 0, 0, 1}; // the inverse matrix
static std::vector<u16> spans = [] {
    std::vector<u16> pairs(2 * h);
    // The vector starts with zeros, so setting the odd entries makes each row's pair (0, w): the
    // whole row takes part.
    for (u32 y = 0; y < h; ++y) pairs[2 * y + 1] = w;
    return pairs;
}();

/// Points before a camera, and where they were seen. The operations take one for each pixel.
static constexpr u32 pointCount = w * h / 64;
// Three rows of four: a turn by 0.1 radians about the z axis, and in the last column a shift by
// (0.1, -0.1, 0.5). The points at depth 2 thus get the depth 2.5.
static constexpr f32 pose[12] = {Turn::c, -Turn::s, 0, 0.1f, Turn::s, Turn::c, 0, -0.1f, 0, 0, 1, 0.5f};
static const std::vector<f32> points = [] { // x, y, z and a normal
    std::vector<f32> all;
    // A grid of 180 x 180 points at depth 2, with x up to 0.895 and y up to 0.4475. The normal has
    // length 1, as 0.36 + 0.64 = 1. Six f32 to a point make the 24 bytes that project_points
    // passes as the stride.
    for (u32 i = 0; i < pointCount; ++i) all.insert(all.end(), {f32(i % 180) / 200, f32(i / 180) / 400, 2, 0, 0.6f, 0.8f});
    return all;
}();
static const std::vector<u16> pointNumbers = [] {
    std::vector<u16> all;
    // 7 has no common factor with 32,400, so each point occurs exactly once, but neighbours in the
    // list are not neighbours in memory. The product stays below 2^32.
    for (u32 i = 0; i < pointCount; ++i) all.push_back(u16(i * 7 % pointCount));
    return all;
}();
// Holds pointers into points and pointNumbers, so both must be declared before it and must keep
// their memory. The members that are not set here are zero.
static const zelPointCorrespondenceSet pairs = [] {
    zelPointCorrespondenceSet set{};
    // Each point is paired with itself, so the errors come from the pose or matrix that an
    // operation applies, not from noise in the points.
    set.from = set.to = points.data();
    set.fromStride = set.toStride = 6;
    set.numCorrespondences = set.numIndices = pointCount;
    set.indices = pointNumbers.data();
    return set;
}();
// Calls run 2,073,600 / 32,400 = 64 times, so that an operation handles as many points as the
// image has pixels. It takes a plain function pointer, which is why the lambdas passed to it
// capture nothing and work on static data.
static void forAllPoints(void (*run)())
{
    for (u32 done = 0; done < w * h; done += pointCount) run();
}

/// Tensors as large as an image.
static constexpr u64 tensorSizes[] = {w, h}, byteStrides[] = {1, w}, wordStrides[] = {2, 2 * w};
static constexpr tensor_desc_t bytes{2, tensorSizes, byteStrides}, words{2, tensorSizes, wordStrides};
// 128 x 128 numbers of two bytes, so a row takes 256 bytes. A product of two such matrices needs
// 128 * 128 * 128 = 2,097,152 multiplications, about as many as there are pixels.
static constexpr u32 matrixSizes[] = {128, 128}, matrixStrides[] = {2, 256};

/// For functions that have one version, and reach the row kernels of the operating mode through pointers.
static void useSimdKernels() { zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE); }

// Names must be unique, since main stops at the first match, and they must be string literals,
// since main prints data() as a string that ends with zero. The lambdas capture nothing, as they
// have to become function pointers.
static const struct {
    std::string_view name;
    void (*run)();
} operations[] = {
    {"absdiff_u8", [] { zelAbsDiffu8V(a, b, w, h, w, d, w); }},
    {"absdiff_u8_narrow", [] { zelAbsDiffu8V(a, b, 32, w * h / 32, 48, d, 48); }},
    {"absdiff_3_f32", [] { zelAbsDiffVc3f32V(a, 1, 2, 3, w / 3, h, 4 * w, d, 4 * w); }}, // a pixel is an element here
    {"add_weighted", [] { zelAddWeightedu8V(a, w, h, w, b, w, -0.5f, 1.5f, d, w); }},
    {"add_squared", [] { zelAddSquaredu8u16V(a, w, h, w, b, 2 * w, 3, d, 2 * w); }},
    {"fill_masked_3_u8", [] { zelSetElementsc3u8V(d, w, h, 3 * w, 1, 2, 3, a, w); }},
    {"add_s16", [] { zelAdds16_v2V(a, w, h, 2 * w, b, 2 * w, ZELVI_CONVERT_POLICY_SATURATE, d, 2 * w); }},
    {"and_u8", [] { zelBitwiseAndu8V(a, w, h, w, b, w, d, w); }},
    {"nv12_to_rgb", [] { zelColorYCbCr420PseudoPlanarToRGB888u8V(a, b, w, h, w, w, d, 3 * w); }},
    {"yuv444_to_rgb", [] { zelColorYCbCr444PlanarToRGB888u8V(a, b, c, w, h, w, w, w, d, 3 * w); }},
    {"video_to_rgba", [] { zelColorYCrCb420PseudoPlanarToRGB8888u8V(a, w, h, w, w, d, 4 * w); }},
    {"video_to_rgb565_turned", [] { zelColorYUV420toRGB565u8Rotate180V(a, w, h, d); }},
    {"jpeg_units_to_rgb", [] { zelColorYCrCbH2V2toRGB888u8V(a, w, h, d); }},
    {"rgb_to_nv12",
     [] {
         useSimdKernels();
         zelColorRGB888ToYCbCr420PseudoPlanaru8C(a, w, h, 3 * w, d, b, w, w);
     }},
    {"rgb_to_bgr",
     [] {
         useSimdKernels();
         zelColorRGB888ToBGR888u8C(a, w, h, 3 * w, d, 3 * w);
     }},
    {"rgb_to_lab",
     [] {
         useSimdKernels();
         zelColorRGBA8888ToLABu8C(a, w, h, 4 * w, d, 4 * w);
     }},
    {"rgb_to_hsv", [] { zelColorRGB888ToHSV888u8V(a, w, h, 3 * w, d, 3 * w); }},
    {"rgb_to_ycrcb", [] { zelColorRGB888toYCrCbu8V(a, w, h, 3 * w, d, 3 * w); }},
    {"rgb_to_rgb565_turned", [] { zelColorRGB888ToRGB565Rotate180u8V(a, w, h, 3 * w, d, 2 * w); }},
    {"rgb_to_gray", [] { zelColorRGB888ToGrayu8V(a, w, h, 3 * w, d, w); }},
    {"lookup", [] { zelTableLookupu8V(a, w, h, w, b, d, w); }},
    {"integral", [] { zelIntegrateImageu8_v2V(a, w, h, w, d, 4 * (w + 1)); }},
    {"dot_product", [] { zelDotProductu8V(a, b, w * h); }},
    {"min_max", [] { zelMinMaxLocu8V(a, w, h, w, d, d, d, d, d, d); }},
    {"min_max_f32", [] { zelMinMaxLocf32V(turn.mapX.data(), w, h, 4 * w, d, d, d, d, d, d); }},
    {"min_max_places", [] { zelMinMaxLocu8_v2C(photo.data(), w, h, w, d, d, b, b, c, c, &count, &count, 1000, 1000); }},
    {"match_8x8", [] { zelSumOfAbsoluteDiffs8x8u8V(a, 8, b, w, h, w, d, 2 * w); }},
    {"convolve5_u8", [] { zelFilterConvolveMxNu8V(a, 5, 5, 8, b, w, h, w, d, w, ZELVI_BORDER_REPLICATE, 0); }},
    {"correlate5_u8", [] { zelFilterCorrNxNu8V(a, 5, 8, b, w, h, w, d, w); }},
    {"correlate5_separable", [] { zelFilterCorrSepMxNu8V(a, 5, a, 5, 7, b, w, h, w, d, w); }},
    {"correlate9_s16", [] { zelFilterCorrSep9x9s16V(a, b, w, h, 2 * w, c, d, 2 * w); }},
    {"bilateral5_u8", [] { zelBilateralFilter5x5u8V(b, w, h, w, d, w); }},
    {"bilateral_recursive", [] { zelBilateralFilterRecursiveu8V(b, w, h, w, d, w, 0.1f, 0.03f); }},
    {"half_u8", [] { zelScaleu8_v2V(a, w, h, w, d, w / 2, h / 2, w / 2, ZELVI_INTERP_BILINEAR, ZELVI_BORDER_REPLICATE, 0); }},
    {"resize_u8", [] { zelScaleu8_v2V(a, w, h, w, d, 1280, 720, 1280, ZELVI_INTERP_BILINEAR, ZELVI_BORDER_REPLICATE, 0); }},
    {"block_means_2", [] { zelScaleDownu8V(a, w, h, w, d, w / 2, h / 2, w / 2); }},
    {"block_means_3", [] { zelScaleDownu8V(a, w, h, w, d, w / 3, h / 3, w / 3); }},
    {"block_means_uneven", [] { zelScaleDownMNu8C(a, w, h, w, d, 1280, 720, 1280); }},
    {"block_means_pairs", [] { zelScaleDownMNInterleaveu8C(a, w / 2, h, w, d, 640, 720, 1280); }},
    {"quarter_u8", [] { zelScaleDownBy4u8V(a, w, h, w, d, w / 4); }},
    {"two_thirds_u8", [] { zelScaleDown3To2u8V(a, w, h, w, d, 1280); }},
    {"shrink_bilinear", [] { zelScaleDownBLu8V(a, w, h, w, d, 1280, 720, 1280); }},
    {"enlarge_cubic", [] { zelScaleUpPolyu8V(a, 1280, 720, 1280, d, w, h, w); }},
    {"enlarge_cubic_pairs", [] { zelScaleUpPolyInterleaveu8V(a, 640, 720, 1280, d, w / 2, h, w); }},
    {"double_u8", [] { zelScaleUpBy2Gaussian5x5u8V(a, w / 2, h / 2, w / 2, d, w); }},
    {"pyramid_u8", [] { zelScaleDownBy2Gaussian5x5u8_v2V(a, w, h, w, d, w / 2); }},
    {"pyramid3_u8", [] { zelScaleDownBy2Gaussian3x3u8V(a, w, h, w, d, w / 2); }},
    {"pyramid_f32", [] { zelScaleDownBy2Gaussian5x5f32_v2V(turn.mapX.data(), w, h, 4 * w, d, 2 * w); }},
    {"gaussian_half", [] { halfScaleGaussian(modeCpu, a, w, h, w, 5, d, w / 2, ZELVI_BORDER_UNDEFINED, 0); }},
    {"laplacian",
     [] {
         // One level is asked for, so one entry is enough as the table. Its rows take 2 * w bytes,
         // two for each pixel, and go to b, while the image of half the size goes to d.
         zelPyramidLevel_v2 details{static_cast<u8*>(b), w, h, 2 * w};
         laplacianpyramidu8(modeCpu, a, w, h, w, 1, &details, d, w / 2, h / 2, w / 2);
     }},
    {"warp_affine_u8",
     [] {
         zelTransformAffineClippedu8_v3V(a, w, h, w, turn.affine, d, w, h, w, nullptr, ZELVI_INTERP_BILINEAR,
                                         ZELVI_BORDER_UNDEFINED, 0);
     }},
    {"warp_affine_nearest",
     [] {
         zelTransformAffineClippedu8_v3V(a, w, h, w, turn.affine, d, w, h, w, nullptr, ZELVI_INTERP_NEAREST,
                                         ZELVI_BORDER_UNDEFINED, 0);
     }},
    {"warp_patches",
     [] { // one for each 8 x 8 pixels
         // The centre lies between pixels, so the patches need interpolation. 32,400 patches of 64
         // pixels are as many pixels as the image has.
         constexpr f32 centre[] = {100.3f, 200.6f}, matrix[] = {Turn::c, -Turn::s, Turn::s, Turn::c};
         for (u32 i = 0; i < w * h / 64; ++i) zelTransformAffineu8_v2V(a, w, h, w, centre, matrix, d, 8, 8, 8);
     }},
    {"warp_patches_fixed",
     [] {
         // The turn and nearly the centre of warp_patches in units of 1 / 65536: 0.995004 * 65536
         // is 65209 when rounded, 0.0998334 * 65536 is 6543, and 6573000 / 65536 is about 100.296.
         constexpr s32 centre[] = {6573000, 13146000}, matrix[] = {65209, -6543, 6543, 65209};
         for (u32 i = 0; i < w * h / 64; ++i) zelTransformAffine8x8u8V(a, w, h, w, centre, matrix, d, 8);
     }},
    {"warp_perspective_u8",
     [] {
         zelWarpPerspectiveu8_v4V(a, w, h, w, d, w, h, w, turn.perspective, ZELVI_INTERP_BILINEAR, ZELVI_BORDER_UNDEFINED, 0);
     }},
    {"remap_u8",
     [] {
         zelRemapu8_v2V(a, w, h, w, d, w, h, w, turn.mapX.data(), turn.mapY.data(), 4 * w, ZELVI_INTERP_BILINEAR,
                        ZELVI_BORDER_UNDEFINED, 0);
     }},
    {"remap_rgba", [] { zelRemapRGBA8888BLu8V(a, w, h, 4 * w, d, w, h, 4 * w, turn.mapX.data(), turn.mapY.data(), 4 * w); }},
    {"corners_refine", [] { zelCornerRefineSubPixu8V(photo.data(), w, h, w, 5, 5, 5, 0, corners.data(), 1000, d); }},
    {"patch_search",
     [] {
         // The middle of patch in photo: 500 + 32 / 2. The search therefore starts where the patch
         // was cut out, and this number has to follow if the patch moves.
         constexpr u32 middle = 516;
         s32 score;
         zelNCCPatchesOnRectu8C(patch.data(), 32, 32, photo.data(), w, h, w, &middle, &middle, 40, 40, 0, d, d, &score, 0,
                                nullptr, nullptr, 1);
     }},
    {"corners_fast9", [] { zelCornerFast9u8V(photo.data(), w, h, w, 20, 3, d, w * h / 2, &count); }},
    {"corners_harris", [] { zelCornerHarrisu8V(photo.data(), w, h, w, 5, d, w * h / 2, &count, 20000); }},
    {"corners_good", [] { zelGoodFeatureToTracku8V(photo.data(), w, h, w, 0, 5, 50, d, w * h / 2, &count); }},
    {"corners_response",
     [] { zelCornerHarrisScoreu8V(photo.data(), w, h, w, c, 4 * w, d, w * h / 2, &count, 100, 0.04f, 3, 3, 1, 3, 1); }},
    {"corners_adaptive", [] { zelCornerHarrisAdaptiveu8V(photo.data(), w, h, w, 0, d, w * h / 2, &count, 1000); }},
    {"kernel_absdiff_s16", [] { zelAbsDiffs16V(a, b, w, h, 2 * w, 0, d, 2 * w); }},
    {"kernel_absdiff_u8_s16", [] { zelAbsDiffu8s16V(a, b, w, h, w, 2 * w, d, 2 * w); }},
    {"kernel_accumulate", [] { zelAccumulateV(a, w, h, w, d, 2 * w); }},
    {"kernel_accumulate_square", [] { zelAccumulateSquareV(a, w, h, w, 3, d, 2 * w); }},
    {"kernel_add_u8_s16", [] { zelAddu8s16V(a, w, h, w, b, 2 * w, ZELVI_CONVERT_POLICY_SATURATE, d, 2 * w); }},
    {"kernel_add_s16_u8", [] { zelAdds16u8V(a, w, h, 2 * w, b, w, ZELVI_CONVERT_POLICY_WRAP, d, 2 * w); }},
    {"kernel_add_u8_u8_s16", [] { zelAddu8u8s16V(a, w, h, w, b, w, ZELVI_CONVERT_POLICY_WRAP, d, 2 * w); }},
    {"kernel_subtract_u8_s16", [] { zelSubtractu8s16s16V(a, w, h, w, b, 2 * w, ZELVI_CONVERT_POLICY_SATURATE, d, 2 * w); }},
    {"kernel_subtract_s16_u8", [] { zelSubtracts16u8s16V(a, w, h, 2 * w, b, w, ZELVI_CONVERT_POLICY_WRAP, d, 2 * w); }},
    {"kernel_min_s16", [] { zelMins16V(a, b, w, h, 2 * w, 2 * w, d, 2 * w); }},
    {"kernel_max_s16", [] { zelMaxs16V(a, b, w, h, 2 * w, 2 * w, d, 2 * w); }},
    {"kernel_threshold_s16", [] { zelThresholds16V(a, w, h, 2 * w, d, w, 100, 255, 0); }},
    {"zelConvertDepthu8u16V", [] { zelConvertDepthu8u16V(a, w, h, w * sizeof(u8), 3, d, w * sizeof(u16)); }},
    {"zelConvertDepthu8u32V", [] { zelConvertDepthu8u32V(a, w, h, w * sizeof(u8), 3, d, w * sizeof(u32)); }},
    {"zelConvertDepthu8s32V", [] { zelConvertDepthu8s32V(a, w, h, w * sizeof(u8), 3, d, w * sizeof(s32)); }},
    {"zelConvertDepthu16u32V", [] { zelConvertDepthu16u32V(a, w, h, w * sizeof(u16), 3, d, w * sizeof(u32)); }},
    {"zelConvertDepthu16s32V", [] { zelConvertDepthu16s32V(a, w, h, w * sizeof(u16), 3, d, w * sizeof(s32)); }},
    {"zelConvertDepths16u32V", [] { zelConvertDepths16u32V(a, w, h, w * sizeof(s16), 3, d, w * sizeof(u32)); }},
    {"zelConvertDepths16s32V", [] { zelConvertDepths16s32V(a, w, h, w * sizeof(s16), 3, d, w * sizeof(s32)); }},
    {"zelConvertDepthu16u8V",
     [] { zelConvertDepthu16u8V(a, w, h, w * sizeof(u16), 3, ZELVI_CONVERT_POLICY_SATURATE, d, w * sizeof(u8)); }},
    {"zelConvertDepthu32u8V",
     [] { zelConvertDepthu32u8V(a, w, h, w * sizeof(u32), 3, ZELVI_CONVERT_POLICY_SATURATE, d, w * sizeof(u8)); }},
    {"zelConvertDepthu32u16V",
     [] { zelConvertDepthu32u16V(a, w, h, w * sizeof(u32), 3, ZELVI_CONVERT_POLICY_SATURATE, d, w * sizeof(u16)); }},
    {"zelConvertDepthu32s16V",
     [] { zelConvertDepthu32s16V(a, w, h, w * sizeof(u32), 3, ZELVI_CONVERT_POLICY_SATURATE, d, w * sizeof(s16)); }},
    {"zelConvertDepths32u8V",
     [] { zelConvertDepths32u8V(a, w, h, w * sizeof(s32), 3, ZELVI_CONVERT_POLICY_SATURATE, d, w * sizeof(u8)); }},
    {"zelConvertDepths32u16V",
     [] { zelConvertDepths32u16V(a, w, h, w * sizeof(s32), 3, ZELVI_CONVERT_POLICY_SATURATE, d, w * sizeof(u16)); }},
    {"zelConvertDepths32s16V",
     [] { zelConvertDepths32s16V(a, w, h, w * sizeof(s32), 3, ZELVI_CONVERT_POLICY_SATURATE, d, w * sizeof(s16)); }},
    {"color_convert",
     [] {
         // Each side has three addresses, then three steps from pixel to pixel and three from row
         // to row. NV12 uses two planes, Y with step 1 and the pairs with step 2, and RGB uses one
         // with step 3; planes that are not there get nullptr and 0.
         colorConvertV(0, tvk::openvx::NV12, tvk::openvx::RGB, w, h, a, b, nullptr, 1, 2, 0, w, w, 0, d, nullptr, nullptr, 3, 0,
                       0, 3 * w, 0, 0);
     }},
    {"color_convert_back",
     [] {
         colorConvertV(0, tvk::openvx::RGB, tvk::openvx::NV12, w, h, a, nullptr, nullptr, 3, 0, 0, 3 * w, 0, 0, b, d, nullptr,
                       1, 2, 0, w, w, 0);
     }},
    {"kernel_threshold_range_s16", [] { zelThresholdRanges16V(a, w, h, 2 * w, d, w, -100, 100, 255, 0); }},
    {"gaussian3_u8", [] { zelFilterGaussian3x3u8_v3V(a, w, h, w, d, w, ZELVI_BORDER_REPLICATE, 0); }},
    {"gaussian5_u8", [] { zelFilterGaussian5x5u8V(a, w, h, w, d, w, 1); }},
    {"median3_u8", [] { zelFilterMedian3x3u8_v3V(a, w, h, w, d, w, ZELVI_BORDER_REPLICATE, 0); }},
    {"median9_u8", [] { filterByRankV(zel::Rank::middle, {plain.data(), 9, 9}, {photo.data(), w}, {w - 8, h - 8}, {d, w}); }},
    {"suppression_201", [] { zelNonMaxSuppressionu8V(a, w, h, w, nullptr, 0, d, w, 201); }},
    {"erode3_u8", [] { zelFilterErode3x3u8_v3V(a, w, h, w, d, w, ZELVI_BORDER_REPLICATE, 0); }},
    {"erode9_u8", [] { zelFilterErodeNxNu8V(a, w, h, w, 9, d, w); }},
    {"box3_u8", [] { zelBoxFilter3x3u8_v2V(a, w, h, w, d, w, ZELVI_BORDER_REPLICATE, 0); }},
    {"threshold_u8", [] { zelFilterThresholdu8V(a, w, h, w, d, w, 120); }},
    {"threshold_range_u8", [] { zelFilterThresholdRangeu8V(a, w, h, w, d, w, 60, 120); }},
    {"sobel3_s16", [] { zelFilterSobel3x3u8s16V(a, w, h, w, d, nullptr, 2 * w, ZELVI_BORDER_REPLICATE, 0); }},
    {"sobel3_pairs", [] { zelImageGradientSobelInterleaveds16V(a, w, h, w, d, 4 * w); }},
    {"canny3_u8", [] { zelFilterCannyu8V(photo.data(), w, h, w, 3, 60, 120, ZELVI_NORM_L1, a, w, b, d, 2 * w); }},
    {"fast9_u8", [] { fastcornersu8(modeCpu, photo.data(), w, h, w, 20, 1, w * h / 4, &count, d); }},
    {"contours_outer",
     [] {
         // The copy has to be made anew for each run, because the search before it has overwritten
         // a. b takes the addresses where contours start and d their points.
         zelFindContoursExternalu8C(copyOfBright(), w, h, w, contours, &count, lengths.data(), b, d, contourPoints,
                                    hierarchy.data(), nullptr);
     }},
    {"contours_tree",
     [] {
         zelFindContoursTreeu8C(copyOfBright(), w, h, w, contours, &count, holes.data(), lengths.data(), b, d, contourPoints,
                                hierarchy.data(), nullptr);
     }},
    {"flood_fill", [] { zelFloodfillMergedu8V(plain.data(), w, h, w, a, w, w / 2, h / 2, 9, &component, 4); }},
    {"flood_fill_speck", [] { zelFloodfillSimpleu8V(photo.data(), w, h, w, a, w, w / 2, h / 2, 9, &component, 4, nullptr); }},
    {"fft", [] { zelFFTu8V(a, 2048, 1024, 2048, d, 8 * 2048); }},
    {"fft_inverse", [] { zelIFFTf32V(b, 2 * 2048, 1024, 8 * 2048, d, 2048); }},
    {"dct", [] { zelDCTu8V(photo.data(), w, h, w, d, 2 * w); }},
    {"dct_inverse", [] { zelIDCTs16V(a, w, h, 2 * w, d, w); }},
    {"wavelet_haar", [] { zelDWTHaaru8V(a, w, h, w, d, 2 * w); }},
    {"wavelet_53", [] { zelDWT53Tabs16V(a, w, h, 2 * w, d, 2 * w); }},
    {"mser",
     [] {
         // Made in the first run and kept for the others, so a single run shows the initialization
         // as well.
         static void* const handle = [] {
             void* handle;
             zelMserInitFxpC(w, h, 5, 60, 14400, 0.25f, 0.2f, &handle);
             return handle;
         }();
         // Also made once, as they are large: 64 * w * h are 132,710,400 numbers or about 265 MB.
         // The call allows half as many points, since each has two coordinates, and boxes has four
         // numbers for each contour.
         static std::vector<u16> boxes(4 * contours), points(64 * w * h);
         zelMseru8_v2STC(handle, photo.data(), w, h, w, contours, &count, boxes.data(), lengths.data(), 32 * w * h,
                         points.data());
     }},
    {"moments",
     [] {
         static zelMoments moments;
         zelImageMomentsu8C(a, w, h, w, &moments, 0);
     }},
    {"moments_simd",
     [] {
         zel::core::uVHelper();
         zelImageMomentsu8C(a, w, h, w, d, 0);
     }},
    {"moments_s32_simd",
     [] {
         zel::core::uVHelper();
         zelImageMomentss32C(a, w, h, 4 * w, d, 0);
     }},
    {"hough_circle", [] { zelHoughCircleu8C(photo.data(), w, h, w, d, &count, 1000, 20, 120, 60, 10, 50, nullptr); }},
    {"undistort_points", [] { zelGeomUndistortPoint2xNf32V(&lens, a, 8, w * h, d, 8); }},
    {"project_points",
     [] { forAllPoints([] { zelGeomProjectPoint3xNf32V(pose, &lens, points.data(), 24, pointCount, b, c, 8, d); }); }},
    {"pose_errors", [] { forAllPoints([] { zelGeomPoseEvaluateErrorf32V(&pairs, pose, a, b, c, d); }); }},
    {"pose_inliers", [] { forAllPoints([] { zelGeomPoseEvaluatef32V(&pairs, pose, 0.1f, d, &count); }); }},
    {"affine_inliers", [] { forAllPoints([] { zelGeomAffineEvaluatef32V(&pairs, turn.affine, 11700, d, &count); }); }},
    {"homography_inliers",
     [] { forAllPoints([] { zelGeomHomographyEvaluatef32V(&pairs, turn.perspective, 11700, d, &count); }); }},
    {"closest_points",
     [] {
         // The last two numbers are the reciprocals of the first two and must change with them.
         static constexpr f32 camera[] = {1500, 1500, 300, 200, 1 / 1500.0f, 1 / 1500.0f};
         forAllPoints(
             [] { zelICPJacobianErrorSE3f32V(a, w, h, 2 * w, points.data(), pointCount, pose, camera, 900, b, c, d); });
     }},
    {"disparity_to_depth",
     [] {
         zelUndistortDisparityConvertDepthf32V(turn.mapX.data(), w, h, 4 * w, a, w, turn.mapY.data(), 4 * w, 1, pinhole,
                                               pinhole, d, 4 * w);
     }},
    {"depth_to_points", [] { zelConvertDepthImageToPointCloudf32V(turn.mapX.data(), w, h, 4 * w, pinhole, d, 0); }},
    {"jacobian_se2", [] { zelJacobianSE2f32V(photo.data(), spans.data(), photo.data(), a, b, w, h, w, c, c, c, &count); }},
    {"patch_descriptors",
     [] { // one for each 17 x 17 pixels
         // The patches lie one after the other in memory, 289 bytes each, and are not cut out of
         // the image as squares. 7175 of them end at byte 2,073,575, just within photo.
         for (u32 i = 0; i < w * h / 289; ++i) zelDescriptor17x17u8To36s8V(photo.data() + 289 * i, d, &count);
     }},
    {"patch_rotation",
     [] { // one for each 17 x 17 pixels
         // Starts are 200 bytes apart, so patches overlap by 89 bytes, and the last argument
         // differs from call to call.
         for (u32 i = 0; i < w * h / 289; ++i) zelCopyRotated17x17u8V(photo.data() + 200 * i, d, s32(i));
     }},
    {"descriptor_tree",
     [] {
         // Each query takes the next 36 bytes of b, while the tree was built from a, so
         // descriptors are compared with other noise and not with themselves.
         for (u32 i = 0; i < 1000; ++i)
             zelKDTreeQuery36s8f32C(tree, static_cast<s8*>(b) + 36 * i, inverseLengths[0], 1, 1, 200, nullptr, &count, c, d);
     }},
    {"clusters",
     [] { // 36 numbers for each of 57,600 vectors, 16 centres
         // 144 bytes are 36 f32, so 16 centres take 576 of the 2000 numbers in inverseLengths.
         zelClusterEuclideanu8V(a, 0, 36, 36, w * h / 36, 16, inverseLengths.data(), 144, b, c, d, b);
     }},
    {"directions_blocks",
     [] { zelExtractHOGu16V(a, w, h, 2 * w, b, 2 * w, 8, 16, 8, 9, ZELVI_HOG_NORM_L2_HYS, d, w * h, &count); }},
    {"directions_cells",
     [] { zelExtractHOGu16V(a, w, h, 2 * w, b, 2 * w, 8, 8, 8, 9, ZELVI_HOG_NORM_FHOG, d, w * h, &count); }},
    {"circle_patterns", [] { zelGLBPu8V(photo.data(), w, h, w, 2, 8, d, w); }},
    {"cell_histograms", [] { zelImageSpatialHistogramu8V(a, w, h, w, 256, w / 24, h / 24, d); }},
    {"depth_fusion",
     [] {
         constexpr f32 camera[] = {1500, 1500, 300, 200};
         zelDepthFusion8x8x8xNs16V(blocks.data(), voxels.data(), u32(blocks.size()), 2916, wall.data(), w, h, 4 * w, camera,
                                   100);
     }},
    {"fft_columns",
     [] { // 2,097,152 numbers
         // Eight columns of 1024 numbers in each of 256 calls. The variants for one sequence need
         // 2048 calls for the same amount, which makes their results comparable.
         for (u32 i = 0; i < 256; ++i) fft32x16Col8V(a, 8, 1024, d, 16);
     }},
    {"fft_sequence",
     [] { // 2,097,152 numbers
         for (u32 i = 0; i < 2048; ++i) fft32x16V(a, 1024, d);
     }},
    {"fft_split",
     [] { // 2,097,152 numbers
         for (u32 i = 0; i < 2048; ++i) lastButterflyV(d, 1024);
     }},
    {"fft_merge",
     [] { // 2,097,152 numbers
         for (u32 i = 0; i < 2048; ++i) ifftFirstButterflyV(d, 1024);
     }},
    {"fft_merge_columns",
     [] { // 2,097,152 numbers
         for (u32 i = 0; i < 256; ++i) ifftFirstButterflyCol8V(d, 8, 1024);
     }},
    {"svm_radial",
     [] { // a difference for each pixel, 36 to a vector
         // The map is read as 57,600 rows of 36 numbers, 144 bytes apart. The single vector
         // compared with them is the start of wall, whose values also serve as the coefficients.
         zelSVMPredict2Classf32V(ZELVI_SVM_RBF, 0, 1e-6f, 0, turn.mapX.data(), 36, w * h / 36, 4 * 36, wall.data(), 0,
                                 wall.data(), 1, 4 * 36, d);
     }},
    {"svm_linear",
     [] { // a product for each pixel
         zelSVMPredict2Classf32V(ZELVI_SVM_LINEAR, 0, 0, 0, turn.mapX.data(), w, h, 4 * w, wall.data(), 0, wall.data(), 1,
                                 4 * w, d);
     }},
    {"tensor_add_u8", [] { tensorOp(modeCpu, tensorSum, tensorU8, a, &bytes, b, &bytes, 0, false, false, d, &bytes); }},
    {"tensor_add_s16", [] { tensorOp(modeCpu, tensorSum, tensorQ8, a, &words, b, &words, 0, false, false, d, &words); }},
    {"tensor_multiply_u8",
     [] { tensorOp(modeCpu, tensorProduct, tensorU8, a, &bytes, b, &bytes, 0.01f, false, true, d, &bytes); }},
    {"tensor_multiply_s16",
     [] { tensorOp(modeCpu, tensorProduct, tensorQ8, a, &words, b, &words, 0.01f, false, true, d, &words); }},
    {"tensor_to_u8", [] { tensorConvertDepth(modeCpu, a, &words, tensorQ8, tensorU8, false, 2, 3, d, &bytes); }},
    {"matrix_product",
     [] { // 2,097,152 products
         tensormultiplymatrixs16(modeCpu, a, matrixSizes, matrixStrides, b, matrixSizes, matrixStrides, nullptr, nullptr,
                                 matrixStrides, d);
     }},
    {"histogram", [] { zelImageIntensityHistogramC(a, w, 0, 0, w, h, d); }},
};

int main(int count, char** arguments)
{
    // Without arguments the names are printed, as with --list.
    const std::string_view wanted = count > 1 ? arguments[1] : "--list";
    for (const auto& operation : operations) {
        // A list goes through the whole table: no operation is called --list, so the next line
        // continues each time.
        if (wanted == "--list") std::printf("%s\n", operation.name.data());
        if (wanted != operation.name) continue;
        // N is 1 if it is left out. atoi gives 0 for text that is no number, and then, as for
        // negative values, nothing runs although the program still returns 0.
        for (int n = count > 2 ? std::atoi(arguments[2]) : 1; n > 0; --n) operation.run();
        return 0;
    }
    // Reached after a list, which gives 0, or if no name matched, which gives 1, so that a script
    // notices a misspelt operation.
    return wanted != "--list";
}
