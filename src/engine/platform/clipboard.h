#pragma once

#include <string>

#include "engine/time/service.h"

namespace rail::engine {

// The text clipboard. Without a desktop it is local to the process.
class Clipboard : public Service<Clipboard> {
public:
    std::string text;
};

}  // namespace rail::engine
