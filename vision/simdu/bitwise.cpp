// Bitwise operations on images.
#include "vision/simdu/vectors.h"

using namespace zel;

IMAGES(zelStatus, zelBitwiseAndu8, u8, u8, u8, a & b)
IMAGES(zelStatus, zelBitwiseXoru8, u8, u8, u8, a ^ b)
