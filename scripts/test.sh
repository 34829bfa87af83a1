#!/usr/bin/env bash
# Installs what is missing, builds everything and runs the tests. An argument chooses another preset (sanitize).
set -euo pipefail
cd "$(dirname "$0")/.."

preset=${1:-release}
scripts/install-packages.sh tests
cmake --preset "$preset"
cmake --build --preset "$preset"
ctest --preset "$preset"
