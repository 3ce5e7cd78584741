#pragma once

#include <string>
#include <string_view>

#include "base/error/exception.h"
#include "base/value/conversion.h"

namespace rail::as3r {

// The only exception that a running script can catch. Any other aborts it.
class Error : public Exception {
public:
    // Scripts may pass an id, which is ignored.
    explicit Error(std::string message = {}, int id = 0);
    static Error Of(const Value& message) { return Error(TextOf(message).Str()); }

    std::string_view TypeName() const override { return "as3R.Error"; }
    std::string getStackTrace() const;  // begins with the message
    static std::string printErrorMsg(const Value& message);

    int errorID = 0;
    String name;
};

}  // namespace rail::as3r
