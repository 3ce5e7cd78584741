#pragma once

#include <string>
#include <string_view>

#include "base/text/string.h"

namespace rail {

// A fatal error with what was going on.
struct OrivErrorReport {
    String desc;
    String detail;     // the trace
    String extension;  // the product that was being worked on

    std::string ToString() const;
};

// The errors that wait to be shown and sent.
class UtilsErrorReport {
public:
    // An error that waits already is merged; beyond ten more are refused.
    static bool PushError(const OrivErrorReport& iError);
    static bool ErrorExist();
    static const OrivErrorReport* PeekError();  // the first
    static void ClearErrors();
    static void SendAll(std::string_view url);  // and forgets them
};

}  // namespace rail
