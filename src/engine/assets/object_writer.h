#pragma once

#include <string>

#include "base/object/object.h"

namespace rail::engine {

// The object's stored fields as the JSON tree of a file, which `ObjectReader` reads. Objects that it links to
// become part of the tree; throws InvalidOperation for links to other assets.
std::string WriteObject(const Object& object);

}  // namespace rail::engine
