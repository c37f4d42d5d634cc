// Lists pictures with their sizes on the screen and on the disk, to find those that are unnecessarily large.
#pragma once
#include <string>

#include "engine/app.h"

namespace devtools {

// `folder`: below assets/images/; "": all. The list is written into the documents folder. Returns its name,
// or "" if it couldn't be written.
std::string listImages(engine::App&, const std::string& folder, bool withSubfolders = true);

}
