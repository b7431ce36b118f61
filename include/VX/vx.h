/* The graph API of the standard. What the library adds to it is in vx_ext_orv.h, functions that run a kernel at once are in
   vxu.h. */
#ifndef VX_H
#define VX_H

#include <VX/vx_api.h>
#include <VX/vx_kernels.h>
#include <VX/vx_nodes.h>
#include <VX/vx_types.h>

#endif
