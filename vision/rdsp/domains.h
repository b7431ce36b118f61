// The DSP domains: the channels to the modules on them, the session, and the recovery after a restart.
#pragma once
#include "vision/core/hardware.h"
#include "vision/core/log.h"
#include "vision/core/modes.h"
#include "vision/core/word.h"
#include <atomic>
#include <chrono>

/// An attribute of a DSP session.
struct DsxSessionAttribute {
    u32 id, value;
};

namespace zel::dsp {

inline constexpr s32 restarted = 104; // the result of a remote call

/// A module on one DSP domain, shared by all who opened it.
struct Channel {
    const char* uri;
    const struct ChannelTexts* texts;
    std::atomic<u64> handle = 0; // 0: not open
    int users = 0;

    void open();
    void close();
    void replace(); // after a restart: a new handle for the same users
};
extern Channel visionModule[3], openvxModule[3]; // ADSP, CDSP, MDSP
extern std::chrono::milliseconds startPause;     // between two attempts to start a session

/// A module's channel on the default domain. Null, and a line in the log, without one.
Channel* defaultChannel(Channel (&module)[3], const char* function);

/// Whether calls on the default domain reach a DSP. Work that only prepares such a call asks first.
inline bool isOpen(const Channel (&module)[3])
{
    const u32 domain = core::word(defaultDSP);
    return domain < 3 && module[domain].handle != 0;
}

/// Calls with the handle of a module on the default domain.
template <int unset = 6, class Call> auto onDefaultDomain(Channel (&module)[3], const char* function, Call call)
{
    using R = decltype(call(u64{}));
    const Channel* const channel = defaultChannel(module, function);
    return channel ? call(channel->handle.load(std::memory_order_relaxed)) : R(unset);
}

/// Makes a remote call. After a restart of the DSP it tries again, at most five times.
s32 withRecovery(u64 handle, s32 (*attempt)(void*), void* state);
template <class Attempt> s32 withRecovery(u64 handle, Attempt attempt)
{
    if (!handle) return -1; // not open: most devices never start a session
    return withRecovery(handle, [](void* state) { return s32((*static_cast<Attempt*>(state))()); }, &attempt);
}

} // namespace zel::dsp

ZEL_API s32 adspSSRcleanUpSequence(u64 handle);
ZEL_API void domain_channel_open(), domain_channel_open_adsp(), domain_channel_open_cdsp(), domain_channel_open_mdsp();
ZEL_API void domain_channel_close(), domain_channel_close_adsp(), domain_channel_close_cdsp(), domain_channel_close_mdsp();
ZEL_API s32 zelDsxSessionInit_internal(u64 handle, const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion);
ZEL_API s32 zelDsxSessionInit_internal_adsp(const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion);
ZEL_API s32 zelDsxSessionInit_internal_cdsp(const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion);
ZEL_API s32 zelDsxSessionInit_internal_mdsp(const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion);
ZEL_API u32 zelDsxSessionInit(u32 mode, const char* cpuVersion);
ZEL_API s32 zelDsxSessionDeInit();
