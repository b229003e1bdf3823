#!/usr/bin/env bash
# Holds the sources to the rules of CONTRIBUTING.md that a machine can see. Every complaint says how to mend it.
# Without arguments it reads all sources; "./dev check" calls it.
set -uo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."

if [ $# = 0 ]; then
  mapfile -t files < <(find src tests workshop -name '*.cpp' -o -name '*.h' -o -name '*.inc' | sort)
else
  files=("$@")
fi

format() {
  printf '%s\n' "${files[@]}" | grep -v '\.inc$' | xargs -r -P "$(nproc)" -n 20 clang-format --dry-run --ferror-limit=1 2>&1 |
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
    shipped && /^ *# *include *["<]/ {
      split($0, quoted, /["<>]/)
      name = quoted[2]
      split(name, there, "/")
      ours = there[2] != "" && (/include *"/ || there[1] in floors || there[1] == "programs")
      if (name ~ /(^|\/)\.\.?\//) {
        complain("includes " name " by a relative path. Write the path from src/.")
      } else if (here[1] != "platform" && (name ~ /^QtWidgets/ || name in widget)) {
        complain("includes a widget header. Use the controls of platform/ui, or add what is missing there.")
      } else if (ours && floor(name) > floor(own)) {
        complain("includes " name " from a higher floor. Move what is needed down, or reach it through a hook.")
      } else if (floor(own) == 6 && floor(name) == 6 && here[2] != there[2]) {
        complain("includes " name " from another program. Move what both need into domain/.")
      }
    }
    /^namespace \{ *(\/\/.*)?$/ { inside = FNR }
    /^}  \/\/ namespace$/ || /^}$/ && FNR <= inside + 2 { inside = 0 }  # the formatter labels no end of a one-line namespace
    FILENAME ~ /\.cpp$/ && !inside && !/\/\/ declared in the header/ &&
    /^(template <.*> )?((static|inline|const|constexpr|typedef) )*(struct|class|union|enum|enum class|enum struct) (\[\[.*\]\] )?[A-Za-z_0-9]+( final)?( *\{| :| *(\/\/.*)?$)/ {
      complain("a type of one file stands in \"namespace { }\", else the linker may take another of its name. " \
               "If the header declares it, end the line with \"// declared in the header\".")
    }
    FILENAME ~ /\.h$/ && !inside && /^(struct|class) [A-Za-z_0-9]+( final)?( *\{| :)/ {
      if ($2 in type) complain("a type of this name stands in " type[$2] ", too, and the linker may mix them. Rename one.")
      type[$2] = FILENAME
    }
    BEGIN {
      # The headers of Qt Widgets, and those of the platform that include one.
      list = "ls \"$(pkg-config --variable=includedir Qt6Widgets)/QtWidgets\""
      while ((list | getline name) > 0) widget[name] = 1
      list = "cd src && grep -r --include=*.h \"^#include\" platform"
      while ((list | getline line) > 0) includes[++count] = line
      do {
        grown = 0
        for (i = 1; i <= count; ++i) {
          split(includes[i], part, /[:"<>]/)
          if (part[3] in widget && !(part[1] in widget)) grown = widget[part[1]] = 1
        }
      } while (grown)
    }
  ' "${files[@]}"
}

complaints=$(format; structure)
[ -z "$complaints" ] || { echo "$complaints" >&2; exit 1; }
