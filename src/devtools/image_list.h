#pragma once
#include <string>

#include "engine/app.h"

namespace devtools {

// All pictures in a folder below assets/images/, "" for every one, with their sizes on the screen and on the
// disk: which are too large for what they show? The list goes into the documents folder; answers the file's
// name, or nothing when it couldn't be written.
std::string scanImages(engine::App&, const std::string& folder, bool withSubfolders = true);

}
