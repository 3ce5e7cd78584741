#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// The same compressed data with different headers and checksums.
enum class DeflateForm : std::uint8_t { Raw, Zlib, Gzip };

std::string Deflate(std::string_view bytes, DeflateForm form);
// Throws FormatException for corrupt data, OverflowException when it holds more than `maxBytes`.
std::string Inflate(std::string_view bytes, DeflateForm form, std::size_t maxBytes = 0x7fff'ffff);

}  // namespace rail
