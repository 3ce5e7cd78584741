/*
 * Joins an exception's message and trace with a line break.
 */
#pragma once

#include <string>

#include "base/error/exception.h"

namespace rail::train {

inline std::string MessageAndTrace(const Exception& error) { return error.Message() + "\n" + error.Trace(); }

}  // namespace rail::train
