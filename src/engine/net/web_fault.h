#pragma once

#include <cstdint>
#include <string>

#include "base/error/exception.h"

namespace rail::engine {

// Why a transfer failed.
enum class WebFault : std::uint8_t {
    None,
    NotConnected,  // unknown host, connection refused or dropped, TLS failure
    Timeout,
    Canceled,
    Status,  // HTTP status 400 or above
    Other,   // invalid URL, malformed response, unwritable file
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
