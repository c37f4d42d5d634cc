"""Small drawn things: fog pieces, order marks, clock, health bar, projectiles."""
from .simple import blob, diamond, frames

single = blob
fog = diamond
flag = clock = level_bar = map_marks = frames
