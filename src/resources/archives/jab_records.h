#pragma once

#include <cstdint>
#include <vector>

#include "base/text/string.h"
#include "framework/data/json_data.h"

namespace rail {

class ClassRegistry;

// A file in a JAB archive.
class JabChildFile final : public JsonDataOf<JabChildFile> {
public:
    bool Valid() const override { return !path.IsNullOrEmpty(); }
    bool Equals(const JabChildFile& iJabFile) const { return iJabFile.Valid() && IsSameData(*this, iJabFile); }
    bool CrcValid() const { return crc != 0; }

    String jabName;                     // the archive's name
    String path;                        // relative to the target folder
    std::int32_t size = 0;              // the stored size
    std::int32_t uncSize = 0;           // the uncompressed size; 0 if the archive isn't compressed
    double time = 0;                    // unused
    std::uint32_t crc = 0;              // `HashTool::CreateOrivCRC` of the file, or 0
    std::uint32_t dataLocalOffset = 0;  // from the start of the data section
};

class JabHeader final : public JsonDataOf<JabHeader> {
public:
    bool AddChild(const JabChildFile& iChild);  // false for an invalid or duplicate file

    std::uint8_t version = 0;
    bool compress = false;  // each file is a zlib stream
    std::uint32_t dataSectionGOffset = 0;
    std::uint32_t childCount = 0;
    String prefix;  // common path prefix ending in "/", or null
    std::vector<JabChildFile> children;
};

void DescribeArchives(ClassRegistry& classes);

}  // namespace rail
