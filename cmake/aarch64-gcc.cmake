# 64-bit Arm with Debian's cross GCC.
include(${CMAKE_CURRENT_LIST_DIR}/aarch64-emulator.cmake)
set(CMAKE_C_COMPILER aarch64-linux-gnu-gcc)
set(CMAKE_CXX_COMPILER aarch64-linux-gnu-g++)
