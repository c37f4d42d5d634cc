"""Explosions, smoke, fire and lights."""
from .simple import frames

(shot1, shot2, exp2, metal, shot_cloud, elka_flares, exp7, expl4, expl5, fire, firegun_par, pulemet, bm13_expl,
 ship_par_add, smoke1, vs, box_light2_add, golden_elka_flares_add, exp1, expl3) = [frames] * 20
