#pragma once
#include "engine/random.h"

namespace core {

using engine::Random;

}
