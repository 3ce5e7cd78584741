#pragma once

#include <string>

#include "base/error/exception.h"

namespace rail::battle {

// The message of the exception that `action` throws, for `EXPECT_THAT(Thrown(…), HasSubstr(…))`.
template <class Action>
std::string Thrown(const Action& action) {
    try {
        action();
    } catch (const Exception& error) {
        return error.Message();
    }
    return "(nothing was thrown)";
}

}  // namespace rail::battle
