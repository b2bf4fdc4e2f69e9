#!/bin/sh
# Runs a compiler's command without making code. An empty object tells the build that the file is in order.
"$@" -fsyntax-only || exit
while [ "$1" != -o ]; do shift; done
touch "$2"
