# What the two toolchains for 64-bit Arm share: their programs run under Debian's emulator.
set(CMAKE_SYSTEM_NAME Linux)
set(CMAKE_SYSTEM_PROCESSOR aarch64)
set(CMAKE_CROSSCOMPILING_EMULATOR qemu-aarch64 -L /usr/aarch64-linux-gnu)
# All libraries from one place: the dynamic linker of one version and the C library of another make a program hang as soon as
# it starts a thread.
set(CMAKE_BUILD_RPATH /usr/aarch64-linux-gnu/lib)
