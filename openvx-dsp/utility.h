// The utility service of the DSP.
#pragma once
#include "platform/remote_client.h"
#include "vision/core/dispatch.h"

struct dspRt_Attribute {
    u32 ID, value;
};

ZEL_API int tvk_dsp_init(), tvk_dsp_deinit();
