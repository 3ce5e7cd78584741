#pragma once

#include "base/object/object.h"
#include "base/text/string.h"

namespace rail::engine {

// Something that was made from a file of the game and that many may use: a text, a texture, a
// material, a record of settings. Its stored fields are filled after its constructor has run.
//
// Whoever uses one links to it or owns a share of it; when nobody does any more, it may be unloaded.
class Asset : public Object {
public:
    // What users get: the asset itself, except for templates, whose users get a game object.
    virtual Object& Content() { return *this; }
    // Links to it read as none from now on.
    virtual void End() { EndLife(); }

    String name;
};

}  // namespace rail::engine
