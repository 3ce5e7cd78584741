#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <string_view>

namespace rail {

enum class ErrorKind : std::uint8_t {
    General,
    NullReference,
    NullArgument,
    Argument,
    OutOfRange,
    InvalidCast,
    Format,
    Overflow,
    MissingKey,
    DuplicateKey,
    AmbiguousMatch,
    ParameterCount,
    NotImplemented,
    NotSupported,
    InvalidOperation,
    EndOfData,
    Script,
};

// The base of all our exceptions. Catch one of the aliases below to tell failures apart.
class Exception : public std::exception {
public:
    explicit Exception(std::string message) : Exception(ErrorKind::General, std::move(message)) {}
    Exception(ErrorKind kind, std::string message);
    // For errors that bring their own stack trace, such as script errors.
    Exception(ErrorKind kind, std::string message, std::string trace);

    ErrorKind Kind() const { return _kind; }
    const std::string& Message() const { return _message; }
    virtual std::string_view TypeName() const;
    std::string Trace() const;  // one line per frame, innermost first
    // Prepends context before rethrowing, innermost first, giving "Buffs row 5, power: expected a number".
    void AddPlace(std::string_view place);
    const char* what() const noexcept override { return _message.c_str(); }

private:
    static constexpr int maxFrames = 32;

    ErrorKind _kind;
    std::uint8_t _frameCount = 0;
    bool _hasPlace = false;
    std::string _message;
    std::string _givenTrace;
    void* _frames[maxFrames];  // symbolized lazily by `Trace`
};

template <ErrorKind K>
class ExceptionOf : public Exception {
public:
    explicit ExceptionOf(std::string message) : Exception(K, std::move(message)) {}
    ExceptionOf(std::string message, std::string trace) : Exception(K, std::move(message), std::move(trace)) {}
};

using NullReferenceException = ExceptionOf<ErrorKind::NullReference>;
using NullArgumentException = ExceptionOf<ErrorKind::NullArgument>;
using ArgumentException = ExceptionOf<ErrorKind::Argument>;
using OutOfRangeException = ExceptionOf<ErrorKind::OutOfRange>;
using InvalidCastException = ExceptionOf<ErrorKind::InvalidCast>;
using FormatException = ExceptionOf<ErrorKind::Format>;
using OverflowException = ExceptionOf<ErrorKind::Overflow>;
using MissingKeyException = ExceptionOf<ErrorKind::MissingKey>;
using DuplicateKeyException = ExceptionOf<ErrorKind::DuplicateKey>;
using AmbiguousMatchException = ExceptionOf<ErrorKind::AmbiguousMatch>;
using ParameterCountException = ExceptionOf<ErrorKind::ParameterCount>;
using NotImplementedException = ExceptionOf<ErrorKind::NotImplemented>;
using NotSupportedException = ExceptionOf<ErrorKind::NotSupported>;
using InvalidOperationException = ExceptionOf<ErrorKind::InvalidOperation>;
using EndOfDataException = ExceptionOf<ErrorKind::EndOfData>;
using ScriptException = ExceptionOf<ErrorKind::Script>;  // a Lua error; the trace has file and line

}  // namespace rail
