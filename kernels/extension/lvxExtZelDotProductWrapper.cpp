// The sum of the products of two arrays' items.
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

template <class T, class Version>
static u32 dotProduct(contextMode mode, Version* simd, Version* dsp, Version* portable, const void* a, const void* b,
                      std::size_t length, f64* result)
{
    const std::size_t block = std::is_integral_v<T> ? 65536 : length; // so many products of bytes fit a 32-bit sum
    return withVersion(mode, simd, dsp, portable, [&](auto* product) {
        f64 sum = 0;
        for (std::size_t i = 0; i < length; i += block)
            sum += product(static_cast<const T*>(a) + i, static_cast<const T*>(b) + i, u32(std::min(length - i, block)));
        *result = sum;
        return ZELVI_SUCCESS;
    });
}

/// A double holds the results for all types exactly.
static u32 exactDotProduct(contextMode mode, const void* a, const void* b, vx_enum type, u32 length, f64* result)
{
    const CoreLine line("zelDotProduct");
    switch (type) {
    case VX_TYPE_INT8: return dotProduct<s8>(mode, ZEL_VERSIONS(zelDotProducts8), a, b, length, result);
    case VX_TYPE_UINT8: return dotProduct<u8>(mode, ZEL_VERSIONS(zelDotProductu8), a, b, length, result);
    case VX_TYPE_FLOAT32: return dotProduct<f32>(mode, ZEL_VERSIONS(zelDotProductf32), a, b, length, result);
    }
    return ZELVI_ERROR_BAD_PARAMETER;
}

ZEL_API s32 zelDotProduct(contextMode mode, const void* a, const void* b, vx_enum type, u32 length, f32* result)
{
    f64 exact = 0;
    const u32 status = exactDotProduct(mode, a, b, type, length, &exact);
    if (status == ZELVI_SUCCESS) *result = f32(exact);
    return s32(status);
}

static vx_status runDotProduct(contextMode mode, const Array& a, const Array& b, Scalar& result)
{
    require(a.itemType == b.itemType && a.itemCount == b.itemCount);
    f64 product = 0;
    const vx_status status = withFallback(mode, [&](contextMode m) {
        return exactDotProduct(m, allBytes(a).data(), allBytes(b).data(), vx_enum(a.itemType), u32(a.itemCount), &product);
    });
    if (a.itemType == VX_TYPE_INT8) result.set(toInt<s32>(product));
    else if (a.itemType == VX_TYPE_UINT8) result.set(toInt<u32>(product));
    else result.set(f32(product));
    return status;
}

/// The type of the product of two arrays; 0 when their types do not go together.
static u32 productType(const Array& a, const Array& b)
{
    if (a.itemType != b.itemType) return 0;
    switch (a.itemType) {
    case VX_TYPE_INT8: return VX_TYPE_INT32;
    case VX_TYPE_UINT8: return VX_TYPE_UINT32;
    case VX_TYPE_FLOAT32: return VX_TYPE_FLOAT32;
    }
    return 0;
}

static void extZelDotProductInputValidator(const Arguments& args)
{
    require(productType(args.get<Array>(0), args.get<Array>(1)) != 0);
}

static void extZelDotProductOutputValidator(const Arguments& args, u32, MetaFormat& output)
{
    output.scalarType = productType(args.get<Array>(0), args.get<Array>(1));
}

extern constinit const StockKernelNative g_kernelExtZelDotProduct{
    .name = "org.khronos.openvx.ext.orv.zel.dot.product",
    .enumeration = VX_KERNEL_EXT_ORV_DOT_PRODUCT,
    .parameters =
        {
            {0, VX_INPUT, VX_TYPE_ARRAY},
            {1, VX_INPUT, VX_TYPE_ARRAY},
            {2, VX_OUTPUT, VX_TYPE_SCALAR},
        },
    .run = passAll<runDotProduct>,
    .checkInputs = extZelDotProductInputValidator,
    .describeOutput = extZelDotProductOutputValidator,
    .label = "extZelDotProduct",
};

VX_EXPORT vx_status vxuTvkExtZelDotProduct(contextMode mode, vx_context, vx_array first, vx_array second, vx_scalar result)
{
    return statusOf([&] {
        const Array &a = checked(first), &b = checked(second);
        const u32 type = productType(a, b);
        require(type != 0 && a.itemCount == b.itemCount, VX_ERROR_INVALID_FORMAT);
        return runDotProduct(mode, a, b, checked(result, type));
    });
}

} // namespace tvk::openvx

using namespace tvk::openvx;

VX_API vx_status vxuZelDotProduct(vx_context context, vx_array a, vx_array b, vx_scalar result)
{
    return runImmediate(vxuTvkExtZelDotProduct, context, a, b, result);
}

VX_API vx_node vxZelDotProductNode(vx_graph graph, vx_array a, vx_array b, vx_scalar result)
{
    return makeNode(graph, g_kernelExtZelDotProduct, {a, b, result});
}
