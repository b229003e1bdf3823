#!/bin/sh
# Compiles through ccache, also across work trees. The precompiled header gets a short fingerprint
# beside it, so that ccache need not read its 150 MB for every file.
export CCACHE_BASEDIR="$(cd "$(dirname "$0")" && pwd)" CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
ccache "$@" || exit
case " $* " in *" c++-header "*)
  while [ "$1" != -o ]; do shift; done
  sha1sum <"$2" >"$2.sum" ;;
esac
