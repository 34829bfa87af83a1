#!/usr/bin/env bash
# Installs what is missing, builds everything and runs the tests. An argument chooses another preset (sanitize).
set -euo pipefail
cd "$(dirname "$0")/.."

preset=${1:-release}
samples=${VYK_SAMPLES:-../shared/samples}
if [ -d "$samples" ]; then
  VYK_SAMPLES=$(realpath "$samples")  # the tests run in another folder
  export VYK_SAMPLES
else
  trap 'printf "\nWARNING: there are no sample images in %s, so every test that reads real photographs was skipped.\n" "$samples" >&2' EXIT
fi
scripts/install-packages.sh tests
cmake --preset "$preset"
cmake --build --preset "$preset"
ctest --preset "$preset"
