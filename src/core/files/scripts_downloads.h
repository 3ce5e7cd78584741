#pragma once

#include <vector>

#include "base/value/value.h"

namespace rail {

class HotfixSetting;

// `HotfixSetting::PrunePatchFile` for scripts: returns what is left of a list of download records. They belong to a
// higher room, so their members are read by name.
std::vector<Value> PruneScriptsDownloads(HotfixSetting& setting, const std::vector<Value>& downloadList);

}  // namespace rail
