#pragma once
#include <string>
#include <string_view>

namespace store {

// The picture sheet of a unit with this `pic`, below assets/images/. Three transports fly with the same one.
inline std::string unitSheet(std::string_view pic) {
  return "vehicles/" + std::string(pic.starts_with("desant-") && pic != "desant-n" ? "halifax" : pic);
}

}
