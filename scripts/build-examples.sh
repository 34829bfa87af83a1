#!/usr/bin/env bash
# Installs what is missing, builds the library and installs it into build/installed, then builds the examples
# against that into build/examples. Arguments name the examples to build; without any, all are.
set -euo pipefail
cd "$(dirname "$0")/.."

scripts/install-packages.sh
# What a newer compiler warns of must not stop those who only build the library.
strict=OFF
[[ $(${CXX:-c++} -dumpversion) != 12* ]] || strict=ON
if [ -e build/release/build.ninja ]; then
  # Switching the tests off here would make the next scripts/test.sh compile them again.
  cmake build/release
else
  cmake --preset release -DVYK_BUILD_TESTS=OFF -DVYK_BUILD_BENCHMARKS=OFF
fi
cmake --build --preset release --target VykFramework
cmake --install build/release --prefix build/installed >/dev/null
cmake -S framework/examples -B build/examples -G Ninja -DCMAKE_BUILD_TYPE=Release \
      -DCMAKE_PREFIX_PATH="$PWD/build/installed" -DCMAKE_COMPILE_WARNING_AS_ERROR=$strict
cmake --build build/examples --target "${@:-all}"
