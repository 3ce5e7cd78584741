#pragma once

#include <cstdint>
#include <string>

#include "base/error/exception.h"

namespace rail::engine {

// Why a transfer brought no good answer.
enum class WebFault : std::uint8_t {
    None,
    NotConnected,  // no such host, refused, cut off, no secure channel
    Timeout,
    Canceled,
    Status,  // the server answered, but with an error (400 or above)
    Other,   // not a web address, a broken answer, a file that can't be written
};

class WebException : public Exception {
public:
    WebException(WebFault fault, std::string message) : Exception(std::move(message)), _fault(fault) {}

    WebFault Fault() const { return _fault; }
    std::string_view TypeName() const override { return "WebException"; }

private:
    WebFault _fault;
};

}  // namespace rail::engine
