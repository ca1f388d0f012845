"""Irvessa: herb and boat. Chestnut bob with a bun, a paper boat as a clip, rose cardigan, mint notebook."""
import numpy as np
import shapes as S
import space
from person import SKULL, surface
from space import turn
from stage import material, solid

LOOK = dict(
    skin="#f9cdae", blush="#ee5f5c", ink="#2b171a", iris="#9a4f3c", brow="#5a2f24", brow_width=0.026, brow_at=0.09, lashes=True,
    mouth="#8a2f33", throat="#76242c", tongue="#ee7f7c", hair="#5a2d22", hair_top="#9c5636",
    knit="#dd9aa2", knit_dark="#bd6b7c", shirt="#fffaf3", foot="#5b2a3a",
    accent="#b5475f", card="#fffdf8", book="#8cc7a9", book_dark="#57987a", book_label="#fbfbee")


def hair(p):
    d = S.ellipsoid(p, (0, 0.05, 0.065), (0.632, 0.59, 0.575))
    d = S.smin(d, S.ellipsoid(p, (0, 0.13, -0.16), (0.70, 0.46, 0.40)), 0.16)
    d = S.smax(d, -S.ellipsoid(p, (0, -0.74, -0.26), (0.56, 0.70, 0.55)), 0.05)         # face
    for s in (-1, 1):                                   # the bob: full sides that turn in at the jaw
        side = [(0.48, -0.10, 0.36, .10), (0.70, -0.20, 0.16, .13), (0.80, -0.20, -0.34, .20), (0.50, -0.30, -0.40, .09)]
        d = S.smin(d, S.tube(p, [(s * x, *r) for x, *r in side]), 0.10)
    locks = [
        [(22, 78, .10, .05, .05), (-14, 68, .20, .07, .06), (-50, 50, .21, .07, .05), (-62, 26, .14, .06, .05), (-68, 0, .03, .04, .05)],
        [(22, 76, .10, .05, .06), (0, 62, .17, .07, .07), (-24, 44, .18, .07, .07), (-40, 26, .13, .06, .06), (-50, 10, .02, .03, .04)],
        [(24, 74, .10, .05, .07), (10, 58, .15, .07, .08), (-6, 42, .16, .07, .08), (-20, 24, .12, .06, .06), (-30, 12, .02, .03, .04)],
        [(26, 74, .08, .05, .06), (30, 58, .13, .06, .07), (34, 42, .13, .06, .07), (40, 26, .09, .06, .06), (46, 13, .02, .03, .04)],
        [(24, 76, .10, .05, .06), (38, 66, .18, .07, .06), (50, 46, .19, .07, .05), (58, 24, .13, .06, .05), (64, 0, .03, .04, .05)]]
    d = S.smin(d, S.pads(p, SKULL, locks, 0.02), 0.04)
    swirl = [(0.17, -0.03, 0.56, .05), (0.19, -0.12, 0.82, .075), (0.48, -0.08, 0.82, .07), (0.46, -0.04, 0.60, .035)]
    return S.smin(d, S.smin(S.ball(p, (0.31, 0.10, 0.62), 0.165), S.tube(p, swirl), 0.025), 0.02)


def boat(p):
    """A folded paper boat, seen from the side."""
    x, y, z = p.T
    hull = S.convex(x, z, [(-0.15, 0.03), (0.15, 0.03), (0.075, -0.07), (-0.075, -0.07)])
    sail = S.convex(x, z, [(-0.06, 0.0), (0.06, 0.0), (0, 0.125)])
    return np.minimum(S.smax(hull, np.abs(y) - 0.030, 0.012), S.smax(sail, np.abs(y) - 0.014, 0.012))


def head_dress(at, step, swing):
    m = material(LOOK["hair"], rough=0.42, spec=0.4, coat=0.08, top=(LOOK["hair_top"], -0.1, 0.8))
    solid(hair, (-1.0, -0.85, -0.8), (1.0, 0.80, 1.05), step * 0.85, m, place=at, keep="irvessa-hair",
          warp=lambda v: v + S.vec(0.09 * swing, 0, 0) * np.clip((0.05 - v[:, 2:]) / 0.5, 0, 1) ** 1.5)        # the bob swings below
    pinned = at @ space.at((-0.47, -0.53, 0.27)) @ turn(-28, -14, -10)
    solid(boat, (-0.2, -0.06, -0.12), (0.2, 0.06, 0.18), 0.006, material("#fffaf0", rough=0.6), place=pinned, keep="boat")


def opening(p):
    """Neck of the cardigan and the line where it is buttoned."""
    x, y, z = p.T
    vee = (-0.42 + 1.9 * np.abs(x) - z) / 2.15 + np.maximum(y + 0.02, 0) * 2
    return np.minimum(vee, np.abs(x) + np.maximum(y, 0) * 2)


def body_dress(body, step):
    flap = [(0.015, -0.05), (0.05, -0.14), (0.13, -0.185), (0.22, -0.15), (0.265, -0.05), (0.21, 0.09), (0.05, 0.06)]
    m = material(LOOK["shirt"], rough=0.6)

    def collar(p):
        return S.smax(np.abs(body(p) - 0.055) - 0.018, S.convex(np.abs(p[:, 0]), p[:, 2], flap), 0.02)
    solid(collar, (-0.45, -0.5, -0.3), (0.45, 0.05, 0.2), step * 0.6, m)
    for z in (-0.58, -0.76, -0.94):
        y = surface(body, 0, z) - 0.062
        button = lambda p: S.ellipsoid(p, (0, y, z), (0.032, 0.016, 0.032))
        solid(button, (-0.05, y - 0.05, z - 0.05), (0.05, y + 0.05, z + 0.05), 0.006, m)
    return collar
