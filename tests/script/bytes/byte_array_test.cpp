/*
 * Checks how ByteArray lays out numbers and text, moves its cursor and reports bad input, and how
 * the big-endian streams and the Lua socket readers treat such bytes. Most layouts are compared as
 * the hex text from ToText, so they are pinned byte by byte. Writing and reading share one
 * position, so a test sets it back before it reads what it wrote. The socket readers instead take
 * the cursor as an argument and return the new one.
 */
#include "script/bytes/byte_array.h"

#include <gtest/gtest.h>

#include <functional>

#include "base/registry/class_registry.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "engine/lua/environment.h"
#include "script/bytes/big_endian_stream.h"
#include "script/bytes/bytes_classes.h"
#include "script/dynamic/script_error.h"

namespace rail::as3r {
namespace {

TEST(ByteArray, ReadsAndWritesInItsByteOrder) {
    struct Case {
        const char* name;
        std::function<void(ByteArray&)> write;
        const char* big;
        const char* little;
    };
    // The overload of writeFloat decides the width: 1.5f takes four bytes, 1.5 takes eight. An
    // unknown character set falls back to UTF-8.
    const Case cases[] = {
        {"int", [](ByteArray& bytes) { bytes.writeInt(1); }, "00-00-00-01", "01-00-00-00"},
        {"short keeps 16 bits", [](ByteArray& bytes) { bytes.writeShort(0x1234'5678); }, "56-78", "78-56"},
        {"byte keeps 8 bits", [](ByteArray& bytes) { bytes.writeByte(0x1FF); }, "FF", "FF"},
        {"float", [](ByteArray& bytes) { bytes.writeFloat(1.5f); }, "3F-C0-00-00", "00-00-C0-3F"},
        {"a double as a float", [](ByteArray& bytes) { bytes.writeFloat(1.5); }, "3F-F8-00-00-00-00-00-00",
         "00-00-00-00-00-00-F8-3F"},
        {"text", [](ByteArray& bytes) { bytes.writeUTF("é"); }, "00-02-C3-A9", "02-00-C3-A9"},
        {"text behind 32 bits", [](ByteArray& bytes) { bytes.writeUTFInt("a"); }, "00-00-00-01-61", "01-00-00-00-61"},
        {"another character set", [](ByteArray& bytes) { bytes.writeMultiByte("中", "gb2312"); }, "D6-D0", "D6-D0"},
        {"wide character set", [](ByteArray& bytes) { bytes.writeMultiByte("中", "UTF-16"); }, "2D-4E", "2D-4E"},
        {"unknown character set", [](ByteArray& bytes) { bytes.writeMultiByte("é", "none"); }, "C3-A9", "C3-A9"},
    };
    // Numbers and length prefixes follow the array's order, but encoded text doesn't, not even the
    // two-byte units of UTF-16.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        ByteArray big, little(Endian::littleEndian);
        c.write(big);
        c.write(little);
        EXPECT_EQ(big.ToText(), c.big);
        EXPECT_EQ(little.ToText(), c.little);
    }

    ByteArray bytes(std::string("\xFF\xFE\xFF\xFF\xFF\xFE\x40\x49\x0F\xDB", 10), Endian::bigEndian);
    // readByte returns a byte unsigned, so 255 can't be confused with the -1 it gives at the end
    // of the data, where readUnsignedByte throws.
    EXPECT_EQ(bytes.readByte(), 255);
    bytes.SetPosition(0);
    EXPECT_EQ(bytes.readShort(), -2);
    EXPECT_EQ(bytes.readInt(), -2);
    EXPECT_FLOAT_EQ(bytes.readFloat(), 3.14159274f);
    EXPECT_EQ(bytes.readByte(), -1);
    EXPECT_THROW(bytes.readUnsignedByte(), EOFException);
    // An unknown name isn't refused: the array was big-endian until here and becomes
    // little-endian.
    bytes.setEndian("neither");
    EXPECT_EQ(bytes.getEndian(), "littleEndian");
}

// The unsigned 16-bit value is the exception: the writer leaves 3 as 03-00, but ReadUInt16BE reads
// big-endian and gets 0x300. Of the 15 bytes, 12 are read before ReadDoubleBE, which needs 8 and
// finds 3.
TEST(BigEndianStreams, SwapBytesOnlyForSomeTypes) {
    const auto bytes = MakeShared<ByteArray>(Endian::littleEndian);
    BigEndianBinaryWriter writer(bytes);
    writer.Write(std::int32_t{1});
    writer.Write(std::int16_t{2});
    writer.Write(std::uint16_t{3});
    writer.Write(1.5f);
    writer.Write("é");
    EXPECT_EQ(bytes->ToText(), "00-00-00-01-00-02-03-00-3F-C0-00-00-02-C3-A9");
    bytes->SetPosition(0);
    BigEndianBinaryReader reader(bytes);
    EXPECT_EQ(reader.ReadInt32BE(), 1);
    EXPECT_EQ(reader.ReadInt16BE(), 2);
    EXPECT_EQ(reader.ReadUInt16BE(), 0x300);
    EXPECT_EQ(reader.ReadSingleBE(), 1.5f);
    EXPECT_THROW(reader.ReadDoubleBE(), EOFException);
}

TEST(ByteArray, LongStringsUseAnExtendedLength) {
    for (const std::size_t size : {0u, 65534u, 65535u, 70000u}) {
        SCOPED_TRACE(size);
        const std::string text(size, 'x');
        ByteArray bytes;
        bytes.writeUTF(text);
        // A 16-bit length serves up to 65534 bytes; from 65535 on the prefix takes 6 bytes.
        EXPECT_EQ(static_cast<std::size_t>(bytes.Length()), size + (size < 65535 ? 2 : 6));
        bytes.SetPosition(0);
        EXPECT_EQ(bytes.readUTF(), text);
        EXPECT_EQ(bytes.getBytesAvailable(), 0u);
    }
}

TEST(ByteArray, CopiesBetweenArrays) {
    ByteArray source(std::string("abcdef"), Endian::bigEndian), target;
    target.writeBytes(source, 2);
    EXPECT_EQ(target.Bytes(), "cdef");
    // writeBytes leaves the source's cursor at the offset it copied from, not behind the copied
    // bytes. The count of 100 below is cut to the two bytes left.
    EXPECT_EQ(source.Position(), 2);
    target.writeBytes(source, 4, 100);
    EXPECT_EQ(target.Bytes(), "cdefef");

    source.SetPosition(1);
    // Five bytes are left, so asking for six throws before the target changes.
    EXPECT_THROW(source.readBytes(target, 1, 6), EOFException);
    EXPECT_EQ(target.Bytes(), "cdefef");
    // Offset 8 lies two bytes behind the target's end, and the gap is filled with zeros.
    source.readBytes(target, 8, 2);
    EXPECT_EQ(target.Bytes(), std::string_view("cdefef\0\0bc", 10));
    EXPECT_EQ(target.Position(), 10);
    source.readBytes(target);
    EXPECT_EQ(target.Bytes(), std::string_view("deffef\0\0bc", 10)) << "the rest, from the start on";
    EXPECT_EQ(source.getBytesAvailable(), 0u);

    ByteArray own;
    own.writeUTFBytes("abc");
    // Source and target share one cursor here. Moving it to offset 1 also moves the write
    // position, so "bc" lands on itself instead of extending the array to "abcbc".
    own.writeBytes(own, 1);
    EXPECT_EQ(own.Bytes(), "abc");
}

TEST(ByteArray, CanBeTruncatedAndExtended) {
    ByteArray bytes;
    bytes.SetByteAt(2, 7);
    EXPECT_EQ(bytes.ToText(), "00-00-07");
    EXPECT_EQ(bytes.Position(), 0);
    // The cursor may stand behind the end. Nothing is available there, and the next write fills
    // the gap with zeros.
    bytes.SetPosition(4);
    EXPECT_EQ(bytes.getBytesAvailable(), 0u);
    bytes.writeByte(1);
    EXPECT_EQ(bytes.ToText(), "00-00-07-00-01");
    bytes.SetLength(3);
    EXPECT_EQ(bytes.Position(), 3);
    EXPECT_THROW(bytes.ByteAt(3), OutOfRangeException);
    EXPECT_THROW(bytes.SetPosition(-1), ArgumentException);
}

TEST(ByteArray, HasAFixedSizeWhenBuiltFromBytes) {
    ByteArray bytes(std::string(4, '\0'), Endian::bigEndian);
    bytes.writeInt(5);
    EXPECT_THROW(bytes.writeByte(1), NotSupportedException);
    EXPECT_THROW(bytes.SetLength(5), NotSupportedException);
    EXPECT_EQ(bytes.ToText(), "00-00-00-05");
    // Shrinking keeps the room, so growing back to 4 is allowed, but the 5 that was cut off
    // returns as zero.
    bytes.SetLength(2);
    bytes.SetLength(4);
    EXPECT_EQ(bytes.ToText(), "00-00-00-00");
}

TEST(ByteArray, CompressesItsWholeContent) {
    const std::string text = std::string(100'000, 'a') + "end";
    for (const char* algorithm : {"zlib", "deflate"}) {
        SCOPED_TRACE(algorithm);
        ByteArray bytes(text, Endian::littleEndian);
        bytes.SetPosition(9);
        bytes.compress(algorithm);
        EXPECT_LT(bytes.Length(), 1000);
        EXPECT_EQ(bytes.Position(), 0);

        // Cut data must be refused without replacing the content, hence the check of the length.
        ByteArray cut(std::string(bytes.Bytes().substr(0, 20)), Endian::bigEndian);
        EXPECT_THROW(cut.uncompress(algorithm), FormatException);
        EXPECT_EQ(cut.Length(), 20);

        bytes.uncompress(algorithm);
        EXPECT_EQ(bytes.Bytes(), text);
        EXPECT_EQ(bytes.getEndian(), "littleEndian");
    }
    ByteArray bytes;
    EXPECT_THROW(bytes.compress("lzma"), Error);
}

TEST(SocketReaders, GiveScriptsTheValueAndTheCursorBehindIt) {
    ClassRegistry::Get().Include(DescribeBytes);
    engine::LuaEnvironment lua;
    // Read returns "value cursor", or "failed" for any error that pcall catches. readBytes returns
    // just the cursor, because its bytes go into the array.
    lua.DoString(R"(big, little = Game.as3R.flash.utils.BESocketReader(), Game.as3R.flash.utils.LESocketReader()
        bytes, array = "\1\2\x3F\x80\0\0\0\2hi\xFF", Game.as3R.flash.utils.ByteArray()
        function Read(reader, name, cursor, ...)
            local results = table.pack(pcall(reader["read" .. name], reader, bytes, cursor, ...))
            return results[1] and table.concat({tostring(results[2]), results[3]}, " ") or "failed"
        end)");
    constexpr std::pair<const char*, const char*> cases[] = {
        {"big, 'Short', 0", "258 2"},
        {"little, 'Short', 0", "513 2"},
        {"big, 'Float', 2", "1.0 6"},
        {"big, 'Int', 4", "2 8"},
        {"big, 'Boolean', 0", "true 1"},
        {"big, 'Byte', 10", "255 11"},
        {"big, 'UTF', 6", "hi 10"},
        {"big, 'UTFBytes', 8, 1", "h 9"},
        {"big, 'MultiByte', 8, 2, 'utf-8'", "hi 10"},
        {"big, 'Bytes', 7, array, 1, 2", "9"},
        {"big, 'Short', 10", "failed"},
        {"big, 'Byte', -1", "failed"},
        {"big, 'Object', 0", "failed"},
    };
    for (const auto& [call, result] : cases) {
        EXPECT_EQ(TextOf(lua.DoString(Format("return Read({0})", call)).front()), result) << call;
    }
    // The two bytes went to offset 1 of an empty array, so a zero precedes them.
    EXPECT_EQ(TextOf(lua.DoString("return array:ToString()").front()), "00-02-68");
}

}  // namespace
}  // namespace rail::as3r
