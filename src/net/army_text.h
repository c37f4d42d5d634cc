#pragma once
#include "api/army.h"

namespace net {

using api::ArmyEntry, api::readArmy, api::writeArmy;
using ArmyList = api::Army;

}
