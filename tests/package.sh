#!/bin/bash
# Installs the library and builds the program of the README with it, through pkg-config and through CMake:
#     package.sh BUILD_FOLDER SOURCE_FOLDER
set -euo pipefail
build=$1 source=$2
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cmake --install "$build" --prefix "$folder/first" >/dev/null
mv "$folder/first" "$folder/moved"   # an install can be moved
awk '/^```c$/ {on = 1; next} /^```$/ && on {exit} on' "$source/README.md" >"$folder/demo.c"
cmp "$folder/demo.c" "$source/examples/difference.c"
cd "$folder"

library=$(dirname "$(find moved -name libtvk.so)")
export LD_LIBRARY_PATH=$folder/$library PKG_CONFIG_PATH=$folder/$library/pkgconfig
cc demo.c $(pkg-config --cflags --libs tvk) -o demo
[ "$(./demo)" = '0 0 5 0 30 0 ' ]

cat >CMakeLists.txt <<'END'
cmake_minimum_required(VERSION 3.22)
project(demo C)
find_package(tvk REQUIRED)
add_executable(demo demo.c)
target_link_libraries(demo tvk::tvk)
END
cmake -G Ninja -S . -B cmake-build -DCMAKE_PREFIX_PATH="$folder/moved" >/dev/null
cmake --build cmake-build >/dev/null
[ "$(cmake-build/demo)" = '0 0 5 0 30 0 ' ]
