#include "script/containers/event_map.h"

#include "base/error/exception.h"

namespace rail::containers {

void ThrowNullKey() { throw NullArgumentException("null can't be a key"); }

void ThrowModifiedDuringIteration() { throw InvalidOperationException("the map was modified during iteration"); }

}  // namespace rail::containers
