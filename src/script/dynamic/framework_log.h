#pragma once

#include <span>
#include <string>
#include <string_view>

#include "base/value/value.h"

namespace rail {
class Exception;
}

namespace rail::as3r {

class Error;

// The script framework's logging.
struct TZKRLogDebugger {
    // Whether a fatal error is thrown to the caller instead of logged.
    static inline bool strongDebugMode = false;

    static void Log(std::string_view str);
    static void LogError(std::string_view str);
    static void CLog(std::string_view v) { Log(v); }
    static void CLog(const Exception& e);
    static void fatalError(const Error& e);
    static void fatalError(std::string_view str);
    static String LogArray(std::span<const Value> args);  // formats the message without logging it
};

}  // namespace rail::as3r
