// What the contexts of a process share: the vision library's start, and the power of the DSP.
#pragma once

namespace tvk::openvx {

/// Held by every context. The first one starts the vision library for the rest of the process. The DSP has power while there
/// are any.
class VisionRuntime {
public:
    VisionRuntime(); // throws when the vision library can't start, or when the process is about to end
    ~VisionRuntime();
    VisionRuntime(const VisionRuntime&) = delete;
    VisionRuntime& operator=(const VisionRuntime&) = delete;

private:
    bool hasDsp_;
};

} // namespace tvk::openvx
