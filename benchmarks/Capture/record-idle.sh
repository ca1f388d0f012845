# shellcheck shell=bash
# A whole recording of a quiet desktop and its microphone, beside ffmpeg recording the same as a video with one picture
# a second. Processor time counts.
[ "${PRIVATE_DESKTOP-}" ] || exec scripts/desktop scripts/bench record-idle

seconds=10
runs=3

prepare() {
    xterm -geometry 150x50+100+100 -e sh -c 'seq --format="%g. The quick brown fox" 45; cat' 2>/dev/null &
    sleep 1
    ours && theirs
}
ours() {
    rm -rf ./*/
    time=$("$program" $seconds) && [ "$(find . -name '*.png')" ] && [ "$(find . -name '*.m4a')" ]
}
theirs() {
    ffmpeg -y -nostdin -hide_banner -nostats -benchmark -f x11grab -framerate 1 -video_size 1920x1080 -i "$DISPLAY" \
        -f pulse -i default -t $seconds -c:v libx264 -preset ultrafast -c:a aac theirs.mp4 2>log &&
        time=$(sed -n 's/^bench: utime=\([0-9.]*\)s stime=\([0-9.]*\)s .*/\1 \2/p' log | awk '{ printf "%d", ($1 + $2) * 1e6 }')
}
