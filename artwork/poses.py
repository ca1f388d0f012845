"""Poses and the way between them.

Quads and boxes lie on the canvas, 0 to 1 from its top left: they are the fixed areas of notebook and badge.
Elbows, wrists and props are points of the scene (x right, y away, z up); fingers and palm are directions.
"""
from face import NEUTRAL


def mirror(arm):
    return {k: (-v[0],) + v[1:] if isinstance(v, tuple) else v for k, v in arm.items()}


HUG = dict(shoulder=(-0.03, -0.06, -0.02), elbow=(-0.70, -0.34, -0.76), wrist=(-0.24, -0.62, -0.86),
           fingers=(1, -0.02, 0.10), palm=(0, 1, 0), curl=0.5)
DOWN = dict(elbow=(0.63, 0.02, -0.56), wrist=(0.66, -0.10, -0.98), fingers=(0, -0.10, -1), palm=(-0.65, 0.76, 0), curl=0.28)
UNDER = dict(elbow=(-0.70, -0.16, -0.62), wrist=(-0.42, -0.76, -0.69), fingers=(1, -0.2, 0), palm=(0.1, 0.2, 1), thumb=1, curl=0.2)
CARRY = dict(elbow=(-0.74, -0.16, -0.66), wrist=(-0.62, -0.72, -0.86), fingers=(1, -0.25, 0), palm=(0.15, 0.3, 1), thumb=1, curl=0.3)
UP = dict(box=(0.56, 0.546, 0.65, 0.626))                   # the badge above something held in front
HELD = dict(quad=((0.134, 0.512), (0.557, 0.477), (0.58, 0.715), (0.174, 0.715)), below=0.18)

POSES = dict(
    Companion=dict(
        head=dict(yaw=3, pitch=2, roll=-3),
        face=dict(askew=0.35),
        left=HUG, right=DOWN, book=HELD,
        badge=dict(box=(0.62, 0.545, 0.755, 0.67))),
    adjustBadge=dict(
        head=dict(yaw=5, pitch=8, roll=5),
        face=dict(look=(0.7, -1), smile=0.5, brow=0.5),
        left=mirror(DOWN),
        right=dict(elbow=(0.76, -0.20, -0.74), wrist=(0.50, -0.60, -0.60), fingers=(-0.85, 0, 0.5), palm=(0, -1, 0), thumb=-1, curl=0),
        badge=dict(box=(0.54, 0.54, 0.635, 0.655), lift=0.313, tilt=-3)),
    yawn=dict(
        head=dict(yaw=2, pitch=-7, roll=-6),
        face=dict(open=0, mouth=0.95, smile=0, width=0.95, brow=0.9, worry=0.25, blush=0.75),
        left=HUG,
        right=dict(elbow=(0.84, -0.30, -0.42), wrist=(0.46, -0.72, 0.10), fingers=(-0.72, 0, 0.7), palm=(-0.3, 1, 0), curl=0.35),
        badge=dict(box=(0.597, 0.544, 0.715, 0.652)),
        book=dict(quad=((0.157, 0.515), (0.53, 0.48), (0.567, 0.782), (0.229, 0.79)), below=0.06)),
    completed=dict(
        head=dict(yaw=-2, pitch=-2, roll=4),
        face=dict(happy=1, mouth=0.62, smile=1, width=1.25, brow=0.7, blush=0.85),
        left=dict(elbow=(-0.74, -0.16, -0.66), wrist=(-0.62, -0.72, -0.86), fingers=(1, -0.25, 0), palm=(0.15, 0.3, 1), thumb=1, curl=0.3),
        right=dict(elbow=(0.74, -0.16, -0.66), wrist=(0.66, -0.72, -0.86), fingers=(-1, -0.25, 0), palm=(-0.15, 0.3, 1), thumb=-1, curl=0.3),
        badge=dict(box=(0.56, 0.546, 0.65, 0.626)),
        book=dict(quad=((0.345, 0.647), (0.667, 0.648), (0.742, 0.816), (0.284, 0.822)), depth=(-0.05, -0.05, -0.55, -0.55), label=0.1)),
    failed=dict(
        head=dict(yaw=-3, pitch=13, roll=6, z=-0.02),
        face=dict(worry=1, smile=-0.7, wobble=1, look=(-0.3, -0.6), open=0.84, droop=0.8, brow=-0.2, blush=0.5),
        left=dict(shoulder=(0, -0.04, -0.03), elbow=(-0.66, -0.30, -0.74), wrist=(-0.30, -0.62, -0.92), fingers=(1, -0.05, 0.05), curl=0.5),
        right=dict(shoulder=(0, -0.04, -0.03), elbow=(0.68, -0.24, -0.76), wrist=(0.40, -0.62, -0.98), fingers=(-1, -0.05, 0.12), curl=0.5),
        badge=dict(box=(0.608, 0.634, 0.703, 0.719), tilt=3),
        book=dict(quad=((0.226, 0.554), (0.518, 0.549), (0.545, 0.813), (0.289, 0.814)), below=0.05)),
    writing=dict(
        head=dict(yaw=4, pitch=13, roll=-5),
        face=dict(look=(0.3, -1), smile=0.35, brow=0.2, blush=0.7),
        left=UNDER, pencil="right",
        right=dict(elbow=(0.76, -0.25, -0.55), wrist=(0.59, -1.11, -0.34), fingers=(-0.8, -0.15, -0.58), palm=(-0.15, 1, -0.1), curl=0.9),
        badge=dict(box=(0.61, 0.547, 0.706, 0.619)),
        spread=(dict(quad=((0.36, 0.622), (0.579, 0.659), (0.585, 0.703), (0.325, 0.700)), depth=(-0.1, -0.2, -0.6, -0.5), lines=4),
                dict(quad=((0.579, 0.659), (0.742, 0.603), (0.764, 0.613), (0.585, 0.703)), depth=(-0.2, -0.1, -0.4, -0.6), lines=2))),
    FirstMeetingPointing=dict(
        head=dict(yaw=10, pitch=-1, roll=-4),
        face=dict(smile=0.9, mouth=0.3, width=1.1, brow=0.5, look=(0.6, 0.2)),
        left=HUG, book=HELD,
        right=dict(elbow=(0.68, -0.20, -0.58), wrist=(0.70, -0.50, -0.30), fingers=(0.9, -0.2, 0.38), palm=(-0.3, -0.6, 0.75), thumb=-1, curl=0.1),
        badge=dict(box=(0.597, 0.575, 0.70, 0.675))),
    breathing=dict(
        head=dict(yaw=3, pitch=0, roll=-3, z=0.016), breath=1,
        face=dict(askew=0.35, smile=0.65),
        left=HUG, right=DOWN,
        badge=dict(box=(0.61, 0.533, 0.745, 0.653)),
        book=dict(quad=((0.139, 0.502), (0.548, 0.470), (0.585, 0.735), (0.220, 0.742)), below=0.12)),
    blankStare=dict(
        head=dict(yaw=-3, pitch=-3, roll=5),
        face=dict(open=1.14, look=(0.3, 0.8), mouth=0.14, smile=0, width=0.42, brow=1, askew=0.15, worry=0.25),
        left=HUG, right=DOWN,
        badge=dict(box=(0.62, 0.528, 0.755, 0.65)),
        book=dict(quad=((0.141, 0.492), (0.56, 0.461), (0.6, 0.735), (0.235, 0.742)), below=0.12)),
    inspectFolder=dict(
        head=dict(yaw=-15, pitch=13, roll=-9),
        face=dict(look=(-1.4, -1.9), smile=0.35, width=0.8, brow=0.7, askew=0.3),
        left=dict(elbow=(-0.74, -0.30, -0.70), wrist=(-0.40, -0.80, -0.76), fingers=(1, -0.1, 0.1), palm=(0, 1, 0.2), curl=0.6),
        right=dict(elbow=(0.72, -0.24, -0.72), wrist=(0.46, -0.74, -0.74), fingers=(-1, -0.1, 0.3), palm=(0, 1, 0), curl=0.6),
        badge=dict(box=(0.616, 0.545, 0.731, 0.658)),
        book=dict(quad=((0.19, 0.41), (0.58, 0.522), (0.617, 0.692), (0.262, 0.716)), depth=(-0.30, -0.25, -0.15, -0.15), below=0.1)),
    sleepy=dict(
        head=dict(yaw=-5, pitch=15, roll=-11, z=-0.03),
        face=dict(open=0, mouth=0.22, smile=0, width=0.5, brow=0.3, worry=0.2, blush=0.85),
        left=HUG,
        right=dict(shoulder=(0, -0.04, -0.03), elbow=(0.68, -0.24, -0.74), wrist=(0.30, -0.66, -0.98), fingers=(-1, -0.05, 0.1), curl=0.5),
        badge=dict(box=(0.62, 0.54, 0.75, 0.66)),
        book=dict(quad=((0.141, 0.507), (0.55, 0.466), (0.58, 0.79), (0.232, 0.8)), below=0.05)),
    wake=dict(
        head=dict(yaw=4, pitch=-2, roll=6),
        face=dict(open=0.8, wink=1, droop=1, mouth=0.18, smile=0.2, width=0.5, brow=0.8, worry=0.4, blush=0.85),
        left=HUG,
        right=dict(elbow=(0.82, -0.32, -0.30), wrist=(0.56, -0.74, 0.36), fingers=(-0.6, 0.1, 0.8), palm=(-0.3, 1, 0), curl=0.9),
        badge=dict(box=(0.638, 0.553, 0.768, 0.675)),
        book=dict(quad=((0.193, 0.546), (0.571, 0.51), (0.63, 0.798), (0.29, 0.819)), below=0.05)),
    preparing=dict(
        head=dict(yaw=5, pitch=1, roll=-4),
        face=dict(smile=0.9, width=1.1, worry=-0.35, brow=0.1, look=(0.2, 0.1)),
        left=HUG, pencil="right",
        right=dict(elbow=(0.80, -0.22, -0.60), wrist=(0.75, -0.66, -0.21), fingers=(-0.2, -0.1, 0.9), palm=(0.5, 1, 0), thumb=-1, curl=0.9),
        badge=dict(box=(0.604, 0.533, 0.736, 0.641)),
        book=dict(quad=((0.148, 0.508), (0.543, 0.491), (0.584, 0.78), (0.239, 0.786)), below=0.05)),
    permissionWait=dict(
        head=dict(yaw=3, pitch=-2, roll=-7),
        face=dict(open=1.08, look=(0.2, 0.4), smile=0.35, width=0.8, brow=0.6, worry=0.6, blush=0.8),
        left=dict(HUG, wrist=(-0.30, -0.62, -0.88)),
        right=dict(elbow=(0.78, -0.12, -0.46), wrist=(0.78, -0.62, 0.02), fingers=(0.05, -0.05, 1), palm=(0, -1, 0), curl=0.05),
        badge=dict(box=(0.564, 0.52, 0.66, 0.615)),
        book=dict(quad=((0.239, 0.529), (0.478, 0.551), (0.483, 0.753), (0.279, 0.756)), below=0.1)),
    organizing=dict(
        head=dict(yaw=-2, pitch=12, roll=5),
        face=dict(look=(-0.4, -1.8), smile=0.5, width=0.8, brow=0.3, blush=0.7),
        left=dict(elbow=(-0.76, -0.20, -0.58), wrist=(-0.52, -0.84, -0.42), fingers=(1, -0.1, 0), palm=(0, 1, -0.3), curl=0.6),
        right=dict(elbow=(0.78, -0.20, -0.70), wrist=(0.60, -0.76, -0.90), fingers=(-1, -0.2, 0.15), palm=(-0.15, 0.3, 1), thumb=-1, curl=0.3),
        badge=dict(box=(0.588, 0.536, 0.672, 0.604)),
        book=dict(quad=((0.366, 0.643), (0.758, 0.635), (0.706, 0.774), (0.333, 0.785)), depth=(-0.3, -0.3, -0.35, -0.35), label=0.1),
        props=(dict(kind="sheet", at=(-0.12, -0.70, -0.46), turn=(0, 0, -4), size=1.15),)),
    NotebookOpening=dict(
        head=dict(yaw=2, pitch=10, roll=4),
        face=dict(look=(0, -1), open=1.08, mouth=0.28, smile=0.9, brow=0.7, blush=0.75),
        left=dict(UNDER, wrist=(-0.40, -0.80, -0.645)),
        right=dict(elbow=(0.76, -0.18, -0.62), wrist=(0.66, -0.86, -0.46), fingers=(-1, -0.1, 0.25), palm=(-0.2, 0.3, 1), thumb=-1, curl=0.2),
        badge=dict(box=(0.586, 0.523, 0.688, 0.608)),
        spread=(dict(quad=((0.381, 0.604), (0.562, 0.643), (0.577, 0.682), (0.355, 0.679)), depth=(-0.1, -0.2, -0.6, -0.5), lines=0),
                dict(quad=((0.562, 0.643), (0.716, 0.588), (0.727, 0.599), (0.577, 0.682)), depth=(-0.2, -0.1, -0.4, -0.6), lines=0))),
    settingsPermissions=dict(
        head=dict(yaw=2, pitch=1, roll=3),
        face=dict(smile=0.9, width=1.15, brow=0.4),
        left=CARRY, right=mirror(CARRY), badge=UP,
        props=(dict(kind="shield", at=(0, -0.84, -0.74), turn=(4, -4, 0), size=1.08),)),
    settingsGeneral=dict(
        head=dict(yaw=2, pitch=10, roll=-4),
        face=dict(look=(0.2, -1), smile=0.6, brow=0.3),
        left=dict(CARRY, wrist=(-0.58, -0.74, -0.84)), badge=UP,
        right=dict(elbow=(0.78, -0.22, -0.66), wrist=(0.47, -1.02, -0.70), fingers=(-1, 0, 0.1), palm=(0, 1, 0), curl=0.5),
        props=(dict(kind="sliders", at=(-0.06, -0.82, -0.72), turn=(0, -8, -3), size=1.05),)),
    settingsAgent=dict(
        head=dict(yaw=-3, pitch=9, roll=6),
        face=dict(look=(0, -1), smile=0.9, mouth=0.3, brow=0.6, blush=0.75),
        left=CARRY, right=mirror(CARRY), badge=UP,
        props=(dict(kind="robot", at=(0, -0.86, -0.74), turn=(6, -6, -4), size=1.05),)),
    settingsUpdates=dict(
        head=dict(yaw=3, pitch=0, roll=-4),
        face=dict(smile=1, mouth=0.4, width=1.1, brow=0.6, blush=0.75),
        left=CARRY, right=mirror(CARRY), badge=UP,
        props=(dict(kind="parcel", at=(0, -0.86, -0.72), turn=(18, 14, 0)),)),
    settingsTrash=dict(
        head=dict(yaw=7, pitch=1, roll=-4),
        face=dict(look=(0.7, 0), smile=0.8, mouth=0.3, brow=0.6),
        left=dict(HUG, wrist=(-0.20, -0.92, -0.88), elbow=(-0.74, -0.40, -0.78)), badge=UP,
        right=dict(elbow=(0.78, -0.20, -0.58), wrist=(0.72, -0.66, -0.32), fingers=(-0.15, 0.1, 1), palm=(0, 1, 0), curl=0.8),
        props=(dict(kind="basket", at=(-0.26, -0.68, -0.74), turn=(0, 14, 3), size=1.1),
               dict(kind="sheet", at=(0.70, -0.60, 0.12), turn=(-6, 0, 7), size=1.1))),
    portrait=dict(                                      # for icon and badges
        head=dict(yaw=4, pitch=0, roll=-5),
        face=dict(smile=0.95, width=1.15, brow=0.35, askew=0.3, blush=0.75),
        left=mirror(DOWN), right=DOWN),
    stepShow=dict(props=(                               # the three steps of the poster, without the figure
        dict(kind="screen", at=(-0.06, -0.4, -0.10), turn=(-14, 4, 0), size=1.5),
        dict(kind="bubble", at=(0.50, -0.75, 0.55), turn=(-10, 0, 4), size=1.35))),
    stepName=dict(
        book=dict(quad=((0.20, 0.30), (0.70, 0.27), (0.76, 0.68), (0.25, 0.71)), label=0.14),
        props=(dict(kind="pen", at=(0.10, -0.60, 0.26), turn=(0, 24, 38), size=1.35),)),
    stepPack=dict(props=(
        dict(kind="sheet", at=(0.12, -0.2, 0.42), turn=(0, 0, 9), size=1.7),
        dict(kind="parcel", at=(0, -0.5, -0.12), turn=(22, 16, 0), size=1.75))),
)


def mix(a, b, t):
    """A pose between two poses: every number is blended, everything else switches half way."""
    if isinstance(a, dict):
        return {k: mix(a.get(k, b.get(k)), b.get(k, a.get(k)), t) for k in {**a, **b}}
    if isinstance(a, tuple):
        return tuple(mix(x, y, t) for x, y in zip(a, b))
    if isinstance(a, (int, float)):
        return a + (b - a) * t
    return a if t < 0.5 else b


def breathed(pose):
    """The pose with full lungs."""
    up = lambda arm, z: {**arm, **{k: (*arm[k][:2], arm[k][2] + z) for k in ("elbow", "wrist")}}
    head, (x0, y0, x1, y1) = pose["head"], pose["badge"]["box"]
    return {**pose, "breath": 1, "left": up(pose["left"], 0.009), "right": up(pose["right"], 0.006),
            "head": {**head, "z": head["z"] + 0.016, "pitch": head["pitch"] - 0.8},
            "badge": {**pose["badge"], "box": (x0, y0 - 0.002, x1, y1 - 0.002)},
            "book": {**pose["book"], "quad": tuple((u, v - 0.003) for u, v in pose["book"]["quad"])}}


def complete(pose):
    """With every value a pose can have, so that any two can be blended."""
    pose = {"breath": 0, "sway": 0, "swing": 0, **pose}
    fill = dict(face=NEUTRAL, head=dict(z=0), badge=dict(lift=0, tilt=0), book=FLAT, left=ARM, right=ARM)
    pose.update({k: {**v, **pose[k]} for k, v in fill.items() if k in pose})
    if "spread" in pose:
        pose["spread"] = tuple({**FLAT, **half} for half in pose["spread"])
    return pose


FLAT = dict(depth=(0, 0, 0, 0), below=0, label=0.26)
ARM = dict(shoulder=(0, 0, 0), palm=(0, 1, 0), curl=0.4)
POSES = {k: complete(p) for k, p in POSES.items()}
