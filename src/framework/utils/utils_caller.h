#pragma once

#include "base/text/string.h"

namespace rail {

class UtilsCaller {
public:
    // Who called, as numbered lines like "0:rail::Depot:Open()", the innermost first. Null when that can't be told.
    static String GetCallerStacks();
};

}  // namespace rail
