// Precompiled for the rooms after `kit` in CMakeLists.txt, if the compiler is Clang, which reads only the parts that
// it needs. GCC always reads the whole file, so it is faster with the standard library alone.
#include "common_headers.h"

#include "engine/app.h"
#include "engine/widgets.h"
#include "kit/animations.h"
#include "kit/button.h"
#include "kit/context.h"
#include "kit/window.h"
#include "player/player.h"
#include "store/dictionary.h"
