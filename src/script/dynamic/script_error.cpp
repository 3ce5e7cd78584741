/*
 * Builds the exception that scripts can catch; the id passed in is dropped, so `errorID` starts at
 * 0.
 */
#include "script/dynamic/script_error.h"

namespace rail::as3r {

Error::Error(std::string message, int) : Exception(std::move(message)) {}

std::string Error::getStackTrace() const { return Message() + "\r\n" + Trace(); }

std::string Error::printErrorMsg(const Value& message) { return "as3R.Error: " + TextOf(message).Str(); }

}  // namespace rail::as3r
