// The pool of scratch memory when the process ends.
#pragma once

namespace zel::core {

/// As zelMemDeInit, but waits for nobody. A buffer that is out at exit() may never return: a forked child doesn't have the
/// thread that borrowed it, and a signal's handler runs on top of the borrower.
void leavePoolAtExit();

} // namespace zel::core
