"""Explosions, fire, smoke, sparks and lights, frame by frame."""
import math

import numpy as np
from PIL import Image, ImageDraw

from .noise import blur, colour, field, layer, mix, over, smooth, to_image

FIRE = np.array([colour(c) for c in ("#200a06", "#6e1c0a", "#c8430f", "#f58a1f", "#ffc94a", "#fff0b0", "#fffdf0")])


def blaze(t):
    """Colour of glowing gas, from dark red to white."""
    t = np.clip(t, 0, 0.9999) * (len(FIRE) - 1)
    i = t.astype(int)
    return mix(FIRE[i], FIRE[np.minimum(i + 1, len(FIRE) - 1)], (t - i)[..., None])


def ends(frames, size):
    """Fades everything out before the border, so that no effect is cut off."""
    h, w = frames[0].shape[:2]
    ys, xs = np.mgrid[0:h, 0:w]
    rim = smooth(0, max(3, min(w, h) * 0.07), np.minimum(np.minimum(xs, w - 1 - xs), np.minimum(ys, h - 1 - ys)))
    out = []
    for f in frames:
        f = f.copy()
        f[..., 3] *= rim
        im = to_image(f)
        out.append(im if im.size == size else im.resize(size, Image.BICUBIC))
    return out


class Chips:
    """Sparks, stones and clods that fly, fall and fade; drawn as short streaks."""

    def __init__(self, n, x, y, speed, seed, up=0.7, gravity=0.12, life=(8, 26), spread=math.pi, heading=-math.pi / 2):
        r = np.random.default_rng(seed)
        a = heading + (r.random(n) * 2 - 1) * spread
        s = speed * (0.3 + 0.7 * r.random(n) ** 1.5)
        self.x, self.y = np.full(n, float(x)), np.full(n, float(y))
        self.u, self.v = np.cos(a) * s, np.sin(a) * s * up
        self.age, self.life = np.zeros(n), r.uniform(*life, n)
        self.size, self.gravity = r.uniform(0.5, 1.4, n), gravity

    def step(self, drag=0.965):
        self.x += self.u
        self.y += self.v
        self.v = self.v * drag + self.gravity
        self.u *= drag
        self.age += 1

    def draw(self, w, h, hot, cold, size=1.0, trail=1.2):
        k = 3
        im = Image.new("RGBA", (w * k, h * k))
        dr = ImageDraw.Draw(im)
        for i in range(len(self.x)):
            t = self.age[i] / self.life[i]
            if t < 1:
                c = mix(colour(hot), colour(cold), t)
                fill = tuple(int(v * 255) for v in c) + (int(255 * min(1, 2.2 * (1 - t))),)
                x, y = self.x[i] * k, self.y[i] * k
                dr.line([(x, y), (x - self.u[i] * trail * k, y - self.v[i] * trail * k)], fill, max(1, round(self.size[i] * size * k)))
        return np.asarray(im.resize((w, h), Image.BOX)).astype(float) / 255


BALL = 72


def balls():
    """Some round billows: how dense, how bright and how hot each point is."""
    out = []
    ys, xs = (np.mgrid[0:BALL, 0:BALL] + 0.5) / BALL * 2 - 1
    r = np.hypot(xs, ys)
    for seed in range(12):
        n = field((BALL, BALL), BALL * 0.42, 700 + seed, 1.7)
        fine = field((BALL, BALL), BALL * 0.14, 800 + seed, 1.3)
        height = np.sqrt(np.clip(1 - r**2, 0, 1)) * 1.2 + 0.13 * n + 0.012 * fine
        gy, gx = np.gradient(blur(height, 1.0) * BALL / 7)
        light = np.clip(0.46 + 0.50 * gx + 0.58 * gy, 0, 1)
        out.append(np.stack([smooth(1.0, 0.38, r + 0.12 * n + 0.03 * fine), light, 0.5 + 0.22 * n + 0.10 * fine], 2))
    return out


class Cloud:
    """Billows that fly apart, swell, cool and thin out."""

    def __init__(self, w, h, seed):
        self.w, self.h = w, h
        self.dice = np.random.default_rng(seed)
        self.kinds = balls()
        self.parts = []

    def add(self, x, y, u, v, size, swell, heat, life, tone, born=0.0, dense=0.95, cool=4.0, lift=0.0, drag=0.9):
        """Speeds in pixels, ages in frames; `swell` is the size at the end over that at the start."""
        d = self.dice
        picture = self.kinds[d.integers(len(self.kinds))]
        self.parts.append(dict(x=x, y=y, u=u, v=v, size=size, swell=swell, heat=heat, life=life, tone=[colour(t) for t in tone],
                               born=born, dense=dense, cool=cool, lift=lift, drag=drag, picture=Image.fromarray((np.clip(picture, 0, 1) * 255).astype(np.uint8), "RGB"), age=-born))

    def step(self):
        for p in self.parts:
            p["age"] += 1
            if p["age"] > 0:
                p["x"] += p["u"]
                p["y"] += p["v"]
                p["u"] *= p["drag"]
                p["v"] = p["v"] * p["drag"] - p["lift"]

    def draw(self):
        out = np.zeros((self.h, self.w, 4))  # colour multiplied by alpha
        for p in self.parts:
            t = p["age"] / p["life"]
            if not 0 <= t < 1:
                continue
            size = p["size"] * (1 + (p["swell"] - 1) * (1 - (1 - t) ** 2.2))
            n = max(3, round(size * 2))
            x0, y0 = round(p["x"] - n / 2), round(p["y"] - n / 2)
            a, b, c, e = max(0, x0), max(0, y0), min(self.w, x0 + n), min(self.h, y0 + n)
            if a >= c or b >= e:
                continue
            tex = np.asarray(p["picture"].resize((n, n), Image.BILINEAR)).astype(float)[b - y0:e - y0, a - x0:c - x0] / 255
            alpha = tex[..., 0] * p["dense"] * smooth(1.0, 0.28, t)
            light = tex[..., 1]
            dark, middle, bright = p["tone"]
            rgb = mix(dark, middle, np.clip(light * 2, 0, 1)[..., None])
            rgb = mix(rgb, bright, np.clip(light * 2 - 1, 0, 1)[..., None])
            hot = p["heat"] * math.exp(-t * p["cool"]) * (0.55 + 0.9 * tex[..., 2])
            rgb = mix(rgb, blaze(hot * 0.93 + 0.05), smooth(0.18, 0.50, hot)[..., None])
            part = out[b:e, a:c]
            part[..., :3] = part[..., :3] * (1 - alpha[..., None]) + rgb * alpha[..., None]
            part[..., 3] = part[..., 3] * (1 - alpha) + alpha
        out[..., :3] /= np.maximum(out[..., 3:], 1e-4)
        return out

    def film(self, frames):
        """Lets the billows move, and takes a picture after each step."""
        pictures = []
        for _ in range(frames):
            self.step()
            pictures.append(self.draw())
        return ends(pictures, (self.w, self.h))


SOOT = ("#1b1815", "#4b443c", "#8d8375")
EARTH = ("#33271a", "#66523a", "#a48d6b")
DUST = ("#6b5c47", "#9a8a70", "#cfc1a5")
WHITE = ("#6a665e", "#b0aaa0", "#efebe2")


def explosion(entry, seed, low=0.5, size=1.0, ground=True, earth=0, sparks=0, fireball=30, column=0, tone=SOOT, cool=4.2):
    """A ball of fire that turns to smoke; `low` is the height of its middle in the picture."""
    n, (w, h) = len(entry.names), entry.pixels
    m = min(w, h) * size
    cx, cy = w / 2, h * low
    cloud = Cloud(w, h, seed)
    dice = cloud.dice
    frame = 32 / n  # speeds are tuned for 32 frames
    for _ in range(fireball // 3):  # dust that creeps along the ground comes first, so it lies behind
        if ground:
            a = dice.uniform(0, 2 * math.pi)
            s = m * dice.uniform(0.018, 0.045) * frame
            cloud.add(cx, cy + m * 0.05, math.cos(a) * s * 1.5, math.sin(a) * s * 0.6, m * 0.07, 2.3, 0.25, n * dice.uniform(0.6, 1.0), EARTH if earth else tone, dense=0.6)
    for _ in range(column):  # earth and smoke thrown up
        a = -math.pi / 2 + dice.normal() * 0.42
        s = m * dice.uniform(0.03, 0.085) * frame
        cloud.add(cx, cy, math.cos(a) * s, math.sin(a) * s, m * dice.uniform(0.035, 0.07), 2.0, 0.5, n * dice.uniform(0.5, 0.95), EARTH if earth else tone, dense=0.85, cool=9, drag=1 - 0.10 * frame, lift=-m * 0.0011 * frame**2)
    for k in range(fireball):
        a = dice.uniform(0, 2 * math.pi)
        far = dice.random() ** 0.6
        s = m * 0.034 * far * frame * (1 + 0.45 * math.sin(3 * a + seed) * math.sin(2 * a + 2 * seed))
        up = 0.75 if ground and math.sin(a) > 0 else 1.0
        cloud.add(cx + math.cos(a) * far * m * 0.04, cy + math.sin(a) * far * m * 0.03, math.cos(a) * s, math.sin(a) * s * up, m * dice.uniform(0.085, 0.13), dice.uniform(1.7, 2.3),
                  dice.uniform(0.85, 1.15), n * dice.uniform(0.62, 1.0), tone, born=0 if k % 3 else dice.uniform(0, n * 0.08), cool=cool * dice.uniform(0.8, 1.3), lift=m * 0.0007 * frame**2, drag=1 - 0.11 * frame)
    chips = Chips(earth, cx, cy, m * 0.062 * frame, seed + 1, gravity=m * 0.0024 * frame**2, life=(n * 0.35, n * 0.8), spread=1.0) if earth else None
    stars = Chips(sparks, cx, cy, m * 0.075 * frame, seed + 2, gravity=m * 0.001 * frame**2, life=(n * 0.12, n * 0.5), spread=math.pi if not ground else 1.9) if sparks else None
    ys, xs = np.mgrid[0:h, 0:w]
    frames = []
    for i in range(n):
        cloud.step()
        one = cloud.draw()
        if chips:
            chips.step(0.985)
            one = over(one, chips.draw(w, h, "#4a3a28", "#5d4a33", 1.5 * m / 200, 0.7))
        if stars:
            stars.step(0.95)
            one = over(one, stars.draw(w, h, "#fff6d0", "#f0701c", 1.1 * m / 200, 1.5))
        t = i / n
        if t < 0.13:  # the flash
            flash = np.clip(1 - np.hypot(xs - cx, ys - cy) / min(m * (0.34 + 1.4 * t), (h - cy) * 0.98), 0, 1) ** 1.2
            one = over(one, layer(colour("#fff3cf"), flash * (1 - t / 0.13) ** 0.7))
        frames.append(one)
    return ends(frames, (w, h))


def exp2(entry):
    return explosion(entry, 3, 0.68, 0.95, earth=70, sparks=30, fireball=22, column=22, cool=4.2)


def exp7(entry):
    return explosion(entry, 5, 0.58, 0.98, earth=50, sparks=110, fireball=50, column=10, cool=3.0)


def expl4(entry):
    return explosion(entry, 8, 0.5, 1.02, ground=False, sparks=90, fireball=54, cool=2.8)


def expl5(entry):
    return explosion(entry, 9, 0.70, 1.0, sparks=40, fireball=34, column=16, cool=3.0)


def exp1(entry):
    return explosion(entry, 12, 0.62, 1.0, sparks=20, fireball=24)


def expl3(entry):
    return explosion(entry, 14, 0.72, 1.0, earth=40, fireball=12, column=34)


def sample(noise, u, v):
    """Looks up a repeating noise field with smooth steps; u and v count whole fields."""
    h, w = noise.shape
    x, y = (u % 1) * w, (v % 1) * h
    i, j = x.astype(int) % w, y.astype(int) % h
    fx, fy = x - np.floor(x), y - np.floor(y)
    i1, j1 = (i + 1) % w, (j + 1) % h
    return (noise[j, i] * (1 - fx) + noise[j, i1] * fx) * (1 - fy) + (noise[j1, i] * (1 - fx) + noise[j1, i1] * fx) * fy


class Plume:
    """Coordinates of something that rises from the middle of a picture's foot and widens; shapes grow with it."""

    def __init__(self, w, h, foot, spread, base=0.96, lean=0.0):
        ys, xs = np.mgrid[0:h, 0:w] + 0.5
        self.up = np.clip((h * base - ys) / (h * base), 0, 1)
        self.below = ys > h * base
        self.width = foot + (spread - foot) * self.up**0.8
        self.across = ((xs - w / 2) / (w / 2) - lean * self.up**1.5) / self.width
        k = (spread - foot) / foot
        self.along = np.log1p(k * self.up) / math.log1p(k) * (h / w) * 0.9 / math.sqrt(spread * foot * 4)

    def noise(self, field_, i, n, laps, size=1.0):
        """Noise that has risen by `laps` whole fields after n frames."""
        return sample(field_, self.across * 0.22 / size + 0.5, -self.along * 0.42 / size + laps * -i / n * -1)


class Column:
    """An endless plume of billows. All move by the same rule at different times, so the cycle closes by itself."""

    def __init__(self, w, h, seed, count, foot, top, base, height, lean, tone, dense, wobble=0.05):
        self.cloud = Cloud(w, h, seed)
        self.rule = (w, h, foot, top, base, height, lean, wobble)
        self.phase = [(k + 0.35 * self.cloud.dice.random()) / count for k in range(count)]
        self.side = self.cloud.dice.normal(size=count)
        for _ in range(count):
            self.cloud.add(0, 0, 0, 0, 1, 1, 0, 1, tone, dense=dense)

    def draw(self, i, n):
        w, h, foot, top, base, height, lean, wobble = self.rule
        for p, phase, side in zip(self.cloud.parts, self.phase, self.side):
            t = (i / n + phase) % 1
            rise = t**0.9
            p["age"] = 0.25 + 0.75 * t  # the thinning begins half way
            p["size"] = w * (foot + (top - foot) * t**0.8) * smooth(-0.05, 0.10, t)
            p["x"] = w / 2 + w * (lean * rise**1.6 + wobble * side * (0.3 + rise))
            p["y"] = h * (base - height * rise)
        self.cloud.parts, self.phase, self.side = (list(v) for v in zip(*sorted(
            zip(self.cloud.parts, self.phase, self.side), key=lambda q: -((i / n + q[1]) % 1))))
        return self.cloud.draw()


def flame_layer(p, i, n, big, small, height, laps=1):
    y = p.up / height
    f = p.noise(big, i, n, laps) * 0.70 + p.noise(small, i, n, laps * 2, 0.55) * 0.26
    t = 1.22 - np.abs(p.across) ** 1.7 * (1.15 + 0.8 * smooth(0.10, 0.0, p.up)) - y**0.9 * 1.15 + f * (0.12 + 0.46 * np.clip(y, 0, 1))
    t = np.where(p.below, 0, t * smooth(0, 0.045, p.up))
    return layer(blaze(np.clip(t, 0, 1.05) * 0.88), smooth(0.08, 0.42, t))


def fire(entry):
    n, (w, h) = len(entry.names), entry.pixels
    big, small = field((128, 128), 52, 21, 2.2, 0.40), field((128, 128), 40, 22, 1.9, 0.45)
    smoke = Column(w, h, 24, 26, 0.13, 0.30, 0.80, 0.62, 0.10, ("#14110f", "#38332e", "#6d665c"), 0.62)
    flames, tongue = Plume(w, h, 0.62, 0.58, 0.955), Plume(w, h, 0.34, 0.40, 0.94)
    frames = []
    for i in range(n):
        out = smoke.draw(i, n)
        out = over(out, flame_layer(tongue, i + 9, n, small, big, 0.50))
        frames.append(over(out, flame_layer(flames, i, n, big, small, 0.40)))
    return ends(frames, (w, h))


def smoke1(entry):
    n, (w, h) = len(entry.names), entry.pixels
    smoke = Column(w, h, 27, 17, 0.13, 0.36, 0.955, 0.78, 0.08, ("#57524a", "#9a9387", "#d9d3c7"), 0.62, 0.07)
    return ends([smoke.draw(i, n) for i in range(n)], (w, h))


def firegun_par(entry):
    """A jet of burning oil; its root is the middle of the bottom edge."""
    n, (w, h) = len(entry.names), entry.pixels
    ys, xs = np.mgrid[0:h, 0:w]
    up = 1 - (ys + 0.5) / h
    rough = field((h, 64), 40, 31, 2.1, 0.5)[:, :w]
    fine = field((h, 64), 18, 32, 1.8, 0.5)[:, :w]
    frames = []
    for i in range(n):
        shift = i / n * h
        a = np.roll(rough, -round(shift), 0) + 0.6 * np.roll(fine, -round(2 * shift) % h, 0)
        width = (0.10 + 0.85 * up**0.75) * smooth(1.02, 0.72, up)
        across = np.abs((xs + 0.5) / w * 2 - 1 + 0.10 * up * np.sin(7 * up - 2 * math.pi * i / n)) / np.maximum(width, 0.02)
        t = np.clip(1.12 - across**1.6 - 0.35 * up + 0.24 * a * (0.3 + up), 0, 1.2)
        frames.append(layer(blaze(t * 0.95), smooth(0.10, 0.42, t)))
    return [to_image(f) for f in frames]


def shot_cloud(entry):
    n, (w, h) = len(entry.names), entry.pixels
    cloud = Cloud(w, h, 41)
    for k in range(13):
        a, far = cloud.dice.uniform(0, 2 * math.pi), cloud.dice.random() ** 0.5
        s = w * 0.040 * far
        cloud.add(w / 2, h / 2, math.cos(a) * s, math.sin(a) * s, w * 0.14, 1.9, 0.55 if k % 4 == 0 else 0, n * cloud.dice.uniform(0.7, 1.05), WHITE, dense=0.72, cool=11, drag=0.82, lift=w * 0.0006)
    return cloud.film(n)


def bm13_expl(entry):
    """Dust and smoke that a salvo of rockets throws back over the ground."""
    n, (w, h) = len(entry.names), entry.pixels
    cloud = Cloud(w, h, 43)
    for k in range(64):
        a = cloud.dice.uniform(0, 2 * math.pi)
        s = w * cloud.dice.uniform(0.006, 0.021)
        cloud.add(w / 2, h * 0.60, math.cos(a) * s, math.sin(a) * s * 0.5, w * cloud.dice.uniform(0.045, 0.075), 2.7, 0.95 if k % 4 == 0 else 0, n * cloud.dice.uniform(0.35, 0.6), DUST,
                  born=k / 64 * n * 0.42, dense=0.75, cool=12, drag=0.955, lift=w * 0.00022)
    return cloud.film(n)


def muzzle(entry, x, y, length, seed, smoke):
    """A flash that leaves a muzzle at (x, y) towards the right."""
    d, n, (w, h) = entry.density, len(entry.names), entry.pixels
    ys, xs = np.mgrid[0:h, 0:w] + 0.5
    frames = []
    for i in range(n):
        t = i / (n - 1)
        bright = max(0.0, 1 - t * 1.9)
        noise = field((h, w), 9 * d, seed + i, 1.4)
        u, v = (xs / d - x) / length, (ys / d - y) / length
        out = np.zeros((h, w, 4))
        if smoke:
            r = np.hypot(u - 0.25 - 0.35 * t, v + 0.10 * t) / (0.22 + 0.42 * t)
            a = smooth(1.15, 0.3, r + 0.25 * noise) * 0.62 * smooth(1.0, 0.35, t) * smooth(0, 0.15, t)
            out = layer(mix(colour("#7b7468"), colour("#cfc8ba"), np.clip(0.5 + 0.3 * noise - 0.5 * v, 0, 1)[..., None]), a)
        if bright > 0:
            reach = 0.55 + 0.5 * math.sin(min(1, t * 3 + 0.45) * math.pi / 2)
            tongue = smooth(1, 0, np.abs(v) / (0.035 + 0.20 * np.clip(u / reach, 0, 1) ** 0.6 * smooth(1, 0.25, u / reach))) * smooth(-0.03, 0.04, u) * smooth(reach, reach * 0.4, u)
            ball = np.clip(1 - np.hypot(u - 0.13, v) / 0.24, 0, 1) ** 0.8
            spikes = np.zeros((h, w))
            for a in (0.62, -0.62, 1.25, -1.25):
                p, q = u * math.cos(a) + v * math.sin(a), -u * math.sin(a) + v * math.cos(a)
                spikes = np.maximum(spikes, smooth(0.05, 0, np.abs(q)) * smooth(0.52, 0.05, p) * (p > 0))
            f = np.clip((np.maximum(tongue * 1.15, ball) + 0.6 * spikes) * (0.9 + 0.16 * noise), 0, 1.1) * bright**0.5
            out = over(out, layer(blaze(f * 0.97), smooth(0.08, 0.42, f)))
        frames.append(to_image(out))
    return frames


def shot1(entry):
    return muzzle(entry, 25, 26, 37, 51, True)


def shot2(entry):
    frames = muzzle(entry, 18, 17.5, 30, 61, False)
    # frames 5 to 7 are the short flash of small arms, 3 the glow behind a rocket
    short = muzzle(entry, 18, 17.5, 19, 71, False)
    return frames[:4] + [short[0], short[1], short[3]] + [short[4]]


def metal(entry):
    d, n, (w, h) = entry.density, len(entry.names), entry.pixels
    chips = Chips(95, w / 2, h / 2, w * 0.085, 81, up=0.9, gravity=0.25, life=(4, 8))
    frames = []
    for i in range(n):
        chips.step(0.86)
        one = chips.draw(w, h, "#fffbe0", "#f38a2a", 1.25 * d, 1.5)
        ys, xs = np.mgrid[0:h, 0:w]
        r = np.hypot(xs - w / 2, ys - h / 2) / (w * 0.16)
        one = over(layer(colour("#ffd88a"), np.clip(1 - r, 0, 1) ** 1.2 * (1 - i / n)), one)
        frames.append(to_image(one))
    return frames


def pulemet(entry):
    """A burst of bullets across a wall: one puff after the other."""
    d, n, (w, h) = entry.density, len(entry.names), entry.pixels
    dice = np.random.default_rng(91)
    hits = [(w * (0.16 + 0.68 * k / 8 + 0.04 * dice.random()), h * (0.35 + 0.3 * dice.random()), k) for k in range(9)]
    chips = [Chips(14, x, y, w * 0.03, 92 + k, gravity=0.5, life=(4, 9)) for x, y, k in hits]
    ys, xs = np.mgrid[0:h, 0:w]
    noise = field((h, w), 26 * d, 93, 1.5)
    frames = []
    for i in range(n):
        out = np.zeros((h, w, 4))
        for (x, y, k), c in zip(hits, chips):
            t = (i - k * 0.7) / 7
            if 0 <= t < 1:
                r = np.hypot(xs - x, ys - y + 12 * t) / (w * (0.035 + 0.075 * t**0.6))
                out = over(out, layer(mix(colour("#8a7f70"), colour("#d6ccba"), np.clip(0.5 + 0.3 * noise, 0, 1)[..., None]), smooth(1.2, 0.2, r + 0.28 * noise) * 0.85 * (1 - t)))
                c.step(0.9)
                out = over(out, c.draw(w, h, "#fff0b8", "#a5512a", 2.0, 1.3))
                if t < 0.16:
                    out = over(out, layer(colour("#fff1bd"), np.clip(1 - r * 0.9, 0, 1)))
        frames.append(out)
    return ends(frames, (w, h))


def ship_par_add(entry):
    """White water behind a ship that heads for the top edge; it flows down once in a cycle."""
    n, (w, h) = len(entry.names), entry.pixels
    ys, xs = np.mgrid[0:h, 0:w] + 0.5
    down, side = ys / h, np.abs(xs / w * 2 - 1)
    foam = field((h, 72), 34, 95, 2.0, 0.6)[:, :w]
    fine = field((h, 72), 12, 96, 1.7, 0.7)[:, :w]
    frames = []
    for i in range(n):
        a = np.roll(foam, round(i / n * h), 0) + 0.7 * np.roll(fine, round(2 * i / n * h) % h, 0)
        bow = np.exp(-((side - 0.16 - 0.72 * down) / (0.05 + 0.10 * down)) ** 2)
        middle = smooth(0.30 + 0.25 * down, 0.05, side) * 0.75
        f = np.clip((bow + middle) * (0.45 + 0.42 * a), 0, 1) * smooth(1.0, 0.25, down) * smooth(0, 0.05, down)
        f *= smooth(1.0, 0.9, side)
        frames.append(to_image(f[..., None] * np.array([0.66, 0.80, 0.86]) * 0.95))
    return frames


def star(w, h, x, y, r, rays, turn, sharp=26):
    """Brightness of a sparkle."""
    ys, xs = np.mgrid[0:h, 0:w] + 0.5
    dx, dy = xs - x, ys - y
    dist = np.hypot(dx, dy) / r
    a = np.arctan2(dy, dx) - turn
    return np.exp(-dist * 7) * 1.2 + np.abs(np.cos(a * rays / 2)) ** sharp * np.clip(1 - dist, 0, 1) ** 2 * 0.9


def vs(entry):
    n, (w, h) = len(entry.names), entry.pixels
    frames = []
    for i in range(n):
        t = 2 * math.pi * i / n
        f = star(w, h, w / 2, h / 2, w * (0.46 + 0.03 * math.sin(t)), 4, 0.12 * math.sin(t), 60)
        f += star(w, h, w / 2, h / 2, w * (0.34 + 0.05 * math.sin(2 * t)), 6, i / n * math.pi / 3, 40) * 0.7
        f += star(w, h, w / 2, h / 2, w * (0.30 + 0.05 * math.cos(t)), 10, -i / n * math.pi / 5, 30) * 0.4
        f = np.clip(f, 0, 1.6)
        frames.append(to_image(np.stack([f, f**2.2 * 0.50, f**2.6 * 0.42], 2)))
    return frames


def box_light2_add(entry):
    """Rays that fan upwards from the middle of the bottom edge; turquoise, to be turned to other colours."""
    n, (w, h) = len(entry.names), entry.pixels
    ys, xs = np.mgrid[0:h, 0:w] + 0.5
    dx, dy = xs - w / 2, h - ys
    a, r = np.arctan2(dy, dx), np.hypot(dx, dy) / (w / 2)
    frames = []
    for i in range(n):
        t = 2 * math.pi * i / n
        rays = 0.5 + 0.24 * np.sin(17 * a + t) + 0.2 * np.sin(26 * a - t + 1) + 0.16 * np.sin(41 * a + 2 * t + 2)
        f = np.clip(rays, 0, 1) ** 1.5 * np.clip(1 - r, 0, 1) ** 1.25 * 1.25 + np.exp(-r * 6) * 0.8
        f *= smooth(0.02, 0.35, a) * smooth(0.02, 0.35, math.pi - a)
        f = np.clip(f, 0, 1.3)
        frames.append(to_image(np.stack([f**2.4 * 0.55, f * 0.92, f * 0.88], 2)))
    return frames


def bulbs(height, radius, count):
    """Where the tree's glass balls stand on the screen, from the middle of the trunk; the same rule as in the model."""
    for i in range(count + 1):
        v, a = i / count, i * 2.4
        r = radius * (1.02 - v) * 0.9
        x, z, y = math.cos(a) * r, math.sin(a) * r, height * (0.16 + v * 0.74)
        if x + z > -radius * 0.12:
            yield x - z, (x + z) / 2 - (y - height * 0.53) * math.sqrt(1.5), i


def twinkle(entry, height, radius, count, scale, tones, additive):
    d, n, (w, h) = entry.density, len(entry.names), entry.pixels
    lights = list(bulbs(height, radius, count))
    frames = []
    for i in range(n):
        rgb, a = np.zeros((h, w, 3)), np.zeros((h, w))
        for x, y, k in lights:
            t = (i / n * (1 + k % 2) + k * 0.381) % 1
            s = max(0.0, math.sin(2 * math.pi * t)) ** 2
            if s < 0.03:
                continue
            f = np.clip(star(w, h, w / 2 + x / scale * d, h / 2 + y / scale * d, 8.5 * d * (0.4 + 0.6 * s), 4, 0, 18) * s, 0, 1)
            rgb += f[..., None] * colour(tones[k % len(tones)])
            a = np.maximum(a, f)
        if additive:
            frames.append(to_image(np.clip(rgb, 0, 1)))
        else:
            frames.append(to_image(layer(np.clip(rgb / np.maximum(a, 0.02)[..., None], 0, 1) * 0.75 + 0.25 * a[..., None], np.clip(a * 1.3, 0, 1))))
    return frames


def elka_flares(entry):
    return twinkle(entry, 84, 25, 40, 0.9, ("#ff8a6a", "#ffe08a", "#8ac4ff"), False)


def golden_elka_flares_add(entry):
    return twinkle(entry, 108, 28, 52, 1.0, ("#ffd98a", "#fff0c0"), True)
