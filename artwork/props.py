"""Things to hold besides the notebook. Each is built around its own middle, about half a unit wide, front towards -y."""
import numpy as np
import prints
import shapes as S
import space
from space import Vector, turn
from stage import material, solid


def prop(look, p):
    """p: kind, at (middle), turn (yaw, pitch, roll), size."""
    place = space.at(Vector(p["at"])) @ turn(*p.get("turn", (0, 0, 0))) @ space.scaled(p.get("size", 1))
    globals()[p["kind"]](look, place)


def plain(look, key, **more):
    return material(look.get(key, key), **{**dict(rough=0.45, coat=0.1), **more})


def printed(look, key, kind, w, h):
    return plain(look, key, picture=prints.emblem(look, kind, w, h), span=(w, h))


def block(half, r, at=(0, 0, 0)):
    return lambda p: S.box(p - S.vec(*at), half, r)


def room(x, y, z):
    return (-x, -y, -z), (x, y, z)


def shield(look, place):
    """Permissions."""
    def outline(p, grow=0.0):
        x, _, z = p.T
        side = np.hypot(np.abs(x) + 0.12, np.minimum(z - 0.10, 0)) - 0.41 - grow
        return S.smax(side, z - 0.27 - grow + 0.25 * np.abs(x) ** 1.5, 0.05)
    plate = lambda p: S.smax(outline(p), np.abs(p[:, 1]) - 0.05, 0.045)
    rim = lambda p: S.smax(np.abs(outline(p)) - 0.028, np.abs(p[:, 1]) - 0.068, 0.03)
    solid(plate, *room(0.4, 0.1, 0.4), 0.009, printed(look, "book", "tick", 0.6, 0.6), place=place)
    solid(rim, *room(0.4, 0.1, 0.4), 0.009, plain(look, "book_dark"), place=place)


def sliders(look, place):
    """General settings: a little mixing desk."""
    solid(block((0.34, 0.045, 0.27), 0.045), *room(0.4, 0.1, 0.4), 0.010, printed(look, "book", "tracks", 0.68, 0.54), place=place)
    for x, z, key in ((-0.12, 0.15, "card"), (0.17, 0.0, "accent"), (-0.03, -0.15, "card")):
        knob = lambda p: S.smax(np.hypot(p[:, 0] - x, p[:, 2] - z) - 0.062, np.abs(p[:, 1] + 0.06) - 0.045, 0.035)
        solid(knob, (x - 0.1, -0.13, z - 0.1), (x + 0.1, 0, z + 0.1), 0.007, plain(look, key), place=place)


def robot(look, place):
    """Agents: the head of a toy robot."""
    solid(block((0.28, 0.20, 0.21), 0.11), *room(0.35, 0.3, 0.3), 0.010, plain(look, "book"), place=place)
    solid(block((0.215, 0.05, 0.135), 0.05, (0, -0.175, -0.005)), *room(0.35, 0.3, 0.3), 0.008,
          printed(look, "foot", "smile", 0.43, 0.27), place=place)
    m = plain(look, "book_dark")
    for s in (-1, 1):
        ear = lambda p: S.smax(np.hypot(p[:, 1], p[:, 2]) - 0.075, np.abs(p[:, 0] - s * 0.29) - 0.035, 0.03)
        solid(ear, *room(0.4, 0.2, 0.2), 0.009, m, place=place)
    solid(lambda p: S.cone(p, (0, 0, 0.18), (0, 0, 0.30), 0.022, 0.018), (-0.1, -0.1, 0.1), (0.1, 0.1, 0.4), 0.007, m, place=place)
    solid(lambda p: S.ball(p, (0, 0, 0.32), 0.055), (-0.1, -0.1, 0.2), (0.1, 0.1, 0.4), 0.008, plain(look, "accent"), place=place)


def parcel(look, place):
    """Updates: a parcel with an arrow."""
    solid(block((0.29, 0.22, 0.23), 0.03), *room(0.4, 0.3, 0.3), 0.010, printed(look, "book", "arrow", 0.58, 0.46), place=place)
    tape = lambda p: S.smax(S.box(p, (0.294, 0.224, 0.234), 0.032), np.abs(p[:, 0]) - 0.05, 0.006)
    solid(lambda p: S.smax(tape(p), 0.12 - p[:, 2], 0.006), *room(0.4, 0.3, 0.3), 0.007, plain(look, "accent"), place=place)


def basket(look, place):
    """Trash: a basket from which a sheet can be taken out again."""
    def wall(p):
        x, y, z = p.T
        r = 0.235 + 0.16 * z
        waves = 0.013 * np.cos(11 * np.arctan2(y, x)) * np.cos(48 * z)         # wickerwork
        return S.smax(np.abs(np.hypot(x, y) - r - waves) - 0.018, np.abs(z) - 0.24, 0.02)
    ring = lambda z, r: lambda p: np.hypot(np.hypot(p[:, 0], p[:, 1]) - r, p[:, 2] - z) - 0.03
    solid(wall, *room(0.4, 0.4, 0.3), 0.009, plain(look, "book"), place=place)
    solid(lambda p: S.smax(np.hypot(p[:, 0], p[:, 1]) - 0.2, np.abs(p[:, 2] + 0.2) - 0.03, 0.02), *room(0.4, 0.4, 0.3), 0.012,
          plain(look, "book_dark"), place=place)
    for z, r in ((0.24, 0.275), (-0.23, 0.20)):
        solid(ring(z, r), *room(0.4, 0.4, 0.3), 0.009, plain(look, "book_dark"), place=place)
    for k, (x, y, z) in enumerate(((-0.10, -0.07, 0.20), (0.08, -0.10, 0.17), (-0.02, 0.10, 0.22))):    # crumpled paper
        ball = lambda p: S.ball(p, (x, y, z), 0.105) + 0.012 * np.sin(38 * p[:, 0] + k) * np.sin(34 * p[:, 1]) * np.sin(36 * p[:, 2] + k)
        solid(ball, (x - 0.15, y - 0.15, z - 0.15), (x + 0.15, y + 0.15, z + 0.15), 0.008, plain(look, "card", rough=0.8), place=place)


def sheet(look, place):
    """A written sheet of paper, a little curved."""
    bend = lambda v: v + S.vec(0, 1, 0) * v[:, :1] ** 2
    solid(block((0.17, 0.009, 0.22), 0.008), *room(0.25, 0.08, 0.3), 0.006, printed(look, "card", "lines", 0.34, 0.44),
          place=place, warp=bend)


def screen(look, place):
    """A window in which something is shown."""
    solid(block((0.46, 0.05, 0.33), 0.05), *room(0.5, 0.1, 0.4), 0.011, printed(look, "card", "window", 0.92, 0.66), place=place)
    arrow = lambda p: S.convex(p[:, 0], p[:, 2], [(-0.10, 0.13), (-0.10, -0.09), (0.06, 0.02)])
    tail = lambda p: S.cone(p * S.vec(1, 0, 1), (-0.03, 0, -0.02), (0.02, 0, -0.125), 0.020, 0.020)
    pointer = lambda p: S.smax(np.minimum(arrow(p), tail(p)) - 0.012, np.abs(p[:, 1]) - 0.035, 0.025)
    before = place @ space.at((0.17, -0.12, -0.10)) @ space.scaled(1.25)
    solid(pointer, *room(0.2, 0.08, 0.2), 0.007, plain(look, "accent"), place=before)


def bubble(look, place):
    """A speech bubble with a voice in it."""
    f = lambda p: S.smax(S.smin(S.ellipsoid(p * S.vec(1, 0, 1), (0, 0, 0), (0.25, 1, 0.19)),
                                S.cone(p * S.vec(1, 0, 1), (-0.10, 0, -0.10), (-0.20, 0, -0.24), 0.06, 0.012), 0.04), np.abs(p[:, 1]) - 0.05, 0.045)
    solid(f, *room(0.32, 0.1, 0.3), 0.009, printed(look, "accent", "voice", 0.5, 0.5), place=place)


def pencil(look, tip, end, r=0.031):
    """From point to point in the scene, so that a hand can carry it."""
    lo, hi = ([f(a, b) + e for a, b in zip(tip, end)] for f, e in ((min, -0.06), (max, 0.06)))
    neck, lead = (tip + (end - tip).normalized() * r * k for k in (2.4, 0.9))
    for a, b, ra, rb, key in ((neck, end, r, r, "accent"), (tip, neck, 0.004, r * 0.9, "#efc48c"), (tip, lead, 0.006, r * 0.42, "ink")):
        solid(lambda p: S.cone(p, a, b, ra, rb), lo, hi, 0.007, plain(look, key))


def pen(look, place):
    """The pencil on its own, point down."""
    pencil(look, place @ Vector((0, 0, 0)), place @ Vector((0, 0, 0.62)), 0.036 * place.size())
