#!/bin/bash
# The library exports what headers declare for export, and nothing else:  tests/library/exports.sh LIBRARY COMPILER NM
set -euo pipefail
cd "$(dirname "$0")/../.."

declared=$(
    find . \( -name build -o -name simdu -o -name tests \) -prune -o -name '*.h' -printf '#include "%P"\n' |
        "$2" -w -std=c++20 -I. -Iinclude -E -P -x c++ - | tr '\n;' ' \n' | sed -n 's/.*visibility("default")))//p' |
        # Without arguments, template arguments and array sizes, a name is the last word, or the last before a comma.
        sed -E ':a; s/\([^*()][^()]*\)|\(\)|<[^<>]*>|\[[^][]*\]//; ta; s/[()]//g; s/,/\n/g' | grep -Eo '\w+ *$' | tr -d ' ' | sort -u)
exported=$("$3" -DC --defined-only "$1" | sed -E 's/^\S* *\S //; s/\(.*//; s/.*:://' | sort -u)

missing=$(comm -23 <(echo "$declared") <(echo "$exported"))
foreign=$(comm -13 <(echo "$declared") <(echo "$exported"))
# Kernels and the back ends for the GPU and the DSP export their functions from the files that define them.
defined=$(grep -rhoE '\w+' kernels openvx-dsp vision/gpgpu vision/rdsp | sort -u)
# A remote call has the name of its function, with a prefix. What kernels call on the DSP has versions for each domain.
remote=$(sed 's/^/zelvidsp_/' <<< "$declared"; grep -rhoE '\w+' openvx-dsp | sort -u | sed 's/.*/&a\n&c\n&m\n&_abstractionLayer/')
foreign=$(grep -vxFf <(echo "$defined"; echo "$remote") <<< "$foreign" || true)
echo "Declared, but not exported:" $missing
echo "Exported, but not declared:" $foreign
[ -z "$foreign$missing" ]
