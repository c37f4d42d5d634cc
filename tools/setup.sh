# Read by ./play, ./test and the tools: installs what is missing and builds. Not a program of its own.

say() { printf '\033[1m%s\033[0m\n' "$*" >&2; }

# install LIST...: the Debian packages named in these files, where they are missing.
install_packages() {
  local missing=() name
  while read -r name; do
    [ -n "$name" ] || continue
    dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || missing+=("$name")
  done < <(cat "$@")
  [ ${#missing[@]} -eq 0 ] && return 0

  local as_root=()
  if [ "$(id -u)" != 0 ]; then
    if ! command -v sudo >/dev/null || [ ! -t 0 ]; then
      say "These packages are missing; install them as root and start again:"
      echo "  apt-get install ${missing[*]}" >&2
      return 1
    fi
    say "These packages are missing: ${missing[*]}"
    read -r -p "Install them with sudo apt-get? [Y/n] " answer
    case "$answer" in [nN]*) return 1 ;; esac
    as_root=(sudo)
  fi
  say "Installing ${#missing[@]} packages ..."
  local log; log=$(mktemp)
  if ! { "${as_root[@]}" apt-get update && "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
         apt-get install -y --no-install-recommends "${missing[@]}"; } >"$log" 2>&1; then
    tail -n 30 "$log" >&2
    say "The installation failed."
    return 1
  fi
  rm -f "$log"
}

# build TARGET...: a release build in build/. Shows progress on a terminal, else only what went wrong.
build() {
  [ -f build/build.ninja ] || { say "Building for the first time ..."; cmake --preset release >/dev/null || return 1; }
  local log; log=$(mktemp)
  if [ -t 2 ]; then ninja -C build "$@" >&2 || return 1
  elif ! ninja -C build "$@" >"$log" 2>&1; then
    grep -E 'error|FAILED|undefined' -A5 "$log" | head -n 80 >&2
    say "The build failed."
    return 1
  fi
  rm -f "$log"
}
