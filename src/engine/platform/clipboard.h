#pragma once

#include <string>

#include "engine/time/service.h"

namespace rail::engine {

// The text that players copy and paste. Without a desktop it stays within the program.
class Clipboard : public Service<Clipboard> {
public:
    std::string text;
};

}  // namespace rail::engine
