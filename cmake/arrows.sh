#!/usr/bin/env bash
# The test "arrows": no room includes one that stands above it, but for its tests and benches.
cd "$(dirname "$0")/.." || exit
rooms=(base backend puzzle/core puzzle/features puzzle/level puzzle/play engine sdk framework ui
  puzzle/view puzzle/animations puzzle/pieces story modules game)
result=0
while ((${#rooms[@]} > 1)); do
  above=$(IFS='|' && echo "${rooms[*]:1}")
  if grep -rnE "^#include \"($above)/" "${rooms[0]}" --include='*.h' --include='*.cpp' --exclude='*test*' \
    --exclude='*_bench.cpp' --exclude='*_fuzz.cpp'; then
    result=1
  fi
  rooms=("${rooms[@]:1}")
done
exit $result
