// The optional library libzelviopt.so, which brings implementations for the DSP and the GPU. The rest of its functions is
// declared in zel_core.h.
#pragma once
#include "vision/core/rows.h"
#include <dlfcn.h>

namespace zel::core {

/// A function or a variable of an opened library. Null when it has none of that name.
template <class T> T* find(void* library, const char* name) { return reinterpret_cast<T*>(dlsym(library, name)); }

/// Lets the companion library write implementations into the slots for the DSP in use and for the GPU.
void zelTableHWInitRemote(ZEL_FUNC_MANAGER& manager, zelOperationMode mode);

/// Puts the companion library's functions into a slot of their rows, and makes that slot the one in use.
void uR(zelOperationMode mode, u32 slot);

} // namespace zel::core
