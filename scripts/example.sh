#!/usr/bin/env bash
# Installs what is missing, builds the example host against the installed library and converts an image with it.
# usage: scripts/example.sh [image [output.jpg|.tif]]
set -euo pipefail
image=${1:+$(realpath -m "$1")}
output=${2:+$(realpath -m "$2")}
cd "$(dirname "$0")/.."

scripts/build-examples.sh vyk_convert vyk_picture
if [ -z "$image" ]; then
  image=build/examples/picture.jpg
  build/examples/vyk_picture "$image"
fi
build/examples/vyk_convert "$image" "${output:-build/examples/converted.tif}"
