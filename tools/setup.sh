# Sourced by the commands of the project's root: installs what is missing and builds. Every failure is one clear
# line; what the tools said stands in build/setup.log.

FORMAT_VERSION=14 # of clang-format, as in Debian 12

from=$PWD
cd "$(dirname "$0")" || exit 1
command=$(basename "$0")
PATH=$PATH:/usr/sbin:/sbin # su leaves them out, but dpkg and runuser need them

fail() {
    echo "$command: $*" >&2
    exit 1
}

# A full disk is named as such, whichever step it has ended.
fail_step() { # log, what failed
    if grep -qE 'No space left|ENOSPC' "$1" || [ "$(free_space)" -lt 5 ]; then fail "the disk is full"; fi
    fail "$2 See $1"
}

free_space() { # megabytes
    df -Pm . | awk 'NR == 2 { print $4 }'
}

enough_space() { # megabytes
    free=$(free_space)
    [ "$free" -ge "$1" ] || fail "not enough disk space: $free MB free, $1 MB needed"
}

# Runs a command and appends its output to a log. On a terminal, one line shows how far it has come.
logged() { # log, command
    log=$1
    shift
    if [ ! -t 1 ]; then
        "$@" >>"$log" 2>&1
        return
    fi
    { "$@" 2>&1 && printf '\n%s\n' "step succeeded"; } | tee -a "$log" | show_progress
}

# Turns the status lines of apt and ninja into one line that counts. Fails unless the step has succeeded, since
# a pipe loses the step's own exit status.
show_progress() {
    status=1
    while IFS=: read -r first second percent _; do
        case $first in
        dlstatus) printf '\r\033[K%s: downloading, %s%%' "$command" "${percent%[.,]*}" ;;
        "Waiting for cache lock") printf '\r\033[K%s: waiting for another installation to end' "$command" ;;
        pmstatus)
            case $percent in [0-9]*) ;; *) continue ;; esac # the package's name has a colon in it
            printf '\r\033[K%s: installing, %s%%' "$command" "${percent%[.,]*}"
            ;;
        built) printf '\r\033[K%s: building, %s' "$command" "$second" ;;
        "step succeeded") status=0 ;;
        esac
    done
    printf '\r\033[K'
    return $status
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

# Waits while the system installs its updates, and first finishes what an interrupted installation has left half
# done, or apt would refuse. apt needs a descriptor of its own for its status lines, and sudo passes none on, so a
# shell opens it. Without input, apt takes a package from the network instead of asking for the installation DVD.
apt_install() { # packages
    as_root sh -c 'export DEBIAN_FRONTEND=noninteractive LC_ALL=C
        options="-y --no-install-recommends -o DPkg::Lock::Timeout=-1"
        dpkg --configure -a
        apt-get install $options --fix-broken --no-remove
        exec apt-get install $options -o APT::Status-Fd=3 -o Dpkg::Use-Pty=0 "$@" 3>&1' sh "$@" </dev/null
}

install_packages() { # lists of packages
    mkdir -p build 2>/dev/null && [ -w build ] ||
        fail "$PWD cannot be written; $(stat -c %U .) must run ./$command there first, or the disk is full or read-only"
    # Root may be stopped during the installation, and must not leave files that the folder's owner can't write.
    { touch build/setup.log && chown -h --reference=. build build/setup.log; } 2>/dev/null
    stamp=build/installed-$(cat "$@" | cksum | cut -d ' ' -f 1)
    # It holds the state of the system's packages: the folder may have been copied from another computer.
    [ "$(cat "$stamp" 2>/dev/null)" = "$(cksum </var/lib/dpkg/status)" ] && return
    missing=$(missing_packages "$@")
    if [ -n "$missing" ]; then
        as_root true 2>/dev/null || fail "root must install packages; run: su -c $0 (missing:" $missing")"
        enough_space 3000
        echo "$command: installing" $missing
        as_root apt-get update >build/setup.log 2>&1 # also fails for a source that isn't needed here
        logged build/setup.log apt_install $missing ||
            fail_step build/setup.log "the packages could not be installed; is there a network?"
    fi
    cksum </var/lib/dpkg/status >"$stamp"
}

# In a user's folder root only installs, and the command goes on as that user: what root builds there, the user could
# not build again, and the hub would keep the child's games in root's home. Root does it all where the folder's owner
# can't, as in a container that doesn't know the owner.
leave_root() { # the command's arguments
    owner=$(stat -c %U .)
    [ "$(id -u)" = 0 ] && [ "$owner" != root ] || return 0
    runuser -u "$owner" -- sh -c '[ -w "$1" ] && [ -w "$HOME" ]' sh "$PWD" 2>/dev/null || return 0
    chown -R "$owner:" build
    [ ! -e node_modules ] || chown -R "$owner:" node_modules
    export XDG_RUNTIME_DIR="/run/user/$(id -u "$owner")" # where the desktop and its sound are found
    project=$PWD
    cd "$from" && exec runuser -u "$owner" -- "$project/$command" "$@"
}

fetch_icons() {
    [ package-lock.json -ot node_modules/.package-lock.json ] && return
    echo "$command: fetching the icon set"
    npm ci --ignore-scripts --no-audit --no-fund >build/setup.log 2>&1 ||
        fail_step build/setup.log "the icon set could not be fetched; is there a network?"
    touch node_modules/.package-lock.json
}

# ninja starts two compilers more than there are processors. With less than 200 MB for each, they come to a
# standstill or are killed, so a small computer gets fewer.
fewer_compilers() {
    fitting=$(awk '/^MemAvailable:/ { print int($2 / 1024 / 200) }' /proc/meminfo)
    [ "$fitting" -gt $(($(nproc) + 1)) ] || echo "-j$((fitting > 0 ? fitting : 1))"
}

build() { # folder, targets, then options for cmake
    folder=$1
    targets=$2
    shift 2
    # In a copy or a moved folder, what CMake has set up still builds the original's sources.
    sources=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null)
    [ "$sources" -ef . ] || rm -rf "$folder/CMakeCache.txt" "$folder/CMakeFiles" "$folder/build.ninja"
    if [ ! -e "$folder/build.ninja" ]; then
        enough_space 2000
        echo "$command: building; the first time takes some minutes"
    fi
    # Packages that came later can add to the build: web pages, videos, the showroom, the benchmarks.
    if [ ! -e "$folder/build.ninja" ] || [ "$folder/build.ninja" -ot /var/lib/dpkg/status ]; then
        cmake -S . -B "$folder" -G Ninja "$@" >build/setup.log 2>&1 ||
            fail_step build/setup.log "cmake could not set up the build."
    fi
    : >build/build.log
    if ! logged build/build.log env NINJA_STATUS='built:%f of %t: ' ninja $(fewer_compilers) -C "$folder" $targets; then
        grep -q 'No space left' build/build.log || grep -E 'error|FAILED' build/build.log | head -20 >&2
        fail_step build/build.log "the build failed."
    fi
}

# Other versions of clang-format lay the sources out differently. The sources are found without git, so that it
# also works in an unpacked archive.
check_format() {
    version=$(clang-format --version | sed -n 's/.*version \([0-9]*\).*/\1/p')
    if [ "$version" != "$FORMAT_VERSION" ]; then
        echo "$command: skipped the format check, which needs clang-format $FORMAT_VERSION; this is version $version"
        return
    fi
    find src tools tests bench fuzz \( -name '*.cpp' -o -name '*.h' \) \
        -exec clang-format --dry-run --Werror {} + >build/format.log 2>&1 && return
    files=$(sed -n 's/:[0-9]*:[0-9]*: error: code should be clang-formatted.*//p' build/format.log | sort -u)
    [ -n "$files" ] || fail_step build/format.log "clang-format could not check the sources."
    fail "some sources are not formatted. Run: clang-format -i" $files
}

# Paths among the arguments mean what they meant where the command was typed.
run() { # program of the build, its arguments
    program=$PWD/build/$1
    shift
    cd "$from" 2>/dev/null # root may have typed it where the folder's owner may not go
    exec "$program" "$@"
}
