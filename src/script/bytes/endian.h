#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <string_view>
#include <type_traits>

namespace rail::as3r {

// The scripts' names for byte orders. Scripts spell the constants in capitals, which are C library macros here.
struct Endian {
    static constexpr std::string_view bigEndian = "bigEndian";
    static constexpr std::string_view littleEndian = "littleEndian";
};

// Unaligned loads and stores in a given byte order.
namespace endian {

template <class T>
T InOrder(T number, bool isBig) {
    if (isBig == (std::endian::native == std::endian::big)) return number;
    if constexpr (sizeof(T) == 1) return number;
    if constexpr (sizeof(T) == 2) return std::bit_cast<T>(__builtin_bswap16(std::bit_cast<std::uint16_t>(number)));
    if constexpr (sizeof(T) == 4) return std::bit_cast<T>(__builtin_bswap32(std::bit_cast<std::uint32_t>(number)));
    if constexpr (sizeof(T) == 8) return std::bit_cast<T>(__builtin_bswap64(std::bit_cast<std::uint64_t>(number)));
}

template <class T>
T Load(const char* place, bool isBig) {
    static_assert(std::is_arithmetic_v<T>);
    T number;
    std::memcpy(&number, place, sizeof number);
    return InOrder(number, isBig);
}

template <class T>
void Store(char* place, T number, bool isBig) {
    static_assert(std::is_arithmetic_v<T>);
    number = InOrder(number, isBig);
    std::memcpy(place, &number, sizeof number);
}

}  // namespace endian

}  // namespace rail::as3r
