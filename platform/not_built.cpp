// Lets sanitized builds link while classes of the framework are only declared: they want the type information of every class
// that a cast names. The linker takes the first definition that it meets, and the classes come before this file. Delete it when
// all are defined.
#define STAND_IN(name) extern "C" [[gnu::weak]] const void* const name[3] = {};

STAND_IN(_ZTIN3tvk6openvx5DelayE)
