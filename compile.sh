#!/bin/sh
# Compiles through ccache, also across work trees. The precompiled header gets a short fingerprint
# beside it, so that ccache need not read its 150 MB for every file.
export CCACHE_BASEDIR="$(cd "$(dirname "$0")" && pwd)" CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
for word; do [ "${previous-}" = -o ] && output=$word; previous=$word; done
# Work trees take turns at one object of a kind of build: the second finds in the cache what the first has just compiled.
turns="${XDG_CACHE_HOME:-${HOME:-/tmp}/.cache}/vantero-build"
mkdir -p "$turns"
flock "$turns/${PWD##*/}-${output##*/}" ccache "$@" || exit
case " $* " in *" c++-header "*) sha1sum <"$output" >"$output.sum" ;; esac
