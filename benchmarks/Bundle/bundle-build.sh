# shellcheck shell=bash
# A work bundle from 300 MB of pictures and sound, beside hashing the files with openssl and packing them with bsdtar.
prepare() {
    mkdir --parents assets/audio assets/screens/keyframes
    head --bytes=100M /dev/urandom >assets/audio/narration.m4a
    head --bytes=200M /dev/urandom | split --bytes=2M --additional-suffix=.png - assets/screens/keyframes/
    find assets -type f | sort >files
    [ "$(content "$(ours)")" = "$(theirs >/dev/null && content theirs.zip)" ]
}
ours() { rm --recursive --force Brivanta-Output && "$program" "$PWD"; }
theirs() {
    xargs openssl dgst -sha256 <files &&
        bsdtar --create --format zip --options zip:compression=store --file theirs.zip --files-from files
}
content() { unzip -p "$1" 'assets/*' | sha256sum; }
