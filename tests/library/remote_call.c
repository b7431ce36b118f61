/* Opens both modules on the DSP: a context opens the one for kernels, a session the one for vision functions. */
#include <VX/vx.h>
#include <stdio.h>
#include <zel/zel.h>

int main(void)
{
    vx_context context = vxCreateContext();
    if (zelDsxInitialize(ZELVIHW_DSX_OFFLOAD, "1.7.1") == 0) puts("the session is open");
    return vxReleaseContext(&context);
}
