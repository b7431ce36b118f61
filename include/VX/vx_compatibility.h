/* Functions for C++ programs that were written to earlier versions of the standard. The library exports them only with C++
   linkage, so C programs cannot call them. New programs use the copies and maps of vx_api.h. */
#ifndef VX_COMPATIBILITY_H
#define VX_COMPATIBILITY_H

#include <VX/vx_api.h>

#ifdef __cplusplus

/* Does nothing and returns VX_ERROR_NOT_IMPLEMENTED. */
VX_EXPORT vx_status vxHint(vx_context context, vx_reference reference, vx_int32 hint);
/* Acts on the context. The reference is only checked. */
VX_EXPORT vx_status vxDirective(vx_context context, vx_reference reference, vx_int32 directive);

/* These end an access and write nothing back: what vxAccess... lent was the object's own memory, or a copy for reading. */
VX_EXPORT vx_status vxCommitArrayRange(vx_array arr, vx_size start, vx_size end, const void* ptr);
VX_EXPORT vx_status vxCommitLUT(vx_lut lut, const void* ptr);
VX_EXPORT vx_status vxCommitDistribution(vx_distribution distribution, const void* ptr);

/* These copy the whole contents out and back in. */
VX_EXPORT vx_status vxAccessMatrix(vx_matrix mat, void* array);
VX_EXPORT vx_status vxCommitMatrix(vx_matrix mat, void* array);
VX_EXPORT vx_status vxAccessConvolutionCoefficients(vx_convolution conv, vx_int16* array);
VX_EXPORT vx_status vxCommitConvolutionCoefficients(vx_convolution conv, vx_int16* array);

#endif

#endif
