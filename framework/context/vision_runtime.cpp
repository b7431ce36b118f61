#include "framework/context/vision_runtime.h"
#include "openvx-dsp/channels.h"
#include "openvx-dsp/utility.h"
#include "platform/lasting.h"
#include "platform/log.h"
#include "platform/remote_client.h"
#include "vision/core/scratch_exit.h"
#include "zel/zel_core.h"
#include <atomic>
#include <mutex>
#include <stdexcept>
#include <string>

namespace tvk::openvx {

static std::atomic<bool> hasEnded; // outlives the library below

namespace {

/// The vision library, from the first context to the end of the process.
struct Library {
    Library()
    {
        if (const int status = zelSetOperationMode(ZELVI_OP_PERFORMANCE))
            throw std::runtime_error("zelvi zelSetOperationMode error=" + std::to_string(status));
        zelMemInit();
        if (hasKernelModule) openvx_domain_channel_open();
    }
    ~Library()
    {
        hasEnded = true;
        if (hasKernelModule) openvx_domain_channel_close();
        zel::core::leavePoolAtExit();
        zelCleanUp();
    }
    /// Whether the DSP may have the module of the kernels. Without a client there is nothing to try or report.
    const bool hasKernelModule = !remoteClientMissing();
};

} // namespace

static Lasting<std::mutex> powerMutex;
static u32 powerUsers = 0; // contexts for which the DSP has power

/// Writes a line about a step of the DSP's power. 0 is a success.
static bool report(const char* step, int status)
{
    if (status == 0) __android_log_print(ANDROID_LOG_DEBUG, "TvkOpenVX", "dsp %s success\n", step);
    else __android_log_print(ANDROID_LOG_ERROR, "TvkOpenVX", "dsp %s fail\n", step);
    return status == 0;
}

VisionRuntime::VisionRuntime()
{
    static const Library library;
    if (hasEnded) throw std::runtime_error("ZelContext is zombie - zelvi was initialized and then deinitialized");

    std::lock_guard lock(powerMutex.value);
    hasDsp_ = powerUsers || (!remoteClientMissing() && report("init", tvk_dsp_init()));
    powerUsers += hasDsp_;
}

VisionRuntime::~VisionRuntime()
{
    std::lock_guard lock(powerMutex.value);
    if (hasDsp_ && --powerUsers == 0) report("deinit", tvk_dsp_deinit());
}

} // namespace tvk::openvx
