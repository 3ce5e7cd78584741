/*
 * Keeps the throwing of position errors out of the list templates, which call these functions once
 * a check has failed.
 */
#include "script/containers/item_list.h"

#include "base/error/exception.h"
#include "base/text/format.h"

namespace rail::containers {

void ThrowOutOfRange(std::int64_t index, std::size_t count) {
    throw OutOfRangeException(Format("position {0} is outside a sequence of {1}", index, count));
}

void ThrowEmptyForRandom() { throw OutOfRangeException("Rand Method Cannot Apply To Seq(0) ."); }

}  // namespace rail::containers
