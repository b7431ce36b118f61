#!/bin/bash
# Builds the first program of the README in the three ways that applications have: with the installed library through pkg-config
# and through CMake, and with the library's sources in their own build.
#     package.sh BUILD_FOLDER SOURCE_FOLDER FOLDER_OF_LIBHALYARD
set -euo pipefail
build=$1 source=$2 halyard=$3
folder=$(mktemp -d)
application=$build-application   # beside the project's build, so that ccache gives it the same objects
trap 'rm -rf "$folder" "$application"' EXIT
cmake --install "$build" --prefix "$folder/first" >/dev/null
mv "$folder/first" "$folder/moved"   # an install can be moved

# The README's programs are examples, letter by letter.
program_of_readme() { awk -v wanted="$1" '/^```/ {on = $0 == "```c" && ++count == wanted; next} on' "$source/README.md"; }
program_of_readme 1 | cmp - "$source/examples/changes.c"
program_of_readme 2 | cmp - "$source/examples/difference.c"
cp "$source/examples/changes.c" "$folder/demo.c"
result='0 0 0 0 255 0 '
cd "$folder"

cat >CMakeLists.txt <<'END'
cmake_minimum_required(VERSION 3.22)
project(demo C)
find_package(tvk 1.7 REQUIRED)
add_executable(demo demo.c)
target_link_libraries(demo tvk::tvk)
END

# Builds and runs the program with an installed library, by pkg-config and by CMake.
use_installed() {   # the folder of libtvk.so, and the setting that leads CMake to the package
    export LD_LIBRARY_PATH=$1 PKG_CONFIG_PATH=$1/pkgconfig
    cc demo.c $(pkg-config --cflags --libs tvk) -o demo
    [ "$(./demo)" = "$result" ]
    rm -rf cmake-build
    cmake -G Ninja -S . -B cmake-build "$2" >/dev/null
    cmake --build cmake-build >/dev/null
    [ "$(cmake-build/demo)" = "$result" ]
}

library=$(dirname "$(find "$folder/moved" -name libtvk.so)")
if grep -q "$source/" "$library/libtvk.so"; then
    echo "The library names the folder that it was built in."
    exit 1
fi
use_installed "$library" -DCMAKE_PREFIX_PATH="$folder/moved"

# The project on its own, without its tests, and in the layouts of other systems.
for layout in -DCMAKE_INSTALL_LIBDIR=lib64 -DCMAKE_INSTALL_PREFIX=/usr; do
    rm -rf library-only
    cmake -G Ninja -S "$source" -B library-only -DBUILD_TESTING=OFF $layout >/dev/null
    for programs in tests examples benchmarks; do [ ! -e "library-only/$programs" ]; done
    cp -P "$build"/libtvk.so* library-only
    DESTDIR=$folder/system$layout cmake --install library-only >/dev/null
    library=$(dirname "$(find "$folder/system$layout" -name libtvk.so)")
    use_installed "$library" -Dtvk_DIR="$library/cmake/tvk"
done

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
# With the flags of the project's own build, all objects come from ccache.
export CCACHE_BASEDIR=$source CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
cmake -G Ninja -S . -B "$application" -DCMAKE_CXX_FLAGS="-O3 -DNDEBUG" -DTVK_WARNINGS_ARE_ERRORS=ON \
    -DCMAKE_LIBRARY_PATH="$halyard" -DCMAKE_CXX_COMPILER_LAUNCHER="$(command -v ccache)" >/dev/null
cmake --build "$application"
"$application/demo" >output
grep -x "$result" output
grep '^called' output
readelf -d "$application/tvk/libtvk.so" | grep 'NEEDED.*libhalyard.so'
if ninja -C "$application" -t commands demo | grep -E ' -[OWf].* -c \S*demo\.c$'; then
    echo "The application's flags have changed."
    exit 1
fi

# A debug build, as Android Studio makes it, optimizes the library all the same: the last -O of a command holds.
cmake -G Ninja -S . -B debug -DCMAKE_BUILD_TYPE=Debug -DCMAKE_CXX_FLAGS_DEBUG="-g -O0" >/dev/null
levels=$(ninja -C debug -t commands tvk/libtvk.so | sed -nE 's/.* (-O\S*) .* -c \S+\.cpp$/\1/p' | sort | uniq -c)
echo "Optimization in a debug build: $levels"
[[ $levels =~ ^\ *[0-9]+\ -O3$ ]]

# On 32-bit processors the build ends with the line that belongs into the application's build.gradle.
echo 'set(CMAKE_SIZEOF_VOID_P 4)' >narrow.cmake
if cmake -G Ninja -S . -B narrow -DCMAKE_PROJECT_tvk_INCLUDE="$folder/narrow.cmake" >/dev/null 2>refusal; then exit 1; fi
grep 'abiFilters "arm64-v8a"' refusal
