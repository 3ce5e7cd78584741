#pragma once

#include <string>

#include "base/object/object.h"

namespace rail::engine {

// Serializes an object's stored fields as JSON for `ObjectReader`. Referenced objects are written inline. Throws
// InvalidOperationException for a reference to another asset.
std::string WriteObject(const Object& object);

}  // namespace rail::engine
