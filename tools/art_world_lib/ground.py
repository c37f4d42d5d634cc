"""Surfaces painted in the flattened plane of the map: earth, gravel, grass, concrete, snow."""
import numpy as np

from .noise import colour, field, mix, smooth

# Dark, middle and light tone, size of the stains, grain.
KINDS = ("grass", "field", "mud", "sand", "snow", "water", "ice")

SURFACES = {
    "dirt": ("#6b5639", "#8a7250", "#a58d66", 60, 0.050),
    "mud": ("#4f3f2a", "#6a5639", "#86704d", 50, 0.055),
    "gravel": ("#7d7258", "#968a6d", "#aba083", 60, 0.045),
    "concrete": ("#84806f", "#a29d8d", "#b9b4a3", 90, 0.030),
    "asphalt": ("#55544f", "#6d6b64", "#817e75", 90, 0.040),
    "sand": ("#a08a5e", "#bfa878", "#d4c094", 70, 0.035),
    "snow": ("#c9d3df", "#e3e9f0", "#f4f7fa", 80, 0.012),
    "grass": ("#515f2a", "#6c7836", "#8a9145", 80, 0.050),
    "rubble": ("#5c5146", "#7c6f60", "#9f9180", 30, 0.110),
}


def surface(kind, shape, density, seed):
    """A picture (height, width, 3) of a surface; seamless at its borders."""
    dark, middle, light, size, grain = SURFACES[kind]
    n = field(shape, size * density, seed, 1.9, flat=0.5) * 0.55 + field(shape, 9 * density, seed + 1, 1.4, flat=0.6) * 0.4
    rgb = mix(colour(middle), colour(light), np.clip(n * 0.5, 0, 1)[..., None])
    rgb = mix(rgb, colour(dark), np.clip(-n * 0.5, 0, 1)[..., None])
    fine = field(shape, 2.2 * density, seed + 2, 0.9, flat=0.7)
    return np.clip(rgb * (1 + grain * fine[..., None]), 0, 1)


def local(shape, density, shift, unit=1.0):
    """Model coordinates (x to the lower right, z to the lower left) of every pixel of a picture."""
    h, w = shape
    sx = ((np.arange(w) + 0.5) / density - w / density / 2 + shift[0])[None, :] / unit
    sy = ((np.arange(h) + 0.5) / density - h / density / 2 + shift[1])[:, None] / unit
    return sy + sx / 2, sy - sx / 2


def rectangle(x, z, x0, z0, x1, z1):
    """Distance inside a rectangle, negative outside."""
    return np.minimum(np.minimum(x - x0, x1 - x), np.minimum(z - z0, z1 - z))


def worn(distance, shape, density, seed, wear=4.0):
    """Coverage of a surface whose edge is ragged and soft."""
    n = field(shape, 16 * density, seed, 1.3, flat=0.6)
    return smooth(-1.5, 2.5, distance - wear + n * wear * 0.6)


def free_noise(shape, density):
    """Noise without further rules, as a function for paint()."""
    def noise(size, seed, falloff=1.6, flat=0.6):
        return field(shape, size * density, seed, falloff, flat)
    return noise


def tones(n, *colours):
    """Colours from dark to light along a noise field."""
    t = np.clip((n + 1.7) / 3.4, 0, 0.9999) * (len(colours) - 1)
    table = np.array([colour(c) for c in colours])
    i = t.astype(int)
    return mix(table[i], table[i + 1], (t - i)[..., None])


def snowed(rgb, noise, furrows, seed):
    """Bare soil in winter: snow lies in the furrows, or on all but the trodden places."""
    s = 100 * seed
    if furrows is None:
        cover = smooth(-2.6, -0.5, noise(26, s + 20, 2.4) + 0.22 * noise(5, s + 21, 1.5) + 0.6 * noise(60, s + 22, 2.2))
    else:
        low = -np.sin(2 * np.pi * (furrows / 8 + 0.05 * noise(12, s + 1)))
        cover = smooth(-1.7, 0.7, low + 0.25 * noise(4, s + 21, 1.3) + 0.6 * noise(34, s + 22, 1.8))
    return mix(mix(rgb, colour("#8b8378"), 0.35), paint("snow", noise, seed=seed + 3), cover * 0.9)


def paint(kind, noise, furrows=None, seed=0, winter=False):
    """Open ground as a player sees it from above: stains, tufts, stones. `furrows` is the distance across the rows."""
    if winter:
        return snowed(paint(kind, noise, furrows, seed), noise, furrows if kind == "field" else None, seed)
    s = 100 * seed
    if kind == "grass":
        # stains stay faint, or the eye finds the repetition
        rgb = tones(noise(46, s + 1, 1.5) * 0.75 + noise(9, s + 2, 1.2) * 0.55, "#5a6630", "#667237", "#727c3d", "#828845")
        blades = noise(2.6, s + 3, 0.7, 2.4)
        rgb = rgb * (1 + 0.13 * blades[..., None])
        tufts = smooth(1.25, 2.1, noise(5, s + 4, 1.1, 1.1))
        rgb = mix(rgb, colour("#4b5a28"), tufts * 0.45)
        dry = smooth(1.3, 2.6, noise(22, s + 5, 1.5))
        rgb = mix(rgb, colour("#a09658"), dry * 0.45)
        bare = smooth(1.75, 2.7, noise(17, s + 6, 1.5))
        rgb = mix(rgb, colour("#8d7750"), bare * 0.6)
        return rgb
    if kind == "field":
        wave = np.sin(2 * np.pi * (furrows / 8 + 0.05 * noise(12, s + 1)))
        rgb = tones(noise(40, s + 2, 1.5) * 0.5 + noise(5, s + 3, 1.0) * 0.5 + wave * 0.75, "#5c452b", "#735838", "#8a6c47", "#a2855b")
        stubble = smooth(1.2, 2.2, noise(3, s + 4, 0.8, 1.6) + wave * 0.5)
        return mix(rgb, colour("#c2a566"), stubble * 0.5)
    if kind == "mud":
        rgb = tones(noise(36, s + 1, 1.5) * 0.7 + noise(6, s + 2, 1.0) * 0.6, "#57452e", "#6c573b", "#7f684a", "#967d5b")
        wet = smooth(1.1, 1.7, noise(16, s + 3, 1.8))
        rgb = mix(rgb, colour("#6d6757"), wet * 0.55)
        shine = smooth(1.4, 2.2, noise(16, s + 3, 1.8))
        rgb = mix(rgb, colour("#a3a395"), shine * 0.35)
        tufts = smooth(1.5, 2.2, noise(7, s + 4, 1.1))
        return mix(rgb, colour("#6a6c38"), tufts * 0.6)
    if kind == "sand":
        ripple = np.sin(2 * np.pi * ((furrows if furrows is not None else 0) / 6.4 + 0.35 * noise(24, s + 1)))
        rgb = tones(noise(44, s + 2, 1.5) * 0.6 + noise(4, s + 3, 0.9) * 0.4 + ripple * 0.22, "#ab9263", "#bda576", "#cbb486", "#d9c59b")
        stones = smooth(2.1, 2.6, noise(3, s + 4, 0.9))
        return mix(rgb, colour("#8b7b5c"), stones * 0.7)
    if kind == "snow":
        rgb = tones(noise(46, s + 1, 1.7) * 0.8 + noise(8, s + 2, 1.3) * 0.4, "#c9d5e2", "#d8e1eb", "#e4eaf1", "#eff3f7")
        grass = smooth(2.0, 2.8, noise(5, s + 3, 1.0, 1.3) + 0.4 * noise(30, s + 4))
        rgb = mix(rgb, colour("#9d9a7c"), grass * 0.6)
        return rgb * (1 + 0.012 * noise(1.6, s + 5, 0.6)[..., None])
    if kind == "water":
        rgb = tones(noise(50, s + 1, 1.8) * 0.8 + noise(10, s + 2, 1.4, 0.35) * 0.5, "#2f5262", "#3a6272", "#477182", "#58818f")
        crest = smooth(1.25, 2.3, noise(9, s + 3, 1.5, 0.28))
        return mix(rgb, colour("#9fbcc2"), crest * 0.5)
    if kind == "ice":  # blown clear in the middle of a river or lake, with cracks and tongues of snow
        rgb = tones(noise(48, s + 1, 1.8) * 0.8 + noise(9, s + 2, 1.3) * 0.3, "#8199ab", "#93abba", "#a6bcc8", "#b9ccd5")
        for size, seed, width in ((40, s + 3, 0.035), (22, s + 4, 0.03)):
            crack = smooth(width, 0, np.abs(noise(size, seed, 2.2)))
            rgb = mix(rgb, colour("#e3edf1"), crack * 0.6)
        drift = smooth(0.7, 2.0, noise(26, s + 5, 1.7) + 0.25 * noise(5, s + 6, 1.0))
        return mix(rgb, colour("#e4eaf1"), drift * 0.85)
    raise KeyError(kind)
