# shellcheck shell=bash
# The character on the desktop, breathing again and again for 20 s, beside ffplay playing the same pictures. Processor
# time counts. Before that, one sees what it costs while the character just stands there, as it does nearly always: that
# must stay below 0.3 % of one core.
[ "${PRIVATE_DESKTOP-}" ] || exec scripts/desktop scripts/bench companion

seconds=20
runs=3
pack=$PWD/artwork/CharacterMotionV2/orvel

prepare() {
    # ffplay wants a film; uncompressed, so that it has the pictures as we keep them
    python3 - "$pack" >list <<'END'
import json, sys
clip = json.load(open(sys.argv[1] + "/breathing.json"))
for frame in clip["frames"]:
    print("file '%s/%s'\nduration %s" % (sys.argv[1], clip["resources"][frame["resource"]]["path"], frame["duration"]))
END
    ffmpeg -v error -f concat -safe 0 -i list -vf fps=12,scale=336:504 -c:v rawvideo -pix_fmt bgra film.nut &&
        "$program" "$pack" neutral 25  # once through
}
ours() { time=$("$program" "$pack" breathing $seconds); }
theirs() {
    local TIMEFORMAT='%U %S'
    { time timeout $seconds ffplay -v error -nostats -an -loop 0 -noborder film.nut; } 2>used
    time=$(awk 'END { printf "%d", ($1 + $2) * 1e6 }' used)
}
