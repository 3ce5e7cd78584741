#pragma once

// The field types of generated records.

#include <cstdint>

#include "base/text/string.h"
#include "data/framework/factory_order.h"
#include "data/framework/named.h"
#include "data/framework/record_list.h"
