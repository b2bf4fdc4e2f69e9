#!/usr/bin/env bash
# The test "arrows": a room includes only those that its arrows in ARCHITECTURE.md lead to, and a wing none above it. Tests
# and benches may include all.
cd "$(dirname "$0")/.." || exit
declare -A reached
result=0

# refuse FOLDER OPTIONS...: what its files include of ours, and grep finds with these options
refuse() {
  ls -d "$1" > /dev/null || exit
  if grep -rnE '^\s*#\s*include\s*"' "$1" --include='*.h' --include='*.cpp' --include='*.inl' \
    --exclude='*_'{test,bench,fuzz}.cpp |
    grep "${@:2}"; then
    result=1
  fi
}

# room FOLDER ROOMS...: an arrow leads from it to each of these, which stand further up here
room() {
  local next
  reached[$1]=$1
  for next in "${@:2}"; do reached[$1]+="|${reached[$next]:?of $next}"; done
  refuse "$1" -vE "\"(${reached[$1]})/"
}

# wings FOLDERS...: the lowest first
wings() {
  local folder
  while (($# > 1)); do
    folder=$1
    shift
    refuse "$folder" -E "\"($(IFS='|' && echo "$*"))/"
  done
}

room base
room backend base
room engine base
room sdk engine backend
room framework sdk
room ui framework
room puzzle/core base
room puzzle/features puzzle/core
room puzzle/level puzzle/features
room puzzle/play puzzle/level
room puzzle/view puzzle/play framework
room puzzle/animations puzzle/view
room puzzle/pieces puzzle/animations
room story ui
room modules ui story puzzle/pieces
room game modules

wings sdk/{core,session,economy,content,flows,monitoring,whole}
wings story/{groundwork,map,missions,ui,shell}
wings story/map/{objects,rooms,layers,people,camera,editing}
exit $result
