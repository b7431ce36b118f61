#include "vision/rdsp/domains.h"
#include "vision/rdsp/offload.h"
#include <cstring>
#include <mutex>
#include <thread>

namespace zel::dsp {

/// The lines about a channel. Some show the handle's address and value. Modules without sessions have no `endFailed`.
struct ChannelTexts {
    const char *opening, *openFailed, *opened, *openEnd, *closing, *endFailed, *closeFailed, *closed, *closeEnd;
};
static constexpr ChannelTexts visionTexts[3] = {
    {"Begin of domain_channel_open address of adsp_domain_handle=%p  value of adsp_domain_handle=%lu\n",
     "\nError: zelviadsp domain open failed on ADSP",
     "Domain open is successful on ADSP. adsp_domain_handle address=%p  adsp_domain_handle value=%lu\n",
     "End of domain_channel_open \n", "Begin of domain_channel_close adsp_domain_handle address=%p  adsp_domain_handle=%lu\n",
     "Error while calling zelvidsp_deinitDsx for ADSP", "\nError: error in closing adsp_domain_handle",
     "Succesfully closed channel for adsp_domain_handle \n", "End of domain_channel_close for ADSP \n"},
    {"Begin of domain_channel_open cdsp_domain_handle=%p  value of cdsp_domain_handle=%lu\n",
     "\nError: zelvidsp domain open failed on CDSP",
     "Domain open is successful on CDSP. cdsp_domain_handle address=%p  cdsp_domain_handle value=%lu\n",
     "End of domain_channel_open for CDSP \n", "Begin of domain_channel_close cdsp_domain_handle=%p cdsp_domain_handle=%lu\n",
     "Error while calling zelvidsp_deinitDsx for CDSP", "\nError: error in closing cdsp_domain_handle",
     "Succesfully closed channel for cdsp_domain_handle \n", "End of domain_channel_close for CDSP \n"},
    {"Begin of domain_channel_open mdsp_domain_handle=%p value of mdsp_domain_handle=%lu\n",
     "\nError: zelvidsp domain open failed on MDSP",
     "Domain open is successful on MDSP. mdsp_domain_handle address=%p  mdsp_domain_handle value=%lu\n",
     "End of domain_channel_open \n", "Begin of domain_channel_close mdsp_domain_handle=%p mdsp_domain_handle=%lu\n",
     "Error while calling zelvidsp_deinitDsx for MDSP", "\nError: error in closing mdsp_domain_handle",
     "Succesfully closed channel for mdsp_domain_handle \n", "End of domain_channel_close for MDSP \n"}};
static constexpr ChannelTexts openvxTexts[3] = {
    {"Begin of openvx_domain_channel_open address of openvx_adsp_domain_handle=%p  value of openvx_adsp_domain_handle=%lu\n",
     "\nError: openvxdsp domain open failed on ADSP",
     "OpenVX: Domain open is successful on ADSP. openvx_adsp_domain_handle address=%p  openvx_adsp_domain_handle value=%lu\n",
     "End of openvx_domain_channel_open \n",
     "Begin of openvx_domain_channel_close openvx_adsp_domain_handle address=%p  openvx_adsp_domain_handle=%lu\n", nullptr,
     "\nError: error in closing openvx_openvx_adsp_domain_handle",
     "OpenVX: Succesfully closed channel for openvx_adsp_domain_handle \n", "End of openvx_domain_channel_close for ADSP \n"},
    {"Begin of openvx_domain_channel_open openvx_cdsp_domain_handle=%p  value of openvx_cdsp_domain_handle=%lu\n",
     "\nError: openvxdsp domain open failed on CDSP",
     "OpenVX: Domain open is successful on CDSP. openvx_cdsp_domain_handle address=%p  openvx_cdsp_domain_handle value=%lu\n",
     "End of openvx_domain_channel_open for CDSP \n",
     "Begin of openvx_domain_channel_close openvx_cdsp_domain_handle=%p openvx_cdsp_domain_handle=%lu\n", nullptr,
     "\nError: error in closing openvx_cdsp_domain_handle",
     "Succesfully closed channel for openvx_openvx_cdsp_domain_handle \n", "End of openvx_domain_channel_close for CDSP \n"},
    {"Begin of openvx_domain_channel_open openvx_mdsp_domain_handle=%p value of openvx_mdsp_domain_handle=%lu\n",
     "\nError: openvxdsp domain open failed on MDSP",
     "OpenVX: Domain open is successful on MDSP. openvx_mdsp_domain_handle address=%p  openvx_mdsp_domain_handle value=%lu\n",
     "End of openvx_domain_channel_open \n",
     "Begin of openvx_domain_channel_close openvx_mdsp_domain_handle=%p openvx_mdsp_domain_handle=%lu\n", nullptr,
     "\nError: error in closing openvx_openvx_mdsp_domain_handle",
     "Succesfully closed channel for openvx_openvx_mdsp_domain_handle \n", "End of openvx_domain_channel_close for MDSP \n"}};

#define VISION(domain) "file:///libzelvidsp_skel.so?zelvidsp_skel_handle_invoke&_modver=1.0&_dom=" domain
#define OPENVX(domain) "file:///libmiradodsp_skel.so?openvxdsp_skel_handle_invoke&_modver=1.0&_dom=" domain
Channel visionModule[3] = {
    {VISION("adsp"), &visionTexts[0]}, {VISION("cdsp"), &visionTexts[1]}, {VISION("mdsp"), &visionTexts[2]}};
Channel openvxModule[3] = {
    {OPENVX("adsp"), &openvxTexts[0]}, {OPENVX("cdsp"), &openvxTexts[1]}, {OPENVX("mdsp"), &openvxTexts[2]}};
std::chrono::milliseconds startPause{1000};

static std::mutex changing; // held while a channel changes

static void log(int priority, const Channel& channel, const char* const ChannelTexts::* text)
{
    __android_log_print(priority, "zelvi_lib_log", channel.texts->*text, &channel.handle, channel.handle.load());
}

void Channel::open()
{
    const std::lock_guard lock(changing);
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
    const std::lock_guard lock(changing);
    if (!users) return;
    log(ANDROID_LOG_DEBUG, *this, &ChannelTexts::closing);
    if (texts->endFailed && handle && zelvidsp_deinitDsx(handle)) log(ANDROID_LOG_ERROR, *this, &ChannelTexts::endFailed);
    if (texts->endFailed) forgetObjects(handle); // they end with the session
    if (!--users && handle) {
        if (remote_handle64_close(handle.exchange(0))) return log(ANDROID_LOG_ERROR, *this, &ChannelTexts::closeFailed);
        log(ANDROID_LOG_DEBUG, *this, &ChannelTexts::closed);
    }
    log(ANDROID_LOG_DEBUG, *this, &ChannelTexts::closeEnd);
}

void Channel::replace()
{
    remote_handle64_close(handle.exchange(0)); // calls that come now run on the CPU
    u64 opened = 0;
    for (int tries = 0; tries < 10 && !opened; ++tries) {
        ZEL_LOG(DEBUG, "Trying to reload Dsx stub.");
        if (remote_handle64_open(uri, &opened)) opened = 0;
    }
    if (!opened) return;
    ZEL_LOG(DEBUG, "Stub reloaded successfully.");
    for (int tries = 0; texts->endFailed && tries < 15; ++tries) {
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
        for (int domain = 0; domain < 3; ++domain)
            if (handle && module[domain].handle == handle) return module + domain;
    return nullptr;
}

s32 withRecovery(u64 handle, s32 (*attempt)(void*), void* state)
{
    s32 result = attempt(state);
    if (result == restarted) {
        zelSetOperationMode_internal(ZELVI_OP_CPU_PERFORMANCE); // nothing else goes to the DSP meanwhile
        for (int tries = 0; tries < 5 && result == restarted; ++tries)
            result = adspSSRcleanUpSequence(handle) == 0 ? attempt(state) : 1;
        core::restoreOperationMode();
    }
    return result;
}

Channel* defaultChannel(Channel (&module)[3], const char* function)
{
    const u32 domain = core::word(defaultDSP);
    if (domain < 3) return module + domain;
    ZEL_LOG(ERROR, "defaultDSP flag not set for the following function %s.", function);
    return nullptr;
}

} // namespace zel::dsp

using namespace zel::dsp;

/// After a result of 104. 0: the DSP answers on the handle again. -1: this call gives up, later ones may find a new handle.
s32 adspSSRcleanUpSequence(u64 handle)
{
    ZEL_LOG(DEBUG, "DSP SSR cleanup sequence initiated.");
    forgetObjects(handle);
    if (!owner(handle)) return -1; // another thread has replaced the channel, or is doing so
    const std::lock_guard lock(changing);
    u64 clock;
    if (zelvidsp_zelDsxGetClk(handle, &clock) == 0) {
        ZEL_LOG(DEBUG, "Dsx already up. Skipping reload.");
        return 0;
    }
    if (Channel* channel = owner(handle)) channel->replace();
    return -1;
}

#define CHANNEL(domain, name)                                                                                 \
    void domain_channel_open_##name() { visionModule[domain].open(); }                                        \
    void domain_channel_close_##name() { visionModule[domain].close(); }                                      \
    s32 zelDsxSessionInit_internal_##name(const DsxSessionAttribute* list, s32 count, const char* cpuVersion) \
    {                                                                                                         \
        return zelDsxSessionInit_internal(visionModule[domain].handle, list, count, cpuVersion);              \
    }
CHANNEL(0, adsp)
CHANNEL(1, cdsp)
CHANNEL(2, mdsp)
void domain_channel_open()
{
    if (Channel* channel = defaultChannel(visionModule, __func__)) channel->open();
}
void domain_channel_close()
{
    if (Channel* channel = defaultChannel(visionModule, __func__)) channel->close();
}

s32 zelDsxSessionInit_internal(u64 handle, const DsxSessionAttribute* attributes, s32 count, const char* cpuVersion)
{
    ZEL_LOG(ERROR, "Begin of zelDsxSessionInit_internal dsp_handle=%lu %d %s", handle, __LINE__, __FILE__);
    if (zelvidsp_initDsx_with_attributes(handle, attributes, count)) {
        ZEL_LOG(ERROR, "zelvidsp_zelDsxSessionInit failed");
        return -1;
    }
    if (!cpuVersion) return -1;
    u8 answer[11] = {};
    zelvidsp_zelGetVersionQ(handle, answer, 10);
    ZEL_LOG(ERROR, "Checking for zelVersion  %d %s", __LINE__, __FILE__);
    const auto* version = reinterpret_cast<const char*>(answer);
    if (std::strncmp(cpuVersion, version, 2) == 0) return 0;
    ZEL_LOG(ERROR, "Unmatch CPU and Dsx major version. CPU version is %s, Dsx version is %s  %d %s", cpuVersion, version,
            __LINE__, __FILE__);
    return -1;
}

u32 zelDsxSessionInit(u32 mode, const char* cpuVersion)
{
    const DsxSessionAttribute attribute{3, mode};
    domain_channel_open();
    ZEL_LOG(DEBUG, "In zelDsxSessionInit : attrib.value=%d  \n", s32(mode));
    return onDefaultDomain(visionModule, __func__, [&](u64 handle) {
        return u32(zelDsxSessionInit_internal(handle, mode < 3 ? &attribute : nullptr, mode < 3, cpuVersion));
    });
}

s32 zelDsxSessionDeInit()
{
    domain_channel_close();
    return 0;
}
