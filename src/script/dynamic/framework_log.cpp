/*
 * Sends the script framework's messages to the engine log, adding a prefix and a stack trace to
 * exceptions. Fatal errors go there too, unless `strongDebugMode` turns them into exceptions for
 * the caller.
 */
#include "script/dynamic/framework_log.h"

#include "engine/log/log.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

void TZKRLogDebugger::Log(std::string_view str) { engine::Log::Info(str); }

void TZKRLogDebugger::LogError(std::string_view str) { engine::Log::Error(str); }

void TZKRLogDebugger::CLog(const Exception& e) { LogError("Tarnwick(C)::异常：" + e.Message() + "\n" + e.Trace()); }

void TZKRLogDebugger::fatalError(const Error& e) {
    // This throws an `Error`, which a running script can catch; the text overload throws a plain
    // `Exception`, which it can't.
    if (strongDebugMode) throw e;
    LogError("Tarnwick(R)::发生致命错误：" + e.Message() + "\n" + e.getStackTrace());
}

void TZKRLogDebugger::fatalError(std::string_view str) {
    if (strongDebugMode) throw Exception(std::string(str));
    LogError("Tarnwick(R)::发生致命错误：" + std::string(str));
}

String TZKRLogDebugger::LogArray(std::span<const Value> args) { return WideCast::join(args, "\t"); }

}  // namespace rail::as3r
