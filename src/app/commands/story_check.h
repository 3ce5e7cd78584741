#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/files/xml.h"

namespace rail {

class FactoryBase;

// Returns what is misspelt in a story script: commands that are no rows of the plot table, and fields that their kind
// lacks. `file` is for the messages.
std::vector<std::string> CheckStory(std::string_view file, std::string_view text, const FactoryBase& plots,
                                    const XmlDocument& plotTable);

}  // namespace rail
