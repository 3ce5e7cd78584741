#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// The same compressed data with different headers and checksums.
enum class DeflateForm : std::uint8_t { Raw, Zlib, Gzip };

std::string Deflate(std::string_view bytes, DeflateForm form);
std::string Inflate(std::string_view bytes, DeflateForm form);  // throws FormatException for corrupt data

}  // namespace rail
