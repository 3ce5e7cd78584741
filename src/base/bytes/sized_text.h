#pragma once

#include <string_view>

#include "base/bytes/byte_reader.h"
#include "base/bytes/byte_writer.h"

namespace rail {

// A text behind its size in bytes, which takes one byte for every seven of its bits, the lowest first.
void WriteSizedText(ByteWriter& writer, std::string_view text);
std::string_view ReadSizedText(ByteReader& reader);  // throws Format for a size of more than five bytes

}  // namespace rail
