"""Renders a model with POV-Ray, lays its shadow and its yard under it and gives the picture its finish."""
import re
import subprocess
import tempfile
import zlib
from pathlib import Path

import numpy as np
from PIL import Image

from . import ground
from .noise import blur, colour, field, layer, over, sharpen, smooth, to_array, to_image

MODELS = Path(__file__).resolve().parents[2] / "content/art/world"
SHADE = colour("#1d1a14")


def trace(scene, declares, view, shift, size, shadow):
    return trace_text(f'#include "{scene}"', declares, view, shift, size, shadow)


def trace_text(body, declares, view, shift, size, shadow):
    """One pass over a scene; returns the picture and the marks that the model printed."""
    lines = [f"#declare {k} = {v};" for k, v in declares.items()]
    text = "\n".join([f"#declare View = <{view[0]}, {view[1]}>; #declare Shift = <{shift[0]}, {shift[1]}>;",
                      f"#declare Pass = {int(shadow)};", *lines, '#include "scene.inc"', '#include "parts.inc"', body])
    with tempfile.TemporaryDirectory() as folder:
        pov, png = Path(folder) / "scene.pov", Path(folder) / "out.png"
        pov.write_text(text)
        run = subprocess.run(["povray", str(pov), f"+L{MODELS}", f"+W{size[0]}", f"+H{size[1]}", "+UA", "+A0.2", "+AM2",
                              "+R2", "+WT2", "-D", f"+O{png}"], capture_output=True, text=True, errors="replace")
        if run.returncode or not png.exists():
            fault = re.search(r"File '[^']*/([^/']*)' (line .*? Error:.*?)Fatal", run.stderr, re.S)
            raise RuntimeError(" ".join(fault.groups()) if fault else run.stderr[-300:])
        picture = Image.open(png).convert("RGBA")
        picture.load()
    return picture, re.findall(r"^@(\S+) (.*)$", run.stderr, re.M)


def finish(rgba, seed, warmth=1.0):
    """A slightly painted look: calmer colours, warm light, cool shade, darker outline, a breath of grain."""
    rgb, a = rgba[..., :3], rgba[..., 3]
    lum = (rgb @ np.array([0.3, 0.59, 0.11]))[..., None]
    rgb = lum + (rgb - lum) * 0.80
    rgb = rgb * (1 + (lum - 0.45) * np.array([0.10, 0.03, -0.12]) * warmth)
    edge = smooth(0.55, 1.0, blur(a, 1.1)) * 0.30 + 0.70
    rgb = rgb * edge[..., None]
    rgb = rgb * (1 + 0.05 * field(a.shape, 24, seed, 1.2)[..., None])
    return np.concatenate([np.clip(rgb, 0, 1), a[..., None]], 2)


def building(scene, declares, w, h, shift, density, fade=10, unit=1.0, strength=0.62):
    """The finished picture of a model and its marks."""
    size = (round(w * density), round(h * density))
    seed = zlib.crc32(repr((scene, sorted(declares.items()))).encode())
    body, marks = trace(scene, declares, (w / unit, h / unit), (shift[0] / unit, shift[1] / unit), size, False)
    # the shadow is soft: half the points are enough
    half = (size[0] // 2 + 1, size[1] // 2 + 1)
    shade, _ = trace(scene, declares, (w / unit, h / unit), (shift[0] / unit, shift[1] / unit), half, True)
    shape = (size[1], size[0])
    lit = to_array(shade.resize(size, Image.BILINEAR))[..., :3].mean(2)
    dark = np.clip(1 - lit / np.percentile(lit, 97), 0, 1)
    dark = blur(dark, 0.8) * strength * 1.5
    # Whatever lies on the ground ends softly before the picture does.
    ys, xs = np.mgrid[0:shape[0], 0:shape[1]] / density
    rim = smooth(0, fade, np.minimum(np.minimum(xs, w - xs), np.minimum(ys, h - ys)))
    out = np.zeros(shape + (4,))
    x, z = ground.local(shape, density, shift, unit)
    for n, (kind, numbers) in enumerate(marks):
        if kind.startswith("yard-"):
            area = ground.rectangle(x, z, *[float(v) for v in numbers.split()])
            cover = ground.worn(area * unit, shape, density, seed + n) * rim
            out = over(out, layer(ground.surface(kind[5:], shape, density, seed % 9999 + n), cover))
    out = over(out, layer(SHADE, np.clip(dark, 0, strength) * rim))
    out = over(out, finish(to_array(body), seed % 7919))
    points = {}
    for kind, numbers in marks:
        if not kind.startswith("yard-"):
            name, _, extra = kind.partition(":")
            px, py = [float(v) * unit for v in numbers.split()]
            points.setdefault(name, []).append([round(px - shift[0], 1), round(py - shift[1], 1)]
                                               + [float(v) for v in extra.split(":") if v])
    return sharpen(to_image(out), 0.35), points
