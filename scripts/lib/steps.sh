# shellcheck shell=bash
# What the scripts share. Each step says what it does; the first one that fails is named and ends the script.
set -uo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/../.." || exit

step() { # WHAT COMMAND...
    local what=$1
    shift
    echo "== $what"
    "$@" || fail "$what"
}

quietly() { # COMMAND...: only errors are shown
    "$@" >/dev/null
}

fail() { # WHAT
    echo "== Failed: $1" >&2
    exit 1
}

# Installs what is missing: packages of scripts/packages, and whisper.cpp.
install_packages() {
    local wanted installed missing
    wanted=$(sed '/^#/d; /^$/d' scripts/packages | sort)
    # shellcheck disable=SC2086 # one word for each package
    installed=$(dpkg-query --show --showformat '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null |
        sed -n 's/^installed //p' | sort --unique)
    missing=$(comm -23 <(echo "$wanted") <(echo "$installed") | xargs)
    # shellcheck disable=SC2086
    [ -z "$missing" ] || install_with_apt $missing

    local folder=build/whisper
    [ -e "$folder" ] || dpkg-query --show libwhisper-dev >/dev/null 2>&1 ||
        step "Installing whisper.cpp in $folder" quietly scripts/lib/install-whisper "$folder"
}

install_with_apt() { # PACKAGE...
    local as_root=()
    echo "Missing packages: $*"
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || fail "Installing packages needs root or sudo"
        as_root=(sudo)
    fi
    as_root+=(env DEBIAN_FRONTEND=noninteractive apt-get -o DPkg::Lock::Timeout=300 --quiet=2)
    step "Updating the package lists" "${as_root[@]}" update
    step "Installing the missing packages (some minutes on a fresh system)" \
        quietly "${as_root[@]}" install --yes --no-install-recommends "$@"
}

build() { # PRESET [ARGUMENT of cmake --build]...
    step "Configuring the $1 build" quietly cmake --preset "$1"
    step "Building" cmake --build --preset "$@"
}
