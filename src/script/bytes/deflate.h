#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace rail::as3r {

// Both forms hold the same compressed data; the zlib one has a head and a checksum around it.
enum class DeflateForm : std::uint8_t { Zlib, Raw };

std::string Deflate(std::string_view bytes, DeflateForm form);
std::string Inflate(std::string_view bytes, DeflateForm form);  // throws Format when the data is broken

}  // namespace rail::as3r
