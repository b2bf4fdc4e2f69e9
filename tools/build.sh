# Sourced by the commands at the top of the project: installs what is missing, then builds.
#   build TARGET...                  builds these targets of the release preset
#   build_preset PRESET TARGET...    builds those of another one, in build/PRESET
set -eu
cd "$(dirname "${BASH_SOURCE[0]}")/.."
# Pictures are large: to get their memory in large pages takes a third off the start of the game.
export GLIBC_TUNABLES=glibc.malloc.hugetlb=1

# install_packages [PACKAGE...]: what is missing of these, or of those in packages.txt
install_packages() {
  local missing=() wanted=("$@")
  local package
  [ $# -gt 0 ] || mapfile -t wanted < <(sed 's/#.*//; /^ *$/d' packages.txt)
  for package in "${wanted[@]}"; do
    [ "$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
  done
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
  install_packages
  cmake --preset "$1" >&2
  cmake --build "build/$1" --target "${@:2}" >&2
}
