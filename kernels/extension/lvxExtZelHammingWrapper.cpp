// How many bits differ between two arrays of bytes.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

// Counts the bits in which two byte arrays of equal length differ: 0x0F and 0x3C differ in 4. The
// graph kernel and the immediate call both lead to runHamming(), which compares the lengths, tries
// the modes and stores the count in a scalar.
ZEL_API s32 zelHamming(contextMode mode, const u8* a, const u8* b, u32 length, u32* distance)
{
    const CoreLine line(__func__);
    return callForValue(*distance, mode, ZEL_VERSIONS(zelHammingDistanceu8), a, b, length);
}

static vx_status runHamming(contextMode mode, const Array& a, const Array& b, Scalar& distance)
{
    // Just the length of a is passed on, so a shorter b would be read past its end.
    require(a.itemCount == b.itemCount);
    const u8* const left = items<u8>(a);
    const u8* const right = items<u8>(b);
    // Starts at 0 because the scalar is set below even after an error, and would otherwise get an
    // indeterminate value.
    u32 bits = 0;
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {a.itemCount, b.itemCount}),
                                          [&](contextMode m) { return zelHamming(m, left, right, u32(a.itemCount), &bits); });
    distance.set(bits);
    return status;
}

extern constinit const StockKernelNative g_kernelExtZelHamming{
    .name = "org.khronos.openvx.ext.orv.zel.hamming",
    .enumeration = VX_KERNEL_EXT_ORV_HAMMING,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT8},
            {1, VX_INPUT, VX_TYPE_ARRAY, VX_TYPE_UINT8},
            {2, VX_OUTPUT, VX_TYPE_SCALAR, VX_TYPE_UINT32},
        },
    .run = passAll<runHamming>,
    .label = "extZelHamming",
};

VX_EXPORT vx_status vxuTvkExtZelHamming(contextMode mode, vx_context, vx_array first, vx_array second, vx_scalar distance)
{
    return statusOf([&] {
        const Array &a = checked(first, VX_TYPE_UINT8), &b = checked(second, VX_TYPE_UINT8);
        // Comes before the same test in runHamming() to give this status for unequal lengths.
        require(a.itemCount == b.itemCount, VX_ERROR_INVALID_FORMAT);
        Scalar& bits = checked(distance);
        // Makes sure that the scalar can take a u32 before any bits are counted.
        require(bits.accepts(u32()), VX_ERROR_INVALID_FORMAT);
        return runHamming(mode, a, b, bits);
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelHamming(vx_context context, vx_array a, vx_array b, vx_scalar distance)
{
    return runImmediate(vxuTvkExtZelHamming, context, a, b, distance);
}

VX_API vx_node vxZelHammingNode(vx_graph graph, vx_array a, vx_array b, vx_scalar distance)
{
    return makeNode(graph, g_kernelExtZelHamming, {a, b, distance});
}
