// Precompiled for every test.
#pragma once

#include "std.h"

#include <gtest/gtest.h>
