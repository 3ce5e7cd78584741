/*
 * Computes small checksums by reading a ByteArray in typed steps. The string versions wrap the
 * text in a temporary big-endian array and call the array versions, so their results don't depend
 * on a caller's byte order. Each array version seeks first and leaves the position where its
 * reading stopped.
 */
#include "script/bytes/crc.h"

#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

namespace {

// Compared exactly, before any conversion to an integer.
constexpr double toEnd = -1;

// Seeks to the range and returns its length.
std::int64_t Enter(ByteArray& ba, double offset, double length) {
    ba.SetPosition(WideCast::Truncate(offset));
    return length == toEnd ? ba.getBytesAvailable() : WideCast::Truncate(length);
}

}  // namespace

std::uint32_t CRC::hashStringXOR(const String& str) {
    ByteArray ba(str.Str(), Endian::bigEndian);
    return hashBytesAsUintXOR(ba, 0, toEnd);
}

std::uint32_t CRC::hashBytesAsUintXOR(ByteArray& ba, double offset, double length) {
    // Whole 4-byte groups come first, then a 2-byte and a 1-byte rest, each combined into the low
    // bits. Seven bytes are read as 4 + 2 + 1.
    std::int64_t left = Enter(ba, offset, length);
    std::uint32_t hash = 0;
    for (; left >= 4; left -= 4) hash ^= ba.readUnsignedInt();
    if (left >= 2) hash ^= ba.readUnsignedShort();
    // After the 2-byte read, left isn't reduced, so 3 still means that one byte remains.
    if (left == 1 || left == 3) hash ^= ba.readUnsignedByte();
    return hash;
}

std::int32_t CRC::hashStringAsShort(const String& str) {
    ByteArray ba(str.Str(), Endian::bigEndian);
    return hashBytesAsShort(ba, 0, toEnd);
}

std::int32_t CRC::hashBytesAsShort(ByteArray& ba, double offset, double length) {
    std::int64_t left = Enter(ba, offset, length);
    std::uint32_t sum = 0;
    // Both terms are at most 0xFFFF, so one carry is enough to get back into range. For example,
    // 0xFFFF + 2 = 0x10001, which becomes 0x0002.
    const auto add = [&sum](std::uint32_t number) {
        sum += number;
        if (sum > 0xFFFF) sum = (sum + 1) & 0xFFFF;  // end-around carry
    };
    for (; left >= 2; left -= 2) add(ba.readUnsignedShort());
    if (left == 1) add(ba.readUnsignedByte());
    return static_cast<std::int32_t>(sum);
}

std::uint32_t CRC::getPNGCRC(ByteArray& ba) {
    constexpr std::int32_t signatureSize = 8, typeSize = 4;
    ba.SetPosition(signatureSize);
    std::uint32_t hash = 0;
    while (ba.getBytesAvailable() != 0) {
        const std::uint32_t size = ba.readUnsignedInt();
        // Skip the chunk's type and data. If that passes the end, the next read throws.
        const std::uint64_t next = std::uint64_t{size} + ba.Position() + typeSize;
        // The sum is 64 bits wide so that a huge size can't wrap around, and the limit keeps the
        // cast in range. With a first chunk of 13 data bytes, the size is read at 8, next is 13 +
        // 12 + 4 = 29, and the checksum is read there.
        ba.SetPosition(static_cast<std::int32_t>(std::min<std::uint64_t>(next, ba.Length())));
        hash ^= ba.readUnsignedInt();
    }
    return hash;
}

}  // namespace rail::as3r
