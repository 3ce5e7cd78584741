#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// All hold the same compressed data; they differ in the head and the checksum around it.
enum class DeflateForm : std::uint8_t { Raw, Zlib, Gzip };

std::string Deflate(std::string_view bytes, DeflateForm form);
std::string Inflate(std::string_view bytes, DeflateForm form);  // throws Format when the data is broken

}  // namespace rail
