"""The whiteboard of the first meeting: 767 x 533 points, written on within 92 points of its sides, 91 of its top and 85 of its
foot, where the middle is covered by a button. Only the corners are free for things.
"""
import numpy as np
import orvel
import shapes as S
import space
import stage
from PIL import Image
from props import block, pencil
from space import Vector, turn
from stage import PLANE, material, solid

WIDE, HIGH = 0.95, 0.95 * 533 / 767
BIRCH, NOTE = "#e9c08a", "#8cc7a9"


def disc(at, r, colour):
    x, z = at
    shape = lambda p: S.smax(np.hypot(p[:, 0] - x, p[:, 2] - z) - r, np.abs(p[:, 1] - PLANE - 0.015) - 0.035, 0.02)
    solid(shape, (x - r - 0.02, PLANE - 0.05, z - r - 0.02), (x + r + 0.02, PLANE + 0.08, z + r + 0.02), 0.005, material(colour, rough=0.4, coat=0.1))


def build():
    stands = space.at((0, PLANE + 0.03, 0))
    room = (-WIDE - 0.03, -0.08, -HIGH - 0.03), (WIDE + 0.03, 0.08, HIGH + 0.03)
    solid(block((WIDE - 0.02, 0.012, HIGH - 0.02), 0.01), *room, 0.012, material("#fdfbf4", rough=0.5, spec=0.2), place=stands)

    def frame(p):
        inner = np.maximum(np.abs(p[:, 0]) - WIDE + 0.042, np.abs(p[:, 2]) - HIGH + 0.042)
        return S.smax(S.box(p, (WIDE, 0.045, HIGH), 0.035), -inner, 0.012)
    solid(frame, *room, 0.009, material(BIRCH, rough=0.6), place=stands)

    for x, colour in ((-0.84, orvel.LOOK["knit"]), (-0.765, "#dd9aa2")):            # one magnet for each of the two
        disc((x, 0.555), 0.027, colour)
    note = space.at((0.825, PLANE + 0.012, 0.515)) @ turn(roll=6)
    curl = lambda v: v - S.vec(0, 0.25, 0) * np.maximum(-v[:, 2:], 0) ** 1.5
    solid(block((0.072, 0.004, 0.072), 0.003), (-0.1, -0.05, -0.1), (0.1, 0.05, 0.1), 0.004, material(NOTE, rough=0.8), place=note, warp=curl)
    disc((0.83, 0.565), 0.02, orvel.LOOK["accent"])
    felt = space.at((-0.82, PLANE - 0.02, -HIGH + 0.055))
    solid(block((0.075, 0.035, 0.028), 0.014), (-0.1, -0.05, -0.05), (0.1, 0.05, 0.05), 0.005, material(orvel.LOOK["book"], rough=0.8), place=felt)
    pencil(orvel.LOOK, Vector((0.74, PLANE - 0.03, -HIGH + 0.052)), Vector((0.905, PLANE - 0.03, -HIGH + 0.055)), 0.016)


def picture(width=1534):
    build()
    full = round(width / WIDE)
    board = Image.fromarray(stage.picture(full, full * 3 // 2)[0])
    return board.crop(board.getbbox()).resize((width, round(width * 533 / 767)), Image.LANCZOS)
