/*
 * Writes and reads untagged binary records. PushValue and PopValue walk the same Type recursively,
 * one mirroring the other, so both sides must agree on the type, the field order and the text
 * encoding. JsonData records write and read themselves through a RecordWriter or RecordReader
 * instead. The file functions wrap either way in WriteFile and ReadFile, which turn exceptions
 * into a log entry and false.
 */
#include "framework/io/utils_binary_file.h"

#include "base/bytes/sized_text.h"
#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/utf16.h"
#include "base/value/collection.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"

namespace rail {

namespace {

// Part of the file format: changing it would make the empty strings in existing files read back as
// this text.
constexpr std::string_view placeholder = "nullAndEmpty";

// How one kind of number is stored.
struct NumberForm {
    ValueKind kind;
    void (*push)(ByteWriter& writer, const Value& value);
    Value (*pop)(ByteReader& reader);
};

// The value must fit into T, because the cast checks no range: 300 as a std::uint8_t would be
// stored as 44.
template <class T>
constexpr NumberForm FormOf() {
    return {
        .kind = Value::KindOfNumber<T>(),
        .push =
            [](ByteWriter& writer, const Value& value) {
                writer.Write(std::is_floating_point_v<T> ? static_cast<T>(value.Real())
                                                         : static_cast<T>(value.Integer()));
            },
        .pop = [](ByteReader& reader) { return Value(reader.Read<T>()); },
    };
}

// A bool takes one byte, and any nonzero byte reads as true. The other kinds take the size of
// their C++ type.
constexpr NumberForm numberForms[] = {
    {.kind = ValueKind::Bool,
     .push = [](ByteWriter& writer, const Value& value) { writer.Write<std::uint8_t>(value.Bool()); },
     .pop = [](ByteReader& reader) { return Value(reader.Read<std::uint8_t>() != 0); }},
    FormOf<std::int8_t>(),
    FormOf<std::int16_t>(),
    FormOf<std::int32_t>(),
    FormOf<std::int64_t>(),
    FormOf<std::uint8_t>(),
    FormOf<std::uint16_t>(),
    FormOf<std::uint32_t>(),
    FormOf<std::uint64_t>(),
    FormOf<float>(),
    FormOf<double>(),
};

const NumberForm& NumberFormOf(const Type& type) {
    for (const NumberForm& form : numberForms) {
        if (form.kind == type.kind) return form;
    }
    throw NotSupportedException("binary files can't hold a " + type.Name());
}

String TextOf(const RecordWriter& writer) {
    return std::string_view(reinterpret_cast<const char*>(writer.Bytes().data()), writer.Size());
}

// Without tags, leftover bytes are a sign that the data was written with a different layout.
void CheckEnd(const RecordReader& reader, std::string_view name) {
    if (reader.Left() != 0) throw FormatException(Format("{0} bytes are left after the {1}", reader.Left(), name));
}

bool HasPart(std::size_t size, std::int64_t index, std::int64_t length) {
    // Subtracting the length, rather than adding it to the index, can't overflow. With size 10 and
    // length 4, the last valid index is 6; a length above the size makes the limit negative, which
    // no valid index meets. A length of 0 is refused.
    return length >= 1 && index >= 0 && index <= static_cast<std::int64_t>(size) - length;
}

}  // namespace

void UtilsBinaryFile::PushValue(RecordWriter& iWriter, const Value& iValue, const Type& iType) {
    if (iType.kind == ValueKind::Text) return PushText(iWriter, iValue.TextView());
    // An element type marks a list or map, and only a map also has a key type. The count is a
    // fixed 4-byte integer, unlike the varint before a string.
    if (iType.element != nullptr) {
        const Collection& items = *iValue.GetCollection();
        iWriter.Write(static_cast<std::int32_t>(items.Count()));
        return items.Each([&](const Value& key, const Value& item) {
            if (iType.key != nullptr) PushValue(iWriter, key, *iType.key);
            PushValue(iWriter, item, *iType.element);
        });
    }
    if (iType.kind != ValueKind::Struct) return NumberFormOf(iType).push(iWriter, iValue);
    // Fields that aren't stored leave no trace in the data, so changing which fields are stored,
    // or their order, changes the format.
    for (const Field* field : ClassIn(*iType.slot).Fields()) {
        if (field->isStored) PushValue(iWriter, field->Get(SelfOf(iValue)), *field->type);
    }
}

Value UtilsBinaryFile::PopValue(RecordReader& iReader, const Type& iType) {
    if (iType.kind == ValueKind::Text) return PopText(iReader);
    if (iType.element != nullptr) {
        auto map = MakeShared<ValueMap>();
        auto list = MakeShared<ValueList>();
        // The count is checked before the loop, so a damaged one, such as 1000 with 12 bytes left,
        // fails at once instead of after many items.
        auto left = iReader.Read<std::int32_t>();
        // Each item takes at least one byte.
        if (left < 0 || static_cast<std::size_t>(left) > iReader.Left()) {
            throw FormatException(Format("a {0} of {1} items in {2} bytes", iType.Name(), left, iReader.Left()));
        }
        for (; left > 0; --left) {
            // Key and item are read in separate statements because C++ doesn't fix the order in
            // which the arguments of one call are evaluated.
            const Value key = iType.key == nullptr ? Value() : PopValue(iReader, *iType.key);
            Value item = PopValue(iReader, *iType.element);
            if (iType.key == nullptr) {
                list->items.push_back(std::move(item));
            } else {
                // Appends without looking for an equal key, so duplicates in the data stay
                // separate entries in their order.
                map->items.emplace_back(key, std::move(item));
            }
        }
        return iType.key == nullptr ? Value(list) : Value(map);
    }
    if (iType.kind != ValueKind::Struct) return NumberFormOf(iType).pop(iReader);
    // A struct comes back as a map from field name to value. The names come from the class, since
    // the data holds none; ReadFromFile then has Convert build the object.
    auto members = MakeShared<ValueMap>();
    for (const Field* field : ClassIn(*iType.slot).Fields()) {
        if (field->isStored) members->items.emplace_back(field->name, PopValue(iReader, *field->type));
    }
    return members;
}

void UtilsBinaryFile::PushText(RecordWriter& iWriter, std::string_view iValue) {
    // Replaced before encoding, so the placeholder is stored in the writer's character set like
    // other text, and PopText must decode before it compares. The length prefix counts the encoded
    // bytes.
    if (iValue.empty()) iValue = placeholder;
    WriteSizedText(iWriter, iWriter.encoding.ToBytes(iValue));
}

String UtilsBinaryFile::PopText(RecordReader& iReader) {
    const String text = iReader.encoding.ToText(ReadSizedText(iReader));
    if (text == placeholder) return nullptr;
    return utf16::ToUtf8(utf16::FromUtf8(text));  // invalid bytes become U+FFFD, since JSON can't hold them
}

bool UtilsBinaryFile::PushBytes(RecordWriter& iWriter, std::span<const std::byte> iArray, std::int64_t iIndex,
                                std::int64_t iLength) {
    if (!HasPart(iArray.size(), iIndex, iLength)) return false;
    iWriter.WriteBytes(iArray.subspan(static_cast<std::size_t>(iIndex), static_cast<std::size_t>(iLength)));
    return true;
}

std::span<const std::byte> UtilsBinaryFile::PopBytes(RecordReader& iReader, std::size_t iLength) {
    // Asking for more than is left gives a shorter span, so the caller must check its size. The
    // span doesn't own the bytes.
    const std::string_view bytes = iReader.ReadText(std::min(iLength, iReader.Left()));
    return std::as_bytes(std::span(bytes));
}

bool UtilsBinaryFile::PushChars(RecordWriter& iWriter, std::u16string_view iArray, std::int64_t iIndex,
                                std::int64_t iLength) {
    // Index and length count UTF-16 units, not bytes; the encoded part may take a different number
    // of bytes.
    if (!HasPart(iArray.size(), iIndex, iLength)) return false;
    const auto part = iArray.substr(static_cast<std::size_t>(iIndex), static_cast<std::size_t>(iLength));
    iWriter.WriteText(iWriter.encoding.ToBytes(utf16::ToUtf8(part)));
    return true;
}

std::u16string UtilsBinaryFile::PopChars(RecordReader& iReader, std::size_t iLength) {
    // The length is in UTF-16 units, but the reader advances in bytes. A copy of the reader looks
    // at the rest without moving the original, and SizeOf turns units into bytes: 2 units of "é1"
    // are 3 bytes in UTF-8. With a named character set, each call decodes the whole rest.
    ByteReader ahead = iReader;
    const std::string_view rest = ahead.ReadText(ahead.Left());
    return utf16::FromUtf8(iReader.encoding.ToText(iReader.ReadText(iReader.encoding.SizeOf(rest, iLength))));
}

String UtilsBinaryFile::ToBytes(const JsonData& iData, const TextEncoding& iCode) {
    RecordWriter writer(iCode);
    iData.WriteToBinaryFile(writer);
    return TextOf(writer);
}

void UtilsBinaryFile::FromBytes(std::string_view iBytes, JsonData& oData, const TextEncoding& iCode) {
    RecordReader reader(std::as_bytes(std::span(iBytes)), iCode);
    oData.ReadFromBinaryFile(reader);
    // Runs after oData is filled, so trailing bytes throw when oData has already changed.
    // ReadFromFile drops its record in that case.
    CheckEnd(reader, oData.ClassName());
}

String UtilsBinaryFile::ToBytes(const Value& value, const Type& type) {
    // Uses the default encoding, so registered classes are stored with UTF-8 strings.
    RecordWriter writer;
    PushValue(writer, value, type);
    return TextOf(writer);
}

Value UtilsBinaryFile::FromBytes(std::string_view bytes, const Type& type) {
    RecordReader reader(std::as_bytes(std::span(bytes)));
    Value value = PopValue(reader, type);
    CheckEnd(reader, type.Name());
    return value;
}

bool UtilsBinaryFile::WriteToFile(const JsonData& iData, const std::string& iFilePath, const TextEncoding& iCode) {
    return WriteFile(iFilePath, iData.ClassName(), [&] { return ToBytes(iData, iCode); });
}

bool UtilsBinaryFile::WriteFile(const std::string& path, std::string_view name,
                                const std::function<String()>& makeBytes) {
    if (path.empty()) return false;
    try {
        // The bytes are complete before Write is called, so a record that fails to serialize
        // leaves an existing file untouched. The failure is caught and logged here too.
        engine::Files::Write(path, makeBytes());
        return true;
    } catch (const std::exception& error) {
        engine::Log::Error(
            Format("UtilsBinaryFile::WriteToFile():Failed!\n  Path:{0}\n  Data:{1}) {2}", path, name, error.what()));
        return false;
    }
}

bool UtilsBinaryFile::ReadFile(const std::string& path, std::string_view name,
                               const std::function<void(std::string_view)>& read) {
    try {
        const std::optional<std::string> bytes = path.empty() ? std::nullopt : engine::Files::Find(path);
        // The view is valid only during this call. An exception from the callback, such as one for
        // malformed data, also ends in the log and false.
        if (bytes) read(*bytes);
        return bytes.has_value();
    } catch (const std::exception& error) {
        engine::Log::Error(
            Format("UtilsBinaryFile::ReadFromFile():Failed!\n  Path:{0}\n  Data:{1}) {2}", path, name, error.what()));
        return false;
    }
}

}  // namespace rail
