# shellcheck shell=bash
# Opening a work bundle of 300 MB with all checks, until its page can show it, beside hashing its ZIP with openssl. Each
# program does it ten times, so that the time it takes to start counts little.
source "$(dirname "${BASH_SOURCE[0]}")/bundle-build.sh"
prepare() {
    make_assets
    mv "$("$program" "$PWD")" a.zip
    [ "$("$program" "$PWD" a.zip)" = "$(unzip -Z1 a.zip)" ]
}
files=(a.zip{,,,,,,,,,})
ours() { "$program" "$PWD" "${files[@]}"; }
theirs() { openssl dgst -sha256 -r "${files[@]}"; }
