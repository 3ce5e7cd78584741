/*
 * Builds the errors for missing and duplicate keys outside the template, so that the map's
 * instantiations share this code.
 */
#include "base/containers/keyed_map.h"

#include "base/error/exception.h"

namespace rail::containers {

void ThrowMissing(const FormatArgument& key) {
    throw MissingKeyException(Format("there is no entry for the key {0}", key));
}

void ThrowDuplicate(const FormatArgument& key) {
    throw DuplicateKeyException(Format("there is already an entry for the key {0}", key));
}

}  // namespace rail::containers
