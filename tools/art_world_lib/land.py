"""Land of the home base."""
from .simple import diamond, plain

piece = plain
road = joint = diamond
