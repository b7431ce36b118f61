#include "vision/rdsp/domains.h"
#include "platform/lasting.h"
#include "vision/rdsp/offload.h"
#include <cstring>
#include <mutex>
#include <thread>

namespace zel::dsp {

/// The lines about a channel. Some show the handle's address and value. Modules without sessions have no `endFailed`.
struct ChannelTexts {
    const char *opening, *openFailed, *opened, *openEnd, *closing, *endFailed, *closeFailed, *closed, *closeEnd;
};
static constexpr ChannelTexts visionTexts[domainCount] = {
    {
        .opening = "Begin of domain_channel_open address of adsp_domain_handle=%p  value of adsp_domain_handle=%lu\n",
        .openFailed = "\nError: zelviadsp domain open failed on ADSP",
        .opened = "Domain open is successful on ADSP. adsp_domain_handle address=%p  adsp_domain_handle value=%lu\n",
        .openEnd = "End of domain_channel_open \n",
        .closing = "Begin of domain_channel_close adsp_domain_handle address=%p  adsp_domain_handle=%lu\n",
        .endFailed = "Error while calling zelvidsp_deinitDsx for ADSP",
        .closeFailed = "\nError: error in closing adsp_domain_handle",
        .closed = "Succesfully closed channel for adsp_domain_handle \n",
        .closeEnd = "End of domain_channel_close for ADSP \n",
    },
    {
        .opening = "Begin of domain_channel_open cdsp_domain_handle=%p  value of cdsp_domain_handle=%lu\n",
        .openFailed = "\nError: zelvidsp domain open failed on CDSP",
        .opened = "Domain open is successful on CDSP. cdsp_domain_handle address=%p  cdsp_domain_handle value=%lu\n",
        .openEnd = "End of domain_channel_open for CDSP \n",
        .closing = "Begin of domain_channel_close cdsp_domain_handle=%p cdsp_domain_handle=%lu\n",
        .endFailed = "Error while calling zelvidsp_deinitDsx for CDSP",
        .closeFailed = "\nError: error in closing cdsp_domain_handle",
        .closed = "Succesfully closed channel for cdsp_domain_handle \n",
        .closeEnd = "End of domain_channel_close for CDSP \n",
    },
    {
        .opening = "Begin of domain_channel_open mdsp_domain_handle=%p value of mdsp_domain_handle=%lu\n",
        .openFailed = "\nError: zelvidsp domain open failed on MDSP",
        .opened = "Domain open is successful on MDSP. mdsp_domain_handle address=%p  mdsp_domain_handle value=%lu\n",
        .openEnd = "End of domain_channel_open \n",
        .closing = "Begin of domain_channel_close mdsp_domain_handle=%p mdsp_domain_handle=%lu\n",
        .endFailed = "Error while calling zelvidsp_deinitDsx for MDSP",
        .closeFailed = "\nError: error in closing mdsp_domain_handle",
        .closed = "Succesfully closed channel for mdsp_domain_handle \n",
        .closeEnd = "End of domain_channel_close for MDSP \n",
    },
};
static constexpr ChannelTexts openvxTexts[domainCount] = {
    {
        .opening =
            "Begin of openvx_domain_channel_open address of openvx_adsp_domain_handle=%p  value of openvx_adsp_domain_handle=%lu\n",
        .openFailed = "\nError: openvxdsp domain open failed on ADSP",
        .opened =
            "OpenVX: Domain open is successful on ADSP. openvx_adsp_domain_handle address=%p  openvx_adsp_domain_handle value=%lu\n",
        .openEnd = "End of openvx_domain_channel_open \n",
        .closing = "Begin of openvx_domain_channel_close openvx_adsp_domain_handle address=%p  openvx_adsp_domain_handle=%lu\n",
        .endFailed = nullptr,
        .closeFailed = "\nError: error in closing openvx_openvx_adsp_domain_handle",
        .closed = "OpenVX: Succesfully closed channel for openvx_adsp_domain_handle \n",
        .closeEnd = "End of openvx_domain_channel_close for ADSP \n",
    },
    {
        .opening = "Begin of openvx_domain_channel_open openvx_cdsp_domain_handle=%p  value of openvx_cdsp_domain_handle=%lu\n",
        .openFailed = "\nError: openvxdsp domain open failed on CDSP",
        .opened =
            "OpenVX: Domain open is successful on CDSP. openvx_cdsp_domain_handle address=%p  openvx_cdsp_domain_handle value=%lu\n",
        .openEnd = "End of openvx_domain_channel_open for CDSP \n",
        .closing = "Begin of openvx_domain_channel_close openvx_cdsp_domain_handle=%p openvx_cdsp_domain_handle=%lu\n",
        .endFailed = nullptr,
        .closeFailed = "\nError: error in closing openvx_cdsp_domain_handle",
        .closed = "Succesfully closed channel for openvx_openvx_cdsp_domain_handle \n",
        .closeEnd = "End of openvx_domain_channel_close for CDSP \n",
    },
    {
        .opening = "Begin of openvx_domain_channel_open openvx_mdsp_domain_handle=%p value of openvx_mdsp_domain_handle=%lu\n",
        .openFailed = "\nError: openvxdsp domain open failed on MDSP",
        .opened =
            "OpenVX: Domain open is successful on MDSP. openvx_mdsp_domain_handle address=%p  openvx_mdsp_domain_handle value=%lu\n",
        .openEnd = "End of openvx_domain_channel_open \n",
        .closing = "Begin of openvx_domain_channel_close openvx_mdsp_domain_handle=%p openvx_mdsp_domain_handle=%lu\n",
        .endFailed = nullptr,
        .closeFailed = "\nError: error in closing openvx_openvx_mdsp_domain_handle",
        .closed = "Succesfully closed channel for openvx_openvx_mdsp_domain_handle \n",
        .closeEnd = "End of openvx_domain_channel_close for MDSP \n",
    },
};

Module visionModule = {
    {"file:///libzelvidsp_skel.so?zelvidsp_skel_handle_invoke&_modver=1.0&_dom=adsp", &visionTexts[ZELVI_RDSP_ADSP]},
    {"file:///libzelvidsp_skel.so?zelvidsp_skel_handle_invoke&_modver=1.0&_dom=cdsp", &visionTexts[ZELVI_RDSP_CDSP]},
    {"file:///libzelvidsp_skel.so?zelvidsp_skel_handle_invoke&_modver=1.0&_dom=mdsp", &visionTexts[ZELVI_RDSP_MDSP]},
};
Module openvxModule = {
    {"file:///libmiradodsp_skel.so?openvxdsp_skel_handle_invoke&_modver=1.0&_dom=adsp", &openvxTexts[ZELVI_RDSP_ADSP]},
    {"file:///libmiradodsp_skel.so?openvxdsp_skel_handle_invoke&_modver=1.0&_dom=cdsp", &openvxTexts[ZELVI_RDSP_CDSP]},
    {"file:///libmiradodsp_skel.so?openvxdsp_skel_handle_invoke&_modver=1.0&_dom=mdsp", &openvxTexts[ZELVI_RDSP_MDSP]},
};
std::chrono::milliseconds startPause{1000};

// After a restart: how often a channel is opened, its session started, and a call made again.
static constexpr int triesToOpen = 10, triesToStart = 15, triesToCall = 5;

static Lasting<std::mutex> changing; // held while a channel changes

static bool hasSessions(const Channel& channel) { return channel.texts->endFailed != nullptr; }

static void log(int priority, const Channel& channel, const char* const ChannelTexts::* text)
{
    __android_log_print(priority, "zelvi_lib_log", channel.texts->*text, &channel.handle, channel.handle.load());
}

void Channel::open()
{
    const std::lock_guard lock(changing.value);
    ++users;
    log(ANDROID_LOG_DEBUG, *this, &ChannelTexts::opening);
    if (!handle) {
        u64 opened = 0;
        if (remote_handle64_open(uri, &opened)) return log(ANDROID_LOG_ERROR, *this, &ChannelTexts::openFailed);
        handle = opened;
        log(ANDROID_LOG_DEBUG, *this, &ChannelTexts::opened);
    }
    log(ANDROID_LOG_DEBUG, *this, &ChannelTexts::openEnd);
}

void Channel::close()
{
    const std::lock_guard lock(changing.value);
    if (!users) return;
    log(ANDROID_LOG_DEBUG, *this, &ChannelTexts::closing);
    if (hasSessions(*this)) {
        forgetObjects(handle); // they end with the session, and the next one uses their numbers again
        if (handle && zelvidsp_deinitDsx(handle)) log(ANDROID_LOG_ERROR, *this, &ChannelTexts::endFailed);
        forgetObjects(handle); // those that were made meanwhile
    }
    if (!--users && handle) {
        if (remote_handle64_close(handle.exchange(0))) return log(ANDROID_LOG_ERROR, *this, &ChannelTexts::closeFailed);
        log(ANDROID_LOG_DEBUG, *this, &ChannelTexts::closed);
    }
    log(ANDROID_LOG_DEBUG, *this, &ChannelTexts::closeEnd);
}

void Channel::replace()
{
    const u64 lost = handle.exchange(0); // calls that come now run on the CPU
    remote_handle64_close(lost);
    forgetObjects(lost); // the new handle may have the same value
    u64 opened = 0;
    for (int tries = 0; tries < triesToOpen && !opened; ++tries) {
        ZEL_LOG(DEBUG, "Trying to reload Dsx stub.");
        if (remote_handle64_open(uri, &opened)) opened = 0;
    }
    if (!opened) return;
    ZEL_LOG(DEBUG, "Stub reloaded successfully.");
    for (int tries = 0; hasSessions(*this) && tries < triesToStart; ++tries) {
        ZEL_LOG(DEBUG, "Trying to reinitialize DSP.");
        if (zelvidsp_initDsx_with_attributes(opened, nullptr, 0) == 0) break;
        ZEL_LOG(ERROR, "zelvidsp_zelDsxSessionInit failed");
        std::this_thread::sleep_for(startPause);
    }
    handle = opened;
}

static Channel* owner(u64 handle)
{
    for (Channel* module : {visionModule, openvxModule})
        for (u32 domain = 0; domain < domainCount; ++domain)
            if (handle && module[domain].handle == handle) return module + domain;
    return nullptr;
}

s32 withRecovery(u64 handle, s32 (*attempt)(void*), void* state)
{
    constexpr s32 givenUp = 1;
    s32 result = attempt(state);
    if (result == restarted) {
        forgetObjects(handle); // first of all: the DSP may already serve other threads, and use the objects' numbers again
        zelSetOperationMode_internal(ZELVI_OP_CPU_PERFORMANCE); // nothing else goes to the DSP meanwhile
        for (int tries = 0; tries < triesToCall && result == restarted; ++tries)
            result = adspSSRcleanUpSequence(handle) == 0 ? attempt(state) : givenUp;
        core::restoreOperationMode();
    }
    return result;
}

Channel* defaultChannel(Module& module, const char* function)
{
    const u32 domain = core::word(defaultDSP);
    if (domain < domainCount) return module + domain;
    ZEL_LOG(ERROR, "defaultDSP flag not set for the following function %s.", function);
    return nullptr;
}

} // namespace zel::dsp

using namespace zel::dsp;

s32 adspSSRcleanUpSequence(u64 handle)
{
    ZEL_LOG(DEBUG, "DSP SSR cleanup sequence initiated.");
    forgetObjects(handle);
    if (!owner(handle)) return -1; // another thread has replaced the channel, or is doing so
    const std::lock_guard lock(changing.value);
    u64 clock;
    if (zelvidsp_zelDsxGetClk(handle, &clock) == 0) {
        ZEL_LOG(DEBUG, "Dsx already up. Skipping reload.");
        return 0;
    }
    if (Channel* channel = owner(handle)) channel->replace();
    return -1;
}

void domain_channel_open_adsp() { visionModule[ZELVI_RDSP_ADSP].open(); }
void domain_channel_open_cdsp() { visionModule[ZELVI_RDSP_CDSP].open(); }
void domain_channel_open_mdsp() { visionModule[ZELVI_RDSP_MDSP].open(); }
void domain_channel_open()
{
    if (Channel* channel = defaultChannel(visionModule, __func__)) channel->open();
}

void domain_channel_close_adsp() { visionModule[ZELVI_RDSP_ADSP].close(); }
void domain_channel_close_cdsp() { visionModule[ZELVI_RDSP_CDSP].close(); }
void domain_channel_close_mdsp() { visionModule[ZELVI_RDSP_MDSP].close(); }
void domain_channel_close()
{
    if (Channel* channel = defaultChannel(visionModule, __func__)) channel->close();
}

static SessionStart startOn(u64 handle, const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion)
{
    // This line and the one before the version is compared are no errors, but are looked for with that priority.
    ZEL_LOG(ERROR, "Begin of zelDsxSessionInit_internal dsp_handle=%lu %d %s", handle, __LINE__, __FILE__);
    if (zelvidsp_initDsx_with_attributes(handle, attributes, count)) {
        ZEL_LOG(ERROR, "zelvidsp_zelDsxSessionInit failed");
        return SessionStart::failed;
    }
    if (!cpuVersion) return SessionStart::failed;
    constexpr s32 versionLength = 10, majorLength = 2; // "1." of "1.7.1"
    u8 answer[versionLength + 1] = {};
    zelvidsp_zelGetVersionQ(handle, answer, versionLength);
    ZEL_LOG(ERROR, "Checking for zelVersion  %d %s", __LINE__, __FILE__);
    const auto* version = reinterpret_cast<const char*>(answer);
    if (std::strncmp(cpuVersion, version, majorLength) == 0) return SessionStart::ready;
    ZEL_LOG(ERROR, "Unmatch CPU and Dsx major version. CPU version is %s, Dsx version is %s  %d %s", cpuVersion, version,
            __LINE__, __FILE__);
    return SessionStart::wrongVersion;
}

SessionStart zel::dsp::startSession(u32 mode, const char* cpuVersion)
{
    constexpr u32 modeAttribute = 3, modeCount = 3;
    const DsxSessionAttribute attribute{modeAttribute, mode};
    const s32 count = mode < modeCount ? 1 : 0; // an unknown mode is not sent
    domain_channel_open();
    ZEL_LOG(DEBUG, "In zelDsxSessionInit : attrib.value=%d  \n", s32(mode));
    return onDefaultDomain(visionModule, "zelDsxSessionInit",
                           [&](u64 handle) { return startOn(handle, count ? &attribute : nullptr, count, cpuVersion); });
}

s32 zelDsxSessionInit_internal(u64 handle, const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion)
{
    return startOn(handle, attributes, count, cpuVersion) == SessionStart::ready ? 0 : -1;
}
s32 zelDsxSessionInit_internal_adsp(const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion)
{
    return zelDsxSessionInit_internal(visionModule[ZELVI_RDSP_ADSP].handle, attributes, count, cpuVersion);
}
s32 zelDsxSessionInit_internal_cdsp(const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion)
{
    return zelDsxSessionInit_internal(visionModule[ZELVI_RDSP_CDSP].handle, attributes, count, cpuVersion);
}
s32 zelDsxSessionInit_internal_mdsp(const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion)
{
    return zelDsxSessionInit_internal(visionModule[ZELVI_RDSP_MDSP].handle, attributes, count, cpuVersion);
}

u32 zelDsxSessionInit(u32 mode, const char* cpuVersion)
{
    const SessionStart result = startSession(mode, cpuVersion);
    return u32(result == SessionStart::wrongVersion ? SessionStart::failed : result);
}

s32 zelDsxSessionDeInit()
{
    domain_channel_close();
    return 0;
}
