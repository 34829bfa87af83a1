#!/usr/bin/env bash
# Tries vyk_convert, in the folder where it was built.
set -euo pipefail
PATH=$PWD:$PATH
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
cd "$folder"

# fails_once <text> <input> <output>
fails_once() {
  if vyk_convert "$2" "$3" >/dev/null 2>errors; then echo "$2 to $3 did not fail" >&2; exit 1; fi
  [ "$(grep -c "$1" errors)" = 1 ] || { echo "not once: $1" >&2; cat errors >&2; exit 1; }
}

vyk_picture picture.jpg
vyk_convert picture.jpg picture.tif
vyk_convert picture.tif again.jpg >description
grep -q 'image/tiff, 640 x 480' description
grep -q 'Vyk Picture, 2024' description
vyk_edits

echo 'no image' >text.jpg
fails_once 'absent.jpg does not exist' absent.jpg out.tif
fails_once 'Cannot load' text.jpg out.tif
fails_once 'Cannot open file for writing' picture.jpg absent/out.tif
