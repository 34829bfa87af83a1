#!/usr/bin/env bash
# Installs what the library needs on Debian 12 or 13, as root or with sudo. Does nothing when all is there.
# usage: scripts/install-packages.sh [tests]     with "tests", also what tests and benchmarks need
set -euo pipefail

packages=(
  g++ cmake ninja-build pkg-config ccache mold git
  libfmt-dev nlohmann-json3-dev libboost-dev libtbb-dev libssl-dev libopencv-core-dev libopencv-imgproc-dev
  liblcms2-dev libexpected-dev libjpeg62-turbo-dev libtiff-dev libpng-dev zlib1g-dev libexempi-dev libraw-dev
  liblua5.3-dev libexpat1-dev libsqlite3-dev libpango1.0-dev libfontconfig-dev opencl-c-headers
)
if [ "${1:-}" = tests ]; then
  packages+=(
    libgtest-dev libgmock-dev libbenchmark-dev libexiv2-dev libimage-exiftool-perl liblensfun-dev
    liblensfun-data-v1 fonts-dejavu-core ocl-icd-libopencl1 pocl-opencl-icd lua5.3 jq libopencv-contrib-dev locales
  )
fi

missing=()
for package in "${packages[@]}"; do
  dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0

sudo=()
if [ "$(id -u)" -ne 0 ]; then
  command -v sudo >/dev/null || { echo "Run this as root, or install sudo." >&2; exit 1; }
  sudo=(sudo)
fi

# A fresh machine may still be installing its updates. apt waits for some of its locks only, so ask again.
run_apt() {
  local last_try=$((SECONDS + 1800)) errors
  until { errors=$("${sudo[@]}" env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get "$@" 2>&1 >&3); } 3>&1; do
    if [[ $errors != *'Could not get lock'* ]] || [ $SECONDS -gt $last_try ]; then
      printf '%s\n' "$errors" >&2
      return 1
    fi
    echo "Waiting for another program to finish: $(grep -m 1 'Could not get lock' <<<"$errors")" >&2
    sleep 10
  done
  [ -z "$errors" ] || printf '%s\n' "$errors" >&2
}
run_apt update
run_apt install -y --no-install-recommends "${missing[@]}"
