"""Renders the wreck of a unit from its burnt model."""
import zlib
from dataclasses import replace

from PIL import Image

from . import sheet
from .finish import crisp, outlined, shaded, sooty


def render(model):
    """The wreck is as large as the unit in its sheet."""
    unit, wreck = model.unit, model.unit.wreck()
    layer, alive = wreck.layers()[0], model.layers[0].obj
    model.scale["Wreck"], model.centre["Wreck"] = model.scale[alive], model.centre[alive]
    reach = model.reach(model.layers[1]) - 0.09 if "Turret" in model.scale else 1
    burnt = replace(unit, model='#include "wreck.inc"\n' + unit.model + burnt_model(model))
    images = []
    for image, frame in zip(model.views(burnt, layer, reach, unit.layout.density), layer.frames):
        image = shaded(outlined(crisp(sooty(image)), 0.4), model, layer, frame)
        images.append(image.resize(layer.size, Image.LANCZOS))
    if not sheet.write(wreck, [layer], images):
        raise RuntimeError("the wreck doesn't fit its sheet")


def burnt_model(model):
    """The turret is askew or beside the hull, always the same way for one unit."""
    a, b, c = [(zlib.crc32(model.unit.pic.encode()) >> n & 255) / 255 for n in (0, 8, 16)]
    if "Crew" in model.scale:
        return (f"#macro Wreck() #declare Anim=7; #declare Step=0; union {{ object {{ Piece() "
                f"rotate <{9 + 9 * a:.1f},{30 * b:.1f},-5> }} Debris({1 + int(99 * c)},1.8) }} #end\n")
    foot = model.marks.get("foot", (-2.5, 2.5, 1.4))
    turret = ""
    if "Turret" in model.scale:
        (x, y, z), size = model.pivot(), model.turret_size()
        yaw = (25 + 70 * b) * (1 if c > 0.5 else -1)
        at = (f"rotate <{5 + 4 * a:.1f},0,-7> rotate y*{yaw:.0f} "
              f"translate <{x - 0.12:.3f},{y - 0.04:.3f},{z + 0.14:.3f}>")
        if a > 0.62:  # it lies on its roof beside the hull
            at = (f"rotate <{168 - 10 * b:.0f},{yaw:.0f},0> "
                  f"translate <{foot[0] * 0.3:.2f},{0.5 * size:.2f},{foot[2] + 1.25 * size:.2f}>")
        turret = f"object {{ Turret() scale {size:.4f} {at} }}"
    lean = f"rotate <{3 * b - 1.5:.2f},0,{-2.5 * c:.2f}>"
    return (f"#macro Wreck() union {{ object {{ Hull() {lean} }} {turret} "
            f"Debris({1 + int(99 * c)},{foot[1]:.2f}) }} #end\n")
