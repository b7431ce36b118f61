// The vendor kernels for depth images. The functions of the vision library say what is right.
#include "vendor_kernels.h"

using namespace tvk::openvx;

using VendorDepths = VendorKernelTest;

TEST_F(VendorDepths, Images)
{
    const Thing turn = array(VX_TYPE_FLOAT32, 9, {1, 0, 0, 0, 1, 0, 0, 0, 1}), shift = array(VX_TYPE_FLOAT32, 3, {0, 0, 2});
    const Thing two = array(VX_TYPE_FLOAT32, 2, {0, 0.5f});
    for (const auto& [w, h] : {std::pair<u32, u32>{40, 6}, {37, 5}}) {
        const u32 stride = 4 * w;
        const Thing depths = image(F032, w, h);
        check({
            {"points", {depths, array(VX_TYPE_FLOAT32, 9)}, {image(F032, 3 * w, h)},
             CALLS(ConvertDepthImageToPointCloud, o[0], o[1], o[2]),
             WORK(zelConvertDepthImageToPointCloudf32C(p[0], w, h, stride, p[1], p[2], 3 * stride))},
            {"registered", {depths, turn, turn, turn, shift}, {depths}, CALLS(RegisterDepthImage, o[0], o[1], o[2], o[3], o[4], o[5]),
             WORK(zelRegisterDepthImagef32C(p[0], w, h, stride, p[1], p[2], p[3], p[4], p[5], stride))},
            {"disparities", {depths, image(U008, w, h), depths, two, two}, {depths},
             CALLS(UndistortDisparityConvertDepth, o[0], o[1], o[2], 0, o[3], o[4], o[5]),
             WORK(zelUndistortDisparityConvertDepthf32C(p[0], w, h, stride, p[1], w, p[2], stride, 0, p[3], p[4], p[5], stride))},
            {"depths", {depths, image(U008, w, h), depths, two, two}, {depths},
             CALLS(UndistortDisparityConvertDepth, o[0], o[1], o[2], 1, o[3], o[4], o[5]),
             WORK(zelUndistortDisparityConvertDepthf32C(p[0], w, h, stride, p[1], w, p[2], stride, 1, p[3], p[4], p[5], stride))},
        });
    }
}
