"""Measures a unit's model, and chooses its scale."""
import math
import os
from dataclasses import replace

from . import render
from .packing import bounds

SCALE = 18.0  # units per metre of a vehicle, unless the frame is too small for it
COS = math.cos(math.radians(30))  # the camera looks down at 30 degrees, so heights look shorter


def angle(turn, directions=16):
    """Screen angle of a direction (0 = first)."""
    return math.radians(turn * 360 / directions + 45)


class Model:
    """Scales are in units per metre, for each object of the model; marks and heights are in metres."""

    def __init__(self, unit, folder):
        self.unit, self.folder, self.layers = unit, folder, unit.layers()
        self.marks = {}  # points that the model writes with Mark()
        self.scale = {}
        self.centre = {}  # height of the frame's centre

    def turret_size(self):
        """Size of the turret against the hull: small frames make a small turret."""
        return self.scale["Turret"] / self.scale["Hull"] if "Turret" in self.scale else 1

    def pivot(self):
        """A smaller turret's axis lies nearer to the deck."""
        x, y, z = self.marks.get("pivot", (0, 1.6, 0))
        deck = self.marks.get("deck", (0, y, 0))[1]
        return x, deck + (y - deck) * self.turret_size(), z

    def reach(self, layer):
        """Half the width of the frame: how far a barrel may reach."""
        return layer.size[0] / 2 / self.scale[layer.obj]

    def views(self, unit, layer, reach, density):
        """The pictures of the layer's frames."""
        values = dict(Tilt=30, S=self.scale[layer.obj], FW=layer.size[0], FH=layer.size[1], YC=self.centre[layer.obj],
                      Reach=reach, TurretSize=self.turret_size())
        return render.views(self.folder, unit, layer, values, density)

    def measure(self, layer, frames, reach):
        """Extents of these frames: half width, top above and bottom below the origin. Reads the marks, too."""
        density, span = (7, 48) if self.unit.layout.is_long or self.unit.is_boat() else (12, 18)
        marks = os.path.join(self.folder, "marks")
        images = render.views(self.folder, self.unit, replace(layer, frames=frames),
                              dict(Tilt=30, S=density, FW=span * density, FH=span * density, YC=0, Reach=reach), 1,
                              quick=True, first=f'#fopen Marks "{marks}" append\n')
        half = top = bottom = 0
        for image in images:
            box = bounds(image, 60)
            if box:
                middle = span * density / 2
                half = max(half, middle - box[0], box[2] - middle)
                top, bottom = max(top, middle - box[1]), max(bottom, box[3] - middle)
        if os.path.exists(marks):
            self.read_marks(marks)
            os.remove(marks)
        return half / density, top / density, bottom / density

    def read_marks(self, path):
        for line in open(path):
            name, *point = line.split()
            x, y, z = map(float, point)
            if name == "foot":  # each track and wheel has one: all of them together
                back, front, side = self.marks.get("foot", (1e9, -1e9, 0))
                self.marks["foot"] = min(back, x), max(front, y), max(side, z)
            else:
                self.marks[name] = x, y, z

    def fit(self):
        """Chooses scales and centres, so that all views lie inside their frames."""
        hull, is_soldier = self.layers[0], self.unit.layout.is_soldier
        # The poses of a crew have nearly the same size, and soldiers have a fixed scale: a few frames are enough.
        step = len(hull.frames) if is_soldier else 5 if hull.obj == "Crew" else 1
        half, top, bottom = self.measure(hull, hull.frames[::step], 0)
        centre = self.marks["stand"][1] / COS if "stand" in self.marks else (top - bottom) / 2 / COS
        scale = self.marks.get("scale", (SCALE, 0, 0))[0]
        if not is_soldier:
            rim = 2 if hull.obj == "Hull" else 0.6
            scale = min(scale, (hull.size[0] / 2 - 0.6) / half,
                        (hull.size[1] / 2 - rim) / max(top - centre * COS, bottom + centre * COS))
        self.scale[hull.obj], self.centre[hull.obj] = scale, centre
        for layer in self.layers[1:]:
            self.scale[layer.obj], self.centre[layer.obj] = scale, 0
            if layer.obj == "Turret":
                self.fit_turret(layer)

    def fit_turret(self, layer):
        """The muzzle touches the frame by rule; only the turret's body must not be cut."""
        w, h = layer.size
        for _ in range(40):
            scale = self.scale["Turret"]
            half, top, bottom = self.measure(layer, layer.frames[:16], self.reach(layer) * 0.88)  # with the gun level
            wide, high = half * scale, max(top, bottom) * scale
            if high <= h / 2 + 1 and wide <= w / 2 + 1:
                break
            self.scale["Turret"] *= max(0.75, min(0.985, (h / 2 + 0.5) / high, (w / 2 + 0.5) / wide))
