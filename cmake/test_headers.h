// Precompiled for every test.
#include <gtest/gtest.h>

#include "common_headers.h"
