// Functions for regions that are in no table, for other programs.
#pragma once
#include "vision/core/rows.h"

/// Fills without clearing or copying anything first.
ZEL_API zel::core::Row<ZEL_API_FloodfillSimpleu8>::Signature zelFloodfillCommonu8, zelFloodfillCommonu8V;

ZEL_API int min1(int a, int b);
ZEL_API int max1(int a, int b);
