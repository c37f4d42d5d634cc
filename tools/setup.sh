# Functions for ./play, ./test and the tools: they install missing packages and build the game.

say() { printf '\033[1m%s\033[0m\n' "$*" >&2; }

# Reads the output of apt-get, writes it into the file LOG, and shows the progress on a terminal.
show_progress() { # LOG
  local kind rest part last= waits=
  while IFS=: read -r kind rest; do
    case "$kind" in
      dlstatus) part="downloading" ;;
      pmstatus) part="unpacking" ;;
      "Waiting for cache lock") [ "$waits" ] || say "$OTHERS_INSTALL"; waits=yes; continue ;;
      *) echo "$kind${rest:+:$rest}" >>"$1"; continue ;;
    esac
    rest=${rest#*:} part="$part ${rest%%[.:]*} %"
    [ ! -t 2 ] || [ "$part" = "$last" ] || printf '\r\033[K  %s' "$part" >&2
    last=$part
  done
  [ ! -t 2 ] || printf '\r\033[K' >&2
}

# Desktops install updates soon after their start, and only one program can use the package lists at a time. apt-get install
# waits for its turn, but apt-get update doesn't, so try again.
OTHERS_INSTALL="Another program is installing packages; waiting until it is done ..."
update_lists() { # LOG [SUDO]
  local log=$1 try; shift
  for try in {1..120}; do
    "$@" env LC_ALL=C apt-get update -q >"$log" 2>&1 </dev/null && return
    grep -q 'not get lock' "$log" || return
    [ "$try" != 1 ] || say "$OTHERS_INSTALL"
    sleep 5
  done
  return 1
}

ask_root() { # PACKAGE...
  say "These packages are missing; install them as root and start again:"
  echo "  apt-get install $*" >&2
}

# install_packages LIST...: installs the missing Debian packages of these files. Other systems have other names for them:
# there, CMake says what is missing.
install_packages() {
  command -v dpkg-query >/dev/null || return 0
  local missing=() name
  while read -r name; do
    [ -n "$name" ] || continue
    dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || missing+=("$name")
  done < <(cat "$@")
  [ ${#missing[@]} -eq 0 ] && return 0

  local as_root=()
  if [ "$(id -u)" != 0 ]; then
    if ! command -v sudo >/dev/null || [ ! -t 0 ]; then
      ask_root "${missing[@]}"
      return 1
    fi
    say "These packages are missing: ${missing[*]}"
    read -r -p "Install them with sudo apt-get? [Y/n] " answer
    case "$answer" in [nN]*) return 1 ;; esac
    as_root=(sudo)
    # Asks for the password before the progress is shown. Not every user may use sudo.
    sudo -v || { ask_root "${missing[@]}"; return 1; }
  fi
  say "Installing ${#missing[@]} packages and what they need (a few minutes) ..."
  local log; log=$(mktemp)
  if ! update_lists "$log" "${as_root[@]}" ||
    ! { "${as_root[@]}" env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends \
      -o DPkg::Lock::Timeout=600 -o APT::Status-Fd=1 "${missing[@]}" 2>&1 </dev/null | show_progress "$log"
      [ "${PIPESTATUS[0]}" = 0 ]; }; then
    if grep -q 'Temporary failure resolving' "$log"; then
      say "The packages can't be downloaded. Connect this computer to the internet and start again."
    else
      tail -n 30 "$log" >&2
      say "The installation failed."
    fi
    return 1
  fi
  rm -f "$log"
}

# If the game's folder was moved or copied, build/ still belongs to the old place.
is_configured() {
  [ -f build/build.ninja ] && [ -f build/CMakeCache.txt ] &&
    [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' build/CMakeCache.txt)" -ef . ]
}

# configure [OPTION...]: runs CMake for build/. An existing build keeps its preset (release or work).
configure() {
  local log; log=$(mktemp)
  local preset=(--fresh --preset release)
  ! is_configured || preset=(build)
  mkdir -p build && [ -w build ] || { say "Can't write to $PWD/build, so the game can't be built there."; return 1; }
  cmake "${preset[@]}" "$@" >"$log" 2>&1 || { tail -n 20 "$log" >&2; say "The build can't begin."; return 1; }
  rm -f "$log"
}

explain_failure() {
  if [ "$(df --output=avail build | tail -n 1)" -gt 100000 ]; then say "The build failed."
  else say "The disk is full: make room for 1 GB and start again."
  fi
}

# build TARGET...: builds in build/. Shows the progress on a terminal, otherwise only errors.
build() {
  is_configured || { say "Building for the first time (some minutes) ..."; configure || return 1; }
  # Each compiler takes up to 0.7 GB. With one per core, some laptops would run out of memory.
  local log jobs; log=$(mktemp)
  jobs=$(awk -v most="$(($(nproc) + 2))" \
    '/^MemAvailable/ {fit = int($2 / 700000); print (fit < 1 ? 1 : fit > most ? most : fit)}' /proc/meminfo)
  if [ -t 2 ]; then ninja -C build -j "$jobs" "$@" >&2 || { explain_failure; return 1; }
  elif ! ninja -C build -j "$jobs" "$@" >"$log" 2>&1; then
    grep -E 'error|FAILED|undefined' -A5 "$log" | head -n 80 >&2
    explain_failure
    return 1
  fi
  rm -f "$log"
}
