# shellcheck shell=bash
# A minute with eight phrases and silence between them, beside the same phrases without a pause. The model has the size
# of whisper.cpp's "base" and says the same whatever it hears.
make_model=$PWD/tests/Support/make-speech-model.py
runs=3

prepare() {
    "$make_model" --layers 6 --width 512 model.bin "0.00 $(seq --separator=' ' 20) 29.90" &&
        sha256sum model.bin | head --bytes=64 >model.sha256 &&
        "$program" prepare && ours && theirs
}
ours() { rm --force checkpoint.json && "$program" ours; }
theirs() { rm --force checkpoint.json && "$program" theirs; }
