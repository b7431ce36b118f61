#include <stdio.h>
#include <zel/zel.h>

int main(void)
{
    const unsigned char now[6] = {10, 20, 30, 40, 50, 60}, before[6] = {10, 20, 35, 40, 20, 60};
    unsigned char change[6];
    zelSetOperationMode(ZELVI_OP_CPU_PERFORMANCE);
    zelAbsDiffu8(now, before, 6, 1, 0, change, 0); /* one row of 6 pixels; stride 0 means no gaps */
    for (int i = 0; i < 6; ++i) printf("%d ", change[i]);
    puts("");
    return 0;
}
