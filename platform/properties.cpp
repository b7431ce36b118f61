#include "platform/properties.h"
#ifndef __ANDROID__
#include "platform/lasting.h"
#include <map>
#include <mutex>
#include <string>

static Lasting<std::mutex> mutex;
static std::map<std::string, std::string, std::less<>> properties;

void setProperty(const char* name, const char* value)
{
    std::lock_guard lock(mutex.value);
    if (value) properties[name] = std::string(value).substr(0, PROP_VALUE_MAX - 1);
    else properties.erase(name);
}

extern "C" int __system_property_get(const char* name, char* value)
{
    std::lock_guard lock(mutex.value);
    const auto found = properties.find(name);
    const std::string_view text = found == properties.end() ? "" : found->second.c_str();
    value[text.copy(value, PROP_VALUE_MAX - 1)] = 0;
    return int(text.size());
}

#endif
