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

    String jabName;                     // the archive's
    String path;                        // below the folder that the archive is unpacked into
    std::int32_t size = 0;              // of what is stored
    std::int32_t uncSize = 0;           // unpacked, 0 in an archive that isn't compressed
    double time = 0;                    // nothing reads it
    std::uint32_t crc = 0;              // `HashTool::CreateOrivCRC` of the file, 0 for none
    std::uint32_t dataLocalOffset = 0;  // from the start of the data section
};

class JabHeader final : public JsonDataOf<JabHeader> {
public:
    bool AddChild(const JabChildFile& iChild);  // false for one that isn't valid or is there already

    std::uint8_t version = 0;
    bool compress = false;  // each file is a zlib stream
    std::uint32_t dataSectionGOffset = 0;
    std::uint32_t childCount = 0;
    String prefix;  // of all paths, ends in "/"; null when there is none
    std::vector<JabChildFile> children;
};

void DescribeArchives(ClassRegistry& classes);

}  // namespace rail
