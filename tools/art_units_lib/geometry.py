"""The data of the units table that comes from the models: muzzles, turrets, outlines."""
import math

from .model import COS, angle


def data(model):
    return soldier(model) if model.unit.layout.is_soldier else vehicle(model)


def soldier(model):
    marks = model.marks
    stand = marks.get("muzzle", (0.9, 1.4, -0.15))
    low = marks.get("muzzlelow", marks.get("muzzle", (0.9, 0.9, -0.15)))
    flashes = [on_screen(model, "Crew", point, turn, 8) for point in (stand, low) for turn in range(8)]
    if stand[2] and flashes[5][1] > -29:
        flashes[5] = [10, -23]  # the head hides a short barrel, so the flash is beside it
    result = {"machine_gun_rotation_positions": flashes}
    if "lift" in marks:
        result["machine_gun_rotation_angles"] = gun_angles(marks["lift"][0], 8)
    return result


def vehicle(model):
    result, marks, hull = {}, model.marks, model.layers[0]
    scale, centre = model.scale[hull.obj], model.centre[hull.obj]
    if "Turret" in model.scale:
        x, y, _ = model.pivot()
        result["tower_position"] = round(x * scale, 1)
        result["tower_offset_y"] = round(-(y - centre) * COS * scale, 1)
    point = marks.get("muzzle") or marks.get("mg")
    if point:
        result["machine_gun_rotation_positions"] = [on_screen(model, hull.obj, point, turn) for turn in range(16)]
    if "muzzleup" in marks:
        along = result["tower_position"]
        upper = [(*on_screen(model, "Turret", marks["muzzleup"], turn), angle(turn)) for turn in range(16)]
        result["machine_gun_rotation_positions_upper"] = [
            [round(x + along * math.cos(a), 1), round(y + along / 2 * math.sin(a) + result["tower_offset_y"], 1)]
            for x, y, a in upper]
    if "lift" in marks:
        result["machine_gun_rotation_angles"] = gun_angles(marks["lift"][0])
    if "second" in marks:
        x, y, _ = marks["second"]
        result["machine_gun_rotation_angles"] = [round(x * scale), round(-(y - centre) * COS * scale)]
    if "foot" in marks and hull.directions == 16:
        back, front, side = marks["foot"]
        middle = (back + front) / 2
        ring = [(front, -side), (front, 0), (front, side), (middle, side), (back, side), (back, 0), (back, -side),
                (middle, -side)]
        result["body_dimension_points"] = [[on_ground(u, v, angle(turn), scale) for u, v in ring] for turn in range(16)]
        # the trench picture is drawn round a hull 110 units long and 55 wide
        result["trench_scale"] = round(max((front - back) * scale / 110, 2 * side * scale / 55), 2)
    return result


def on_ground(u, v, turn, scale):
    return [round((u * math.cos(turn) - v * math.sin(turn)) * scale),
            round((u * math.sin(turn) + v * math.cos(turn)) * scale / 2)]


def on_screen(model, obj, point, turn, directions=16):
    """Place of a model's point, from the frame's centre, in units."""
    a, scale = angle(turn, directions), model.scale[obj]
    u, z, v = point[0], point[1] - model.centre[obj], -point[2]
    return [round((u * math.cos(a) - v * math.sin(a)) * scale, 1),
            round(((u * math.sin(a) + v * math.cos(a)) / 2 - z * COS) * scale, 1)]


def gun_angles(lift, directions=16):
    """Screen rotation of a barrel raised by `lift` degrees, by direction."""
    result, lift = [], math.radians(lift)
    for turn in range(directions):
        a = angle(turn, directions)
        x, y = math.cos(a) * math.cos(lift), math.sin(a) * math.cos(lift) / 2 - math.sin(lift) * COS
        result.append(round(math.degrees(math.atan2(y, x))) % 360)
    return result
