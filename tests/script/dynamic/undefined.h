/*
 * Gives the tests a short name for the undefined value.
 */
#pragma once

#include "base/value/value.h"

namespace rail::as3r {

inline const Value undefined = Value::Undefined();

}  // namespace rail::as3r
