"""Orvel: mist and order. Navy hair with a curl like a wisp of mist, blue knitwear, apricot band, yellow notebook."""
import numpy as np
import shapes as S
from person import SKULL
from stage import material, solid

LOOK = dict(
    skin="#f7c8a4", blush="#ec6350", ink="#171c2e", iris="#2f5390", brow="#1f2842", brow_at=0.098,
    mouth="#7a2f2c", throat="#6b2329", tongue="#e8776f", hair="#1d2744", hair_top="#33497a",
    knit="#78a2d2", knit_dark="#5780b6", shirt="#fbf8f1", foot="#263556",
    accent="#ff8348", card="#fdfbf5", book="#f7b53f", book_dark="#d98c25", book_label="#fff4dc")


def hair(p):
    d = S.ellipsoid(p, (0, 0.045, 0.065), (0.612, 0.575, 0.565))
    d = S.smax(d, -S.ellipsoid(p, (0, -0.66, -0.18), (0.66, 0.62, 0.47)), 0.04)         # face
    d = S.smax(d, -(p[:, 2] + 0.27 + 0.55 * (0.2 - p[:, 1])), 0.06)                     # nape
    m = p * S.vec(0, 1, 1) + np.abs(p) * S.vec(1, 0, 0)
    d = S.smax(d, -S.ellipsoid(m, (0.62, 0.02, -0.13), (0.2, 0.16, 0.19)), 0.04)        # ears
    side = [(62, 64, .10, .05, .03), (72, 49, .17, .06, .03), (75, 28, .14, .06, .02), (70, 8, .08, .045, .01), (66, -8, .015, .03, .01)]
    locks = [
        [(36, 74, .10, .05, .05), (5, 66, .20, .07, .06), (-40, 52, .20, .07, .05), (-52, 26, .10, .06, .03), (-50, 14, .015, .03, .02)],
        [(38, 72, .10, .05, .06), (12, 62, .17, .07, .07), (-14, 46, .17, .07, .07), (-26, 31, .10, .06, .05), (-31, 19, .015, .03, .03)],
        [(40, 70, .08, .05, .06), (26, 58, .15, .07, .07), (8, 44, .15, .07, .07), (-2, 31, .09, .06, .05), (-8, 21, .015, .03, .03)],
        [(40, 74, .10, .05, .05), (48, 62, .16, .07, .06), (50, 44, .15, .07, .05), (44, 31, .09, .06, .04), (36, 20, .015, .03, .03)],
        side, [(-a, *r) for a, *r in side]]
    d = S.smin(d, S.pads(p, SKULL, locks, 0.018), 0.03)
    curl = [(0.10, 0.02, 0.50, .13), (0.06, -0.02, 0.78, .10), (-0.16, -0.05, 0.88, .075), (-0.24, -0.06, 0.66, .012)]
    wisp = [(0.14, 0.04, 0.50, .10), (0.17, 0.02, 0.74, .06), (0.30, 0.0, 0.78, .05), (0.33, 0.0, 0.62, .008)]
    return S.smin(S.smin(d, S.tube(p, curl), 0.08), S.tube(p, wisp), 0.06)


def head_dress(at, step, swing):
    m = material(LOOK["hair"], rough=0.42, spec=0.4, coat=0.08, top=(LOOK["hair_top"], 0.0, 0.8))
    solid(hair, (-0.85, -0.80, -0.75), (0.85, 0.80, 1.0), step * 0.85, m, place=at, keep="orvel-hair",
          warp=lambda v: v + S.vec(0.20 * swing, 0, 0) * np.clip((v[:, 2:] - 0.52) / 0.4, 0, 1.2) ** 1.5)     # the curl is springy


def opening(p):
    """Neck of the sweater: negative inside the V."""
    return (-0.36 + 1.55 * np.abs(p[:, 0]) - p[:, 2]) / 1.845 + np.maximum(p[:, 1] + 0.02, 0) * 2


def body_dress(body, step):
    flap = [(0.015, -0.07), (0.10, -0.225), (0.245, -0.06), (0.21, 0.09), (0.05, 0.06)]

    def collar(p):
        return S.smax(np.abs(body(p) - 0.055) - 0.018, S.convex(np.abs(p[:, 0]), p[:, 2], flap), 0.02)
    solid(collar, (-0.45, -0.5, -0.3), (0.45, 0.05, 0.2), step * 0.6, material(LOOK["shirt"], rough=0.7))
    return collar
