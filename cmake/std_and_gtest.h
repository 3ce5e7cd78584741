// Precompiled for every test.
#pragma once

#include "std.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
