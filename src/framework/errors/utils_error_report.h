#pragma once

#include <string_view>

#include "framework/errors/oriv_error_report.h"

namespace rail {

// The errors that wait to be shown and sent.
class UtilsErrorReport {
public:
    // Takes over into one that waits already and has the same key; without a key its text gives it one. Beyond
    // ten more are refused.
    static bool PushError(OrivErrorReport iError);
    static bool ErrorExist();
    static const OrivErrorReport* PeekError();  // the first
    static void ClearErrors();
    static void SendAll(std::string_view url);  // and forgets them
};

}  // namespace rail
