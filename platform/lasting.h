// Static objects that outlive the end of the process.
#pragma once

/// A static object that is never destroyed, because a program may still call the library from its own destructors. Unlike
/// one on the heap, it isn't lost when the library is unloaded.
template <class T> union Lasting {
    constexpr Lasting() : value() {}
    ~Lasting() {}
    T value;
};
