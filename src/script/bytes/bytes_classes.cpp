/*
 * Makes the byte classes usable from scripts by adding each one, under its script name, to a
 * ClassRegistry. DescribeBytes is the entry point and runs four helpers, for byte arrays, streams,
 * the encoder and the checksums. Most entries bind a C++ method directly. Small adapters step in
 * where the script form differs: socket reads take a buffer and a cursor and hand back the moved
 * cursor, and one script method can stand for two C++ overloads. Constants are registered by
 * address, so their tables are static.
 */
#include "script/bytes/bytes_classes.h"

#include "base/registry/results.h"
#include "script/bytes/big_endian_stream.h"
#include "script/bytes/crc.h"
#include "script/bytes/data_classes.h"
#include "script/bytes/socket_reader.h"
#include "script/bytes/tzq_encoder.h"

namespace rail::as3r {

namespace {

// StaticField gets the address of each text rather than a value. Callers therefore pass static
// arrays, whose entries stay in place after the describing function returns.
template <class T, std::size_t N>
void AddTexts(ClassBuilder<T>& described, const std::pair<std::string_view, String> (&texts)[N]) {
    // The binding is a reference, so &text points into the caller's array. With a plain auto it
    // would point into a copy that dies at the end of each round.
    for (const auto& [name, text] : texts) described.StaticField(name, &text);
}

void DescribeByteArray(ClassRegistry& classes) {
    static const std::pair<std::string_view, String> endians[] = {
        {"BIG_ENDIAN", Endian::bigEndian},
        {"LITTLE_ENDIAN", Endian::littleEndian},
    };
    auto endian = classes.Add<Endian>("as3R.flash.utils.Endian");
    AddTexts(endian, endians);

    static const std::pair<std::string_view, String> algorithms[] = {
        {"CompressionAlgorithm_zlib", ByteArray::CompressionAlgorithm_zlib},
        {"CompressionAlgorithm_deflate", ByteArray::CompressionAlgorithm_deflate},
        {"CompressionAlgorithm_lzma", ByteArray::CompressionAlgorithm_lzma},
    };
    using Bytes = std::vector<std::uint8_t>;
    auto array = classes.Add<ByteArray>("as3R.flash.utils.ByteArray");
    AddTexts(array, algorithms);
    // This second constructor lets scripts pass raw bytes and a byte order together. The bytes are
    // copied into a string, the form in which ByteArray takes its content, so later changes to the
    // script's array don't reach it.
    array.Constructor<>().Constructor(+[](const Bytes& bytes, std::string_view endian_) {
        return MakeShared<ByteArray>(std::string(bytes.begin(), bytes.end()), endian_);
    });
    // Adds the reads and writes shared by data streams, among them writeFloat for a float. The
    // double overload of writeFloat belongs to ByteArray alone and is bound below.
    DescribeData(array);
    // Both spellings of the length lead to the same accessors. ToArray copies the whole content,
    // whatever the position is, and leaves the position alone.
    array.Property("position", &ByteArray::Position, &ByteArray::SetPosition)
        .Property("length", &ByteArray::Length, &ByteArray::SetLength)
        .Property("Length", &ByteArray::Length, &ByteArray::SetLength)
        .Method("get_Item", &ByteArray::ByteAt)
        .Method("set_Item", &ByteArray::SetByteAt)
        .Method("clear", &ByteArray::clear)
        .Method(
            "ToArray", +[](ByteArray& bytes) { return Bytes(bytes.Bytes().begin(), bytes.Bytes().end()); })
        .Method("writeFloat", static_cast<void (ByteArray::*)(double)>(&ByteArray::writeFloat))
        .Method("writeUTFInt", &ByteArray::writeUTFInt)
        .Method("compress", &ByteArray::compress)
        .Method("uncompress", &ByteArray::uncompress)
        .Method("Dispose", &ByteArray::Dispose)
        .Method("ToString", &ByteArray::ToText);
}

// Binds one overload of Write for each type in T, all under the same script name. The cast selects
// the overload by its exact parameter type, so a listed type without its own overload doesn't
// compile.
template <class... T>
void AddWrites(ClassBuilder<BigEndianBinaryWriter>& writer) {
    (writer.Method("Write", static_cast<void (BigEndianBinaryWriter::*)(T)>(&BigEndianBinaryWriter::Write)), ...);
}

// The general template has no body, so a pointer that doesn't match the specialization below is
// rejected at compile time.
template <auto read>
struct AtCursor;

// Scripts get the new cursor as a further result.
template <class R, class... A, R (IDataInput::*read)(A...)>
struct AtCursor<read> {
    // The result and argument types are deduced from the member pointer, so one adapter serves all
    // reads that return a value. For example, readInt at cursor 4 gives the number and 8, and
    // readUTF at cursor 0 over a text of 3 bytes gives the text and 5.
    static std::tuple<R, std::int32_t> Read(EndianSocketReader& reader, std::string_view buffer, std::int32_t cursor,
                                            A... arguments) {
        // A new Input is made for each call, so the reader itself keeps no position between calls.
        EndianSocketReader::Input input(reader, buffer, cursor);
        // The read must be finished before Cursor() is asked, since the read is what moves it.
        R result = (input.*read)(arguments...);
        return {std::move(result), input.Cursor()};
    }
};

// readBytes returns nothing, so it doesn't fit AtCursor, and the new cursor is the only result.
// With a buffer of 10 bytes, cursor 4 and length 0, it reads 6 bytes and returns 10.
std::int32_t ReadBytesAtCursor(EndianSocketReader& reader, std::string_view buffer, std::int32_t cursor,
                               ByteArray& dest, std::uint32_t offset, std::uint32_t length) {
    EndianSocketReader::Input input(reader, buffer, cursor);
    input.readBytes(dest, offset, length);
    return input.Cursor();
}

void DescribeStreams(ClassRegistry& classes) {
    // This base gets no constructor; scripts create one of the two subclasses below, which fix the
    // byte order. The two zeros are the defaults for the offset and length of readBytes.
    classes.Add<EndianSocketReader>("as3R.flash.utils.EndianSocketReader")
        .Method("readBoolean", AtCursor<&IDataInput::readBoolean>::Read)
        .Method("readByte", AtCursor<&IDataInput::readByte>::Read)
        .Method("readUnsignedByte", AtCursor<&IDataInput::readUnsignedByte>::Read)
        .Method("readShort", AtCursor<&IDataInput::readShort>::Read)
        .Method("readUnsignedShort", AtCursor<&IDataInput::readUnsignedShort>::Read)
        .Method("readInt", AtCursor<&IDataInput::readInt>::Read)
        .Method("readUnsignedInt", AtCursor<&IDataInput::readUnsignedInt>::Read)
        .Method("readFloat", AtCursor<&IDataInput::readFloat>::Read)
        .Method("readDouble", AtCursor<&IDataInput::readDouble>::Read)
        .Method("readUTF", AtCursor<&IDataInput::readUTF>::Read)
        .Method("readUTFBytes", AtCursor<&IDataInput::readUTFBytes>::Read)
        .Method("readMultiByte", AtCursor<&IDataInput::readMultiByte>::Read)
        .Method("readBytes", ReadBytesAtCursor, {0u, 0u})
        .Method("readObject", AtCursor<&IDataInput::readObject>::Read);
    // The second template argument names the base class whose reads are registered above.
    classes.Add<BESocketReader, EndianSocketReader>("as3R.flash.utils.BESocketReader").Constructor<>();
    classes.Add<LESocketReader, EndianSocketReader>("as3R.flash.utils.LESocketReader").Constructor<>();
    using Reader = BigEndianBinaryReader;
    classes.Add<Reader>("as3R.flash.utils.BigEndianBinaryReader")
        .Constructor<const Shared<ByteArray>&>()
        .Method("ReadInt32BE", &Reader::ReadInt32BE)
        .Method("ReadUInt32BE", &Reader::ReadUInt32BE)
        .Method("ReadInt16BE", &Reader::ReadInt16BE)
        .Method("ReadUInt16BE", &Reader::ReadUInt16BE)
        .Method("ReadSingleBE", &Reader::ReadSingleBE)
        .Method("ReadDoubleBE", &Reader::ReadDoubleBE);
    // Kept in a variable because AddWrites takes the builder by reference.
    auto writer = classes.Add<BigEndianBinaryWriter>("as3R.flash.utils.BigEndianBinaryWriter");
    writer.Constructor<const Shared<ByteArray>&>();
    AddWrites<bool, std::int8_t, std::uint8_t, std::int16_t, std::uint16_t, std::int32_t, std::uint32_t, std::int64_t,
              std::uint64_t, float, double, std::string_view>(writer);
}

void DescribeEncoder(ClassRegistry& classes) {
    // The table holds copies of the constants so that each has an address for StaticField. The
    // quoted names are what scripts refer to, so their spelling has to stay as it is.
    static constexpr std::pair<std::string_view, std::int32_t> types[] = {
        {"TYPE_END", TZQEncoder::TYPE_END},
        {"TYPE_BOOLEAN", TZQEncoder::TYPE_BOOLEAN},
        {"TYPE_INT", TZQEncoder::TYPE_INT},
        {"TYPE_UINT", TZQEncoder::TYPE_UINT},
        {"TYPE_DOUBLE", TZQEncoder::TYPE_DOUBLE},
        {"TYPE_STRING", TZQEncoder::TYPE_STRING},
        {"TYPE_ARRAY", TZQEncoder::TYPE_ARRAY},
        {"TYPE_OBJECT", TZQEncoder::TYPE_OBJECT},
        {"TYPE_NULL", TZQEncoder::TYPE_NULL},
        {"TYPE_BYTE_ARRAY", TZQEncoder::TYPE_BYTE_ARRAY},
        {"TYPE_VECTOR_OBJECT", TZQEncoder::TYPE_VECTOR_OBJECT},
        {"TYPE_VECTOR_INT", TZQEncoder::TYPE_VECTOR_INT},
        {"TYPE_FLOAT", TZQEncoder::TYPE_FLOAT},
        {"TYPE_VECOTR2", TZQEncoder::TYPE_VECOTR2},
        {"TYPE_VECOTR3", TZQEncoder::TYPE_VECOTR3},
        {"TYPE_QUATERNION", TZQEncoder::TYPE_QUATERNION},
    };
    auto encoder = classes.Add<TZQEncoder, AirObject>("as3R.tarnwick.dataStructs.tzq.TZQEncoder");
    for (const auto& [name, type] : types) encoder.StaticField(name, &type);
    // One script method covers both C++ overloads. Without an array, or with null, a new one is
    // made and returned; otherwise the value goes into the given array, and that same array is
    // returned.
    encoder.Static("getInstance", &TZQEncoder::getInstance)
        .Method("encodeToBa",
                +[](TZQEncoder& tzq, const Value& root, Shared<ByteArray> ba) {
                    if (ba == nullptr) return tzq.encodeToBa(root);
                    tzq.encodeToBa(root, *ba);
                    return ba;
                },
                {nullptr})
        .Method("decodeFromBa", &TZQEncoder::decodeFromBa);
}

void DescribeChecksums(ClassRegistry& classes) {
    // The defaults 0 and -1 for offset and length select the whole array, as -1 is the value that
    // crc.cpp takes for "to the end".
    classes.Add<CRC, AirObject>("as3R.tarnwick.encoders.crc.CRC")
        .Static("hashStringXOR", &CRC::hashStringXOR)
        .Static("hashBytesAsUintXOR", &CRC::hashBytesAsUintXOR, {0.0, -1.0})
        .Static("hashStringAsShort", &CRC::hashStringAsShort)
        .Static("hashBytesAsShort", &CRC::hashBytesAsShort, {0.0, -1.0})
        .Static("getPNGCRC", &CRC::getPNGCRC);
}

}  // namespace

void DescribeBytes(ClassRegistry& classes) {
    DescribeByteArray(classes);
    DescribeStreams(classes);
    DescribeEncoder(classes);
    DescribeChecksums(classes);
}

}  // namespace rail::as3r
