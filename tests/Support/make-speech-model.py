#!/usr/bin/env python3
"""Writes a small speech model for whisper.cpp that says the same words whatever it hears.

usage: make-speech-model.py [--layers N] [--width N] FILE [PHRASE ...]

A phrase is "START word word ... END". The times are seconds in steps of 0.02; all are different, and the first is at
most 1.00. "narra|tor" makes two tokens of one word. %XX is a byte, so "caf%C3|%A9" divides even a character.

Layers and width make it as large and slow as a real model. They change nothing in what it says: all weights are zero,
except in one place of the decoder, which is a table from each token to the next. Every token of the table has an axis
of its own in the embedding.
"""
import argparse
import struct
from urllib.parse import unquote_to_bytes

options = argparse.ArgumentParser()
options.add_argument("file")
options.add_argument("--layers", type=int, default=1)
options.add_argument("--width", type=int, default=32)
options.add_argument("phrases", nargs="*")
options = options.parse_intermixed_args()
phrases = options.phrases or ["0.00 Hello brave world. 1.50", "1.60 This is a test. 3.00"]

# The numbers that whisper.cpp knows these tokens by.
TOKENS = 51865
END = 50257
START, ENGLISH, TRANSLATE, TRANSCRIBE, NO_TIMES, TIME_0 = 50258, 50259, 50358, 50359, 50363, 50364

vocabulary, said = [], []
for phrase in phrases:
    start, *words, end = phrase.split()
    pieces = [piece for word in words for piece in (" " + word).split("|")]
    said.append(TIME_0 + round(float(start) * 50))
    said += range(len(vocabulary), len(vocabulary) + len(pieces))
    said.append(TIME_0 + round(float(end) * 50))
    vocabulary += map(unquote_to_bytes, pieces)
said.append(END)
vocabulary += [b" ", b" -", b" '"]  # whisper.cpp looks these up and dies when one is missing


def successors(position):
    """The next token, and others for when whisper.cpp forbids it: times may be off."""
    texts = [token for token in said[position:] if token < TIME_0]
    return list(dict.fromkeys([said[position], *texts]))[:3]


table = {token: successors(index + 1) for index, token in enumerate(said[:-1])}
table |= {token: successors(0) for token in (TRANSLATE, TRANSCRIBE, NO_TIMES)}  # one of these ends every prompt
table[START] = [ENGLISH]
axes = {token: axis for axis, token in enumerate(dict.fromkeys([*table, END, ENGLISH]))}
assert len(table) == len(said) + 3, "each time may occur only once"
assert len(axes) <= options.width, "more words need a greater width"

WIDTH, LAYERS, HEADS = options.width, options.layers, max(options.width // 64, 1)
MEL_BANDS, FREQUENCIES, SOUND_LENGTH, TEXT_LENGTH = 80, 201, 1500, 448
FLOAT, HALF = 0, 1


def integers(*values):
    file.write(struct.pack(f"<{len(values)}i", *values))


def tensor(name, *shape, kind=FLOAT, fill=0.0, values={}):
    """The first dimension varies fastest. `values` are those that differ from `fill`, by row and column."""
    code, size = ("<f", 4) if kind == FLOAT else ("<e", 2)
    count = 1
    for length in shape:
        count *= length
    data = bytearray(struct.pack(code, fill) * count)
    for (row, column), value in values.items():
        struct.pack_into(code, data, (row * shape[0] + column) * size, value)
    integers(len(shape), len(name), kind, *shape)
    file.write(name.encode() + data)


def norm(name, gain=1.0):
    tensor(name + ".weight", WIDTH, fill=gain)
    tensor(name + ".bias", WIDTH)


def attention(name):
    norm(name + "_ln")
    for part in ("query", "key", "value", "out"):
        tensor(f"{name}.{part}.weight", WIDTH, WIDTH, kind=HALF)
        if part != "key":
            tensor(f"{name}.{part}.bias", WIDTH)


def perceptron(name, detect={}, write={}):
    norm(name + "_ln")
    tensor(name + ".0.weight", WIDTH, 4 * WIDTH, kind=HALF, values=detect)
    tensor(name + ".0.bias", 4 * WIDTH, fill=-4.0)
    tensor(name + ".2.weight", 4 * WIDTH, WIDTH, kind=HALF, values=write)
    tensor(name + ".2.bias", WIDTH)


with open(options.file, "wb") as file:
    integers(0x67676D6C, TOKENS, SOUND_LENGTH, WIDTH, HEADS, LAYERS, TEXT_LENGTH, WIDTH, HEADS, LAYERS, MEL_BANDS, HALF)
    integers(MEL_BANDS, FREQUENCIES)
    file.write(bytes(4 * MEL_BANDS * FREQUENCIES))
    integers(len(vocabulary))
    for text in vocabulary:
        integers(len(text))
        file.write(text)

    tensor("encoder.positional_embedding", WIDTH, SOUND_LENGTH)
    tensor("encoder.conv1.weight", 3, MEL_BANDS, WIDTH, kind=HALF)
    tensor("encoder.conv1.bias", 1, WIDTH)
    tensor("encoder.conv2.weight", 3, WIDTH, WIDTH, kind=HALF)
    tensor("encoder.conv2.bias", 1, WIDTH)
    norm("encoder.ln_post")
    for layer in range(LAYERS):
        attention(f"encoder.blocks.{layer}.attn")
        perceptron(f"encoder.blocks.{layer}.mlp")

    tensor("decoder.positional_embedding", WIDTH, TEXT_LENGTH)
    tensor("decoder.token_embedding.weight", WIDTH, TOKENS, kind=HALF,
           values={(token, axis): 1.0 for token, axis in axes.items()})
    norm("decoder.ln", gain=12.0)
    for layer in range(LAYERS):
        attention(f"decoder.blocks.{layer}.attn")
        attention(f"decoder.blocks.{layer}.cross_attn")
        is_table = layer == 0
        perceptron(f"decoder.blocks.{layer}.mlp",
                   detect={(axes[token], axes[token]): 2.0 for token in table} if is_table else {},
                   write={(axes[following], axes[token]): 20.0 / 2**rank
                          for token, all_following in table.items()
                          for rank, following in enumerate(all_following)} if is_table else {})
