/* All vision functions. What holds for each of them, unless its description says otherwise:

   - An image is rows of pixels, the top one first. Widths and heights are in pixels. A stride is the number of bytes from
     one row to the next, a multiple of the size of an element; 0 stands for rows without gaps.
   - Names end in the type of the elements: u8, s8, u16, s16, u32, s32, f32. Of two types the second is that of the result.
   - The destination is other memory than the source. Nothing is written between the rows of an image.
   - A later revision, such as _v2, takes more arguments. Without arguments for strides, rows have no gaps.
   - Arguments are trusted: pointers lead to enough memory, and sizes are those that the description allows.
   - A function that returns a zelStatus fails with ZELVI_ERROR_NO_MEMORY when there is no working memory. One that returns
     nothing can't say so: it leaves its result as it is or, if it finds or draws contours, incomplete.
   - Functions may run in any number of threads at the same time.
   - Calls with small images, or with memory and strides that are not multiples of 16, may run on the CPU whatever the
     operating mode.

   zel_gpu.h, for programs that choose the GPU themselves, is not included here. */
#ifndef ZEL_H
#define ZEL_H

#include "zel/zel_arith.h"
#include "zel/zel_color.h"
#include "zel/zel_core.h"
#include "zel/zel_feature.h"
#include "zel/zel_filter.h"
#include "zel/zel_geometry.h"
#include "zel/zel_math.h"
#include "zel/zel_rows.h"
#include "zel/zel_scale.h"
#include "zel/zel_segment.h"

#endif
