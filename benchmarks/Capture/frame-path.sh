# shellcheck shell=bash
# A frame of 1920x1080 pixels grabbed, hashed, classified and kept as a PNG file, beside QImage::save of the same frame.
[ "${PRIVATE_DESKTOP-}" ] || exec scripts/desktop scripts/bench frame-path

prepare() {
    # A desktop with a page of text and a photograph, which is never free of noise
    convert -seed 1 -size 1920x1080 gradient:navy-coral -fill white -draw 'rectangle 60,60 1060,1020' -fill black \
        -pointsize 14 -annotate +80+90 "$(seq --format='%g. The quick brown fox jumps over the lazy dog, who has seen it all before.' 56)" \
        \( wizard: -resize 640x -attenuate 0.1 +noise Gaussian \) -geometry +1170+100 -composite scene.png
    display -window root scene.png # ends with 1 in any case
    "$program" seen && ours && theirs && same ours0.png theirs0.png && same 'ours0.png[900x1080+0+0]' 'scene.png[900x1080+0+0]'
}
same() { compare -metric AE -fuzz 1% "$1" "$2" null: 2>/dev/null; }
ours() { rm -f ours*.png && "$program" ours; }
theirs() { rm -f theirs*.png && "$program" theirs; }
