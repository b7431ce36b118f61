// Opens and closes the DSP module for kernels, on the default domain or a fixed one. Every open needs its close.
#pragma once
#include "zel/zel_types.h"

ZEL_API void openvx_domain_channel_open(), openvx_domain_channel_close();
ZEL_API void openvx_domain_channel_open_adsp(), openvx_domain_channel_open_cdsp(), openvx_domain_channel_open_mdsp();
ZEL_API void openvx_domain_channel_close_adsp(), openvx_domain_channel_close_cdsp(), openvx_domain_channel_close_mdsp();
