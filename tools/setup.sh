# Sourced by the commands of the project's root: installs what is missing and builds. Every failure is one clear
# line; what the tools said stands in build/setup.log.

cd "$(dirname "$0")" || exit 1
command=$(basename "$0")
export DEBIAN_FRONTEND=noninteractive

fail() {
    echo "$command: $*" >&2
    exit 1
}

enough_space() { # megabytes
    free=$(df -Pm . | awk 'NR == 2 { print $4 }')
    [ "$free" -ge "$1" ] || fail "not enough disk space: $free MB free, $1 MB needed"
}

as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

# A name in a list of packages also counts as there when it is a command that works.
missing_packages() {
    installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p')
    for package in $(cat "$@"); do
        printf '%s\n' "$installed" | grep -qxF "$package" || command -v "$package" >/dev/null || echo "$package"
    done
}

install_packages() { # lists of packages
    stamp=build/installed-$(cat "$@" | cksum | cut -d ' ' -f 1)
    [ -e "$stamp" ] && return
    missing=$(missing_packages "$@")
    if [ -n "$missing" ]; then
        [ "$(id -u)" = 0 ] || command -v sudo >/dev/null || fail "run it as root or install sudo; missing:" $missing
        enough_space 3000
        echo "$command: installing" $missing
        as_root apt-get update >build/setup.log 2>&1 &&
            as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $missing \
                >>build/setup.log 2>&1 ||
            fail "the packages could not be installed; is there a network? See build/setup.log"
    fi
    touch "$stamp"
}

fetch_icons() {
    [ package-lock.json -ot node_modules/.package-lock.json ] && return
    echo "$command: fetching the icon set"
    npm ci --ignore-scripts --no-audit --no-fund >build/setup.log 2>&1 ||
        fail "the icon set could not be fetched; is there a network? See build/setup.log"
    touch node_modules/.package-lock.json
}

build() { # folder, targets, then options for cmake
    folder=$1
    targets=$2
    shift 2
    [ -e "$folder/build.ninja" ] || { enough_space 2000 && cmake -S . -B "$folder" -G Ninja "$@" >build/setup.log 2>&1; } ||
        fail "cmake could not set up the build; see build/setup.log"
    if ! ninja -C "$folder" $targets >build/build.log 2>&1; then
        grep -E 'error|FAILED|No space' build/build.log | head -20 >&2
        fail "the build failed; see build/build.log"
    fi
}

mkdir -p build 2>/dev/null || fail "the project's folder cannot be written; is the disk full?"
