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

// The script framework's lines in the game's log.
struct TZKRLogDebugger {
    // Whether a fatal error reaches the caller of the operation that failed instead of the log.
    static inline bool strongDebugMode = false;

    static void Log(std::string_view str);
    static void LogError(std::string_view str);
    static void CLog(std::string_view v) { Log(v); }
    static void CLog(const Exception& e);
    static void fatalError(const Error& e);
    static void fatalError(std::string_view str);
    static String LogArray(std::span<const Value> args);  // the line that they make; writes nothing
};

}  // namespace rail::as3r
