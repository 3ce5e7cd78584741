#pragma once

#include "base/text/string.h"

namespace rail {

class UtilsCaller {
public:
    // Returns the call stack as lines like "0:rail::Depot:Open()", innermost first. Null if unavailable.
    static String GetCallerStacks();
};

}  // namespace rail
