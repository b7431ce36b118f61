#include "tests/fake_dsp_kernels.h"

void serveColorKernels(FakeDsp&) {}
