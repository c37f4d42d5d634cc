"""The list of interface pictures, and how they come into files.

A picture is a function that paints on an Art; `picture` enters it under its path below assets/images/. `sheet`
enters a sheet of equal frames. What a picture is made of (the code that its function uses, and the rendered things
in it) is remembered by hash, so that a second run paints only what changed.
"""
import hashlib
import json
import os
import re
import subprocess
import tempfile
from dataclasses import dataclass
from typing import Callable

import numpy as np
from PIL import Image

from paint import PX, ROOT, Art

MODELS = os.path.join(ROOT, "content/art/ui/models")
SOURCES = os.path.join(ROOT, "content/art/ui/pictures")
OUT = os.path.join(ROOT, "assets/images")
CACHE = os.path.join(ROOT, "build/art_ui")

pictures = {}
used_things = {}


@dataclass
class Picture:
    path: str  # below assets/images/
    w: float
    h: float
    paint: Callable
    frames: int = None  # of a sheet
    names: list = None  # of the frames
    file: str = None  # where the path isn't the file's
    density: float = None  # pixels per unit, PX if there is none
    colors: int = 256
    sizes: list = None  # of the frames, where they differ


def picture(path, w, h, **more):
    def enter(paint):
        if path in pictures:
            raise SystemExit(f"{path} is painted twice")
        pictures[path] = Picture(path, w, h, paint, **more)
        return paint
    return enter


def sheet(path, w, h, frames, names=None, **more):
    """paint(art, n) is called for the frames 1 to `frames`."""
    names = names or [f"{n:02}" for n in range(1, frames + 1)]
    return picture(path, w, h, frames=frames, names=names, **more)


# ---- things: small models rendered once and laid into many pictures

def split_models():
    with open(os.path.join(MODELS, "things.inc")) as f:
        parts = re.split(r"(?m)^(?=#macro )", f.read())
    named = {}
    for part in parts[1:]:
        named[re.match(r"#macro (\w+)", part).group(1)] = part
    return named


_models = None


def thing_hash(call):
    global _models
    if _models is None:
        _models = split_models()
    text = open(os.path.join(MODELS, "scene.inc")).read()
    if "people.inc" in call:
        text += open(os.path.join(MODELS, "people.inc")).read()
    for name, part in sorted(_models.items()):
        if not name.startswith("Thing_") or name + "(" in call:
            text += part
    return hashlib.sha1((text + call).encode()).hexdigest()[:16]


def thing(name, size=512, look="", whole=False):
    """The rendered thing as a picture, cut to what is visible unless `whole`. name: a macro without "Thing_", or a whole call."""
    call = name if "(" in name else f"Thing_{name}()"
    key = thing_hash(f"{look} {call} {size}")
    used_things[f"{look}|{name}|{size}"] = key
    path = os.path.join(CACHE, "things", key + ".png")
    if not os.path.exists(path):
        os.makedirs(os.path.dirname(path), exist_ok=True)
        with tempfile.NamedTemporaryFile("w", suffix=".pov", delete=False) as f:
            scene = "" if "scene.inc" in look else '#include "scene.inc"\n'
            f.write(f'{look}\n{scene}#include "things.inc"\nobject {{ {call} }}\n')
        temp = path + f".{os.getpid()}.png"
        run = subprocess.run(["povray", f.name, f"+L{MODELS}", f"+W{size}", f"+H{size}", "+UA", "+A0.15", "-D", "+WT2",
                              f"+O{temp}"], capture_output=True, text=True)
        os.unlink(f.name)
        if run.returncode:
            raise RuntimeError(f"{name}: " + run.stderr[-600:])
        os.replace(temp, path)
    image = Image.open(path).convert("RGBA")
    pixels = np.asarray(image, np.float32)
    color, alpha = pixels[..., :3] / 255, pixels[..., 3:]
    gray = color.mean(-1, keepdims=True)
    color = np.clip(gray + (color - gray) * 1.12, 0, 1)
    color = np.clip(color * color * (3 - 2 * color) * 0.45 + color * 0.55, 0, 1)
    image = Image.fromarray(np.concatenate([color * 255, alpha], -1).astype(np.uint8), "RGBA")
    return image if whole else image.crop(image.getbbox())


def existing(path):
    """A picture that another art tool made, or None as long as it does not exist."""
    file = os.path.join(OUT, path)
    used_things["file|" + path + "|"] = file_hash(path)
    return Image.open(file).convert("RGBA") if os.path.exists(file) else None


def file_hash(path):
    file = os.path.join(OUT, path)
    return hashlib.sha1(open(file, "rb").read()).hexdigest()[:16] if os.path.exists(file) else ""


def hash_now(key):
    """The present hash of a model or file that a picture contains. If it has changed, the picture is out of date."""
    look, name, size = key.rsplit("|", 2)
    if look == "file":
        return file_hash(name)
    call = name if "(" in name else f"Thing_{name}()"
    return thing_hash(f"{look} {call} {size}")


# ---- files

def file_of(pic):
    path = pic.file or pic.path
    return os.path.join(OUT, path if path.endswith(".jpg") else path + ".png")


def save(image, path, colors=256):
    os.makedirs(os.path.dirname(path), exist_ok=True)
    temp = f"{path}.{os.getpid()}.png"
    if path.endswith(".jpg"):
        image.convert("RGB").save(path, quality=86, optimize=True, progressive=False)
        return
    if "-add" in os.path.basename(path):  # the game adds this picture to what lies behind it, so black is invisible
        ground = Image.new("RGBA", image.size, (0, 0, 0, 255))
        ground.alpha_composite(image)
        image = ground.convert("RGB")
    image.save(temp)
    if colors:
        subprocess.run(["pngquant", "--force", "--skip-if-larger", "--quality", "60-97", "--speed", "3",
                        "--output", temp, str(colors), temp], check=False)
    os.replace(temp, path)


def build(path):
    pic = pictures[path]
    used_things.clear()
    if pic.frames:
        images = []
        for n in range(1, pic.frames + 1):
            art = Art(*(pic.sizes[n - 1] if pic.sizes else (pic.w, pic.h)), pic.density)
            art = pic.paint(art, n) or art
            images.append(art.image())
        pack(pic, images)
    else:
        art = Art(pic.w, pic.h, pic.density)
        art = pic.paint(art) or art
        save(art.image() if isinstance(art, Art) else art, file_of(pic), pic.colors)
    return path, dict(used_things)


def pack(pic, images):
    """Frames in rows, 1 unit to the edge and 2 between them, nothing trimmed."""
    k = pic.density or PX
    columns = max(1, round((len(images) * pic.h / pic.w) ** 0.5))
    rows = -(-len(images) // columns)
    width, height = columns * (pic.w + 2), rows * (pic.h + 2)
    page = Image.new("RGBA", (round(width * k), round(height * k)))
    frames = []
    for i, image in enumerate(images):
        x, y = 1 + (i % columns) * (pic.w + 2), 1 + (i // columns) * (pic.h + 2)
        page.paste(image, (round(x * k), round(y * k)))
        frames.append([x, y, *(pic.sizes[i] if pic.sizes else (pic.w, pic.h))])
    save(page, file_of(pic), pic.colors)
    with open(os.path.join(OUT, pic.path + ".json"), "w") as f:
        rows_ = ",\n  ".join(json.dumps(frame) for frame in frames)
        f.write(f'{{"width": {width}, "height": {height},\n "frames": [\n  {rows_}],\n'
                f' "names": {json.dumps(pic.names)}}}\n')
