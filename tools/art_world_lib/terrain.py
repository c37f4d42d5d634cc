"""Ground of the battle map: seamless blocks, roads, trenches, stains."""
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw

from . import ground, roads
from .noise import blur, colour, field, layer, mix, smooth, to_image


def lattice_noise(shape, density, inner, variant):
    """Noise that continues in every neighbouring block. Near the edge all variants share it; inside they differ."""
    def one(size, seed, falloff, flat):
        n = field(shape, size * density, seed, falloff, flat)
        return (n + np.roll(n, (shape[0] // 2, shape[1] // 2), (0, 1))) / np.sqrt(2)

    def noise(size, seed, falloff=1.6, flat=0.6):
        return one(size, seed, falloff, flat) * np.sqrt(1 - inner**2) + one(size, seed + 7000 * variant, falloff, flat) * inner
    return noise


def ground_block(kind, variant, density, winter):
    """A rectangle of 320 x 160 whose middle diamond is the block."""
    shape = (160 * density, 320 * density)
    x, z = ground.local(shape, density, (0, 0))
    edge = np.minimum(80 - np.abs(x), 80 - np.abs(z))
    inner = smooth(4, 34, edge)
    noise = lattice_noise(shape, density, inner, variant)
    return ground.paint(kind, noise, z + 80, list(ground.KINDS).index(kind), winter)


# What lies about: blades of grass (light, dark), flowers, stones, and how many of each.
LITTER = {
    "grass": (("#a3a854", "#465521"), ("#e9e4d2", "#e3c24a", "#d9d3e8"), "#9b917c", (38, 18, 3)),
    "mud": (("#8d8a4c", "#5a5a2c"), (), "#8d806a", (12, 0, 16)),
    "sand": (("#a9a060", "#7d7a40"), (), "#a3926d", (7, 0, 14)),
    "snow": (("#b3a67e", "#857a58"), (), "#a7abae", (9, 0, 4)),
}


def litter(image, entry):
    """Tufts, flowers and stones inside a block, so that open ground has something for the eye."""
    kind, d = entry.args["kind"], entry.density
    if kind not in LITTER:
        return image
    blades, flowers, stone, (tufts, blooms, stones) = LITTER[kind]
    dice = np.random.default_rng(entry.args["variant"] * 97 + len(kind))
    draw = ImageDraw.Draw(image)

    def spot():
        x, z = dice.uniform(-70, 70, 2)
        return (x - z + entry.w / 2) * d, ((x + z) / 2 + entry.h / 2) * d

    for _ in range(stones):
        x, y = spot()
        r = dice.uniform(0.7, 1.9) * d
        draw.ellipse((x - r + d * 0.6, y - r * 0.5 + d * 0.5, x + r + d * 0.8, y + r * 0.7 + d * 0.5), (74, 68, 44) if kind != "snow" else (150, 162, 178))
        tone = colour(stone) * dice.uniform(0.8, 1.15)
        draw.ellipse((x - r, y - r * 0.7, x + r, y + r * 0.6), tuple(int(min(1, v) * 255) for v in tone))
    for _ in range(tufts):
        x, y = spot()
        size = dice.uniform(2.2, 5.0) * d
        for k in range(dice.integers(5, 11)):
            lean, foot = dice.normal() * size * 0.35, dice.normal() * size * 0.30
            draw.line((x + foot, y, x + foot + lean, y - size * dice.uniform(0.6, 1.0)), blades[0] if k % 3 else blades[1], 1)
    for k in range(blooms):
        if k % 5 == 0:
            cx, cy = spot()
        x, y = cx + dice.normal() * 7 * d, cy + dice.normal() * 3.5 * d
        draw.rectangle((x, y, x + d * 0.5, y + d * 0.5), flowers[(k // 5) % len(flowers)])
    return image


def ground_tile(entry):
    d = entry.density
    rgb = ground_block(entry.args["kind"], entry.args["variant"], d, entry.args["winter"])
    # the diamond with its bleed, cut from the repeating surface
    W, H = round(entry.w * d), round(entry.h * d)
    ys = (np.arange(H) - (H - 160 * d) // 2) % (160 * d)
    xs = (np.arange(W) - d) % (320 * d)
    rgb = rgb[ys][:, xs]
    cx = np.abs((np.arange(W) + 0.5) / d - entry.w / 2)[None, :] / (entry.w / 2)
    cy = np.abs((np.arange(H) + 0.5) / d - entry.h / 2)[:, None] / (entry.h / 2)
    return litter(to_image(layer(rgb, ((cx + cy) <= 1.0).astype(float))), entry)


def lit(height, density, strength):
    """Light and shade of a relief: the sun stands to the left and in front."""
    gy, gx = np.gradient(height)
    return np.clip(1 + strength * density * (0.8 * gx - 0.9 * gy), 0.35, 1.7)[..., None]


def way(entry):
    d, arms = entry.density, entry.args["arms"]
    shape = (round(entry.h * d), round(entry.w * d))
    x, z = ground.local(shape, d, (0, 0))
    distance = roads.arms_distance(x, z, arms)
    # between two neighbouring arms the ground is road too
    for pair, sx, sz in (("bd", 1, -1), ("ac", -1, 1), ("cd", 1, 1), ("ab", -1, -1)):
        if all(a in arms for a in pair):
            near = np.hypot(16 - x * sx, 16 - z * sz)
            distance = np.where(near < 5, np.minimum(distance, 8), distance)
            if len(arms) > 2:
                distance = np.where((x * sx > 0) & (z * sz > 0), np.minimum(distance, 9), distance)
    # broad roads are made of pieces with three and four arms: the ruts run straight through
    ruts = None
    if len(arms) > 2:
        ruts = np.full(shape, 99.0) if len(arms) == 4 else np.abs(z) if "a" in arms and "d" in arms else np.abs(x)
    if "crossing" in entry.args:
        ruts = np.minimum(np.abs(x), np.abs(z))
    noise = roads.cell_noise(shape, d)
    rgb, cover = roads.surface(distance, noise, half=roads.WIDE if arms else 15, ruts=ruts, worn=1.0)
    if entry.args["winter"]:  # frozen slush, snow between the ruts and at the edges
        line = distance if ruts is None else ruts
        rut = np.exp(-((line - roads.WIDE * 0.5) / 2.6) ** 2)
        rgb = mix(rgb, colour("#a9a8a2"), 0.45 + 0.12 * np.clip(noise(8, 60, 1.3), -1, 1))
        snow = smooth(-0.1, 1.3, noise(7, 61, 1.4) - 1.5 * rut + 0.5) * 0.85
        rgb = mix(rgb, colour("#e1e7ee"), np.maximum(snow, smooth(8.5, 13, distance + noise(4, 62, 1.1))))
    inside = smooth(17.0, 16.2, np.maximum(np.abs(x), np.abs(z)))
    return to_image(layer(rgb, cover * inside))


def road_bit(entry):
    """A patch of road that hides the gap before an entrance."""
    d = entry.density
    shape = (round(entry.h * d), round(entry.w * d))
    x, z = ground.local(shape, d, (0, 0), unit=entry.w / 64)
    rgb, cover = roads.surface(np.hypot(x, z) * 0.8, roads.cell_noise(shape, d))
    return to_image(layer(rgb, cover))


def rail(entry):
    """One cell of railway that runs along x or z: ballast, sleepers, two rails."""
    d = entry.density
    shape = (round(entry.h * d), round(entry.w * d))
    x, z = ground.local(shape, d, (0, 0))
    along, across = (x, z) if entry.args["along"] == "x" else (z, x)
    noise = roads.cell_noise(shape, d)
    rgb = ground.tones(noise(2.2, 60, 0.7) * 0.8 + noise(12, 61, 1.3) * 0.4, "#5f584a", "#80785f", "#9c937b")
    sleepers = (np.abs((along / 6.4) % 1 - 0.5) < 0.26) & (np.abs(across) < 12.5)
    rgb = mix(rgb, colour("#4a3826") * (1 + 0.12 * noise(3, 62, 1.0)[..., None]), blur(sleepers.astype(float), 0.4) * 0.9)
    cover = smooth(16.5, 12.5, np.abs(across) + 0.9 * noise(4, 63, 1.1))
    if entry.args["winter"]:
        snow = smooth(0.1, 1.3, noise(4, 64, 1.2)) * 0.7 + smooth(10.5, 14, np.abs(across))
        rgb = mix(rgb, colour("#e1e7ee"), np.clip(snow, 0, 0.95))
    for side in (-8.5, 8.5):
        rgb = mix(rgb, colour("#2b2620"), np.exp(-((across - side - 1.1) / 0.9) ** 2) * 0.75)
        rgb = mix(rgb, colour("#b9b6ad"), np.exp(-((across - side) / 0.75) ** 2))
    return to_image(layer(np.clip(rgb, 0, 1), cover * smooth(16.9, 16.2, np.abs(along))))


def ditch(entry):
    """One cell of trench. The eye meets its far wall first and its floor deeper down; the near wall hides the rest."""
    d, mask = entry.density, entry.args["mask"]
    shape = (round(entry.h * d), round(entry.w * d))
    x, z = ground.local(shape, d, (0, -4))
    noise = roads.cell_noise(shape, d)
    steps = {1: (0, -1), 2: (1, 0), 4: (0, 1), 8: (-1, 0), 16: (1, -1), 32: (1, 1), 64: (-1, 1), 128: (-1, -1)}
    corners = [c for c, a, b in ((16, 1, 2), (32, 2, 4), (64, 4, 8), (128, 8, 1)) if mask & c and mask & a and mask & b]
    wide, half = bool(corners), 9.2
    deep = 15 if wide else 6
    rough = 0.7 * noise(6, 3, 1.3)

    def far(down):
        """Distance to the trench's middle line, for what lies so much lower than the ground."""
        px, pz = x - down, z - down
        distance = np.hypot(px, pz)
        for bit, (dx, dz) in steps.items():
            if mask & bit:
                distance = np.minimum(distance, roads.segment(px, pz, (0, 0), (dx * 32, dz * 32)))
        for corner in corners:  # an open pit
            dx, dz = steps[corner]
            distance = np.where((px * dx > 0) & (pz * dz > 0), np.minimum(distance, 2), distance)
        return distance

    distance = far(0) + rough
    rim = 2.6 * np.exp(-((distance - 11.3) / 1.9) ** 2) * (1 + 0.35 * noise(5, 21, 1.2))
    light = lit(blur(rim, 0.5 * d), d, 0.22)
    rgb = ground.tones(noise(10, 4, 1.3) * 0.6 + noise(2, 5, 0.8) * 0.6, "#6b5433", "#8a6f48", "#b0956a") * light

    depth = np.zeros(shape)  # how far down the eye gets: 1 is the floor
    for step in np.linspace(1 / 8, 1, 8):
        depth = np.where(far(deep * step) + rough < half, step, depth)
    wall = ground.tones(noise(2.2, 8, 0.9), "#64492c", "#7b5b39", "#8f7048")
    posts = np.abs(((x - z) / 9.0) % 1 - 0.5) < 0.07
    low = far(deep)
    floor = ground.tones(noise(3, 9, 1.0), "#261d13", "#31261a", "#3f3121")
    if wide:  # bare earth: the far slope lies in the sun, the floor in the near one's shade
        wall = ground.tones(noise(9, 8, 1.5, 1.6) * 0.7 + noise(2.4, 11, 1.0) * 0.5, "#6a4e30", "#84643f", "#a07c50")
        wall = wall * (1.08 - 0.5 * smooth(0.35, 1.05, depth))[..., None]
        floor = mix(floor, colour("#4b3a25"), smooth(-0.6, 1.6, noise(9, 10, 1.8)) * 0.8)
    else:
        wall = mix(wall, colour("#4d3822"), posts * 0.75) * (1.1 - 0.65 * smooth(0.1, 1, depth))[..., None]
        planks = (np.abs(((x + z) / 3.6) % 1 - 0.5) < 0.34) & (low < 3.6)
        floor = mix(floor, colour("#6f5839"), blur(planks.astype(float), 0.5) * 0.75)
    floor = floor * (0.65 + 0.35 * smooth(half, half - 5, low))[..., None]
    within = np.where((depth >= 1)[..., None], floor, wall)
    if entry.args["winter"]:
        rgb = mix(rgb, colour("#e9eef4") * light, smooth(-1.6, -0.2, noise(6, 7, 1.6)) * smooth(9.2, 11.0, distance))
        drift = 0.75 * smooth(-0.9, 1.1, noise(16, 8, 2.6)) if wide else 0.3 * smooth(0.2, 1.5, noise(12, 8, 2.0))
        within = mix(within, colour("#9fabbb" if wide else "#cfd8e2"), drift * (depth >= 1))
    rgb = mix(rgb, within, smooth(half + 0.5, half - 0.5, distance))
    cover = smooth(14.8, 12.2, distance + 0.8 * noise(3, 6, 1.0)) * smooth(16.9, 16.2, np.maximum(np.abs(x), np.abs(z)))
    return to_image(layer(np.clip(rgb, 0, 1), cover))


def pit(shape, density, cx, cy, radius, seed):
    """Height and burn of one shell hole, flattened as seen on the map."""
    ys, xs = np.mgrid[0:shape[0], 0:shape[1]] / density
    angle = np.arctan2((ys - cy) * 2, xs - cx)
    wobble = 1 + 0.07 * np.sin(3 * angle + seed) + 0.05 * np.sin(7 * angle + 2 * seed)
    r = np.hypot(xs - cx, (ys - cy) * 2) / radius / wobble
    height = radius * (0.20 * np.exp(-((r - 0.72) / 0.16) ** 2) - 0.42 * smooth(0.68, 0.1, r))
    return height, r


def holes(w, h, d, pits, seed):
    shape = (round(h * d), round(w * d))
    height, near = np.zeros(shape), np.full(shape, 9.0)
    for cx, cy, radius in pits:
        one, r = pit(shape, d, cx, cy, radius, seed + cx)
        height += one
        near = np.minimum(near, r)
    noise = ground.free_noise(shape, d)
    height = height + 0.5 * noise(7, seed + 3, 1.2)
    rgb = ground.tones(noise(14, seed + 4, 1.3) * 0.6 + noise(2.4, seed + 5, 0.9) * 0.6, "#57432b", "#6f5738", "#8d7350")
    rgb = mix(rgb, colour("#2c241b"), smooth(0.62, 0.1, near) * 0.7)
    rgb = np.clip(rgb * lit(blur(height, 0.6 * d), d, 0.16), 0, 1)
    rays = near + 0.16 * noise(9, seed + 6, 1.2) + 0.05 * noise(3, seed + 7, 1.0)
    return layer(rgb, smooth(1.12, 0.78, rays))


def crater(entry):
    return to_image(holes(entry.w, entry.h, entry.density, [(entry.w / 2, entry.h / 2, entry.w * 0.43)], 5))


def soft(entry):
    """A block of 5 x 5 cells of ground that runs out softly over its neighbours, where two kinds meet."""
    kind, d = entry.args["kind"], entry.density
    shape = (round(entry.h * d), round(entry.w * d))
    noise = ground.free_noise(shape, d)
    x, z = ground.local(shape, d, (0, 0))
    x, z = np.abs(x), np.abs(z)
    out = np.where((x > 72) & (z > 72), 72 + np.hypot(x - 72, z - 72), np.maximum(x, z))  # round corners
    if kind in ("water", "bank", "surf"):  # bays and tongues, no crumbs
        out = out + 4 * np.clip(noise(60, 31, 3.2), -1.5, 1.5) + np.clip(noise(17, 32, 3.0), -2, 2)
        edge = 90  # at least 80, or the next block of water would begin beyond a gap
        if kind == "water":
            cover = smooth(edge + 1, edge - 2, out)
            return to_image(layer(ground.paint(kind, noise, None, 2), cover))
        # Under the water's edge: shallows, which let the ground through, and a strip of wet ground beyond them.
        ragged = out + 2.5 * noise(14, 35, 2.0)
        wet = 0.62 * smooth(edge + (17 if kind == "surf" else 11), edge + 3, ragged)
        shallow = smooth(edge + 3.5, edge + 0.5, out)
        damp, sea = ("#6b5a3a", "#7fa39c") if kind == "surf" else ("#4a4029", "#56737a")
        rgb, cover = mix(colour(damp), colour(sea), shallow[..., None]), np.maximum(wet, 0.9 * shallow)
        if kind == "surf":  # the last thin tongue of a wave
            foam = np.exp(-((out - edge - 4 + 0.9 * noise(30, 37, 3.0)) / 1.5) ** 2) * smooth(-1.2, 0.2, noise(40, 38, 2.4))
            foam *= smooth(84, 72, np.minimum(x, z))  # round the corner the next block has its own
            rgb, cover = mix(rgb, colour("#eef2ea"), foam), np.maximum(cover, 0.9 * foam)
        return to_image(layer(rgb, cover))
    out = out + 9 * noise(60, 31, 2.0) + 4 * noise(14, 32, 1.3)
    furrows = ground.local(shape, d, (0, 0))[1] if kind == "field" else None
    return to_image(layer(ground.paint(kind, noise, furrows, 2, entry.args["winter"]), smooth(132, 82, out)))


def patch(entry):
    kind, seed, d, w, h = entry.args["kind"], 50 + entry.args["seed"], entry.density, entry.w, entry.h
    shape = (round(h * d), round(w * d))
    noise = ground.free_noise(shape, d)
    if kind == "craters":
        dice = np.random.default_rng(seed)
        pits = [(w * (0.2 + 0.6 * dice.random()), h * (0.25 + 0.5 * dice.random()), w * (0.06 + 0.08 * dice.random())) for _ in range(7)]
        return to_image(holes(w, h, d, pits, seed))
    if kind == "ford":  # a block of 5 x 5 cells of a river, so shallow that the ground and its ruts show through
        out = np.maximum(*np.abs(ground.local(shape, d, (0, 0)))) + 4 * np.clip(noise(60, 31, 3.2), -1.5, 1.5)
        return to_image(layer(ground.paint("water", noise, seed=2), 0.62 * smooth(92, 82, out)))
    ys, xs = np.mgrid[0:shape[0], 0:shape[1]] / d
    r = np.hypot((xs - w / 2) / (w / 2), (ys - h / 2) / (h / 2))
    if kind == "field":  # a ploughed field keeps to the map's lines
        x, z = ground.local(shape, d, (0, 0))
        r = np.maximum(np.abs(x), np.abs(z)) / (w / 4)
        r = r + 0.02 * noise(30, seed, 1.6) + 0.012 * noise(4, seed + 1, 1.0)
        rgb = ground.paint("field", noise, z, 1, entry.args["winter"])
        return to_image(layer(rgb, smooth(0.97, 0.93, r)))
    if kind == "water":
        r = r + 0.09 * noise(w * 0.35, seed, 3.2) + 0.008 * noise(14, seed + 1, 2.6)
    else:
        r = r + 0.09 * noise(w * 0.3, seed, 2.5) + 0.022 * noise(9, seed + 1, 1.2)
    r = np.maximum(r, 1.05 - 0.3 * smooth(0, 16, np.minimum(np.minimum(xs, w - xs), np.minimum(ys, h - ys))) - 0.75 * smooth(4, 40, np.minimum(np.minimum(xs, w - xs), 2 * np.minimum(ys, h - ys))))
    if kind == "water":
        rgb = ground.paint("water", noise, seed=5)
        deep = smooth(0.72, 0.45, r)
        rgb = mix(mix(colour("#56737a"), rgb, smooth(0.78, 0.71, r)), rgb * 0.9, deep)
        bank = mix(colour("#4a4029"), ground.paint("mud", noise, seed=2), smooth(0.775, 0.83, r))
        rgb = mix(rgb, bank, smooth(0.765, 0.78, r))
        reeds = smooth(0.9, 1.8, noise(4, seed + 5, 0.9, 2.6)) * np.exp(-((r - 0.83) / 0.05) ** 2)
        rgb = mix(rgb, colour("#5d6a2c"), reeds * 0.9)
        return to_image(layer(rgb, smooth(0.97, 0.84, r)))
    cover = smooth(0.95, 0.45, r)
    if kind in ("mud", "snow"):
        rgb = ground.paint(kind, noise, seed=2, winter=entry.args["winter"])
        cover = smooth(0.9, 0.62, r)
    elif kind == "dry":
        rgb = ground.tones(noise(30, seed + 2, 1.5) * 0.5 + noise(2.4, seed + 3, 0.7, 2.4) * 0.6, "#857a42", "#a2955a", "#bcae74")
        cover *= 0.8
    else:
        rgb = ground.tones(noise(24, seed + 2, 1.5) * 0.5 + noise(2.6, seed + 3, 0.7, 2.6) * 0.7, "#425424", "#53672b", "#6d7f37")
        cover *= 0.8
    if kind == "flowers":
        rgb = rgb * 1.1
        dice = np.random.default_rng(seed)
        for _ in range(420):
            cx, cy = dice.random() * w, dice.random() * h
            if np.hypot(cx / w - 0.5, cy / h - 0.5) < 0.36:
                tone = colour(dice.choice(["#e8e2cf", "#d9b53c", "#b8402c", "#e3d98d"]))
                y0, x0 = int(cy * d), int(cx * d)
                rgb[y0:y0 + d, x0:x0 + d + 1] = tone
        cover = np.maximum(cover, 0)
    return to_image(layer(np.clip(rgb, 0, 1), cover))


def slope(entry):
    """Two cells of a hill's lower edge, along x or y. It fades, so that the next piece continues it."""
    d, winter, seed = entry.density, entry.args["winter"], 80 + entry.args["seed"]
    shape = (round(entry.h * d), round(entry.w * d))
    x, z = ground.local(shape, d, (0, 0))
    down, along = (z, x) if entry.args["along"] == "x" else (x, z)
    noise = ground.free_noise(shape, d)
    down = down - 8 + 4 * noise(40, seed, 2.5) + 1.5 * noise(7, seed + 3, 1.4)
    face = smooth(-20, 4, down) * smooth(24, 10, down) * (0.28 if entry.args["along"] == "x" else 0.44)
    crest = 0.36 * np.exp(-((down + 21) / 6) ** 2)
    dark, light = ("#71839a", "#ffffff") if winter else ("#1f2210", "#d3d08c")
    rgb = mix(colour(dark), colour(light), (crest / (crest + face + 1e-6))[..., None])
    return to_image(layer(rgb, np.maximum(face, crest) * smooth(64, 0, np.abs(along))))


def crests(entry):
    """Light on small waves, laid over water that is to move."""
    d, w, h = entry.density, entry.w, entry.h
    shape = (round(h * d), round(w * d))
    ys, xs = np.mgrid[0:shape[0], 0:shape[1]] / d
    inside = smooth(1, 0.35, np.hypot((xs - w / 2) / (w / 2), (ys - h / 2) / (h / 2)))
    noise = ground.free_noise(shape, d)
    waves = smooth(0.5, 2.0, noise(16, 71, 2.6, 0.22))
    return to_image(layer(colour("#cfe2e6"), np.clip(waves, 0, 1) * inside * 0.8))


def clear(entry):
    return Image.new("RGBA", (round(entry.w * entry.density), round(entry.h * entry.density)))


def sources(entry):
    here = Path(__file__)
    return [here, here.with_name("ground.py"), here.with_name("roads.py")]
