#!/usr/bin/env bash
# Builds all examples against the installed library and runs them. Unlike the tests they see a missing export.
set -euo pipefail
cd "$(dirname "$0")/.."

scripts/build-examples.sh
ctest --test-dir build/examples --output-on-failure --no-tests=error
