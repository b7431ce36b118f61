// The vendor kernels for vectors and matrices. The functions of the vision library say what is right.
#include "tests/support/vendor_kernels.h"

using namespace tvk::openvx;

using VendorVectors = VendorKernelTest;

TEST_F(VendorVectors, DotProducts)
{
    check({
        {"of bytes",
         {array(VX_TYPE_UINT8, 3000), array(VX_TYPE_UINT8, 3000)},
         {scalar(VX_TYPE_UINT32)},
         KERNEL_CALLS(vxZelDotProductNode, vxuZelDotProduct, o[0], o[1], o[2]),
         EXPECTED_WORK(storeScalar(zelDotProductu8C(p[0], p[1], 3000), p[2]))},
        {"of signed bytes",
         {array(VX_TYPE_INT8, 7), array(VX_TYPE_INT8, 7)},
         {scalar(VX_TYPE_INT32)},
         KERNEL_CALLS(vxZelDotProductNode, vxuZelDotProduct, o[0], o[1], o[2]),
         EXPECTED_WORK(storeScalar(zelDotProducts8C(p[0], p[1], 7), p[2]))},
        {"of floats",
         {array(VX_TYPE_FLOAT32, 33), array(VX_TYPE_FLOAT32, 33)},
         {scalar(VX_TYPE_FLOAT32)},
         KERNEL_CALLS(vxZelDotProductNode, vxuZelDotProduct, o[0], o[1], o[2]),
         EXPECTED_WORK(storeScalar(zelDotProductf32C(p[0], p[1], 33), p[2]))},
    });
}
