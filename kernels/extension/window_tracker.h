// What the two trackers share that move a window through an image of weights.
#pragma once
#include "kernels/kernel_frame.h"

namespace tvk::openvx {

/// Moves a rectangle with track(mode, &window, &passes). After a failure the rectangle and the scalar stay as they were.
template <class Track>
vx_status moveWindow(contextMode mode, const Image& in, vx_rectangle_t& place, Scalar& passes, Track track)
{
    require(place.start_x <= place.end_x && place.start_y <= place.end_y);
    const zelTrackWindow start{s32(place.start_x), s32(place.start_y), place.end_x - place.start_x,
                               place.end_y - place.start_y};
    zelTrackWindow found{};
    u32 count = 0;
    const vx_status status = withFallback(dspIfMultiplesOf8(mode, {in.width}), [&](contextMode m) {
        found = start; // whatever a failed attempt left
        return track(m, &found, &count);
    });
    if (status != VX_SUCCESS) return status;
    place = {u32(found.x), u32(found.y), u32(found.x) + found.width, u32(found.y) + found.height};
    passes.set(count);
    return status;
}

inline bool canTrack(const Image& in) { return isPacked(in, {U008, S032, F032}); }

inline void trackerInputValidator(const Arguments& args) { require(canTrack(args.get<Image>(0))); }

/// An image that the trackers take.
inline const Image& checkedWeights(vx_image image)
{
    const Image& in = checked(image);
    require(canTrack(in), VX_ERROR_INVALID_FORMAT);
    return in;
}

} // namespace tvk::openvx
