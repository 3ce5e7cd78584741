#pragma once

#include "base/object/object.h"
#include "base/text/string.h"

namespace rail::engine {

// A shared resource loaded from a file: a text, texture, material or settings object. Its stored fields are filled
// after construction.
//
// Users hold a `Ref` or a `Shared`. An asset that has neither may be unloaded.
class Asset : public Object {
public:
    // What a load returns: the asset itself, or the game object for a template.
    virtual Object& Content() { return *this; }
    // Expires all weak references to it.
    virtual void End() { EndLife(); }

    String name;
};

}  // namespace rail::engine
