#!/bin/bash
# Builds the first program of the README in the three ways that applications have: with the installed library through pkg-config
# and through CMake, and with the library's sources in their own build.
#     package.sh BUILD_FOLDER SOURCE_FOLDER FOLDER_OF_LIBHALYARD
set -euo pipefail
build=$1 source=$2 halyard=$3
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cmake --install "$build" --prefix "$folder/first" >/dev/null
mv "$folder/first" "$folder/moved"   # an install can be moved

# The README's programs are examples, letter by letter.
program_of_readme() { awk -v wanted="$1" '/^```/ {on = $0 == "```c" && ++count == wanted; next} on' "$source/README.md"; }
program_of_readme 1 | cmp - "$source/examples/changes.c"
program_of_readme 2 | cmp - "$source/examples/difference.c"
cp "$source/examples/changes.c" "$folder/demo.c"
result='0 0 0 0 255 0 '
cd "$folder"

library=$(dirname "$(find moved -name libtvk.so)")
export LD_LIBRARY_PATH=$folder/$library PKG_CONFIG_PATH=$folder/$library/pkgconfig
cc demo.c $(pkg-config --cflags --libs tvk) -o demo
[ "$(./demo)" = "$result" ]

cat >CMakeLists.txt <<'END'
cmake_minimum_required(VERSION 3.22)
project(demo C)
find_package(tvk REQUIRED)
add_executable(demo demo.c)
target_link_libraries(demo tvk::tvk)
END
cmake -G Ninja -S . -B cmake-build -DCMAKE_PREFIX_PATH="$folder/moved" >/dev/null
cmake --build cmake-build >/dev/null
[ "$(cmake-build/demo)" = "$result" ]

# The application gets the library and nothing else, and keeps its own flags. As on a device, the build finds libhalyard.so.
unset LD_LIBRARY_PATH
cat >CMakeLists.txt <<END
cmake_minimum_required(VERSION 3.22)
project(demo C)
set(BUILD_TESTING ON)
add_subdirectory("$source" tvk)
add_executable(demo demo.c)
target_link_libraries(demo tvk::tvk)

get_directory_property(folders DIRECTORY "$source" SUBDIRECTORIES)
if(folders)
    message(FATAL_ERROR "More than the library is built: \${folders}")
endif()
END
cmake -G Ninja -S . -B own-build -DCMAKE_LIBRARY_PATH="$halyard" -DCMAKE_CXX_COMPILER_LAUNCHER="$(command -v ccache)" >/dev/null
cmake --build own-build
own-build/demo >output
grep -x "$result" output
grep '^called' output
readelf -d own-build/tvk/libtvk.so | grep 'NEEDED.*libhalyard.so'
if ninja -C own-build -t commands demo | grep -E ' -[OWf].* -c \S*demo\.c$'; then
    echo "The application's flags have changed."
    exit 1
fi

# The project on its own, without its tests.
cmake -G Ninja -S "$source" -B library-only -DBUILD_TESTING=OFF >/dev/null
for programs in tests examples benchmarks; do [ ! -e "library-only/$programs" ]; done
