// The device's system properties. Elsewhere there are none but those that a test sets.
#pragma once
#ifdef __ANDROID__
#include <sys/system_properties.h>
#else

#define PROP_VALUE_MAX 92

/// Writes a property's value, at most PROP_VALUE_MAX bytes with its end, and returns its length. 0: there is none.
extern "C" int __system_property_get(const char* name, char* value);

/// Sets a property, for tests. Null removes it.
void setProperty(const char* name, const char* value);

#endif
