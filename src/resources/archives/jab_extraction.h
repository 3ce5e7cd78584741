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
    std::string folder;  // it is there
    std::int32_t bufferSize;
    std::function<void(const JabChildFile& child)> onUnpacked = {};
};

// Unpacks the header's children: all of them or none. What the folder held stays as it was until each file is
// complete and checked. Throws for what can't be true: paths that leave the folder, data beyond the archive's end,
// sizes and check values that don't fit, more bytes than such an archive can hold.
void ExtractJab(const JabExtraction& extraction);

}  // namespace rail
