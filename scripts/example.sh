#!/usr/bin/env bash
# Installs what is missing, builds the example host against the installed library and converts an image with it.
# usage: scripts/example.sh [image [output.jpg|.tif]]
set -euo pipefail
image=${1:+$(realpath "$1")}
output=${2:+$(realpath "$2")}
cd "$(dirname "$0")/.."

scripts/install-packages.sh
cmake --preset release
cmake --build --preset release --target VykFramework
cmake --install build/release --prefix build/installed >/dev/null
cmake -S framework/examples/convert -B build/example -G Ninja -DCMAKE_BUILD_TYPE=Release \
      -DCMAKE_PREFIX_PATH="$PWD/build/installed"
cmake --build build/example

if [ -z "$image" ]; then
  image=build/example/picture.jpg
  build/example/vyk_picture "$image"
fi
build/example/vyk_convert "$image" "${output:-build/example/converted.tif}"
