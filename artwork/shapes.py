"""Soft solids from distance functions, turned into smooth meshes (NumPy only).

A shape is a function that takes an (n, 3) array of points and returns n signed
distances, negative inside. `mesh` samples it near its surface, builds quads
(surface nets) and pulls every vertex exactly onto the surface.
"""
import math

import numpy as np

F = np.float32


def vec(*v):
    return np.array(v, F)


# --- joining -----------------------------------------------------------------
def smin(a, b, k):
    """Union with a soft seam of width k (k may be an array)."""
    h = np.maximum(k - np.abs(a - b), 0) / np.maximum(k, 1e-6)
    return np.minimum(a, b) - h * h * h * k * (1 / 6)


def smax(a, b, k):
    return -smin(-a, -b, k)


# --- solids ------------------------------------------------------------------
def ellipsoid(p, centre, radii):
    q = p - vec(*centre)
    r = vec(*radii)
    k0 = np.linalg.norm(q / r, axis=1)
    k1 = np.linalg.norm(q / (r * r), axis=1)
    return k0 * (k0 - 1) / np.maximum(k1, 1e-6)


def ball(p, centre, r):
    return np.linalg.norm(p - vec(*centre), axis=1) - r


def box(p, half, r):
    """Rounded box around the origin; half is the outer half size."""
    q = np.abs(p) - (vec(*half) - r)
    return np.linalg.norm(np.maximum(q, 0), axis=1) + np.minimum(q.max(axis=1), 0) - r


def cone(p, a, b, ra, rb):
    """Capsule whose radius runs from ra to rb."""
    a, b = vec(*a), vec(*b)
    ab = b - a
    t = np.clip((p - a) @ ab / max(float(ab @ ab), 1e-9), 0, 1)
    return np.linalg.norm(p - a - t[:, None] * ab, axis=1) - (ra + (rb - ra) * t)


def bezier(points, t):
    """Values of a Bezier curve of any degree at the places t."""
    row, weights = np.array(points, F), []
    for k in range(len(points)):                        # as a polynomial: one product for all places
        weights.append(row[0] * math.comb(len(points) - 1, k))
        row = row[1:] - row[:-1]
    powers = np.empty((len(t), len(points)), F)
    powers[:, 0] = 1
    for k in range(1, len(points)):
        powers[:, k] = powers[:, k - 1] * t
    return powers @ np.array(weights, F)


def follow(p, curve, n=6):
    """Place (0 to 1) and values of the point of a curve that is nearest to each p.

    A first guess from n chords is pulled onto the curve itself, so that strands have no joints.
    """
    knots = curve(np.linspace(0, 1, n + 1, dtype=F))[:, :3]
    near, t = np.full(len(p), 1e9, F), np.zeros(len(p), F)
    for i in range(n):
        ab = knots[i + 1] - knots[i]
        k = np.clip((p - knots[i]) @ ab / max(float(ab @ ab), 1e-9), 0, 1)
        d = ((p - knots[i] - k[:, None] * ab) ** 2).sum(1)
        t = np.where(d < near, (i + k) / n, t)
        near = np.minimum(d, near)
    for _ in range(2):
        at, ahead = curve(t)[:, :3], curve(t + 0.01)[:, :3]
        way = (ahead - at) * 100
        step = ((p - at) * way).sum(1) / np.maximum((way * way).sum(1), 1e-6)
        t = np.clip(t + np.clip(step, -0.4 / n, 0.4 / n), 0, 1)
    return t, curve(t)


def tube(p, points, n=12):
    """Round strand along a Bezier curve of (x, y, z, radius)."""
    _, c = follow(p, lambda t: bezier(points, t), n)
    return np.linalg.norm(p - c[:, :3], axis=1) - c[:, 3]


def pads(p, radii, locks, k=0.02):
    """Flat strands lying on an ellipsoid around the origin.

    A lock is a Bezier curve of (azimuth, elevation, half width, thickness, lift);
    angles in degrees, azimuth 0 is the front, positive to the viewer's right.
    """
    r = vec(*radii)
    size = np.linalg.norm(p / r, axis=1)
    u = p / r / np.maximum(size, 1e-6)[:, None]
    scale = float(r.mean())
    out = None
    for lock in locks:
        def curve(t):
            c = bezier(lock, t)
            a, e = np.radians(c[:, 0]), np.radians(c[:, 1])
            return np.stack([np.sin(a) * np.cos(e), -np.cos(a) * np.cos(e), np.sin(e), *(c[:, 2:].T / scale)], 1)
        _, c = follow(u, curve, 8)
        d, z = np.linalg.norm(u - c[:, :3], axis=1), size - 1 - c[:, 5]
        k0, k1 = np.hypot(d / c[:, 3], z / c[:, 4]), np.hypot(d / c[:, 3] ** 2, z / c[:, 4] ** 2)
        f = k0 * (k0 - 1) / np.maximum(k1, 1e-6) * scale
        out = f if out is None else smin(out, f, k)
    return out


def convex(x, z, points):
    """Flat convex region, given by its corners (anticlockwise or clockwise)."""
    pts = np.array(points, F)
    out = None
    mid = pts.mean(0)
    for a, b in zip(pts, np.roll(pts, -1, 0)):
        n = np.array((b[1] - a[1], a[0] - b[0]), F)
        n /= np.linalg.norm(n) * (1 if (a - mid) @ n > 0 else -1)
        d = (x - a[0]) * n[0] + (z - a[1]) * n[1]
        out = d if out is None else np.maximum(out, d)
    return out


# --- meshing -----------------------------------------------------------------
def _sample(f, lo, n, h, block=4):
    """Values on the grid; far from the surface only the sign is right."""
    nb = (np.array(n) + block - 1) // block
    idx = np.stack(np.meshgrid(*[np.arange(m) for m in nb], indexing="ij"), -1).reshape(-1, 3)
    centre = lo + (idx * block + (block - 1) / 2) * h
    d = f(centre.astype(F))
    near = np.abs(d) < h * block * 1.15
    out = np.empty(nb * block, F)
    big = out.reshape(nb[0], block, nb[1], block, nb[2], block)
    big[:] = d.reshape(nb[0], 1, nb[1], 1, nb[2], 1)
    o = np.stack(np.meshgrid(*[np.arange(block)] * 3, indexing="ij"), -1).reshape(-1, 3)
    act = idx[near]
    for s in range(0, len(act), 4000):
        part = act[s:s + 4000]
        pts = lo + (part[:, None, :] * block + o[None]) * h
        v = f(pts.reshape(-1, 3).astype(F)).reshape(len(part), block, block, block)
        big[part[:, 0], :, part[:, 1], :, part[:, 2], :] = v
    return out


def snap(f, p, steps=2, e=2e-3):
    """Pulls points onto the surface."""
    for _ in range(steps):
        d, g = f(p), np.empty_like(p)
        for i in range(3):
            aside = p.copy()
            aside[:, i] += e
            g[:, i] = (f(aside) - d) / e
        p = p - np.clip(d / np.maximum((g * g).sum(1), 0.05), -0.02, 0.02)[:, None] * g
    return p.astype(F)


CORNERS = np.array([(i, j, k) for i in (0, 1) for j in (0, 1) for k in (0, 1)])
EDGES = [(a, b) for a in range(8) for b in range(a + 1, 8) if np.abs(CORNERS[a] - CORNERS[b]).sum() == 1]


def mesh(f, lo, hi, h):
    """Vertices (n, 3) and quads (m, 4) of the surface of f inside the box, in steps of h."""
    lo = np.array(lo, F)
    v = _sample(f, lo, np.ceil((np.array(hi) - lo) / h).astype(int) + 1, h)
    inside = v < 0
    near = sum(inside[i:i + v.shape[0] - 1, j:j + v.shape[1] - 1, k:k + v.shape[2] - 1].view(np.int8) for i, j, k in CORNERS)
    cells = np.argwhere((near > 0) & (near < 8))
    ids = np.full(near.shape, -1, np.int32)
    ids[tuple(cells.T)] = np.arange(len(cells))
    c = np.stack([v[tuple((cells + o).T)] for o in CORNERS], 1)
    total, count = np.zeros((len(cells), 3), F), np.zeros((len(cells), 1), F)
    for a, b in EDGES:                                  # one vertex in a cell, amid the cuts of its edges
        cut = ((c[:, a] < 0) != (c[:, b] < 0))[:, None]
        t = c[:, a, None] / np.where(cut, c[:, a, None] - c[:, b, None], 1)
        total += cut * (CORNERS[a] + t * (CORNERS[b] - CORNERS[a]))
        count += cut
    verts = lo + (cells + total / count) * h
    quads = []
    for ax in range(3):                                 # one quad around every cut edge of the grid
        o1, o2 = np.eye(3, dtype=int)[(ax + 1) % 3], np.eye(3, dtype=int)[(ax + 2) % 3]
        a, b = np.moveaxis(inside, ax, 0)[:-1], np.moveaxis(inside, ax, 0)[1:]
        e = np.argwhere(a != b)
        e = np.insert(e[:, 1:], ax, e[:, 0], axis=1)
        e = e[((e > 0) | (np.arange(3) == ax)).all(1) & (e < near.shape).all(1)]
        q = np.stack([ids[tuple((e - d).T)] for d in (o1 + o2, o2, 0, o1)], 1)
        out = ~inside[tuple(e.T)]
        q[out] = q[out][:, ::-1]
        quads.append(q)
    quads = np.concatenate(quads)
    return snap(f, verts.astype(F)), np.ascontiguousarray(quads[(quads >= 0).all(1)], np.int32)
