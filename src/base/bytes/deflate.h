#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// All hold the same compressed data; they differ in the head and the checksum around it.
enum class DeflateForm : std::uint8_t { Raw, Zlib, Gzip };

std::string Deflate(std::string_view bytes, DeflateForm form);
// Throws Format when the data is broken, Overflow when it holds more than `maxBytes`.
std::string Inflate(std::string_view bytes, DeflateForm form, std::size_t maxBytes = 0x7fff'ffff);

}  // namespace rail
