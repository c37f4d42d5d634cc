// Precompiled for every room that draws, where the compiler reads only what it needs of such a header
// (Clang). GCC reads the whole each time: it is faster with the standard library alone.
#include "common_headers.h"

#include "engine/app.h"
#include "engine/widgets.h"
#include "kit/button.h"
#include "kit/context.h"
#include "kit/motion.h"
#include "kit/window.h"
#include "player/player.h"
#include "store/dictionary.h"
