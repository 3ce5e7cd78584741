#pragma once

#include <string_view>

#include "base/bytes/byte_reader.h"
#include "base/bytes/byte_writer.h"

namespace rail {

// A string prefixed with its byte length as a varint (7 bits per byte, low bits first).
void WriteSizedText(ByteWriter& writer, std::string_view text);
std::string_view ReadSizedText(ByteReader& reader);  // throws FormatException if the varint exceeds five bytes

}  // namespace rail
