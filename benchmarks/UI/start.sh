# shellcheck shell=bash
# From the command to the first drawn window, with 1,000 tasks in the library, beside an empty window of Qt Quick.
[ "${PRIVATE_DESKTOP-}" ] || exec scripts/desktop scripts/bench start

build release --target brivanta benchmark-library-load
bin=$PWD/build/release

prepare() {
    local library="$XDG_DATA_HOME/Orvel Rududizir/Task Library"
    mkdir --parents "$library" && chmod -R go= "$XDG_DATA_HOME/Orvel Rududizir" &&
        [ "$("$bin/benchmarks/benchmark-library-load" "$library" 1000)" = 1000 ] &&
        echo 'import QtQuick; Window { width: 1280; height: 760; visible: true }' >empty.qml
}
ours() { time=$("$program" "$bin/bin/brivanta"); }
theirs() { time=$("$program" /usr/lib/qt6/bin/qml empty.qml); }
