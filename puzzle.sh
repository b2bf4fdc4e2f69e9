#!/usr/bin/env bash
# Builds and runs the puzzle driver: plays levels without a screen. "./puzzle.sh" alone tells what it can do.
source "$(dirname "$(realpath "$0")")/tools/build.sh"
build puzzle
root=$PWD
cd "$OLDPWD"  # files are named from where the caller stands
exec "$root/build/release/bin/puzzle" "$@"
