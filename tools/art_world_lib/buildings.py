"""Buildings, plants and small things."""
from .simple import blob, block, frames

battle = base = box = block
small = piece = sign = blob
pump_jack = frames
