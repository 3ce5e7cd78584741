/*
 * Checks the CRC functions on strings, on ranges of a ByteArray and on the chunks of a PNG.
 */
#include "script/bytes/crc.h"

#include <gtest/gtest.h>

namespace rail::as3r {
namespace {

TEST(CRC, TrailingBytesCountAsLowBits) {
    struct Case {
        const char* text;
        std::int32_t sum;
        std::uint32_t mix;
    };
    // The sum adds 16-bit pairs and folds the carry back in: "abcdefg" gives 0x6162 + 0x6364 +
    // 0x6566 + 0x67 = 76435, less 65535 is 10900. The mix XORs four bytes, then two, then one.
    constexpr Case cases[] = {
        {"", 0, 0},
        {"abc", 25029, 0x6101},
        {"abcd", 50374, 0x61626364},
        {"abcdefg", 10900, 0x61620665},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(CRC::hashStringAsShort(c.text), c.sum);
        EXPECT_EQ(CRC::hashStringXOR(c.text), c.mix);
    }
    ByteArray bytes("xxabcd", Endian::bigEndian);
    // A length of -1 means up to the end.
    EXPECT_EQ(CRC::hashBytesAsShort(bytes, 2, -1), 50374);
    EXPECT_EQ(CRC::hashBytesAsUintXOR(bytes, 2, 3), 0x6101u);
    EXPECT_EQ(bytes.Position(), 5);
    EXPECT_THROW(CRC::hashBytesAsShort(bytes, 2, 5), EOFException);
    bytes = ByteArray(std::string(4, '\xFF'), Endian::bigEndian);
    EXPECT_EQ(CRC::hashBytesAsShort(bytes, 0, -1), 65535);
}

TEST(CRC, MixesThePngChunksOwnChecksums) {
    ByteArray png;
    png.writeUTFBytes("signatur");
    EXPECT_EQ(CRC::getPNGCRC(png), 0u);
    for (const std::uint32_t checksum : {0xF0F0'0001u, 0x0F00'0002u}) {
        png.writeInt(3);
        png.writeUTFBytes("type123");
        png.writeUnsignedInt(checksum);
    }
    // The 8-byte signature is skipped, then the last four bytes of each chunk are XORed.
    EXPECT_EQ(CRC::getPNGCRC(png), 0xFFF0'0003u);
    png.writeInt(-1);  // a chunk with a huge length
    png.writeUTFBytes("type");
    EXPECT_THROW(CRC::getPNGCRC(png), EOFException);
}

}  // namespace
}  // namespace rail::as3r
