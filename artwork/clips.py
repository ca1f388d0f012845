"""The seven clips of the idle figure: key poses, the seconds to reach each, and how.

`frame("yawn-07")` is the pose of one picture.
Every clip begins and ends on the neutral picture, except that `sleepy` ends where `wake` begins.
"""
import json
import math
from itertools import groupby

from poses import POSES, breathed, mix

RATE = 12           # pictures a second
SLOW = 2.5          # pixels that need no picture of their own
EASE = dict(
    soft=lambda t: (1 - math.cos(math.pi * t)) / 2,
    go=lambda t: t * t * (1.6 - 0.6 * t),               # gathers speed
    land=lambda t: 1 - (1 - t) ** 2.2,                  # arrives softly
    over=lambda t: 1 + 2.3 * (t - 1) ** 3 + 1.3 * (t - 1) ** 2)     # shoots a little past the pose and comes back


def but(pose, **more):
    """A pose with some values changed; face=, head=, left= and so on are merged."""
    pose = POSES[pose] if isinstance(pose, str) else pose
    return {**pose, **{k: {**pose[k], **v} if isinstance(v, dict) else v for k, v in more.items()}}


def nod(pose, pitch=0, roll=0, yaw=0, z=0, **more):
    h = pose["head"]
    return but(pose, head=dict(pitch=h["pitch"] + pitch, roll=h["roll"] + roll, yaw=h["yaw"] + yaw, z=h["z"] + z), **more)


N = POSES["Companion"]
LIFTED = dict(elbow=(0.79, -0.24, -0.46), wrist=(0.70, -0.68, -0.30), fingers=(-0.15, -0.35, 0.9), palm=(-0.4, 0.9, 0), curl=0.5)
DROWSY = dict(brow=0.7, worry=0.8, droop=0.9, smile=0.6, width=0.7, blush=0.8)       # without a smile it is scorn

# Hand at the badge, notebook still under the arm.
TOUCH = but("Companion", head=dict(yaw=8, pitch=8, roll=5), face=dict(look=(0.8, -1.2), brow=0.5, smile=0.4),
            right=dict(elbow=(0.84, -0.22, -0.74), wrist=(0.70, -0.66, -0.62), fingers=(-0.85, 0, 0.5), palm=(0, 1, 0), curl=0.5),
            badge=dict(lift=0.10))
ASLEEP = but("sleepy", sway=-1.2)
RUB = but("wake", right=dict(wrist=(0.53, -0.74, 0.33)), head=dict(roll=8))

CLIPS = dict(
    breathing=[(N, 0, "soft"), (breathed(N), 1.25, "soft"), (N, 1.25, "soft"), (breathed(N), 1.25, "soft"), (N, 1.25, "soft")],
    blankStare=[
        (N, 0, "soft"), (nod(N, 3, -2, sway=-0.5), 0.25, "soft"), (but("blankStare", sway=1), 0.75, "soft"),
        (nod(POSES["blankStare"], -1, 2, sway=1.5), 1.0, "soft"),
        (nod(N, 5, -3, sway=-1.2), 0.25, "go"), (nod(N, -1, 1, sway=0.6, face=dict(open=1.08, smile=0.8)), 0.3, "land"), (N, 0.4, "soft")],
    adjustBadge=[
        (N, 0, "soft"), (nod(N, 5, 2, 4, sway=-0.8, face=dict(look=(0.8, -1.2))), 0.35, "soft"),
        (TOUCH, 0.5, "land"), (but(TOUCH, badge=dict(tilt=7), sway=0.5), 0.2, "soft"), (but(TOUCH, badge=dict(tilt=-5)), 0.25, "soft"),
        (but(TOUCH, face=dict(smile=0.9)), 0.25, "soft"),
        (nod(N, -3, -1, breath=1, sway=-1, face=dict(smile=1, brow=0.5)), 0.5, "land"), (N, 0.5, "soft")],
    inspectFolder=[
        (N, 0, "soft"), (nod(N, 6, -3, -6, z=-0.01, sway=1, face=dict(look=(-1.2, -1.2))), 0.35, "soft"),
        (but("inspectFolder", sway=-1.5), 0.6, "over"), (nod(POSES["inspectFolder"], 1, 0, 4, sway=-1.5, face=dict(look=(-0.3, -1.5))), 0.6, "soft"),
        (nod(POSES["inspectFolder"], 2, -1, -1, sway=-1, face=dict(look=(-1.4, -1.7))), 0.5, "soft"),
        (nod(POSES["inspectFolder"], -3, 0, 8, face=dict(smile=0.8, look=(0, 0))), 0.25, "soft"),
        (nod(N, 2, 1, sway=1, face=dict(smile=0.9)), 0.5, "land"), (N, 0.4, "soft")],
    yawn=[
        (N, 0, "soft"), (nod(N, 5, 1, z=-0.015, face=dict(DROWSY, open=0.6)), 0.4, "soft"),
        (but(nod(N, -3, -3), right=LIFTED, sway=-0.5,
             face=dict(open=0.15, mouth=0.4, smile=0.2, width=0.7, brow=0.6, droop=0.6, worry=0.5)), 0.4, "soft"),
        (but("yawn", breath=1, sway=-1.5), 0.4, "land"), (nod(POSES["yawn"], -2, -2, breath=1.2, sway=-2), 0.7, "soft"),
        (but(nod(N, 4, 2), right=LIFTED, face=dict(open=0, mouth=0.1, smile=0.6, width=0.7, droop=0.6, worry=0.5), sway=0.8), 0.4, "soft"),
        (nod(N, 2, -1, sway=-0.4), 0.4, "land"), (N, 0.35, "soft")],
    sleepy=[
        (N, 0, "soft"), (nod(N, 8, -3, z=-0.01, sway=-1, face=dict(DROWSY, open=0.45)), 0.9, "soft"),
        (nod(N, -1, 1, sway=0.8, face=dict(open=1.1, brow=1, smile=0, width=0.6)), 0.25, "land"),
        (nod(N, 9, -4, z=-0.015, sway=-1.2, face=dict(DROWSY, open=0.35)), 0.9, "soft"),
        (nod(ASLEEP, 3, -2, sway=-1.8), 0.6, "soft"), (ASLEEP, 0.6, "soft"),       # 39 pictures up to here, so that breaths share theirs
        *[(nod(ASLEEP, -1, 0, breath=1), 1.25, "soft"), (ASLEEP, 1.25, "soft")] * 2],
    wake=[
        (ASLEEP, 0, "soft"), (nod(ASLEEP, 3, -1, z=-0.01), 0.25, "soft"),
        (nod(N, -5, 3, z=0.015, breath=1, sway=1.5, face=dict(open=1.12, brow=1, smile=0, mouth=0.2, width=0.5)), 0.35, "land"),
        (but(nod(N, 1, 2), right=LIFTED, face=dict(open=0.7, wink=0.8, droop=0.9, smile=0.6, width=0.7, worry=0.6, brow=0.6)), 0.35, "soft"),
        (but("wake"), 0.3, "land"), (RUB, 0.2, "soft"), (but("wake"), 0.2, "soft"), (RUB, 0.2, "soft"),
        (but(nod(N, 0, 1), right=LIFTED, face=dict(open=0.9, smile=0.6)), 0.35, "soft"),
        (nod(N, -2, -2, sway=-0.8, face=dict(smile=1, brow=0.4)), 0.4, "land"), (N, 0.35, "soft")],
)
BLINK = dict(blinking=but(N, face=dict(open=0.4)), blink=but(N, face=dict(open=0)))       # while it rests
BLINKS = dict(blankStare=(0.25, 2.0, 2.5), adjustBadge=(0.25, 2.25), inspectFolder=(0.33, 2.4), wake=(1.0, 2.5))     # seconds


def length(clip):
    return math.ceil(sum(s for _, s, _ in CLIPS[clip]) * RATE - 1e-6) + 1


def between(clip, t):
    """The pose t seconds after the beginning."""
    now, *keys = CLIPS[clip]
    now, t = now[0], max(t, 0)
    for pose, seconds, ease in keys:
        if t < seconds - 1e-6:
            return mix(now, pose, EASE[ease](t / seconds))
        now, t = pose, t - seconds
    return now


def lag(clip, t):
    """How far the hair trails behind the head, and swings past it after a stop."""
    def leaning(ago):
        pose = between(clip, t - ago)
        return pose["head"]["roll"] + pose["sway"] + 0.4 * pose["head"]["yaw"]
    now, before, earlier = map(leaning, (0, 0.12, 0.3))
    off = (before - now) + 0.35 * (before - earlier)
    return math.copysign(max(abs(off) - 0.4, 0), off) / 10      # slow movements don't stir it


def frame(name):
    """The pose of a picture, named clip-number."""
    clip, k = name.rsplit("-", 1)
    k = int(k)
    now = between(clip, k / RATE)
    if 0 < k < length(clip) - 1:
        now = {**now, "swing": max(min(lag(clip, k / RATE), 1), -1)}
    away = min((abs(k - round(b * RATE)) for b in BLINKS.get(clip, ())), default=9)
    return but(now, face=dict(open=(0, 0.4)[away])) if away < 2 else now


def plain(value):
    """A pose as JSON can hold it, without the last digits: equal poses become equal texts."""
    if isinstance(value, dict):
        return {k: plain(v) for k, v in sorted(value.items())}
    if isinstance(value, (tuple, list)):
        return [plain(v) for v in value]
    return round(float(value), 3) + 0.0 if isinstance(value, (int, float)) else value


def moved(a, b):
    """About how far the picture moves between two poses, in pixels when it is 504 wide."""
    def far(part, key, pixels):
        x, y = a[part][key], b[part][key]
        return pixels * max(abs(i - j) for i, j in zip(*((v if isinstance(v, tuple) else (v,)) for v in (x, y))))
    return max(10 * abs(a["sway"] - b["sway"]), far("head", "z", 250), far("left", "wrist", 250), far("right", "wrist", 250),
               *(far("head", k, 2.6) for k in ("yaw", "pitch", "roll")),
               *(far("face", k, pixels) for k, pixels in dict(open=30, mouth=30, look=8, brow=8, smile=8).items()))


def pictures():
    """For each clip the pictures in playing order.

    A pose that comes again is the same picture, also in another clip. What moves slowly is drawn on twos: every other
    picture stays for two frames.
    """
    first, shown = {json.dumps(plain(N)): "neutral"}, {}
    for clip in CLIPS:
        names = [f"{clip}-{k:02d}" for k in range(length(clip))]
        poses = [frame(name) for name in names]
        for k in range(1, len(names) - 1, 2):
            if moved(poses[k - 1], poses[k]) < SLOW:
                poses[k] = poses[k - 1]
        shown[clip] = [first.setdefault(json.dumps(plain(pose)), name) for pose, name in zip(poses, names)]
    return shown


def resting():
    """What the figure does between the clips, again and again: (picture, seconds, part of the movement).

    It stands for seconds, which costs nothing, blinks, and takes a breath now and then.
    """
    breathing = pictures()["breathing"]
    once = [(p, len(list(same)) / RATE, "breath") for p, same in groupby(breathing[:len(breathing) // 2])][1:]
    blink = [("blinking", 1 / RATE, "blink"), ("blink", 1 / RATE, "blink"), ("blinking", 1 / RATE, "blink")]

    def rest(seconds):
        return [("neutral", seconds, "rest")]
    return [*rest(2.4), *blink, *rest(1.6), *once, *rest(1.3), *blink, *rest(3.8), *blink, *rest(0.25), *blink,
            *rest(2.7), *once, *rest(3.1), *blink, *rest(1.2)]


def all_pictures():
    """Of the clips and the rest between them, each once."""
    return list(dict.fromkeys([*(p for clip in pictures().values() for p in clip), *BLINK]))


def pose(name):
    """The pose of any picture, still or moving."""
    return N if name == "neutral" else BLINK.get(name) or POSES.get(name) or frame(name)
