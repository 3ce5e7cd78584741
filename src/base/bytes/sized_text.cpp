/*
 * Writes and reads a text behind a size of variable length, so that texts up to 127 bytes spend
 * one byte on it.
 */
#include "base/bytes/sized_text.h"

#include <cstdint>
#include <string>

#include "base/error/exception.h"

namespace rail {

void WriteSizedText(ByteWriter& writer, std::string_view text) {
    std::size_t size = text.size();
    // The cast keeps the low seven bits and the flag that more follow: 300 becomes 172, 2 and is
    // read back as 44 + (2 << 7).
    for (; size > 127; size >>= 7) writer.Write(static_cast<std::uint8_t>(size | 128));
    writer.Write(static_cast<std::uint8_t>(size));
    writer.WriteText(text);
}

std::string_view ReadSizedText(ByteReader& reader) {
    std::uint64_t size = 0;
    for (int shift = 0; shift <= 28; shift += 7) {
        const auto byte = reader.Read<std::uint8_t>();
        size |= static_cast<std::uint64_t>(byte & 127) << shift;
        if (byte < 128) return reader.ReadText(size);
    }
    throw FormatException("the size of a text before " + std::to_string(reader.Position()) + " has no end");
}

}  // namespace rail
