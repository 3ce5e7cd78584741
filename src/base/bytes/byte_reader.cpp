/*
 * Holds the out-of-line parts of the reader: seeking, texts with a length prefix, and the error
 * for reads past the end.
 */
#include "base/bytes/byte_reader.h"

#include <string>

#include "base/error/exception.h"

namespace rail {

void ByteReader::Seek(std::size_t position) {
    // The position just past the last byte is allowed and leaves nothing to read.
    if (position > _bytes.size()) ThrowEnd(0);
    _position = position;
}

std::string_view ByteReader::ReadCountedText() {
    const auto shortSize = Read<std::uint16_t>();
    if (shortSize != 0xFFFF) return ReadText(shortSize);
    const auto size = Read<std::int32_t>();
    // Checked before the cast, which would turn a negative size into a huge one.
    if (size < 0) throw FormatException("a text of " + std::to_string(size) + " bytes at " + std::to_string(_position));
    return ReadText(static_cast<std::size_t>(size));
}

void ByteReader::ThrowEnd(std::size_t count) const {
    throw EndOfDataException("read of " + std::to_string(count) + " bytes at " + std::to_string(_position) + " of " +
                             std::to_string(_bytes.size()));
}

}  // namespace rail
