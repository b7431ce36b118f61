// Products of a template with windows by Fourier transforms: a correlation is a product of spectra. Four tiles of the image are
// transformed at once. Each vector has two lanes, and each lane a complex number, with a pixel of one tile as its real part and
// one of another as its imaginary part. As the template is real, the sums of all four come out where their pixels went in.
//
// The sums are exact. They are whole numbers, and what the transforms add to them stays below 1/2, so rounding removes it. Take
// a tile as one long vector, and u = 2^-53:
//   - Each stage makes the vector 2 times as long, or sqrt(2) times, and is wrong by up to 16 u of its length: 8 u for the
//     factors, which come from a rounded angle, 3 u for the products, and 2 u for two additions.
//   - The largest tile has 2^18 places, which takes 10 stages in each direction.
//   - A place holds two pixels of up to 255, so the tile's length is up to 255 * sqrt(2) * 2^9. The template's pixels add up to
//     at most 255 * 2^18, and the length of the result is at most the product of these two, 1.24e13. So the way back adds up to
//     160 u * 1.24e13 = 0.22 to a sum.
//   - The way there leaves both spectra wrong by 160 u of their lengths. That adds at most 320 u times the length of the tile
//     times that of the template, 255 * 2^9, which is 0.001. Multiplying the spectra adds less than that.
#include "vision/core/scratch.h"
#include "vision/simdu/window_products.h"
#include <arm_neon.h>
#include <array>
#include <bit>
#include <cmath>

using namespace zel;

// ---- Transforms ------------------------------------------------------------------------------

static constexpr std::size_t tilesAtOnce = 4;       // beside each other in memory: f64[tilesAtOnce] for each place
static constexpr std::size_t longestSide = 4096;    // of a tile; a multiple needs more factors
static constexpr std::size_t largestTile = 1 << 18; // 12 MB of working memory; the bound above has no room for much more

namespace {

/// In two lanes.
struct Complex {
    float64x2_t re, im;
};
Complex load(const f64* from) { return {vld1q_f64(from), vld1q_f64(from + 2)}; }
void store(f64* to, Complex x)
{
    vst1q_f64(to, x.re);
    vst1q_f64(to + 2, x.im);
}
Complex operator+(Complex a, Complex b) { return {a.re + b.re, a.im + b.im}; }
Complex operator-(Complex a, Complex b) { return {a.re - b.re, a.im - b.im}; }
Complex timesI(Complex a) { return {-a.im, a.re}; }

/// A single number, for both lanes: the real and the imaginary part.
using Factor = float64x2_t;
Complex operator*(Complex a, Factor f)
{
    return {vfmsq_laneq_f64(vmulq_laneq_f64(a.re, f, 0), a.im, f, 1), vfmaq_laneq_f64(vmulq_laneq_f64(a.im, f, 0), a.re, f, 1)};
}
/// a * the conjugate of f
Complex timesConjugate(Complex a, Factor f)
{
    return {vfmaq_laneq_f64(vmulq_laneq_f64(a.re, f, 0), a.im, f, 1), vfmsq_laneq_f64(vmulq_laneq_f64(a.im, f, 0), a.re, f, 1)};
}

struct Factors {
    Factor first, second, third; // a root of 1, its square and its cube
};

} // namespace

/// The factors of each group of samples. They depend on its number alone, not on the stage: the angle is a quarter of the
/// number with its bits in reverse, as a fraction.
static const Factors* groupFactors()
{
    static const std::array all = [] {
        std::array<Factors, longestSide / 4> factors;
        std::array<f64, longestSide / 4> turns{};
        for (std::size_t i = 0; i < factors.size(); ++i) {
            turns[i] = turns[i / 2] / 2 + (i % 2 ? 0.5 : 0);
            const auto turn = [](f64 part) { return Factor{std::cos(2 * M_PI * part), -std::sin(2 * M_PI * part)}; };
            factors[i] = {turn(turns[i] / 4), turn(turns[i] / 2), turn(turns[i] * 3 / 4)};
        }
        return factors;
    }();
    return all.data();
}

/// One stage on the way to the spectrum, for a group of four parts with `span` numbers each.
static void split(f64* x, std::size_t span, const Factors& factors)
{
    f64 *const x1 = x + tilesAtOnce * span, *const x2 = x1 + tilesAtOnce * span, *const x3 = x2 + tilesAtOnce * span;
    const Factors f = factors;
    for (std::size_t i = 0; i < tilesAtOnce * span; i += tilesAtOnce) {
        const Complex a = load(x + i), b = load(x1 + i) * f.first, c = load(x2 + i) * f.second, d = load(x3 + i) * f.third;
        const Complex even = a + c, odd = b + d, evenTurned = a - c, oddTurned = timesI(b - d);
        store(x + i, even + odd);
        store(x1 + i, even - odd);
        store(x2 + i, evenTurned - oddTurned);
        store(x3 + i, evenTurned + oddTurned);
    }
}

/// The same stage on the way back. Everything becomes 4 times as large.
static void join(f64* x, std::size_t span, const Factors& factors)
{
    f64 *const x1 = x + tilesAtOnce * span, *const x2 = x1 + tilesAtOnce * span, *const x3 = x2 + tilesAtOnce * span;
    const Factors f = factors;
    for (std::size_t i = 0; i < tilesAtOnce * span; i += tilesAtOnce) {
        const Complex a = load(x + i), b = load(x1 + i), c = load(x2 + i), d = load(x3 + i);
        const Complex even = a + b, odd = a - b, evenTurned = c + d, oddTurned = timesI(c - d);
        store(x + i, even + evenTurned);
        store(x1 + i, timesConjugate(odd + oddTurned, f.first));
        store(x2 + i, timesConjugate(even - evenTurned, f.second));
        store(x3 + i, timesConjugate(odd - oddTurned, f.third));
    }
}

/// A stage for two parts, which serves as the first one where the length is no power of four. It needs no factors, and is its
/// own way back; everything becomes twice as large.
static void splitOrJoinHalves(f64* x, std::size_t span)
{
    f64* const half = x + tilesAtOnce * span;
    for (std::size_t i = 0; i < tilesAtOnce * span; i += tilesAtOnce) {
        const Complex a = load(x + i), b = load(half + i);
        store(x + i, a + b);
        store(half + i, a - b);
    }
}

static bool isPowerOfFour(std::size_t count) { return std::countr_zero(count) % 2 == 0; }

static void splitRow(f64* x, std::size_t width)
{
    const Factors* const factors = groupFactors();
    std::size_t length = width; // of a group
    if (!isPowerOfFour(width)) splitOrJoinHalves(x, length /= 2);
    for (; length > 1; length /= 4)
        for (std::size_t group = 0; group < width / length; ++group)
            split(x + group * length * tilesAtOnce, length / 4, factors[group]);
}

static void joinRow(f64* x, std::size_t width)
{
    const Factors* const factors = groupFactors();
    for (std::size_t length = 4; length <= width; length *= 4)
        for (std::size_t group = 0; group < width / length; ++group)
            join(x + group * length * tilesAtOnce, length / 4, factors[group]);
    if (!isPowerOfFour(width)) splitOrJoinHalves(x, width / 2);
}

/// Goes to the spectrum of some rows, calls visit(row) for each row of it, and comes back. Then all values are as many times
/// larger as there are places. Each part is finished before the next one begins, while it is in the cache.
template <class Visit> static void visitSpectrum(f64* x, Size size, const Visit& visit, std::size_t group = 0)
{
    const auto [width, height] = size;
    if (height == 1) {
        splitRow(x, width);
        visit(x);
        joinRow(x, width);
        return;
    }
    const std::size_t parts = isPowerOfFour(height) ? 4 : 2, span = height / parts * width;
    if (parts == 4) split(x, span, groupFactors()[group]);
    else splitOrJoinHalves(x, span);
    for (std::size_t part = 0; part < parts; ++part)
        visitSpectrum(x + part * span * tilesAtOnce, {width, height / parts}, visit, parts * group + part);
    if (parts == 4) join(x, span, groupFactors()[group]);
    else splitOrJoinHalves(x, span);
}

// ---- Tiles -----------------------------------------------------------------------------------

/// Copies the first pixels of an image into one of the tiles, with zeros around them.
static void fillTile(f64* tile, Size size, Plane<const u8> image, Size imageSize)
{
    for (std::size_t y = 0; y < size.height; ++y, tile += tilesAtOnce * size.width) {
        const std::size_t width = y < imageSize.height ? std::min(imageSize.width, size.width) : 0;
        const u8* const pixels = image.row(y);
        for (std::size_t x = 0; x < width; ++x) tile[tilesAtOnce * x] = pixels[x];
        for (std::size_t x = width; x < size.width; ++x) tile[tilesAtOnce * x] = 0;
    }
}

/// The conjugate of the template's spectrum, divided by the number of places: two numbers for each. Changes the tiles.
static void makeSpectrum(f64* tiles, Size size, const u8* temp, Size tempSize, f64* spectrum)
{
    fillTile(tiles, size, {temp, u32(tempSize.width)}, tempSize);
    for (std::size_t i = 1; i < tilesAtOnce; ++i) fillTile(tiles + i, size, {}, {});
    const f64 scale = 1 / f64(size.width * size.height); // a power of two
    visitSpectrum(tiles, size, [=, width = size.width](const f64* row) {
        f64* const to = spectrum + (row - tiles) / 2;
        for (std::size_t x = 0; x < width; ++x) {
            to[2 * x] = row[tilesAtOnce * x] * scale;
            to[2 * x + 1] = row[tilesAtOnce * x + 2] * -scale;
        }
    });
}

static void multiply(f64* tiles, Size size, const f64* spectrum)
{
    visitSpectrum(tiles, size, [=, width = size.width](f64* row) {
        const f64* const factors = spectrum + (row - tiles) / 2;
        for (std::size_t x = 0; x < width; ++x)
            store(row + tilesAtOnce * x, load(row + tilesAtOnce * x) * vld1q_f64(factors + 2 * x));
    });
}

/// Rounds the first sums of one of the tiles.
static void readTile(const f64* tile, std::size_t tileWidth, Size size, u32* sums, std::size_t pitch)
{
    for (std::size_t y = 0; y < size.height; ++y, tile += tilesAtOnce * tileWidth, sums += pitch)
        for (std::size_t x = 0; x < size.width; ++x) sums[x] = u32(u64(tile[tilesAtOnce * x] + 0.5));
}

static std::size_t partsOf(std::size_t length, std::size_t part) { return (length + part - 1) / part; }
/// How many windows begin in a tile and lie within it.
static Size windowsIn(Size tile, Size temp) { return {tile.width - temp.width + 1, tile.height - temp.height + 1}; }

simd::Tiling simd::cheapestTiling(Size temp, Size windows)
{
    // Instructions for a place of four tiles, as counted: for a stage in both directions, and for all that is done once.
    constexpr f64 stepsOfStage = 21, stepsOfRest = 50;
    constexpr std::size_t narrowest = 16; // below that, more time is spent between the loops than in them
    const auto stages = [](std::size_t side) { return (std::countr_zero(side) + 1) / 2; };
    Tiling best;
    for (std::size_t width = std::max(std::bit_ceil(temp.width), narrowest); width <= longestSide; width *= 2)
        for (std::size_t height = std::bit_ceil(temp.height); height <= longestSide && width * height <= largestTile;
             height *= 2) {
            const Size own = windowsIn({width, height}, temp);
            const std::size_t tiles = partsOf(windows.width, own.width) * partsOf(windows.height, own.height);
            const std::size_t rounds = 1 + partsOf(tiles, tilesAtOnce); // one for the template
            const f64 steps = f64(rounds * width * height) * (stepsOfStage * (stages(width) + stages(height)) + stepsOfRest);
            if (steps < best.steps) best = {{width, height}, steps};
        }
    return best;
}

bool simd::multiplyInTiles(Size tile, const u8* temp, Size size, Plane<const u8> image, Size windows, u32* sums)
{
    const std::size_t places = tile.width * tile.height;
    const Scratch<f64> tiles(tilesAtOnce * places), spectrum(2 * places);
    if (!tiles || !spectrum) return false;
    makeSpectrum(tiles.data(), tile, temp, size, spectrum.data());

    const Size own = windowsIn(tile, size);
    const std::size_t across = partsOf(windows.width, own.width), count = across * partsOf(windows.height, own.height);
    for (std::size_t first = 0; first < count; first += tilesAtOnce) {
        const std::size_t used = std::min(tilesAtOnce, count - first);
        const auto forEachTile = [&](auto work) {
            for (std::size_t i = 0; i < used; ++i) {
                const std::size_t x = (first + i) % across * own.width, y = (first + i) / across * own.height;
                work(&tiles[i], x, y, Size{windows.width - x, windows.height - y});
            }
        };
        forEachTile([&](f64* to, std::size_t x, std::size_t y, Size rest) {
            const Size pixels = {rest.width + size.width - 1, rest.height + size.height - 1};
            fillTile(to, tile, {image.row(y) + x, image.stride}, pixels);
        });
        for (std::size_t i = used; i < tilesAtOnce; ++i) fillTile(&tiles[i], tile, {}, {}); // or old sums would spoil new ones
        multiply(tiles.data(), tile, spectrum.data());
        forEachTile([&](const f64* from, std::size_t x, std::size_t y, Size rest) {
            const Size inside = {std::min(own.width, rest.width), std::min(own.height, rest.height)};
            readTile(from, tile.width, inside, sums + y * windows.width + x, windows.width);
        });
    }
    return true;
}
