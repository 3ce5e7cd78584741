#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>

#include "base/bytes/byte_reader.h"
#include "base/error/exception.h"
#include "resources/archives/jab_records.h"

namespace rail {

// A JAB archive, with little-endian numbers:
//
//     uint8 version, uint8 compress [from 2 on], uint32 start of the data, uint32 number of files,
//     uint16 length and text of the paths' prefix [from 3 on]
//     for each file:
//         uint8 characters taken over from the path before, uint8 ending, uint16 length and text of the rest,
//         uint32 place in the data, int32 size, int32 unpacked size [if compressed], float64 time,
//         uint32 check value [from 4 on, for paths that end in ".asset"]
//     data: each file raw, or as a zlib stream
inline constexpr std::string_view jabEndings[] = {
    "", ".asset", ".asset.manifest", ".prefab.asset", ".prefab.asset.manifest", ".manifest",
};
constexpr bool HasJabCrc(std::uint8_t version, std::string_view path) {
    return version > 3 && path.ends_with(".asset");
}

class JabChildFileParseException : public NotImplementedException {
public:
    using NotImplementedException::NotImplementedException;
    std::string_view TypeName() const override { return "JabChildFileParseException"; }
};

// Both leave the reader behind what they read, and throw for a table that is cut off.
JabHeader ReadJabHeader(ByteReader& reader);
// The last path is that of the file before, without the prefix. An unknown ending throws, unless someone is there
// to hear of it; then the path has none.
using OnUnknownEnding = std::function<void(std::size_t position)>;
JabChildFile ReadJabChild(ByteReader& reader, const JabHeader& header, const String& jabName, String& lastPath,
                          const OnUnknownEnding& onUnknownEnding = {});

}  // namespace rail
