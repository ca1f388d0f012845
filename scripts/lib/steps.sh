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

# Installs those packages of scripts/packages that are missing.
install_packages() {
    local wanted installed missing as_root=()
    wanted=$(sed '/^#/d; /^$/d' scripts/packages | sort)
    # shellcheck disable=SC2086 # one word for each package
    installed=$(dpkg-query --show --showformat '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null |
        sed -n 's/^installed //p' | sort --unique)
    missing=$(comm -23 <(echo "$wanted") <(echo "$installed") | xargs)
    [ "$missing" ] || return 0

    echo "Missing packages: $missing"
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || fail "Installing packages needs root or sudo"
        as_root=(sudo)
    fi
    as_root+=(env DEBIAN_FRONTEND=noninteractive apt-get -o DPkg::Lock::Timeout=300 --quiet=2)
    step "Updating the package lists" "${as_root[@]}" update
    # shellcheck disable=SC2086
    step "Installing the missing packages (some minutes on a fresh system)" \
        quietly "${as_root[@]}" install --yes --no-install-recommends $missing
}

build() { # PRESET [ARGUMENT of cmake --build]...
    step "Configuring the $1 build" quietly cmake --preset "$1"
    step "Building" cmake --build --preset "$@"
}
