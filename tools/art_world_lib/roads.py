"""One look for all roads: the fixed ones of the home base, its movable pieces and those of the battle map."""
import numpy as np

from .noise import colour, field, mix, smooth

HALF = 12.0  # half the width of a road of the home base; a cell is 32
WIDE = 13.2  # on the battle map roads fill their cells, so that several cells side by side make a broad road


def segment(x, z, a, b):
    """Distance to a line from a to b."""
    ax, az = a
    dx, dz = b[0] - ax, b[1] - az
    t = np.clip(((x - ax) * dx + (z - az) * dz) / (dx * dx + dz * dz + 1e-9), 0, 1)
    return np.hypot(x - ax - t * dx, z - az - t * dz)


def arms_distance(x, z, arms):
    """Distance to the middle line of a road piece; x and z run from -16 to 16 in the cell. Arms: a up-left, b up-right,
    c down-left, d down-right."""
    ends = {"a": (-16, 0), "b": (0, -16), "c": (0, 16), "d": (16, 0)}
    if not arms:
        return np.hypot(x, z)
    corner = {"bd": (16, -16), "ac": (-16, 16), "cd": (16, 16), "ab": (-16, -16)}.get("".join(sorted(arms)))
    if corner:  # a bend is a quarter of a circle
        return np.abs(np.hypot(x - corner[0], z - corner[1]) - 16)
    far = {k: (v[0] * 2, v[1] * 2) for k, v in ends.items()}
    return np.minimum.reduce([segment(x, z, (0, 0), far[k]) for k in arms])


def surface(distance, noise, seed=40, half=HALF, ruts=None, worn=0.0):
    """Colour and coverage of a gravel road by distance from its middle. The ruts follow another line where it is given.
    `worn`: from 0, kept in order, to 1, an army has driven on it."""
    ruts = distance if ruts is None else ruts
    ragged = distance + (1 + 1.3 * worn) * noise(9, seed, 1.4) + (0.9 + 0.4 * worn) * noise(2.5, seed + 1, 0.9)
    cover = smooth(half + 2.0, half - 2.4, ragged)
    n = noise(12, seed + 2, 1.3) * 0.5 + noise(2.2, seed + 3, 0.8) * 0.5
    t = np.clip((n + 2) / 4, 0, 1)[..., None]
    rgb = mix(colour("#8f7c5b"), colour("#bba882"), t)
    stones = smooth(1.5, 2.3, noise(2.4, seed + 5, 0.8))
    rgb = mix(rgb, colour("#d2c6a4"), stones * 0.5)
    rut = np.exp(-((ruts - half * 0.5) / 1.7) ** 2)
    rgb = rgb * (1 - (0.17 + 0.19 * worn) * rut[..., None])
    grass = np.exp(-(ruts / (1.6 + 0.7 * worn)) ** 2) * smooth(-0.3 - 0.9 * worn, 1.2 - 0.7 * worn, noise(4, seed + 4, 1.1))
    rgb = mix(rgb, mix(colour("#84804c"), colour("#5f6b2e"), worn), grass * (0.4 + 0.4 * worn))
    shoulder = smooth(half - 4, half + 1, ragged)
    return mix(rgb, colour("#6f6240"), shoulder * 0.55), cover


def cell_noise(shape, density):
    """Noise that repeats from cell to cell, so that all pieces join."""
    def noise(size, seed, falloff=1.3, flat=0.6):
        big = (32 * density, 64 * density)
        n = field(big, size * density, seed, falloff, flat)
        n = (n + np.roll(n, (big[0] // 2, big[1] // 2), (0, 1))) / np.sqrt(2)
        ys = (np.arange(shape[0]) - (shape[0] - big[0]) // 2) % big[0]
        xs = (np.arange(shape[1]) - (shape[1] - big[1]) // 2) % big[1]
        return n[ys][:, xs]
    return noise
