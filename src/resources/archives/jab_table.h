#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>

#include "base/bytes/byte_reader.h"
#include "base/error/exception.h"
#include "resources/archives/jab_records.h"

namespace rail {

// The JAB archive format, little-endian:
//
//     uint8 version, uint8 compress [version 2+], uint32 data offset, uint32 file count,
//     uint16 length and text of the path prefix [version 3+]
//     for each file:
//         uint8 characters shared with the previous path, uint8 suffix code, uint16 length and text of the rest,
//         uint32 offset in the data, int32 size, int32 uncompressed size [if compressed], float64 time,
//         uint32 checksum [version 4+, for paths that end in ".asset"]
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

// These advance the reader, and throw if the table is truncated.
JabHeader ReadJabHeader(ByteReader& reader);
// `lastPath` is the previous entry's path without the prefix. An unknown suffix code throws unless a callback is given,
// in which case the path gets no suffix.
using OnUnknownEnding = std::function<void(std::size_t position)>;
// What to do with a path whose shared length exceeds the previous path.
enum class TooMuchShared : std::uint8_t { Throws, KeepsOwnRest };
std::string ReadJabPath(ByteReader& reader, const String& jabName, std::string_view lastPath,
                        const OnUnknownEnding& onUnknownEnding, TooMuchShared tooMuchShared = TooMuchShared::Throws);
JabChildFile ReadJabChild(ByteReader& reader, const JabHeader& header, const String& jabName, String& lastPath,
                          const OnUnknownEnding& onUnknownEnding = {},
                          TooMuchShared tooMuchShared = TooMuchShared::Throws);

}  // namespace rail
