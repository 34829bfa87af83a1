#!/usr/bin/env bash
# Writes C code that defines each symbol of the library's classes outside of namespaces. None can be used.
# usage: names.sh <library>
set -euo pipefail
nm -D --defined-only "$1" | awk '
  $3 !~ /^_Z(N|NK|TV|TI|TS)[0-9]+[^.]*$/ || $3 ~ /^_ZNK?[0-9]+([Vv]yk|__gnu)/ { next }
  $2 ~ /[TWi]/ { print "void " $3 "(void) { __builtin_trap(); }"; next }
  { print "char " $3 "[999];" }'
