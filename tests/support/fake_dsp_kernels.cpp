#include "tests/support/fake_dsp_kernels.h"

void FakeDsp::serveKernels()
{
    serveColorKernels(*this);
    serveFeatureKernels(*this);
    servePixelKernels(*this);
    serveTensorKernels(*this);
}
