"""Points, directions and placements in the scene (x right, y away from the viewer, z up)."""
import math


class Vector(tuple):
    def __new__(cls, values=(0.0, 0.0, 0.0)):
        return tuple.__new__(cls, (float(v) for v in values))

    x, y, z = (property(lambda self, i=i: self[i]) for i in range(3))

    def __add__(self, other):
        return Vector(a + b for a, b in zip(self, other))

    def __sub__(self, other):
        return Vector(a - b for a, b in zip(self, other))

    def __mul__(self, k):
        return Vector(a * k for a in self)

    __rmul__ = __mul__

    def __truediv__(self, k):
        return self * (1 / k)

    def dot(self, other):
        return sum(a * b for a, b in zip(self, other))

    def cross(self, other):
        (a, b, c), (x, y, z) = self, other
        return Vector((b * z - c * y, c * x - a * z, a * y - b * x))

    def length(self):
        return math.sqrt(self.dot(self))

    def normalized(self):
        return self / max(self.length(), 1e-12)

    def lerp(self, other, t):
        return self + (other - self) * t


class Place(tuple):
    """Where a thing is: three directions, each with its length, and the point where its middle lies."""

    def __new__(cls, x=(1, 0, 0), y=(0, 1, 0), z=(0, 0, 1), at=(0, 0, 0)):
        return tuple.__new__(cls, map(Vector, (x, y, z, at)))

    def __matmul__(self, other):
        if isinstance(other, Place):
            x, y, z = (self.turned(v) for v in other[:3])
            return Place(x, y, z, self @ other[3])
        return self.turned(other) + self[3]

    def turned(self, v):
        return self[0] * v[0] + self[1] * v[1] + self[2] * v[2]

    def size(self):
        return self[0].length()


def at(point):
    return Place(at=point)


def scaled(k):
    return Place((k, 0, 0), (0, k, 0), (0, 0, k))


def turn(yaw=0, pitch=0, roll=0):
    """Degrees: yaw to the viewer's right, pitch down, roll clockwise as seen."""
    (a, b), (c, d), (e, f) = ((math.cos(t), math.sin(t)) for t in map(math.radians, (yaw, pitch, roll)))
    return (Place((a, b, 0), (-b, a, 0)) @ Place(y=(0, c, d), z=(0, -d, c)) @ Place(x=(e, 0, -f), z=(f, 0, e)))
