# shellcheck shell=bash
# A work bundle from 300 MB of pictures and sound, beside hashing the files with openssl and packing them with bsdtar.
make_assets() {
    mkdir --parents assets/audio assets/screens/keyframes
    { # A WAV file, which has a length that can be measured.
        printf 'RIFF\44\0\100\1WAVEfmt \20\0\0\0\1\0\1\0\200\273\0\0\0\167\1\0\2\0\20\0data\0\0\100\1'
        head --bytes=20M /dev/urandom
    } >assets/audio/narration.wav
    head --bytes=280M /dev/urandom | split --bytes=2M --additional-suffix=.png - assets/screens/keyframes/
}
prepare() {
    make_assets
    find assets -type f | sort >files
    [ "$(content "$(ours)")" = "$(theirs >/dev/null && content theirs.zip)" ]
}
ours() { rm --recursive --force Brivanta-Output && "$program" "$PWD"; }
theirs() {
    xargs openssl dgst -sha256 <files &&
        bsdtar --create --format zip --options zip:compression=store --file theirs.zip --files-from files
}
content() { unzip -p "$1" 'assets/*' | sha256sum; }
