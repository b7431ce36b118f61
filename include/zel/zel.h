/* All vision functions. */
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
