// Words that any thread may read and write at any time, such as slot numbers and the pointers to implementations.
#pragma once
#include <type_traits>

namespace zel::core {

template <class T> [[gnu::always_inline]] inline T word(const T& shared) { return __atomic_load_n(&shared, __ATOMIC_RELAXED); }
template <class T> void store(T& shared, std::type_identity_t<T> value) { __atomic_store_n(&shared, value, __ATOMIC_RELAXED); }

} // namespace zel::core
