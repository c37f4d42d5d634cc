#!/bin/sh
# compile.sh TOP CCACHE COMPILER ARGUMENTS...: compiles by way of ccache, so that all checkouts of a machine share what
# one of them has compiled. Paths count from the TOP of the tree. The bytes of a precompiled header differ in each
# checkout; ccache goes by a sum of the headers in it instead.
export CCACHE_BASEDIR="$1" CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros
shift
for word; do  # ccache doesn't know every argument that holds a path
  shift
  set -- "$@" "${word#"$PWD"/}"
done
"$@" || exit

case " $* " in *" c++-header "*) ;; *) exit 0 ;; esac
while [ $# -gt 1 ]; do
  case "$1" in
    -o) header=$2 ;;
    -MF) needed=$2 ;;
  esac
  shift
done
sed 's/^[^:]*://; s/\\$//' "$needed" | tr ' ' '\n' | grep -v -e '^$' -e cmake_pch | xargs cat | sha1sum >"$header.sum"
