// The kernels that give pixels another type, or the values of a table.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/lut.h"
#include "framework/data/scalar.h"
#include "tests/support/pixel_kernels.h"

using namespace tvk::openvx;

class KernelValues : public PixelKernelTest {
protected:
    template <class Handle, class T, class... Arguments> Handle make(Arguments... arguments)
    {
        return handleOf<Handle>(&context.enrol(std::make_unique<T>(&context, arguments...)));
    }
    vx_image image(u32 format, u32 width = 8) { return make<vx_image, Image>(width, 4u, format); }
    vx_context now = handleOf<vx_context>(&context);
};

// ---- Depths ----------------------------------------------------------------------------------

static constexpr struct {
    u32 format, bytes;
    s64 lowest, highest;
} depths[] = {{U008, 1, 0, UINT8_MAX},
              {U016, 2, 0, UINT16_MAX},
              {S016, 2, INT16_MIN, INT16_MAX},
              {U032, 4, 0, UINT32_MAX},
              {S032, 4, INT32_MIN, INT32_MAX}};

TEST_F(KernelValues, ChangeTheirDepthEverywhere)
{
    for (const auto& from : depths)
        for (const auto& to : depths)
            for (s32 shift : {0, 7, 8, 9, 16, 31})
                for (vx_enum policy : {VX_CONVERT_POLICY_WRAP, VX_CONVERT_POLICY_SATURATE}) {
                    if (from.bytes == to.bytes) continue;
                    const vx_scalar amount = make<vx_scalar, Scalar>(VX_TYPE_INT32, &shift);
                    const bool isSaturated = policy == VX_CONVERT_POLICY_SATURATE || (from.format == U008 && to.format == S016);
                    const PixelKernel kernel = {"depth",
                                                {from.format},
                                                to.format,
                                                [=](vx_graph graph, const vx_image* in, vx_image out) {
                                                    return vxConvertDepthNode(graph, in[0], out, policy, amount);
                                                },
                                                [=](vx_context context, const vx_image* in, vx_image out) {
                                                    return vxuConvertDepth(context, in[0], out, policy, shift);
                                                },
                                                [=](const s64* in) {
                                                    const s64 value = from.bytes > to.bytes ? in[0] >> shift : in[0] << shift;
                                                    return isSaturated ? std::clamp(value, to.lowest, to.highest) : value;
                                                }};
                    SCOPED_TRACE(testing::Message() << from.lowest << ".." << from.highest << " to " << to.lowest << ".."
                                                    << to.highest << ", shift " << shift);
                    if (shift == 7 && policy == VX_CONVERT_POLICY_SATURATE) check({kernel});
                    else checkWidth(kernel, 18, 2);
                    if (HasFailure()) return;
                }
}

TEST_F(KernelValues, RefuseOtherDepths)
{
    const vx_enum wrap = VX_CONVERT_POLICY_WRAP;
    EXPECT_EQ(vxuConvertDepth(now, nullptr, image(U008), wrap, 0), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuConvertDepth(now, image(F032), image(U008), wrap, 0), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuConvertDepth(now, image(S016), image(U016), wrap, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuConvertDepth(now, image(U008), image(U016), 0, 0), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuConvertDepth(now, image(U008), image(U016), wrap, 32), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuConvertDepth(now, image(U008), image(U016), wrap, -1), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxuConvertDepth(now, image(U008), image(U016, 7), wrap, 0), VX_ERROR_INVALID_PARAMETERS);

    // The shift may change between verification and run.
    auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
    auto& shift = static_cast<Scalar&>(context.enrol(std::make_unique<Scalar>(&context, VX_TYPE_INT32, nullptr)));
    vxConvertDepthNode(handleOf<vx_graph>(&graph), image(U008), image(U016), wrap, handleOf<vx_scalar>(&shift));
    EXPECT_EQ(graph.process(), VX_SUCCESS);
    shift.set(s32(40));
    EXPECT_EQ(graph.process(), VX_ERROR_INVALID_PARAMETERS);
}

// ---- Tables ----------------------------------------------------------------------------------

TEST_F(KernelValues, ComeFromTablesEverywhere)
{
    // Each table holds 7 times its index, and 1.
    const auto kernel = [&](const char* name, u32 format, vx_size count, s64 (*formula)(const s64*)) {
        const vx_lut lut = make<vx_lut, Lut>(format == U008 ? VX_TYPE_UINT8 : VX_TYPE_INT16, count);
        u8* const entries = object(lut)->storage.data();
        for (u32 i = 0; i < count; ++i)
            if (format == U008) entries[i] = u8(i * 7 + 1);
            else reinterpret_cast<s16*>(entries)[i] = s16(i * 7 + 1);
        return PixelKernel{
            name,
            {format},
            format,
            [=](vx_graph graph, const vx_image* in, vx_image out) { return vxTableLookupNode(graph, in[0], lut, out); },
            [=](vx_context context, const vx_image* in, vx_image out) { return vxuTableLookup(context, in[0], lut, out); },
            formula};
    };
    check({kernel("bytes", U008, 256, [](const s64* in) { return in[0] * 7 + 1; }),
           kernel("few bytes", U008, 100, [](const s64* in) { return in[0] < 100 ? in[0] * 7 + 1 : 0; }),
           kernel("words", S016, 65536, [](const s64* in) { return (in[0] + 32768) * 7 + 1; }),
           kernel("few words", S016, 100,
                  [](const s64* in) { return in[0] >= -50 && in[0] < 50 ? (in[0] + 50) * 7 + 1 : in[1]; })});
}

TEST_F(KernelValues, RefuseTablesThatDoNotFit)
{
    const auto table = [&](u32 type, vx_size count) { return make<vx_lut, Lut>(type, count); };
    const vx_lut bytes = table(VX_TYPE_UINT8, 256), words = table(VX_TYPE_INT16, 256);
    EXPECT_EQ(vxuTableLookup(now, image(U008), nullptr, image(U008)), VX_ERROR_INVALID_REFERENCE);
    EXPECT_EQ(vxuTableLookup(now, image(U016), bytes, image(U016)), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuTableLookup(now, image(U008), bytes, image(S016)), VX_ERROR_INVALID_FORMAT);
    EXPECT_EQ(vxuTableLookup(now, image(U008), bytes, image(S032)), VX_ERROR_INVALID_PARAMETERS);
    const struct {
        u32 format;
        vx_lut table;
    } refused[] = {{U008, words}, {S016, bytes}};
    for (const auto& [format, lut] : refused) {
        EXPECT_EQ(vxuTableLookup(now, image(format), lut, image(format)), VX_ERROR_INVALID_PARAMETERS);
        auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
        vxTableLookupNode(handleOf<vx_graph>(&graph), image(format), lut, image(format));
        EXPECT_EQ(graph.verify(), VX_ERROR_INVALID_GRAPH);
    }
}
