"""Renders the frames of a model with POV-Ray."""
import glob
import math
import os
import re
import subprocess
import time

from PIL import Image

from .layouts import Frame
from .units import ART

SIDES = {"su": 1, "de": 2, "us": 3, "uk": 4}
PAD = 8  # units between views, so that a muzzle over the edge does not show in the next


def declare(**values):
    return "".join(f"#declare {name}={value:.5f};\n" for name, value in values.items())


def pose(frame, directions=16):
    return declare(Turned=frame.turn * 16 // directions, State=frame.state, Prop=frame.step, Anim=frame.anim,
                   Step=frame.step, Steps=frame.steps)


def scene(unit, layer, values, first="", columns=1):
    """All frames of a layer side by side in one picture: starting the renderer costs more than a view."""
    text = declare(**values, Side=SIDES[unit.side], Columns=columns, Rows=-(-len(layer.frames) // columns))
    text += pose(Frame("")) + first + "".join(f'#include "{name}"\n' for name in unit.macros()) + unit.model
    for i, frame in enumerate(layer.frames):
        text += pose(frame, layer.directions) + f"object {{ {layer.obj}() Turn(Turned) translate -y*YC View({i}) }}\n"
    return text


def povray(folder, text, width, height, quick=False):
    path, out = os.path.join(folder, "scene.pov"), os.path.join(folder, "view.png")
    with open(path, "w") as f:
        f.write(text)
    options = ["+Q3", "-A"] if quick else ["+Q9", "+A0.12", "+AM2", "+R2"]
    if os.path.exists(out):
        os.remove(out)
    command = [
        "nice", "-n", "15", "povray", path, f"+W{width}", f"+H{height}", f"+L{ART}", "+UA", "+FN8", "-D", "-GD", "-GR",
        "-GS", "-V", "+WT1", f"+O{out}"] + options
    with open(os.path.join(folder, "log"), "w+") as log:
        running = subprocess.Popen(command, stdout=subprocess.DEVNULL, stderr=log)
        while running.poll() is None:
            # the renderer sends its threads to the very end of the queue: on a busy machine it would never finish
            for thread in glob.glob(f"/proc/{running.pid}/task/*"):
                try:
                    os.setpriority(os.PRIO_PROCESS, int(os.path.basename(thread)), 15)
                except (OSError, ValueError):
                    pass
            time.sleep(0.1)
        log.seek(0)
        told = log.read().splitlines()
    if running.returncode or not os.path.exists(out):
        fault = [l for l in told if re.search("Parse Error|Fatal", l)]
        raise RuntimeError("povray: " + "\n".join(fault[:6] or told[-12:]))
    return Image.open(out).convert("RGBA")


def views(folder, unit, layer, values, density, quick=False, first=""):
    """One picture for each frame of the layer, each of FW x FH units."""
    w, h, n = int(values["FW"]), int(values["FH"]), len(layer.frames)
    columns = min(n, max(1, round(math.sqrt(n * (h + PAD) / (w + PAD)))))
    page = povray(folder, scene(unit, layer, values, first, columns),
                  columns * (w + PAD) * density, -(-n // columns) * (h + PAD) * density, quick)
    result = []
    for i in range(n):
        x, y = (i % columns * (w + PAD) + PAD // 2) * density, (i // columns * (h + PAD) + PAD // 2) * density
        result.append(page.crop((x, y, x + w * density, y + h * density)))
    return result
