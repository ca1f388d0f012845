# shellcheck shell=bash
# SHA-256 of a file of 300 MB, beside openssl.
prepare() { head --bytes=300M /dev/urandom >data && [ "$(ours)" = "$(theirs)" ]; }
ours() { "$program" "$PWD/data"; }
theirs() { openssl dgst -sha256 -r data | cut --delimiter=' ' --fields=1; }
