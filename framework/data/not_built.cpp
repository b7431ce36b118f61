// Lets sanitized builds link while data classes are only declared: they want the type information of every class that a table
// of attributes names. The stand-ins are weak, so a class takes its place as soon as it is defined. Delete this file when all are.
#define STAND_IN(name) extern "C" [[gnu::weak]] const void* const name[3] = {};

STAND_IN(_ZTIN3tvk6openvx5ImageE)
STAND_IN(_ZTIN3tvk6openvx7PyramidE)
STAND_IN(_ZTIN3tvk6openvx6ScalarE)
STAND_IN(_ZTIN3tvk6openvx5ArrayE)
STAND_IN(_ZTIN3tvk6openvx6MatrixE)
STAND_IN(_ZTIN3tvk6openvx11ConvolutionE)
STAND_IN(_ZTIN3tvk6openvx9ThresholdE)
STAND_IN(_ZTIN3tvk6openvx5RemapE)
STAND_IN(_ZTIN3tvk6openvx12DistributionE)
STAND_IN(_ZTIN3tvk6openvx6TensorE)
STAND_IN(_ZTIN3tvk6openvx11ObjectArrayE)
