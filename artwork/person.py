"""The rig: one body, one pair of arms, one notebook and badge for both personas."""
import face as Face
import numpy as np
import prints
import shapes as S
import space
import stage
from props import pencil, prop
from space import Place, Vector, turn
from stage import PLANE, canvas, material, ribbon, sheet, solid

HEAD, NECK, FOOT = Vector((0, 0, 0.655)), Vector((0, 0.08, 0.14)), Vector((0, 0.05, -1.4))
SKULL = (0.60, 0.53, 0.54)
PINCH = Vector((0.092, 0.09, 0.145))                    # where thumb and first finger meet, in the hand's own space
LEAD = Vector((-0.40, 0.35, 0.85)).normalized()         # from there to the pencil's point
ASIDE = Vector((0.15, 0.936, -0.317)) * 0.054
STEP = 0.014        # width of a mesh cell in scene units; the canvas is 2 units wide


# --- shapes of the body --------------------------------------------------------
def head(p):
    d = S.ellipsoid(p, (0, 0, 0.02), (0.585, 0.53, 0.53))
    d = S.smin(d, S.ellipsoid(p, (0, -0.03, -0.17), (0.57, 0.47, 0.37)), 0.25)
    m = p * S.vec(0, 1, 1) + np.abs(p) * S.vec(1, 0, 0)
    d = S.smin(d, S.ellipsoid(m, (0.60, 0.04, -0.09), (0.075, 0.10, 0.13)), 0.04)
    d = S.smax(d, -S.ellipsoid(m, (0.655, -0.045, -0.09), (0.04, 0.05, 0.075)), 0.03)
    return S.smin(d, S.ellipsoid(p, (0, -0.53, -0.115), (0.04, 0.035, 0.032)), 0.05)


def trunk(breath):
    b = 0.01 * breath
    chest = (0, 0.06, -0.28 + 0.6 * b), (0.43 + b, 0.33 + 1.5 * b, 0.40 + 0.8 * b)

    def f(p):
        d = S.smin(S.ellipsoid(p, *chest), S.ellipsoid(p, (0, 0.05, -0.95), (0.53, 0.42, 0.66)), 0.40)
        return S.smax(d, -(p[:, 2] + 1.40), 0.22)
    return f


def limb(sh, el, wr):
    """Soft arm through three points: distance function with the place along the arm, and its end direction."""
    c = el * 1.7 - (sh + wr) * 0.35
    end = (wr - c).normalized()
    points = (*sh, 0.165), (*c, 0.165), (*(wr - end * 0.10), 0.135)

    def f(p):
        t, c = S.follow(p, lambda t: S.bezier(points, t), 4)
        return np.linalg.norm(p - c[:, :3], axis=1) - c[:, 3], t
    return f, end


def hand(thumb, curl, grip=False):
    """Palm towards +y, fingers along +z, thumb on the side given by its sign; grip: thumb and first finger hold a pencil."""
    def f(p):
        p = p * S.vec(thumb, 1, 1)
        d = S.ellipsoid(p, (0, 0, 0.06), (0.108, 0.07, 0.115))
        for x, n in ((0.078, 0.057), (0.027, 0.065), (-0.027, 0.062), (-0.078, 0.05)):
            a = (x, 0, 0.11)
            b = (x * 1.05, n * np.sin(curl * 0.7), 0.11 + n * np.cos(curl * 0.7))
            e = (x * 1.05, b[1] + n * np.sin(curl * 1.7), b[2] + n * np.cos(curl * 1.7))
            if grip and x == 0.078:
                b, e = (0.095, 0.005, 0.17), tuple(PINCH - ASIDE)
            d = S.smin(d, np.minimum(S.cone(p, a, b, 0.040, 0.038), S.cone(p, b, e, 0.038, 0.034)), 0.022)
        a, b, e = (0.06, 0.01, 0.03), (0.125, 0.03, 0.085), (0.135, 0.045, 0.135)
        if grip:
            b, e = (0.125, 0.08, 0.065), tuple(PINCH + ASIDE)
        return S.smin(d, np.minimum(S.cone(p, a, b, 0.045, 0.04), S.cone(p, b, e, 0.04, 0.034)), 0.035)
    return f


def hand_place(at, fingers, palm):
    z = Vector(fingers).normalized()
    y = (Vector(palm) - z * Vector(palm).dot(z)).normalized()
    return Place(y.cross(z), y, z, at) @ space.scaled(1.15)


def surface(f, x, z):
    """Depth of the front of a shape at (x, z)."""
    y = np.linspace(-1, 0.3, 261, dtype=np.float32)
    d = f(np.stack([np.full_like(y, x), y, np.full_like(y, z)], 1))
    return float(y[np.argmax(d < 0)]) if (d < 0).any() else 0.1


# --- the whole figure ------------------------------------------------------------
def build(who, pose, fine=1.0):
    """who: module of a persona (LOOK, head_dress, opening, body_dress); pose: an entry of poses.POSES."""
    look, step = who.LOOK, STEP / fine
    if "book" in pose:
        book(look, pose["book"])
    for p in pose.get("props", ()):
        prop(look, p)
    if "head" not in pose:                              # things alone
        return
    skin = dict(rough=0.55, spec=0.3, glow=0.05)
    m_skin = material(look["skin"], **skin)
    m_knit, m_rib = (material(look[k], rough=0.9, sheen=0.5, fuzz=0.22, spec=0.15) for k in ("knit", "knit_dark"))

    # Head: one rigid piece that turns on the neck.
    h = pose["head"]
    at = (space.at(NECK + Vector((0, 0, h["z"]))) @ turn(h["yaw"], h["pitch"], h["roll"])
          @ space.at(HEAD - NECK))
    m_face = material(look["skin"], picture=Face.draw(pose["face"], look), span=(Face.SPAN,) * 2, **skin)
    solid(head, (-0.75, -0.65, -0.65), (0.75, 0.65, 0.65), step, m_face, place=at, keep="head")
    who.head_dress(at, step, pose["swing"])

    # Body: shirt, knitwear with sleeves, a round foot to stand on.
    body = trunk(pose["breath"])
    knit = lambda p: body(p) - 0.035
    solid(lambda p: body(p) - 0.012, (-0.45, -0.5, -0.6), (0.45, 0.5, 0.3), step, material(look["shirt"], rough=0.7))
    solid(body, (-0.7, -0.55, -1.5), (0.7, 0.6, -1.0), step, material(look["foot"], rough=0.8, sheen=0.3))
    sleeves = []
    for side, name in ((-1, "left"), (1, "right")):
        a = pose[name]
        shoulder = Vector((side * 0.385, 0.04, -0.18)) + Vector(a["shoulder"])
        wrist, room = Vector(a["wrist"]), Vector((0.25, 0.25, 0.25))
        sleeve, end = limb(shoulder, Vector(a["elbow"]), wrist)
        sleeves.append(sleeve)

        def cuff(p):
            ring = np.abs((p - S.vec(*(wrist + end * 0.02))) @ S.vec(*end)) - 0.058
            return S.smax(S.cone(p, wrist - end * 0.06, wrist + end * 0.10, 0.148, 0.140), ring, 0.035)
        solid(cuff, wrist - room, wrist + room, step * 0.7, m_rib)
        thumb, writes = a.get("thumb", side), pose.get("pencil") == name
        palm = hand_place(wrist + end * 0.05, a["fingers"], a["palm"])
        solid(hand(thumb, a["curl"], writes), (-0.25, -0.2, -0.08), (0.25, 0.25, 0.4), step * 0.6, m_skin, place=palm)
        if writes:                                      # the pencil goes where the hand goes
            flip = Place((thumb, 0, 0))
            pencil(look, *(palm @ flip @ (PINCH + LEAD * k) for k in (0.18, -0.32)))

    def sweater(p):
        d = S.smax(S.smax(knit(p), -(p[:, 2] + 1.20), 0.05), -who.opening(p), 0.03)
        for f in sleeves:                               # grown together at the shoulder, apart further down
            e, t = f(p)
            d = S.smin(d, e, 0.03 + 0.13 * np.maximum(1 - t * 2.2, 0))
        return d
    hem = lambda p: S.smax(np.abs(knit(p)) - 0.022, np.abs(p[:, 2] + 1.17) - 0.06, 0.03)
    rib = lambda p: S.smax(np.abs(knit(p)) - 0.02, np.abs(who.opening(p)) - 0.028, 0.025)
    solid(sweater, (-1.1, -1.25, -1.4), (1.1, 0.65, 0.35), step, m_knit)
    solid(hem, (-0.75, -0.6, -1.3), (0.75, 0.7, -1.0), step * 0.8, m_rib)
    solid(rib, (-0.5, -0.6, -1.15), (0.5, 0.2, 0.3), step * 0.5, m_rib)
    collar = who.body_dress(body, step)

    # What the figure wears and holds.
    if "badge" in pose:
        badge(look, pose["badge"], lambda p: np.minimum(knit(p), collar(p)))
    for half in pose.get("spread", ()):
        page(look, half)
    if "spread" in pose:
        spine(look, pose["spread"][0])
    rock = space.at(FOOT) @ turn(roll=pose["sway"]) @ space.at(FOOT * -1)
    for part in stage.parts:                            # a tumbler toy: it rocks on its foot
        stage.move(part, rock)


def badge(look, b, chest):
    """Card under the rectangle x0, y0, x1, y1 of the canvas, on a band around the neck."""
    x0, y0, x1, y1 = b["box"]
    spots = [canvas(u, v, -0.4) for u in (x0, (x0 + x1) / 2, x1) for v in (y0, (y0 + y1) / 2, y1)]
    depth = min(surface(chest, m.x, m.z) for m in spots) - 0.012 - b["lift"]    # lies on the chest, facing the viewer
    corners = [canvas(u, v, depth) for u, v in ((x0, y0), (x1, y0), (x1, y1), (x0, y1))]
    middle = sum(corners, Vector()) / 4
    corners = [middle + turn(roll=b["tilt"]) @ (c - middle) for c in corners]
    w, h, warp = sheet(corners, 0.036)
    clip = lambda p: S.box(p - S.vec(0, -0.004, h / 2 + 0.008), (0.042, 0.026, 0.03), 0.014)
    solid(lambda p: S.box(p, (w / 2, 0.018, h / 2), 0.016), (-w, -0.1, -h), (w, 0.1, h), 0.008,
          material(look["card"], rough=0.35, coat=0.3, picture=prints.badge(look, w, h), span=(w, h)), 2, warp=warp)
    solid(clip, (-0.1, -0.1, h / 2 - 0.06), (0.1, 0.1, h / 2 + 0.08), 0.006, material(look["foot"], rough=0.4), 2, warp=warp)

    ring = (corners[0] + corners[1]) / 2 + Vector((0, 0.005, 0.03))
    m_band, t = material(look["accent"], rough=0.6), np.linspace(0, 1, 40)
    for side in (-1, 1):
        start = Vector((side * 0.235, 0.02, 0.13))
        line = [start.lerp(ring, k) for k in t]
        y = taut(t, [min(q.y, surface(chest, q.x, q.z) - 0.016 - 0.012 * (side > 0)) for q in line])
        ribbon([(q.x, d, q.z) for q, d in zip(line, y)], 0.027, 0.007, (start.z - ring.z, 0, ring.x - start.x), m_band)


def taut(t, y):
    """The string that is stretched in front of the points."""
    hull = []
    for p in zip(t, y):
        while len(hull) > 1 and ((hull[-1][1] - hull[-2][1]) * (p[0] - hull[-2][0])
                                 >= (p[1] - hull[-2][1]) * (hull[-1][0] - hull[-2][0])):
            hull.pop()
        hull.append(p)
    return np.interp(t, *zip(*hull))


def flat(b, thick):
    """The four points of a quad on the canvas, each at its own depth, as a sheet."""
    c = [canvas(u, v, PLANE + y) for (u, v), y in zip(b["quad"], b["depth"])]
    k = b["below"]                                      # continues behind the arm that holds it
    c[2], c[3] = c[2] + (c[2] - c[1]) * k, c[3] + (c[3] - c[0]) * k
    return sheet(c, thick)


def book(look, b, t=0.11):
    """Closed notebook whose front meets the quad."""
    w, h, warp = flat(b, t)
    lo, hi = (-w * 0.55, -t, -h * 0.55), (w * 0.55, t, h * 0.55)

    def cover(p):
        slot = S.box(p - S.vec(0.06, 0, 0), (w / 2, t * 0.32, h / 2 + 0.2), 0.004)
        return S.smax(S.box(p, (w / 2, t / 2, h / 2), 0.035), -slot, 0.006)
    pages = lambda p: S.box(p, (w / 2 - 0.025, t * 0.33, h / 2 - 0.025), 0.006)
    band = lambda p: S.box(p - S.vec(w * 0.37, 0, 0), (0.018, t / 2 + 0.006, h / 2 + 0.005), 0.008)
    printed = prints.cover(look, w, h, b["label"])
    solid(cover, lo, hi, 0.010, material(look["book"], rough=0.5, coat=0.1, picture=printed, span=(w, h)), 1, warp=warp)
    solid(pages, lo, hi, 0.012, material("#fffaf0", rough=0.8), 1, warp=warp)
    solid(band, (w * 0.3, -t, -h * 0.6), (w * 0.45, t, h * 0.6), 0.008, material(look["foot"], rough=0.6), 1, warp=warp)


def page(look, b):
    """Half of an open notebook: a block of pages on its cover."""
    w, h, warp = flat(b, 0.04)
    lo, hi = (-w * 0.55, -0.1, -h * 0.6), (w * 0.55, 0.1, h * 0.6)
    cover = lambda p: S.box(p - S.vec(0, 0.03, 0), (w / 2 + 0.012, 0.014, h / 2 + 0.012), 0.01)
    solid(lambda p: S.box(p, (w / 2, 0.02, h / 2), 0.012), lo, hi, 0.008,
          material("#fffaf0", rough=0.8, picture=prints.ruled(look, w, h, b["lines"]), span=(w, h)), 1, warp=warp)
    solid(cover, lo, hi, 0.008, material(look["book"], rough=0.5), 1, warp=warp)


def spine(look, b):
    """Joins the halves, so that the open notebook is one outline; b is the left half."""
    a, e = (canvas(u, v, PLANE + y) + Vector((0, 0.03, -0.012)) for (u, v), y in zip(b["quad"][1:3], b["depth"][1:3]))
    lo, hi = ([f(s, t) + r for s, t in zip(a, e)] for f, r in ((min, -0.05), (max, 0.05)))
    solid(lambda p: S.cone(p, a, e, 0.026, 0.026), lo, hi, 0.007, material(look["book"], rough=0.5), 1)
