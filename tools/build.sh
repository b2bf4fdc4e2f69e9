# Sourced by the commands at the top of the project: installs what is missing, then builds.
#   build TARGET...        builds these targets of the release preset
#   build_preset PRESET    builds all of another preset, in build/PRESET
set -eu
cd "$(dirname "${BASH_SOURCE[0]}")/.."

install_packages() {
  local missing=()
  local package
  while read -r package; do
    [ "$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
  done < <(sed 's/#.*//; /^ *$/d' packages.txt)
  [ ${#missing[@]} -eq 0 ] && return
  local sudo=
  [ "$(id -u)" = 0 ] || sudo=sudo
  echo "Installing: ${missing[*]}" >&2
  $sudo apt-get update -qq
  DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq --no-install-recommends "${missing[@]}" >&2
}

build() {
  install_packages
  [ -f build/release/build.ninja ] || cmake --preset release >&2
  cmake --build build/release --target "$@" >&2
}

build_preset() {
  build make_pictures make_art sound make_clips  # far too slow in the other presets, and their own tests run there all the same
  cmake --preset "$1" -DLUMORA_ART_TOOLS="$PWD/build/release/bin/" >&2
  cmake --build "build/$1" >&2
}
