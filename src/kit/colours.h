// Colours that the windows share.
#pragma once
#include "engine/drawable.h"

namespace kit {

constexpr engine::Colour GOLD = engine::rgb(0xFFC322);
constexpr engine::Colour CREAM = engine::rgb(0xEEDEA6);
constexpr engine::Colour IVORY = engine::rgb(0xFEF4DE);
constexpr engine::Colour GREEN = engine::rgb(0x9BE36A);
constexpr engine::Colour RED = engine::rgb(0xFF6A4A);
// For text on paper or gold. Such text gets no shadow.
constexpr engine::Colour INK = engine::rgb(0x3B2A16);
constexpr engine::Colour MINT = engine::rgb(0x9AF3D2);

}
