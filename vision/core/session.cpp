// The session on the DSP. These functions belong to the start and the end of a program and take no lock.
#include "platform/log.h"
#include "vision/core/log.h"
#include "vision/core/remote.h"
#include "vision/core/special_modes.h"
#include "vision/core/word.h"
#include "vision/rdsp/domains.h"

using namespace zel::core;
using zel::dsp::SessionStart, zel::dsp::startSession;

namespace {

enum State { none, ready, failed, shut }; // failed: with a channel, shut: without
struct Session {
    State state = none;
    s32 mode = -1;  // while it is ready
    u32 domain = 0; // where it was opened: defaultDSP may change
} session;

void closeChannel(u32 domain)
{
    if (domain == ZELVI_RDSP_ADSP) domain_channel_close_adsp();
    else if (domain == ZELVI_RDSP_CDSP) domain_channel_close_cdsp();
    else if (domain == ZELVI_RDSP_MDSP) domain_channel_close_mdsp();
    else ZEL_LOG(ERROR, "defaultDSP flag not set for the following function %s.", "domain_channel_close");
}

void logTime(const char* what, u64 start)
{
    if (word(libLogPrint))
        __android_log_print(ANDROID_LOG_ERROR, "zelvi_runtime_log", "%s %lld", what,
                            static_cast<long long>(zelGetTime() - start));
}

} // namespace

int zelDsxInitialize(ZELVIHW_Dsx_MODE mode, const char* version)
{
    const u32 domain = word(defaultDSP);
    const SessionStart start = startSession(mode, version);
    if (start != SessionStart::ready) {
        session = {failed, -1, domain};
        if (start == SessionStart::wrongVersion) { // its methods may do anything
            closeChannel(domain);
            session.state = shut;
        }
        ZEL_LOG(ERROR, "Dsx initialized failed. Dsx Zelvi functions are disabled.");
        return -1;
    }
    session = {ready, s32(mode), domain};
    ZEL_LOG(DEBUG, "Dsx initialized successfully. Dsx Zelvi functions mode %d are enabled.", mode);
    ZEL_LOG(INFO, "FIT:(FeatureName=>TVKADsx, Initialized=>1)");
    return 0;
}

int TVKADsx_init(u32 mode, const char* version)
{
    readLogSwitch();
    if (session.state == ready && session.mode == s32(mode)) return 0;
    if (session.state == ready) TVKADsx_deinit();
    return session.state == none ? zelDsxInitialize(ZELVIHW_Dsx_MODE(mode), version) : -1;
}

void TVKADsx_deinit()
{
    ZEL_LOG(INFO, "TVKADsx_deinit");
    if (session.state == ready || session.state == failed) closeChannel(session.domain);
    session = {};
}

int TVKADsx_is_ready() { return session.state == ready; }
int TVKADsx_get_current_mode() { return session.mode; }

static u32 dspModeFor(zelOperationMode operation)
{
    if (operation == ZELVI_OP_LOW_POWER) return ZELVIHW_DSX_LOW_POWER;
    if (operation == ZELVI_OP_PERFORMANCE || operation & specialModeBit) return ZELVIHW_DSX_PERFORMANCE;
    return ZELVIHW_DSX_OFFLOAD;
}

/// The complaint about a DSP that does not open, with room for a line and a file.
static const char* noChannelText(u32 domain)
{
    switch (domain) {
    case ZELVI_RDSP_ADSP: return "Failed to open channel on ADSP!! ADSP does not support Domains on this target %d %s";
    case ZELVI_RDSP_CDSP: return "Failed to open channel on CDSP!! CDSP does not support Domains on this target %d %s";
    case ZELVI_RDSP_MDSP: return "Failed to open channel on MDSP!! MDSP does not support Domains on this target %d %s";
    default: return "Unknown DSP type selected.%d %s";
    }
}

/// Opens the session for an operating mode, unless it is open already.
static bool openSession(zelOperationMode operation)
{
    const u32 mode = dspModeFor(operation);
    const bool sameMode = session.state == ready && session.mode == s32(mode);
    if (sameMode && session.domain == word(defaultDSP)) return true;
    TVKADsx_deinit();
    if (TVKADsx_init(mode, TVK_VERSION) == 0) return true;
    if (sameMode) ZEL_LOG(ERROR, noChannelText(word(defaultDSP)), __LINE__, "vision/core/session");
    return false;
}

u16 zelAvailableHWComponent(zelOperationMode mode)
{
    u64 start = zelGetTime();
    u16 hardware = openSession(mode) ? ZELVIHW_DSP : 0;
    logTime(" Dsx Initialization Time :", start);
    if (mode == ZELVI_OP_LOW_POWER) return hardware;

    start = zelGetTime();
    if (zelHasGPU() && zelGpuCreateSystem(/*fromBinary=*/true) == 0) hardware |= ZELVIHW_GPU;
    logTime(" GPU Initialization Time :", start);
    return hardware;
}
