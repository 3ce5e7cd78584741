#pragma once

#include <string_view>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"

namespace rail {

// The folders of sprite atlases by their names. The packer writes it as lines "name#folder".
using AtlasDictionary = OrderedMap<String, String>;

AtlasDictionary ReadAtlasDictionary(std::string_view text);  // lines without "#" say nothing

}  // namespace rail
