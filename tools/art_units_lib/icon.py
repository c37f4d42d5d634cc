"""Renders the icon of a unit, large and small."""
import math
import os
import tempfile

from PIL import Image, ImageFilter

from .finish import crisp, tinted
from .layouts import ANIMS, Frame, Layer
from .model import Model
from .packing import bounds
from .render import PAD, povray, scene
from .sheet import save_png
from .units import ICONS

TILT = 20  # degrees; in battle the camera looks down more steeply
TURNING_GUNS = ("flac", "m2", "pak43", "zen37", "zen85")  # guns with the layouts of vehicles


def sizes(unit):
    """Of the large icon and the small one. The heads of soldiers are painted by tools/art_ui."""
    return ((300, 274), (87, 79)) if unit.layout.is_soldier else ((376, 323), (109, 94))


def rimmed(image):
    """A dark rim lifts a plane off the buttons of a battle, which have its colour. Its airscrews stay clear."""
    solid = image.getchannel("A").point(lambda a: 255 if a > 128 else 0)
    rim = solid.filter(ImageFilter.MaxFilter(7)).filter(ImageFilter.GaussianBlur(1)).point(lambda a: a * 0.8)
    return Image.alpha_composite(tinted((26, 24, 16), rim), image)


def render(unit):
    with tempfile.TemporaryDirectory(prefix="icon-") as folder:
        model = Model(unit, folder)
        hull, last = model.layers[0], model.layers[-1]
        turret, reach = "", 1
        if last.obj == "Turret":
            model.fit()
            reach = model.reach(last)
            x, y, z = model.pivot()
            turret = (f"object {{ Turret() scale {model.turret_size():.4f} translate <{x},{y},{z}> "
                      f"Turn(Turned) translate -y*YC View(0) }}\n")
        is_soldier = unit.layout.is_soldier
        # long and thin: seen more from the front, it can be larger
        is_gun = unit.layout.name == "GUN" or unit.pic in TURNING_GUNS
        pose = Frame("", turn=0 if hull.directions == 4 or is_gun else 15, state=2 if hull.obj == "Flying" else 0,
                     anim=ANIMS.index("shot1" if is_soldier else "reloading"))

        def picture(scale, centre, w, h, quick=False):
            values = dict(Tilt=TILT, S=scale, FW=w - PAD, FH=h - PAD, YC=centre, Reach=reach,
                          TurretSize=model.turret_size(), Portrait=1)
            return povray(folder, scene(unit, Layer(hull.obj, (w, h), [pose]), values) + turret, w, h, quick)

        # a quick view tells where the model is and how large
        probe = 480 if is_soldier else 30  # so that a thin barrel isn't missed
        left, top, right, bottom = [(edge - 960) / probe for edge in bounds(picture(probe, 0, 1920, 1920, True), 60)]
        (w, h), small = sizes(unit)
        scale = min(w * 0.94 / (right - left), h * 0.92 / (bottom - top))
        # render on a canvas wide enough, then cut the wanted part out
        x, y = (left + right) / 2, (top + bottom) / 2
        pad = int(abs(x) * scale * 2) + 4
        image = picture(scale * 2, -y / math.cos(math.radians(TILT)), (w + pad) * 2, h * 2)
        left = round(pad + 2 * x * scale)
        image = crisp(image).crop((left, 0, left + w * 2, h * 2))
        save_png(image, os.path.join(ICONS, "big", unit.pic + ".png"))
        image = image.resize((small[0] * 2, small[1] * 2), Image.LANCZOS)
        save_png(rimmed(image) if is_gun or hull.obj == "Flying" else image, os.path.join(ICONS, unit.pic + ".png"))
