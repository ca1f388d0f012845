# shellcheck shell=bash
# Renaming a work bundle of 300 MB, which makes a new one, beside tools that do the same work: the old ZIP is hashed
# before and after, the new one is written, and hashed as a whole and file by file.
source "$(dirname "${BASH_SOURCE[0]}")/bundle-build.sh"
prepare() {
    make_assets
    mv "$("$program" "$PWD")" old.zip
    unzip -qo old.zip
    unzip -Z1 old.zip >names
    ours
    theirs >/dev/null
    [ "$(content "$revision")" = "$(content new.zip)" ]
}
ours() {
    rm --recursive --force staging
    read -r time revision < <("$program" "$PWD" old.zip)
}
theirs() {
    openssl dgst -sha256 old.zip old.zip &&
        bsdtar --create --format zip --options zip:compression=store --file new.zip --files-from names &&
        openssl dgst -sha256 new.zip new.zip
}
content() { unzip -p "$1" 'assets/screens/*' | sha256sum; }
