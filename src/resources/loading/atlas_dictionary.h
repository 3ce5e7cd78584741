#pragma once

#include <string_view>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"

namespace rail {

// Maps sprite atlas names to folders. The packer writes it as "name#folder" lines.
using AtlasDictionary = OrderedMap<String, String>;

AtlasDictionary ReadAtlasDictionary(std::string_view text);  // ignores lines without "#"

}  // namespace rail
