// The channels of the DSP module for kernels.
#include "openvx-dsp/channels.h"
#include "vision/rdsp/domains.h"

using namespace zel::dsp;

#define CHANNEL(domain, name)                                                 \
    void openvx_domain_channel_open_##name() { openvxModule[domain].open(); } \
    void openvx_domain_channel_close_##name() { openvxModule[domain].close(); }
CHANNEL(0, adsp)
CHANNEL(1, cdsp)
CHANNEL(2, mdsp)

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
