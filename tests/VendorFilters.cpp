// The vendor kernels that filter images. The functions of the vision library say what is right.
#include "vendor_kernels.h"

using namespace tvk::openvx;

using VendorFilters = VendorKernelTest;

static constexpr struct { u32 width, height; } sizes[] = {{104, 24}, {37, 13}};

TEST_F(VendorFilters, Smooth)
{
    for (const auto [w, h] : sizes)
        check({
            {"gaussian 5x5", {image(U008, w, h)}, {image(U008, w, h)}, CALLS(FilterGaussian, o[0], VX_EXT_ORV_GAUSSIAN_5x5, o[1]),
             WORK(zelFilterGaussian5x5u8C(p[0], w, h, w, p[1], w, 1))},
            {"gaussian 11x11", {image(U008, w, h)}, {image(U008, w, h)},
             CALLS(FilterGaussian, o[0], VX_EXT_ORV_GAUSSIAN_11x11, o[1]),
             WORK(zelFilterGaussian11x11u8C(p[0], w, h, w, p[1], w, 1))},
            {"gaussian of words", {image(S016, w, h)}, {image(S016, w, h)},
             CALLS(FilterGaussian, o[0], VX_EXT_ORV_GAUSSIAN_5x5, o[1]),
             WORK(zelFilterGaussian5x5s16C(p[0], w, h, 2 * w, p[1], 2 * w, 1))},
            {"gaussian of long words", {image(S032, w, h)}, {image(S032, w, h)},
             CALLS(FilterGaussian, o[0], VX_EXT_ORV_GAUSSIAN_5x5, o[1]),
             WORK(zelFilterGaussian5x5s32C(p[0], w, h, 4 * w, p[1], 4 * w, 1))},
        });
}
