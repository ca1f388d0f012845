# shellcheck shell=bash
# From the command to the first drawn window, with 1,000 tasks in the library and after the first meeting, beside an
# empty window of Qt Quick.
[ "${PRIVATE_DESKTOP-}" ] || exec scripts/desktop scripts/bench start

build release --target brivanta benchmark-library-load
bin=$PWD/build/release/bin

prepare() {
    local data="$XDG_DATA_HOME/Orvel Rududizir"
    mkdir --parents "$data/Task Library" && chmod -R go= "$data" &&
        [ "$("$bin/benchmark-library-load" "$data/Task Library" 1000)" = 1000 ] &&
        echo '{"brivanta.welcomeTour.completedVersion": 1}' >"$data/settings.json" &&
        echo 'import QtQuick; Window { width: 1280; height: 760; visible: true }' >empty.qml
}
ours() { time=$("$program" "$bin/brivanta"); }
theirs() { time=$("$program" /usr/lib/qt6/bin/qml empty.qml); }
