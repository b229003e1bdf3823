#!/usr/bin/env bash
# Holds the sources to the rules of CONTRIBUTING.md that a machine can see. Every complaint says how to mend it.
# Without arguments it reads all sources; "./dev check" calls it.
set -uo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."

if [ $# = 0 ]; then
  mapfile -t files < <(find src tests workshop -name '*.cpp' -o -name '*.h' | sort)
else
  files=("$@")
fi

format() {
  printf '%s\n' "${files[@]}" | xargs -P "$(nproc)" -n 20 clang-format --dry-run --ferror-limit=1 2>&1 |
    sed -n 's/^\([^: ]*:[0-9]*\):[0-9]*: warning.*/\1: not formatted. Run ".\/dev format"./p'
}

structure() {
  awk '
    function floor(path, part) {
      split(path, part, "/")
      if (part[1] == "programs") return part[2] == "start" ? 5 : part[3] == "" ? 7 : 6
      return part[1] in floors ? floors[part[1]] : 8
    }
    function complain(text) { print FILENAME ":" FNR ": " text }
    BEGIN { floors["platform"] = 1; floors["database"] = 2; floors["shell"] = floors["common"] = 3; floors["domain"] = 4 }
    FNR == 1 {
      inside = 0
      own = FILENAME
      shipped = sub(/^src\//, "", own)
      split(own, here, "/")
      if (shipped && floor(own) == 8) complain("src/ has six folders. Move the file into one; see ARCHITECTURE.md.")
    }
    shipped && /^#include "/ {
      split($0, quoted, "\"")
      split(quoted[2], there, "/")
      if (there[2] != "" && floor(quoted[2]) > floor(own)) {
        complain("includes " quoted[2] " from a higher floor. Move what is needed down, or reach it through a hook.")
      } else if (floor(own) == 6 && floor(quoted[2]) == 6 && here[2] != there[2]) {
        complain("includes " quoted[2] " from another program. Move what both need into domain/.")
      }
    }
    shipped && here[1] != "platform" && /^#include <(QtWidgets\/.*|Q[A-Za-z]*)>/ {
      name = $2
      gsub(/[<>]/, "", name)
      if (name ~ /^QtWidgets/ || name in widget) complain("includes a widget header. Use the controls of platform/ui, or add what is missing there.")
    }
    /^namespace.*\{ *(\/\/.*)?$/ { ++inside }
    /^}  \/\/ namespace/ { --inside }
    FILENAME ~ /\.cpp$/ && !inside && /^(template <.*> )?(struct|class|union|enum|enum class) [A-Za-z_0-9]+( final)?( *\{| :|$)/ &&
    !/\/\/ declared in the header/ {
      complain("a type of one file stands in \"namespace { }\", else the linker may take another of its name. " \
               "If the header declares it, end the line with \"// declared in the header\".")
    }
    BEGIN {
      list = "ls \"$(pkg-config --variable=includedir Qt6Widgets)/QtWidgets\""
      while ((list | getline name) > 0) widget[name] = 1
    }
  ' "${files[@]}"
}

complaints=$(format; structure)
[ -z "$complaints" ] || { echo "$complaints" >&2; exit 1; }
