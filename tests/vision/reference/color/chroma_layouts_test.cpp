#include "tests/support/versions.h"
#include <array>
#include <tuple>

using ChromaLayouts = Versions;
using Bytes = std::vector<int>;

TEST_F(ChromaLayouts, KeepsGuardBytesAndMatchesTheDsp)
{
    const auto even = [this] { return w & ~1u; };
    SAME(downsample_horizontal, a(even(), 1), d(w / 2, 1), even());
    SAME(downsample_horizontal_i, a(2 * w, 1), d(2 * ((w + 1) / 2), 1), w);
    SAME(downsample_and_interleave_horizontal, a(even(), 1), b(even(), 1), d(even(), 1), even());
    SAME(downsample_and_deinterleave_horizontal, a(2 * even(), 1), d(w / 2, 1), e(w / 2, 1), even());
    SAME(upsample_and_interleave_horizontal, a(w, 1), b(w, 1), d(4 * w, 1), w);
    SAME(upsample_and_deinterleave_horizontal, a(2 * w, 1), d(2 * w, 1), e(2 * w, 1), w);
    SAME(izel_yuv_deinterleave_cbcr, a(2 * w, 1), w, d(w, 1), e(w, 1), nullptr);
    SAME(izel_yuv_interleave_chroma, d(2 * w, 1), w, a(w, 1), b(w, 1));
    SAME(interleaves16, a(w, 1), b(w, 1), w, d(2 * w, 1));
    SAME(chroma_up_hori_planar, a(w, 1), d(2 * w, 1), w);
    SAME(chroma_up_hori, a(even(), 1), d(2 * even(), 1), even());
    SAME(chroma_up_vert, a(2 * w, 1), b(2 * w, 1), d(2 * w, 1), w);
    SAME(chroma_up_2d_planar, a(w, 1), b(w, 1), d(2 * w, 1), w);
    SAME(chroma_up_2d, a(even(), 1), b(even(), 1), d(2 * even(), 1), even());

    SAME_HELPERS(zelUpsampleHorizontalu8C, a, w, h, stride(a), d(2 * w, h), stride(d));
    SAME_HELPERS(zelUpsampleVerticalu8C, a, w, h, stride(a), d(w, 2 * h), stride(d));
    SAME_HELPERS(zelUpsample2Du8C, a, w, h, stride(a), d(2 * w, 2 * h), stride(d));
    SAME_HELPERS(zelUpsampleHorizontalInterleavedu8C, a(2 * w, h), w, h, stride(a), d(4 * w, h), stride(d));
    SAME_HELPERS(zelUpsampleVerticalInterleavedu8C, a(2 * w, h), w, h, stride(a), d(2 * w, 2 * h), stride(d));
    SAME_HELPERS(zelUpsample2DInterleavedu8C, a(2 * w, h), w, h, stride(a), d(4 * w, 2 * h), stride(d));
    SAME_HELPERS(zelInterleaveu8C, a, b, w, h, stride(a), stride(b), d(2 * w, h), stride(d));
    SAME_HELPERS(zelDeinterleaveu8C, a(2 * w, h), w, h, stride(a), d, stride(d), e, stride(e));
}

// ---- Conversions -----------------------------------------------------------------------------

/// An image of width x height pixels. Each plane ends where its last row ends, so that the address sanitizer guards it.
struct Picture {
    u32 width, height, resolution;
    bool paired;
    std::vector<u8> y, planes[2];

    Picture(u32 width, u32 height, u32 resolution, bool paired, u8 first)
        : width(width), height(height), resolution(resolution), paired(paired), y(width * height, first)
    {
        for (auto& plane : planes) {
            plane.resize(paired ? 2 * columns() * rows() : columns() * rows());
            for (u8& sample : plane) {
                sample = first;
                first = first * 5 + 1;
            }
        }
    }
    u32 columns() const { return resolution == 444 ? width : width / 2; }
    u32 rows() const { return resolution == 420 ? height / 2 : height; }
    u32 stride() const { return columns() << paired; }
    int chroma(int channel, u32 x, u32 y) const
    {
        return paired ? planes[0][2 * (y * columns() + x) + channel] : planes[channel][y * columns() + x];
    }
};

/// A sample as the conversion should make it.
static int expectedChroma(const Picture& src, const Picture& dst, int channel, u32 x, u32 y)
{
    const bool doubledRows = src.resolution == 420 && dst.resolution != 420;
    const u32 row = doubledRows ? std::min(y / 2, src.rows() - 1) : src.resolution != 420 && dst.resolution == 420 ? 2 * y : y;
    if (src.resolution == 444) return src.chroma(channel, dst.resolution == 444 ? x : 2 * x, row);
    if (dst.resolution != 444) return src.chroma(channel, x, row);
    x = std::min(x, 2 * src.columns() - 1);
    const u32 last = src.columns() - 1, next = x % 2 ? std::min(x / 2 + 1, last) : x / 2 - (x > 1);
    const int near = src.chroma(channel, x / 2, row);
    return src.paired == dst.paired ? (3 * near + src.chroma(channel, next, row) + 2) >> 2 : near;
}

template <bool paired> static auto sourceArguments(const Picture& src)
{
    const u8 *const y = src.y.data(), *const cb = src.planes[0].data();
    if constexpr (paired) return std::tuple(y, cb, src.width, src.height, src.width, src.stride());
    else return std::tuple(y, cb, src.planes[1].data(), src.width, src.height, src.width, src.stride(), src.stride());
}
template <bool paired> static auto targetArguments(Picture& dst)
{
    u8 *const y = dst.y.data(), *const cb = dst.planes[0].data();
    if constexpr (paired) return std::tuple(y, cb, dst.width, dst.stride());
    else return std::tuple(y, cb, dst.planes[1].data(), dst.width, dst.stride(), dst.stride());
}

static void expectConverted(const Picture& src, const Picture& dst)
{
    EXPECT_EQ(dst.y, src.y);
    for (u32 y = 0; dst.width > 1 && y < dst.rows(); ++y)
        for (u32 x = 0; x < dst.columns(); ++x)
            for (int channel : {0, 1})
                ASSERT_EQ(dst.chroma(channel, x, y), expectedChroma(src, dst, channel, x, y))
                    << src.resolution << (src.paired ? " in pairs" : "") << " to " << dst.resolution
                    << (dst.paired ? " in pairs" : "") << ", channel " << channel << " at " << x << ", " << y << " of "
                    << dst.width;
}

template <u32 from, bool fromPairs, u32 to, bool toPairs> static void expectConverts(auto* converter)
{
    const auto test = [](auto* convert) {
        for (const auto& [width, height] : {std::array{2u, 2u}, {5u, 3u}, {17u, 5u}, {1u, 1u}}) {
            const Picture src(width, height, from, fromPairs, 1);
            Picture dst(width, height, to, toPairs, 99);
            std::apply(convert, std::tuple_cat(sourceArguments<fromPairs>(src), targetArguments<toPairs>(dst)));
            expectConverted(src, dst);
        }
    };
    hereAndOnDsp(test, converter);
}

TEST_F(ChromaLayouts, ConvertsEachToEachOther)
{
    constexpr bool planes = false, pairs = true;
    for (const auto useHelpers : {zel::core::uCHelper, zel::core::uVHelper}) {
        useHelpers();
        expectConverts<444, planes, 422, planes>(zelColorYCbCr444PlanarToYCbCr422Planaru8C);
        expectConverts<444, planes, 420, planes>(zelColorYCbCr444PlanarToYCbCr420Planaru8C);
        expectConverts<422, planes, 444, planes>(zelColorYCbCr422PlanarToYCbCr444Planaru8C);
        expectConverts<422, planes, 420, planes>(zelColorYCbCr422PlanarToYCbCr420Planaru8C);
        expectConverts<420, planes, 444, planes>(zelColorYCbCr420PlanarToYCbCr444Planaru8C);
        expectConverts<420, planes, 422, planes>(zelColorYCbCr420PlanarToYCbCr422Planaru8C);
        expectConverts<444, planes, 444, pairs>(zelColorYCbCr444PlanarToYCbCr444PseudoPlanaru8C);
        expectConverts<444, planes, 422, pairs>(zelColorYCbCr444PlanarToYCbCr422PseudoPlanaru8C);
        expectConverts<444, planes, 420, pairs>(zelColorYCbCr444PlanarToYCbCr420PseudoPlanaru8C);
        expectConverts<422, planes, 444, pairs>(zelColorYCbCr422PlanarToYCbCr444PseudoPlanaru8C);
        expectConverts<422, planes, 422, pairs>(zelColorYCbCr422PlanarToYCbCr422PseudoPlanaru8C);
        expectConverts<422, planes, 420, pairs>(zelColorYCbCr422PlanarToYCbCr420PseudoPlanaru8C);
        expectConverts<420, planes, 444, pairs>(zelColorYCbCr420PlanarToYCbCr444PseudoPlanaru8C);
        expectConverts<420, planes, 422, pairs>(zelColorYCbCr420PlanarToYCbCr422PseudoPlanaru8C);
        expectConverts<420, planes, 420, pairs>(zelColorYCbCr420PlanarToYCbCr420PseudoPlanaru8C);
        expectConverts<444, pairs, 444, planes>(zelColorYCbCr444PseudoPlanarToYCbCr444Planaru8C);
        expectConverts<444, pairs, 422, planes>(zelColorYCbCr444PseudoPlanarToYCbCr422Planaru8C);
        expectConverts<444, pairs, 420, planes>(zelColorYCbCr444PseudoPlanarToYCbCr420Planaru8C);
        expectConverts<422, pairs, 444, planes>(zelColorYCbCr422PseudoPlanarToYCbCr444Planaru8C);
        expectConverts<422, pairs, 422, planes>(zelColorYCbCr422PseudoPlanarToYCbCr422Planaru8C);
        expectConverts<422, pairs, 420, planes>(zelColorYCbCr422PseudoPlanarToYCbCr420Planaru8C);
        expectConverts<420, pairs, 444, planes>(zelColorYCbCr420PseudoPlanarToYCbCr444Planaru8C);
        expectConverts<420, pairs, 422, planes>(zelColorYCbCr420PseudoPlanarToYCbCr422Planaru8C);
        expectConverts<420, pairs, 420, planes>(zelColorYCbCr420PseudoPlanarToYCbCr420Planaru8C);
        expectConverts<444, pairs, 422, pairs>(zelColorYCbCr444PseudoPlanarToYCbCr422PseudoPlanaru8C);
        expectConverts<444, pairs, 420, pairs>(zelColorYCbCr444PseudoPlanarToYCbCr420PseudoPlanaru8C);
        expectConverts<422, pairs, 444, pairs>(zelColorYCbCr422PseudoPlanarToYCbCr444PseudoPlanaru8C);
        expectConverts<422, pairs, 420, pairs>(zelColorYCbCr422PseudoPlanarToYCbCr420PseudoPlanaru8C);
        expectConverts<420, pairs, 444, pairs>(zelColorYCbCr420PseudoPlanarToYCbCr444PseudoPlanaru8C);
        expectConverts<420, pairs, 422, pairs>(zelColorYCbCr420PseudoPlanarToYCbCr422PseudoPlanaru8C);
    }
}

TEST_F(ChromaLayouts, LeavesLumaInPlaceAlone)
{
    u8 luma[8] = {1, 2, 3, 4, 5, 6, 7, 8}, chroma[4] = {10, 20, 30, 40}, first[2], second[2];
    zelColorYCbCr420PseudoPlanarToYCbCr420Planaru8C(luma, chroma, 4, 2, 4, 0, luma, first, second, 2, 0, 0);
    for (u8 i = 0; i < 8; ++i) EXPECT_EQ(luma[i], i + 1);
    EXPECT_EQ(Bytes(first, first + 2), (Bytes{10, 30}));
    EXPECT_EQ(Bytes(second, second + 2), (Bytes{20, 40}));
}

TEST_F(ChromaLayouts, Interpolates)
{
    const u8 row[] = {0, 255}, hundred[] = {100, 100}, zeros[2] = {}, pair[] = {7, 9};
    u8 result[8];
    const auto of = [&](int count) { return Bytes(result, result + count); };
    chroma_up_hori_planarC(row, result, 2);
    EXPECT_EQ(of(4), (Bytes{0, 64, 191, 255}));
    chroma_up_hori_planarC(row + 1, result, 1);
    EXPECT_EQ(of(2), (Bytes{255, 255}));
    chroma_up_horiC(pair, result, 2);
    EXPECT_EQ(of(4), (Bytes{7, 9, 7, 9}));
    chroma_up_2d_planarC(hundred, zeros, result, 2);
    EXPECT_EQ(of(4), (Bytes{75, 75, 75, 75}));
    zelUpsampleVerticalu8C(row, 1, 2, 1, result, 1);
    EXPECT_EQ(of(4), (Bytes{0, 64, 191, 255}));
    zelUpsample2Du8C(row, 2, 1, 2, result, 4);
    EXPECT_EQ(of(8), (Bytes{0, 64, 191, 255, 0, 64, 191, 255}));
}

TEST_F(ChromaLayouts, OnlyPortableHalvingKeepsAnOddLastSample)
{
    const u8 row[] = {1, 2, 3, 4, 5};
    u8 result[3] = {99, 99, 99};
    downsample_horizontalV(row, result, 5);
#ifdef __aarch64__
    EXPECT_EQ(result[2], 99);
#endif
    downsample_horizontalC(row, result, 5);
    EXPECT_EQ(Bytes(result, result + 3), (Bytes{1, 3, 5}));
}
