#!/usr/bin/env bash
# The test "arrows": no room includes one that stands above it, nor a wing one above it, but for their tests and benches.
cd "$(dirname "$0")/.." || exit
result=0

# from_below FOLDERS...
from_below() {
  local folder above
  while (($# > 1)); do
    folder=$1
    shift
    above=$(IFS='|' && echo "$*")
    if grep -rnE "^#include \"($above)/" "$folder" --include='*.h' --include='*.cpp' --exclude='*test*' \
      --exclude='*_bench.cpp' --exclude='*_fuzz.cpp'; then
      result=1
    fi
  done
}

from_below base backend puzzle/core puzzle/features puzzle/level puzzle/play engine sdk framework ui \
  puzzle/view puzzle/animations puzzle/pieces story modules game
from_below sdk/{core,session,economy,content,flows,monitoring,whole}
from_below story/{groundwork,map,missions,ui,shell}
from_below story/map/{objects,rooms,layers,people,camera,editing}
exit $result
