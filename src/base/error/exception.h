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

// The root of everything that is thrown. Code that must tell failures apart catches one of the
// named kinds below; the rest catches this class and shows the message.
class Exception : public std::exception {
public:
    explicit Exception(std::string message) : Exception(ErrorKind::General, std::move(message)) {}
    Exception(ErrorKind kind, std::string message);
    // For errors that come from elsewhere, a script say, with the trace of the place they left.
    Exception(ErrorKind kind, std::string message, std::string trace);

    ErrorKind Kind() const { return _kind; }
    const std::string& Message() const { return _message; }
    virtual std::string_view TypeName() const;
    std::string Trace() const;  // a line per frame, innermost first
    // Where it happened, the widest place last: "Buffs row 5, power: expected a number". For handlers that
    // throw it on.
    void AddPlace(std::string_view place);
    const char* what() const noexcept override { return _message.c_str(); }

private:
    static constexpr int maxFrames = 32;

    ErrorKind _kind;
    std::uint8_t _frameCount = 0;
    bool _hasPlace = false;
    std::string _message;
    std::string _givenTrace;
    void* _frames[maxFrames];  // named only when someone asks for the trace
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
using ScriptException = ExceptionOf<ErrorKind::Script>;  // left a Lua chunk; its trace names file and line

}  // namespace rail
