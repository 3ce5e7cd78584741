#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "resources/archives/jab_records.h"

namespace rail {

struct JabExtraction {
    std::string_view archive;
    const JabHeader& header;
    std::string folder;  // must exist
    std::int32_t bufferSize;
    std::function<void(const JabChildFile& child)> onUnpacked = {};
    bool makesRoom = false;  // deletes an existing folder where a file must go, and the reverse
};

// Extracts all of the header's files or none: the folder is unchanged until every file is written and verified. Throws
// for paths that escape the folder, data past the end of the archive, wrong sizes or checksums, and implausibly large
// output.
void ExtractJab(const JabExtraction& extraction);

// Deletes what extractions into the folder have left in killed processes. None may be running.
void DeleteUnfinishedExtractions(const std::string& folder);

}  // namespace rail
