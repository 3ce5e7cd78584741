/*
 * Parses the table at the front of a JAB archive into records and leaves the file data alone. A
 * caller reads the header once, then the children in order with the same reader, because each read
 * starts where the last one stopped. Paths are stored as differences, so `lastPath` carries one
 * child's path, without the archive prefix, into the next call.
 */
#include "resources/archives/jab_table.h"

#include <iterator>

#include "base/text/format.h"
#include "base/text/utf16.h"

namespace rail {

JabHeader ReadJabHeader(ByteReader& reader) {
    JabHeader header;
    header.version = reader.Read<std::uint8_t>();
    // Before version 2 there is no compress byte, and the short circuit keeps the reader from
    // consuming one, which would shift every later field. Only the lowest bit counts: 3 means
    // compressed, 2 does not.
    header.compress = header.version > 1 && (reader.Read<std::uint8_t>() & 1) != 0;
    header.dataSectionGOffset = reader.Read<std::uint32_t>();
    header.childCount = reader.Read<std::uint32_t>();
    const std::string_view prefix = header.version > 2 ? reader.ReadText(reader.Read<std::uint16_t>()) : "";
    // Ends the prefix with a slash so that a child's path can be appended directly: "a/b" becomes
    // "a/b/", and "a/b/" stays as it is.
    if (!prefix.empty()) header.prefix = String(prefix, prefix.ends_with('/') ? "" : "/");
    return header;
}

std::string ReadJabPath(ByteReader& reader, const String& jabName, std::string_view lastPath,
                        const OnUnknownEnding& onUnknownEnding, TooMuchShared tooMuchShared) {
    std::size_t sharedLength = reader.Read<std::uint8_t>();
    const std::size_t ending = reader.Read<std::uint8_t>();
    const std::string_view rest = reader.ReadText(reader.Read<std::uint16_t>());
    if (sharedLength > utf16::Length(lastPath)) {
        if (tooMuchShared == TooMuchShared::Throws) {
            throw FormatException(
                Format("{0}: a path begins with {1} characters of \"{2}\"", jabName, sharedLength, lastPath));
        }
        // The path then consists of its own rest and suffix alone.
        sharedLength = 0;
    }
    // The shared part may reach into the previous suffix, as `lastPath` includes it. After
    // "ui/icon.asset", a shared length of 7, the rest "_b" and suffix code 1 give
    // "ui/icon_b.asset".
    std::string path = utf16::Cut(lastPath, 0, sharedLength).append(rest);
    if (ending < std::size(jabEndings)) {
        path += jabEndings[ending];
    } else if (onUnknownEnding) {
        onUnknownEnding(reader.Position());
    } else {
        throw JabChildFileParseException(Format("Unknown JabFileSuffix!(JabName:{0} Suffix:{1} StreamPosition:{2})",
                                                jabName, ending, reader.Position()));
    }
    return path;
}

JabChildFile ReadJabChild(ByteReader& reader, const JabHeader& header, const String& jabName, String& lastPath,
                          const OnUnknownEnding& onUnknownEnding, TooMuchShared tooMuchShared) {
    const std::string path = ReadJabPath(reader, jabName, lastPath, onUnknownEnding, tooMuchShared);
    // Every child gets a copy of the prefix, so a long one would multiply the archive's size in memory.
    constexpr std::size_t longestPath = 1024;
    if (header.prefix.Size() + path.size() > longestPath) {
        throw FormatException(Format("{0}: a path is longer than {1} bytes", jabName, longestPath));
    }
    lastPath = path;

    JabChildFile child;
    child.jabName = jabName;
    child.path = String(header.prefix, path);
    child.dataLocalOffset = reader.Read<std::uint32_t>();
    child.size = reader.Read<std::int32_t>();
    if (header.compress) child.uncSize = reader.Read<std::int32_t>();
    child.time = reader.Read<double>();
    // The test uses the path with its suffix restored. It must match what the table holds, or the
    // next entry would be read from the wrong position.
    if (HasJabCrc(header.version, path)) child.crc = reader.Read<std::uint32_t>();
    return child;
}

}  // namespace rail
