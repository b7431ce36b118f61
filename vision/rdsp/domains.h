// The DSP domains: the channels to the modules on them, the session, and the recovery after a restart.
#pragma once
#include "vision/core/hardware.h"
#include "vision/core/log.h"
#include "vision/core/modes.h"
#include "vision/core/word.h"
#include "vision/rdsp/remote_call.h"
#include <atomic>
#include <chrono>

/// An attribute of a DSP session.
struct DsxSessionAttribute {
    u32 id, value;
};

namespace zel::dsp {

inline constexpr u32 domainCount = ZELVI_RDSP_MDSP + 1;
/// What an entry on the default domain returns when there is no such domain, whatever the type of its result.
inline constexpr int noDefaultDomain = ZELVI_ERROR_UNSUPPORTED_MODE;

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
/// The channels of a module, by ZELVI_RDSP_DOMAINS.
using Module = Channel[domainCount];
extern Module visionModule, openvxModule;    // for vision functions, and for kernels
extern std::chrono::milliseconds startPause; // between two attempts to start a session

/// A module's channel on the default domain. Null, and a line in the log, without one.
Channel* defaultChannel(Module& module, const char* function);

/// Whether calls on the default domain reach a DSP. Nobody has to ask before a call: it fails, and the CPU takes over. Work
/// that only prepares a call asks, to save itself the trouble.
inline bool isOpen(const Module& module)
{
    const u32 domain = core::word(defaultDSP);
    return domain < domainCount && module[domain].handle != 0;
}

/// Calls with the handle of a module on the default domain. Without such a domain the result is `unset`.
template <int unset = noDefaultDomain, class Call> auto onDefaultDomain(Module& module, const char* function, Call call)
{
    using R = decltype(call(u64{}));
    const Channel* const channel = defaultChannel(module, function);
    return channel ? call(channel->handle.load(std::memory_order_relaxed)) : R(unset);
}

/// Makes a remote call. After a restart of the DSP it tries again, at most five times.
s32 withRecovery(u64 handle, s32 (*attempt)(void*), void* state);
template <class Attempt> s32 withRecovery(u64 handle, Attempt attempt)
{
    if (!handle) return notSent; // not open: most devices never start a session
    return withRecovery(handle, [](void* state) { return s32((*static_cast<Attempt*>(state))()); }, &attempt);
}

/// How a session's start ended. Programs that start one themselves get -1 for a wrong version, too.
enum class SessionStart : s32 { ready = 0, failed = -1, wrongVersion = -2, noDomain = noDefaultDomain };
/// Opens the channel of the default domain, and starts a session on it. The channel stays open, however that ends.
SessionStart startSession(u32 mode, const char* cpuVersion);

} // namespace zel::dsp

/// Follows a result of `restarted`. 0: the DSP answers on the handle again. -1: this call gives up; a later one may succeed.
ZEL_API s32 adspSSRcleanUpSequence(u64 handle);
ZEL_API void domain_channel_open(), domain_channel_open_adsp(), domain_channel_open_cdsp(), domain_channel_open_mdsp();
ZEL_API void domain_channel_close(), domain_channel_close_adsp(), domain_channel_close_cdsp(), domain_channel_close_mdsp();
ZEL_API s32 zelDsxSessionInit_internal(u64 handle, const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion);
ZEL_API s32 zelDsxSessionInit_internal_adsp(const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion);
ZEL_API s32 zelDsxSessionInit_internal_cdsp(const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion);
ZEL_API s32 zelDsxSessionInit_internal_mdsp(const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion);
ZEL_API u32 zelDsxSessionInit(u32 mode, const char* cpuVersion);
ZEL_API s32 zelDsxSessionDeInit();
