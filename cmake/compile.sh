#!/bin/sh
# compile.sh TOP CCACHE COMPILER ARGUMENTS...: compiles with ccache, so that all checkouts on a machine share their results.
# Paths are made relative to TOP, the top folder of the checkout. Precompiled headers have other bytes in each checkout, so
# ccache compares a checksum of their sources instead.
export CCACHE_BASEDIR="$1" CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros
shift
for word; do  # ccache doesn't know all arguments that contain a path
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
