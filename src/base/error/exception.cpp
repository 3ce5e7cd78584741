/*
 * Records return addresses when an exception is constructed and turns them into function names
 * only when `Trace` is called, so a throw that nobody prints costs no symbol look-up. Exceptions
 * given a ready-made trace capture no frames and hand that text back unchanged. The name cache is
 * shared between threads under a lock.
 */
#include "base/error/exception.h"

#include <dlfcn.h>
#include <execinfo.h>

#include <iterator>
#include <mutex>
#include <unordered_map>
#include <utility>

#include "base/registry/type_name.h"

namespace rail {

namespace {

constexpr std::string_view typeNames[] = {
    "Exception",
    "NullReferenceException",
    "NullArgumentException",
    "ArgumentException",
    "OutOfRangeException",
    "InvalidCastException",
    "FormatException",
    "OverflowException",
    "MissingKeyException",
    "DuplicateKeyException",
    "AmbiguousMatchException",
    "ParameterCountException",
    "NotImplementedException",
    "NotSupportedException",
    "InvalidOperationException",
    "EndOfDataException",
    "ScriptException",
};
// This checks the count but not the order: a new kind needs its name at the same index, or
// `TypeName` returns a neighbour's.
static_assert(std::size(typeNames) == static_cast<std::size_t>(ErrorKind::Script) + 1);

// A look-up takes 0.2 ms, so names are remembered: the same few places throw again and again.
std::string FrameName(void* address) {
    static std::mutex lock;
    static std::unordered_map<void*, std::string> names;
    const std::lock_guard guard(lock);
    // An empty string marks a new entry. Failed look-ups are stored as "?", so they aren't
    // repeated either.
    std::string& name = names[address];
    if (!name.empty()) return name;
    Dl_info info{};
    const bool isKnown = dladdr(address, &info) != 0 && info.dli_sname != nullptr;
    return name = isKnown ? ReadableTypeName(info.dli_sname) : "?";
}

}  // namespace

Exception::Exception(ErrorKind kind, std::string message) : _kind(kind), _message(std::move(message)) {
    _frameCount = static_cast<std::uint8_t>(backtrace(_frames, maxFrames));
}

Exception::Exception(ErrorKind kind, std::string message, std::string trace)
    : _kind(kind), _message(std::move(message)), _givenTrace(std::move(trace)) {}

std::string_view Exception::TypeName() const { return typeNames[static_cast<std::size_t>(_kind)]; }

void Exception::AddPlace(std::string_view place) {
    // The separator goes in first because the place then lands in front of it: "expected a number"
    // becomes "power: expected a number", and the next place is joined with a comma.
    _message.insert(0, std::exchange(_hasPlace, true) ? ", " : ": ");
    _message.insert(0, place);
}

std::string Exception::Trace() const {
    if (_frameCount == 0) return _givenTrace;
    std::string trace;
    // Skip this class's constructor.
    for (int i = 1; i < _frameCount; ++i) {
        trace += "  at ";
        trace += FrameName(_frames[i]);
        trace += '\n';
    }
    return trace;
}

}  // namespace rail
