// The channels of the DSP module for kernels.
#include "openvx-dsp/channels.h"
#include "vision/rdsp/domains.h"

using namespace zel::dsp;

void openvx_domain_channel_open_adsp() { openvxModule[ZELVI_RDSP_ADSP].open(); }
void openvx_domain_channel_open_cdsp() { openvxModule[ZELVI_RDSP_CDSP].open(); }
void openvx_domain_channel_open_mdsp() { openvxModule[ZELVI_RDSP_MDSP].open(); }
void openvx_domain_channel_close_adsp() { openvxModule[ZELVI_RDSP_ADSP].close(); }
void openvx_domain_channel_close_cdsp() { openvxModule[ZELVI_RDSP_CDSP].close(); }
void openvx_domain_channel_close_mdsp() { openvxModule[ZELVI_RDSP_MDSP].close(); }

void openvx_domain_channel_open()
{
    ZEL_LOG(ERROR, "Inside openvx_domain_channel_open : defaultDSP:%d", s32(zel::core::word(defaultDSP)));
    if (Channel* channel = defaultChannel(openvxModule, __func__)) channel->open();
}
void openvx_domain_channel_close()
{
    ZEL_LOG(ERROR, "Inside openvx_domain_channel_close");
    if (Channel* channel = defaultChannel(openvxModule, __func__)) channel->close();
}
