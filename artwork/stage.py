"""What is seen: the canvas, the things on the stage with their skins, and the picture of them."""
import ctypes
import marshal
import os
import subprocess
import zlib
from pathlib import Path

import numpy as np
import shapes as S
from space import Vector

DISTANCE = 12.0     # from the camera to the plane of the notebook
PLANE = -0.45       # y of that plane; there the canvas is 2 units wide and 3 high
WORK = Path(os.environ.get("ARTWORK_WORK", Path.home() / ".cache/artwork"))
SHAPES = zlib.crc32(Path(S.__file__).read_bytes())
parts = []          # the stage


def canvas(u, v, y=PLANE):
    """The point at depth y that is seen at (u, v) of the canvas (0 to 1, from the top left)."""
    s = (DISTANCE + y - PLANE) / DISTANCE
    return Vector(((u - 0.5) * 2 * s, y, (0.5 - v) * 3 * s))


def linear(colour):
    x = np.asarray(colour, np.float32)
    return np.where(x <= 0.04045, x / 12.92, ((x + 0.055) / 1.055) ** 2.4).astype(np.float32)


def ink(text):
    return linear([int(text[i:i + 2], 16) / 255 for i in (1, 3, 5)])


# --- skins -------------------------------------------------------------------
class Material(ctypes.Structure):
    _fields_ = [("base", ctypes.c_float * 3), ("top", ctypes.c_float * 3),
                *((n, ctypes.c_float) for n in ("from_", "to", "rough", "spec", "coat", "sheen", "fuzz", "glow", "wide", "high")),
                ("columns", ctypes.c_int32), ("rows", ctypes.c_int32), ("print", ctypes.c_void_p)]


def material(colour, rough=0.5, spec=0.35, coat=0.0, sheen=0.0, fuzz=0.0, glow=0.0, top=None, picture=None, span=(1, 1)):
    """top: (colour, from, to) gradient upwards. picture: RGBA array laid on the front, span wide and high."""
    m = Material(base=(*ink(colour),), rough=rough, spec=spec, coat=coat, sheen=sheen, fuzz=fuzz, glow=glow)
    if top:
        m.top, m.from_, m.to = (*ink(top[0]),), *top[1:]
    if picture is not None:
        colours = linear(picture[..., :3]) * picture[..., 3:]           # weighted, so that edges blend cleanly
        m.kept = np.ascontiguousarray(np.concatenate([colours, picture[..., 3:]], 2), np.float32)
        m.wide, m.high = span
        m.rows, m.columns = picture.shape[:2]
        m.print = m.kept.ctypes.data
    return m


# --- things ------------------------------------------------------------------
class Part(ctypes.Structure):
    _fields_ = [*((n, ctypes.c_void_p) for n in ("points", "rest", "quads")),
                *((n, ctypes.c_int32) for n in ("pointCount", "quadCount", "thing")), ("skin", Material)]


def add(verts, quads, mat, thing=0, rest=None, place=None):
    """thing: 1 notebook, 2 badge; their outlines are looked for in the picture."""
    parts.append([np.asarray(verts, np.float32), verts if rest is None else rest, quads, mat, thing])
    if place is not None:
        move(parts[-1], place)


def move(part, place):
    part[0] = part[0] @ np.array(place[:3], np.float32) + np.array(place[3], np.float32)


def solid(f, lo, hi, step, mat, thing=0, place=None, warp=None, keep=None):
    """keep: a name under which the mesh is stored, for parts that most poses share; it must tell all that shapes them."""
    code = zlib.crc32(marshal.dumps(f.__code__) + str((tuple(lo), tuple(hi), step)).encode(), SHAPES)
    path = keep and WORK / "meshes" / f"{keep}-{code:08x}.npz"
    if path and path.exists():
        z = np.load(path)
        v, q = z["v"], z["q"]
    else:
        v, q = S.mesh(f, lo, hi, step)
        if path:
            path.parent.mkdir(parents=True, exist_ok=True)
            new = path.with_suffix(f".{os.getpid()}.npz")
            np.savez(new, v=v, q=q)
            new.replace(path)
    add(v if warp is None else warp(v), q, mat, thing, v, place)


def ribbon(line, half, thick, across, mat):
    """A flat band along points; `across` is the direction of its width."""
    line = np.array(line, np.float32)
    across = np.broadcast_to(np.array(across, np.float32), line.shape)
    ahead = np.gradient(line, axis=0)
    across = across - ahead * ((across * ahead).sum(1) / (ahead * ahead).sum(1))[:, None]
    across /= np.linalg.norm(across, axis=1)[:, None]
    up = np.cross(ahead, across)
    up /= np.linalg.norm(up, axis=1)[:, None]
    a = np.linspace(0, 2 * np.pi, 16, endpoint=False)
    c = np.sign(np.cos(a)) * np.abs(np.cos(a)) ** 0.6 * half
    s = np.sign(np.sin(a)) * np.abs(np.sin(a)) ** 0.6 * thick
    v = line[:, None] + across[:, None] * c[None, :, None] + up[:, None] * s[None, :, None]
    n, k = len(line), len(a)
    i, j = np.meshgrid(np.arange(n - 1), np.arange(k), indexing="ij")
    q = np.stack([i * k + j, i * k + (j + 1) % k, (i + 1) * k + (j + 1) % k, (i + 1) * k + j], -1).reshape(-1, 4)
    return add(v.reshape(-1, 3), q.astype(np.int32), mat)


def sheet(corners, thick):
    """Lays a flat thing of any size so that its front meets four points (top left, clockwise).

    Returns its width, its height and the warp for `solid`.
    """
    c = [np.array(p, np.float32) for p in corners]
    w = (np.linalg.norm(c[1] - c[0]) + np.linalg.norm(c[2] - c[3])) / 2
    h = (np.linalg.norm(c[3] - c[0]) + np.linalg.norm(c[2] - c[1])) / 2
    n = np.cross(c[1] + c[2] - c[0] - c[3], c[0] + c[1] - c[2] - c[3])
    n /= np.linalg.norm(n)
    if n[1] > 0:
        n = -n

    def warp(v):
        s, t = (v[:, :1] / w + 0.5), (v[:, 2:] / h + 0.5)
        p = (c[3] * (1 - s) + c[2] * s) * (1 - t) + (c[0] * (1 - s) + c[1] * s) * t
        return p - (v[:, 1:2] + thick / 2) * n
    return float(w), float(h), warp


# --- the picture -------------------------------------------------------------
def light():
    """The renderer, built when its source is newer."""
    source, built = Path(__file__).with_name("light.cpp"), WORK / "light.so"
    if not built.exists() or built.stat().st_mtime < source.stat().st_mtime:
        built.parent.mkdir(parents=True, exist_ok=True)
        new = built.with_suffix(f".{os.getpid()}")
        subprocess.run(["g++", "-std=c++20", "-O3", "-march=x86-64-v3", "-ffast-math", "-shared", "-fPIC", source, "-lembree3", "-o", new],
                       check=True)
        new.replace(built)
    return ctypes.CDLL(str(built))


def picture(width, height):
    """What stands on the stage as RGBA with straight alpha, and the number of the thing seen in each pixel."""
    kept = [[np.ascontiguousarray(a, t) for a, t in zip(p, (np.float32, np.float32, np.uint32))] for p in parts]
    told = (Part * len(parts))(*(
        Part(v.ctypes.data, r.ctypes.data, q.ctypes.data, len(v), len(q), p[4], p[3]) for p, (v, r, q) in zip(parts, kept)))
    rgba, things = np.empty((height, width, 4), np.uint8), np.empty((height, width), np.uint8)
    light().render(told, len(parts), width, height, ctypes.c_float(DISTANCE), ctypes.c_float(PLANE),
                   ctypes.c_void_p(rgba.ctypes.data), ctypes.c_void_p(things.ctypes.data))
    parts.clear()
    return rgba, things
