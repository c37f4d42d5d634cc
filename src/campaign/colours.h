// Colours that the campaign's screens share.
#pragma once
#include "engine/drawable.h"

namespace campaign {

constexpr engine::Colour AMBER = engine::rgb(0xFFD27A), PALE = engine::rgb(0xD9D2BC);

}
