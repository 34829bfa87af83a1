#!/usr/bin/env bash
# Installs what is missing, builds the example host against the installed library and runs it.
# usage: scripts/example.sh [image [output]]
set -euo pipefail
arguments=()
for file in "$@"; do arguments+=("$(realpath "$file")"); done
cd "$(dirname "$0")/.."

scripts/install-packages.sh
cmake --preset release
cmake --build --preset release --target VykFramework
cmake --install build/release --prefix build/installed >/dev/null
cmake -S framework/examples/convert -B build/example -G Ninja -DCMAKE_BUILD_TYPE=Release \
      -DCMAKE_PREFIX_PATH="$PWD/build/installed"
cmake --build build/example
build/example/vyk_convert "${arguments[@]}"
