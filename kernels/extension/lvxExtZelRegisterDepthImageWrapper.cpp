// A depth image as another camera would see it.
#include "kernels/extension/geometry.h"
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Carries a depth image, two camera matrices, a rotation and a translation to the registration
// function for the chosen mode. The numbers arrive as plain arrays without a shape, so
// runRegisterDepthImage compares their counts before it takes pointers to their items. The
// immediate call makes the same comparison earlier, with a status of its own. A graph has no such
// step and depends on the run. One width and height serve both images.
ZEL_API s32 zelRegisterDepthImage(contextMode mode, const f32* depth, u32 width, u32 height, u32 stride,
                                  const f32* inverseCamera, const f32* camera, const f32* rotation, const f32* translation,
                                  f32* registered, u32 registeredStride)
{
    if (!depth || !registered) return ZELVI_ERROR_BAD_PARAMETER;
    const CoreLine line(__func__);
    return callVersion(mode, ZEL_VERSIONS(zelRegisterDepthImagef32), depth, width, height, stride, inverseCamera, camera,
                       rotation, translation, registered, registeredStride);
}

static vx_status runRegisterDepthImage(contextMode mode, const Image& depth, const Array& inverseCamera, const Array& camera,
                                       const Array& rotation, const Array& translation, Image& registered)
{
    const u32 width = depth.width, height = depth.height;
    const auto s = view<f32>(depth, width, height);
    // The output is viewed at the size of the depth image, not its own, because
    // zelRegisterDepthImage takes no second size.
    const auto d = view<f32>(registered, width, height);
    // The count must match exactly: an array of 12 floats is refused, and its first nine are not
    // used. The kernel below has no checkInputs, and the count of an array can change between two
    // runs of a graph, so this has to be tested at each run.
    for (const Array* matrix : {&inverseCamera, &camera, &rotation}) require(matrix->itemCount == floatsOf3x3Matrix);
    require(translation.itemCount == floatsOfSpacePoint);
    // The pointers are fetched once, outside the lambda, so that each mode it is called with works
    // on the same numbers.
    const f32* const toRays = items<f32>(inverseCamera, floatsOf3x3Matrix);
    const f32* const toPixels = items<f32>(camera, floatsOf3x3Matrix);
    const f32* const turn = items<f32>(rotation, floatsOf3x3Matrix);
    const f32* const shift = items<f32>(translation, floatsOfSpacePoint);
    // The lambda uses the mode it is given, m, and not the caller's, since the two may differ
    // after the widths of both images have been looked at.
    return withFallback(dspIfMultiplesOf8(mode, {width, registered.width}), [&](contextMode m) {
        return zelRegisterDepthImage(m, s.data, width, height, s.stride, toRays, toPixels, turn, shift, d.data, d.stride);
    });
}

// The order of the parameters is that of runRegisterDepthImage after its mode. The four arrays
// have the same type, so two of them swapped in one place would not be noticed by any check of
// types, and the three matrices not by their counts either.
extern constinit const StockKernelNative g_kernelExtZelRegisterDepthImage{
    .name = "org.khronos.openvx.ext.orv.zel.register.depth.image",
    .enumeration = VX_KERNEL_EXT_ORV_REGISTER_DEPTH_IMAGE,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_IMAGE, F032},
            {1, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // 3 x 3 matrix that leads from pixels to rays
            {2, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // 3 x 3 matrix that leads from space to the other camera's pixels
            {3, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // rotation, 3 x 3
            {4, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_FLOAT32}, // translation
            {5, VX_OUTPUT, VX_TYPE_IMAGE, F032},
        },
    .run = passAll<runRegisterDepthImage>,
    .describeOutput = describeWithFirstSize,
    .label = "extRegisterDepthImage",
};

VX_EXPORT vx_status vxuTvkExtZelRegisterDepthImage(contextMode mode, vx_context, vx_image depth, vx_array inverseCamera,
                                                   vx_array camera, vx_array rotation, vx_array translation,
                                                   vx_image registered)
{
    return statusOf([&] {
        const Image& in = checked(depth, F032);
        // The return type is written out because a lambda without it would return the Array by
        // value. The references below refer to the caller's objects.
        const auto numbers = [](vx_array handle, std::size_t count) -> const Array& {
            const Array& array = checked(handle, VX_TYPE_FLOAT32);
            require(array.itemCount == count, VX_ERROR_INVALID_FORMAT);
            return array;
        };
        const Array& toRays = numbers(inverseCamera, floatsOf3x3Matrix);
        const Array& toPixels = numbers(camera, floatsOf3x3Matrix);
        const Array& turn = numbers(rotation, floatsOf3x3Matrix);
        const Array& shift = numbers(translation, floatsOfSpacePoint);
        Image& out = checked(registered, F032);
        // The sizes must be equal here. A larger output is refused, although runRegisterDepthImage
        // itself makes no such comparison.
        require(sameSize(in, out), VX_ERROR_INVALID_FORMAT);
        return runRegisterDepthImage(mode, in, toRays, toPixels, turn, shift, out);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelRegisterDepthImage(vx_context context, vx_image depth, vx_array inverseCamera, vx_array camera,
                                          vx_array rotation, vx_array translation, vx_image registered)
{
    return runImmediate(vxuTvkExtZelRegisterDepthImage, context, depth, inverseCamera, camera, rotation, translation,
                        registered);
}

VX_API vx_node vxZelRegisterDepthImageNode(vx_graph graph, vx_image depth, vx_array inverseCamera, vx_array camera,
                                           vx_array rotation, vx_array translation, vx_image registered)
{
    // The list follows the indices of the kernel's parameters, 0 to 5.
    return makeNode(graph, g_kernelExtZelRegisterDepthImage, {depth, inverseCamera, camera, rotation, translation, registered});
}
