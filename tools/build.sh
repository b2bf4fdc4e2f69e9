# Sourced by the commands at the top of the project: installs what is missing, then builds.
#   build TARGET...                  builds these targets of the release preset
#   build_preset PRESET TARGET...    builds those of another one, in build/PRESET
set -eu
cd -P "$(dirname "${BASH_SOURCE[0]}")/.."
# Pictures are large: to get their memory in large pages takes a third off the start of the game.
export GLIBC_TUNABLES=glibc.malloc.hugetlb=1

fail() { echo "$*" >&2; exit 1; }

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
  type $sudo apt-get >/dev/null 2>&1 || fail "Have an administrator run this first: apt-get install ${missing[*]}"
  echo "Installing: ${missing[*]}" >&2
  # A new machine often updates itself at first. Apt waits for that when it installs, but not when it updates.
  while $sudo apt-get update -qq 2>&1 | tee >(cat >&2) | grep -q lists/lock; do sleep 3; done
  DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq --no-install-recommends -o DPkg::Lock::Timeout=600 \
    "${missing[@]}" >&2
}

build() { build_preset release "$@"; }

# Builds in one folder wait for each other: at once they would spoil each other's files.
build_preset() (
  local odd='[]*?"\$;#|<>'
  [[ $PWD != *["$odd"]* ]] || fail "CMake builds in no folder with one of $odd in its path: $PWD"
  [ -z "$(find build artifacts -maxdepth 3 ! -user "$(id -u)" ! -writable -print -quit 2>/dev/null)" ] ||
    fail "Somebody else has built here, as by \"sudo ./play\". Run this first: sudo chown -R $(id -u) ${PWD@Q}"
  mkdir -p "build/$1"
  exec 9<"build/$1" >&2
  flock -n 9 || { echo "Another build is running here. This one follows." && flock 9; }
  install_packages
  [ -w "${HOME-}" ] || export HOME=$PWD/build  # where the compiler's cache lies
  # CMake's files name their folder, so one that was moved, renamed or copied needs new ones.
  grep -sqxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "build/$1/CMakeCache.txt" || rm -f "build/$1/build.ninja"
  [ "build/$1/build.ninja" -nt CMakePresets.json ] || cmake --fresh --preset "$1"
  cmake --build "build/$1" --target "${@:2}"
)
