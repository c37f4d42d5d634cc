// Finds the sprite sheet of a unit.
#pragma once
#include <string>
#include <string_view>

namespace store {

// Returns the sheet's name, relative to assets/images/. Three transport planes share the Halifax's sheet.
inline std::string unitSheet(std::string_view pic) {
  return "vehicles/" + std::string(pic.starts_with("desant-") && pic != "desant-n" ? "halifax" : pic);
}

}
