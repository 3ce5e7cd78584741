#pragma once

// The types that fields of records are made of.

#include <cstdint>

#include "base/text/string.h"
#include "data/framework/factory_order.h"
#include "data/framework/named.h"
#include "data/framework/record_list.h"
