# For play, check and .ci/run: installs what is missing and builds.
cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1

say() { printf '%s\n' "$*"; }

install_packages() {
    local wanted missing
    wanted=$(grep -v '^#' tools/packages)
    missing=$(comm -23 <(sort <<<"$wanted") <(dpkg-query -Wf '${db:Status-Abbrev}${Package}\n' 2>/dev/null | sed -n 's/^ii *//p' | sort -u))
    [ -z "$missing" ] && return
    if ! command -v apt-get >/dev/null; then
        say "These Debian packages, or what your system calls them, are needed:" $missing
        return
    fi
    say "Installing" $missing
    local as_root=
    if [ "$(id -u)" != 0 ]; then
        as_root=sudo
        if ! command -v sudo >/dev/null; then
            say "That needs root. Run this once as root, then try again:  apt-get install" $missing
            exit 1
        fi
    fi
    $as_root apt-get update -qq -o DPkg::Lock::Timeout=300 &&
        $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends -o DPkg::Lock::Timeout=300 $missing >/dev/null || {
        say "The packages could not be installed. Is there a network?"
        exit 1
    }
}

# A build that came along with a copied or moved folder would go on building the old one.
is_prepared() {
    [ -f "build/$1/build.ninja" ] &&
        [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt")" -ef . ]
}

# For files that a wrong clock has dated ahead. What is built would never be newer than such a source, and a later
# change never newer than what was built. What somebody writes meanwhile isn't a minute ahead.
mend_dates() {
    mkdir -p build
    find build/ -newermt '1 minute' -exec touch -d @0 {} +
    find . -newermt '1 minute' -exec touch {} +
}

# A full disk has no room for the lines that would name it.
give_up() {
    local room
    room=$(df -m --output=avail . | tail -n 1)
    [ "$room" -gt 100 ] || say "Only" $room "MB are left on the disk"
    say "$1; the lines above say why"
    exit 1
}

# build PRESET TARGET...: quick when nothing changed
build() {
    local preset=$1
    shift
    mend_dates
    if ! is_prepared "$preset"; then
        say "Preparing the first build, this takes a few minutes"
        cmake --fresh --preset "$preset" ${CI:+-DWARNINGS_AS_ERRORS=ON} >"build/$preset.log" 2>&1 || {
            cat "build/$preset.log"
            give_up "The build could not be prepared"
        }
    fi
    cmake --build "build/$preset" --target "$@" -- -k 0 >"build/$preset.log" 2>&1 || {
        grep -E '(error:|undefined (reference|symbol)|No such file|No space left)' -A 3 "build/$preset.log" | cut -c 1-300 | head -n 60
        give_up "It does not build"
    }
}
