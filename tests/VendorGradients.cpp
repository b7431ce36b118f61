// The vendor kernels for gradients, thresholds and statistics. The functions of the vision library say what is right.
#include "vendor_kernels.h"

using namespace tvk::openvx;

using VendorGradients = VendorKernelTest;

static constexpr struct { u32 width, height; } sizes[] = {{104, 24}, {37, 13}};

TEST_F(VendorGradients, Sobel)
{
    for (const auto [w, h] : sizes)
        check({
            {"edges", {image(U008, w, h)}, {image(U008, w, h)}, CALLS(FilterSobel, o[0], VX_EXT_ORV_SOBEL_3x3, o[1], nullptr),
             WORK(zelFilterSobel3x3u8C(p[0], w, h, w, p[1], w))},
            {"5x5", {image(U008, w, h)}, {image(S016, w, h), image(S016, w, h)},
             CALLS(FilterSobel, o[0], VX_EXT_ORV_SOBEL_5x5, o[1], o[2]),
             WORK(zelFilterSobel5x5u8s16C(p[0], w, h, w, p[1], p[2], 2 * w, ZELVI_BORDER_UNDEFINED, 0))},
            {"7x7, one gradient", {image(U008, w, h)}, {image(S016, w, h)},
             CALLS(FilterSobel, o[0], VX_EXT_ORV_SOBEL_7x7, o[1], nullptr),
             WORK(zelFilterSobel7x7u8s16C(p[0], w, h, w, p[1], nullptr, 2 * w, ZELVI_BORDER_UNDEFINED, 0))},
        });
}
