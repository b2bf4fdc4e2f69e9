#!/usr/bin/env bash
# Builds and runs the puzzle driver: plays levels without a screen. "./puzzle.sh" alone tells what it can do.
source "$(dirname "$0")/tools/build.sh"
build puzzle
exec build/release/bin/puzzle "$@"
