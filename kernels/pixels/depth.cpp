#include "kernels/pixels/depth.h"
#include "vision/core/pixels.h"

using namespace zel;

#define X(from, S, to, D, loop, function)                                                                       \
    void loop(const S* src, u32 width, u32 height, u32 srcStride, u8 shift, D* dst, u32 dstStride)              \
    {                                                                                                           \
        const auto widened = [left = std::min<u32>(shift, 31)](S value) { return D(u32(s32(value)) << left); }; \
        eachPixel(width, height, Plane<D>{dst, dstStride}, widened, Plane<const S>{src, srcStride});            \
    }
DEPTH_WIDENINGS(X)
#undef X

#define X(from, S, to, D, loop, function)                                                                                   \
    void loop(const S* src, u32 width, u32 height, u32 srcStride, u8 shift, zelConvertPolicy policy, D* dst, u32 dstStride) \
    {                                                                                                                       \
        const u32 right = std::min<u32>(shift, 31);                                                                         \
        const auto run = [&](auto formula) {                                                                                \
            eachPixel(width, height, Plane<D>{dst, dstStride}, formula, Plane<const S>{src, srcStride});                    \
        };                                                                                                                  \
        withPolicy(                                                                                                         \
            policy, run, [=](S value) { return D(value >> right); }, [=](S value) { return clampTo<D>(value >> right); });  \
    }
DEPTH_NARROWINGS(X)
#undef X
