// A step of the background model, for other programs.
#pragma once
#include "vision/core/rows.h"
#include "vision/reference/segmentation/sequence.h"

struct zelBGCodeWord;

/// A list of unused words.
ZEL_API zelBGCodeWord* izelBGCodeWordListAllocate(zelMemStorage* storage);
