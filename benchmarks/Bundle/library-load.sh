# shellcheck shell=bash
# Opening a task library of 10,000 tasks, beside `cat` of its record files.
prepare() {
    "$program" "$PWD" 10000
    [ "$(ours)" = "$(theirs | grep --count '"title"')" ]
}
ours() { "$program" "$PWD"; }
theirs() { find . -name '*.record.json' -exec cat {} +; }
