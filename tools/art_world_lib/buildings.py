"""Buildings, plants and small things: which model a picture shows and with what values."""
from pathlib import Path

from PIL import Image, ImageDraw, ImageFont

from . import catalogue, render
from .render import MODELS

SHARED = [MODELS / "scene.inc", MODELS / "parts.inc", Path(render.__file__), Path(render.__file__).with_name("ground.py")]
STAGES = {b.name: b.stages for b in catalogue.BATTLE_BUILDINGS}
DECORS = ("decor", "fir", "cake")
FONT = "/usr/share/fonts/opentype/urw-base35/NimbusSansNarrow-Bold.otf"


def text(value):
    return f'"{value}"'


def scene(entry):
    """Model file and the values it is given."""
    a = entry.args
    kind = entry.painter.split(":")[1]
    if kind == "base":
        name = a["model"]
        if name.startswith(DECORS):
            return "decor.inc", {"Name": text(name)}
        if name.startswith(("gate", "camp")):
            return "pieces.inc", {"Name": text(name)}
        return f"base-{name}.inc", {"Level": a["level"]}
    if kind == "box":
        w, h = a["base"]
        # Trains run before the station.
        return "base-box.inc", {"Ground": 32 * h, "DX": 96 if a["model"] == "station" else 32 * h, "DZ": 32 * w}
    if kind == "battle":
        family = a["model"].rstrip("0123456789").split("-")[0]
        return f"battle-{family}.inc", {
            "Name": text(a["model"]), "Stage": a["stage"], "Stages": STAGES[a["model"]], "Winter": int(a["winter"]), "Held": text(a["held"]),
            "DX": 32 * a["base"][0], "DZ": 32 * a["base"][1]}
    if kind == "small":
        return "small.inc", {"Name": text(a["model"]), "Winter": int(a["winter"]), "Ruin": int(a["ruin"])}
    return "pieces.inc", {"Name": text(a.get("name", "pump"))}


def sources(entry):
    if entry.painter.endswith("sign"):
        return [Path(__file__)]
    model = MODELS / scene(entry)[0]
    return SHARED + [model] + ([MODELS / "battle.inc"] if model.name.startswith("battle-") else [])


def painted(entry, shift, **more):
    image, marks = render.building(*scene(entry), entry.w, entry.h, shift, entry.density, **more)
    for name, points in marks.items():
        if name == "flag":  # from the top of the pole to the middle of the waving flag's picture
            marks[name] = [[x + 12.5 * s, y + 31.5 * s, s] for x, y, s in points]
    image.info["marks"] = marks
    return image


def base(entry):
    return painted(entry, entry.args["shift"])


def box(entry):
    return painted(entry, entry.args["shift"])


def battle(entry):
    # The base's bottom tip stands 32 above the middle of the picture's bottom edge.
    w, h = entry.args["base"]
    return painted(entry, (16 * (w - h), 32 + 8 * (w + h) - entry.h / 2))


def small(entry):
    return painted(entry, (0, 16 - entry.h / 2), fade=18 if entry.h > 100 else 7)


# Where the origin of a piece stands in its picture, down from the middle.
PIECES = {"loco2": 11, "vag2": 9, "vag4": 9, "rails2": 0, "deadlock3": 3, "box-railways": 6, "guardtower4": 28,
          "guardtower3": 28, "campfence1-1": 6, "campfence1-2": 6, "tank-des": 96}


def piece(entry):
    name = entry.args["name"]
    return painted(entry, (0, -PIECES[name]), fade=3, strength=0.0 if name == "tank-des" else 0.62)  # nothing to cast a shadow on in the air


def pump_jack(entry):
    """One stroke of the pump; the middle of its foot stands 80 below the picture's middle."""
    frames = []
    w, h = entry.sizes[0]
    for i in range(12):
        angle = 16 * (1 - 2 * i / 11)
        image, _ = render.building("pieces.inc", {"Name": text("pump"), "Angle": angle}, w, h, (0, -80), entry.density,
                                   unit=1.95)
        frames.append(image)
    return frames


SIGNS = {"tanks": {"en": "TANKS", "ru": "ТАНКИ", "de": "PANZER"},
         "cannons": {"en": "GUNS", "ru": "ПУШКИ", "de": "KANONEN"},
         "vehicles": {"en": "VEHICLES", "ru": "МАШИНЫ"}}


def sign(entry):
    """A board on the wall that looks to the lower left, so it falls towards the right."""
    words = SIGNS[entry.args["sign"]][entry.args["lang"]]
    s = 8
    w, h = 60 * s, 17 * s
    board = Image.new("RGBA", (w, h), "#3c4a2c")
    draw = ImageDraw.Draw(board)
    draw.rectangle((0, 0, w - 1, h - 1), outline="#26301b", width=s)
    draw.rectangle((1.6 * s, 1.6 * s, w - 1.6 * s, h - 1.6 * s), outline="#d8c98f", width=s // 2)
    size = 12 * s
    while True:
        font = ImageFont.truetype(FONT, size)
        if draw.textlength(words, font) < w - 8 * s:
            break
        size -= 2
    draw.text((w / 2, h / 2), words, "#f0e4b8", font, "mm")
    W, H = 64 * s, 49 * s
    out = board.transform((W, H), Image.AFFINE, (1, 0, -2 * s, -0.5, 1, -0.5 * s), Image.BICUBIC)
    return out.resize((64 * entry.density, 49 * entry.density), Image.LANCZOS)
