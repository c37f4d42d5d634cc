"""Ground of the battle map."""
from PIL import Image

from .simple import blob, diamond

ground = way = ditch = road_bit = diamond
crater = patch = blob


def clear(entry):
    return Image.new("RGBA", (round(entry.w * entry.density), round(entry.h * entry.density)))
