#include "framework/io/utils_binary_file.h"

#include "base/bytes/sized_text.h"
#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/utf16.h"
#include "base/value/collection.h"

namespace rail {

namespace {

constexpr std::string_view placeholder = "nullAndEmpty";

// How numbers of one kind lie in the file.
struct NumberForm {
    ValueKind kind;
    void (*push)(ByteWriter& writer, const Value& value);
    Value (*pop)(ByteReader& reader);
};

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

bool HasPart(std::size_t size, std::int64_t index, std::int64_t length) {
    return length >= 1 && index >= 0 && index <= static_cast<std::int64_t>(size) - length;
}

}  // namespace

void UtilsBinaryFile::PushValue(ByteWriter& iWriter, const Value& iValue, const Type& iType) {
    if (iType.kind == ValueKind::Text) return PushText(iWriter, iValue.TextView());
    if (iType.kind != ValueKind::Struct) return NumberFormOf(iType).push(iWriter, iValue);
    for (const Field* field : ClassIn(*iType.slot).Fields()) {
        if (field->isStored) PushValue(iWriter, field->Get(SelfOf(iValue)), *field->type);
    }
}

Value UtilsBinaryFile::PopValue(ByteReader& iReader, const Type& iType) {
    if (iType.kind == ValueKind::Text) return PopText(iReader);
    if (iType.kind != ValueKind::Struct) return NumberFormOf(iType).pop(iReader);
    auto members = MakeShared<ValueMap>();
    for (const Field* field : ClassIn(*iType.slot).Fields()) {
        if (field->isStored) members->items.emplace_back(field->name, PopValue(iReader, *field->type));
    }
    return members;
}

void UtilsBinaryFile::PushText(ByteWriter& iWriter, std::string_view iValue) {
    if (iValue.empty()) iValue = placeholder;
    WriteSizedText(iWriter, iValue);
}

String UtilsBinaryFile::PopText(ByteReader& iReader) {
    const std::string_view text = ReadSizedText(iReader);
    if (text == placeholder) return nullptr;
    return utf16::ToUtf8(utf16::FromUtf8(text));  // bytes that are no text read as U+FFFD: JSON couldn't hold them
}

bool UtilsBinaryFile::PushBytes(ByteWriter& iWriter, std::span<const std::byte> iArray, std::int64_t iIndex,
                                std::int64_t iLength) {
    if (!HasPart(iArray.size(), iIndex, iLength)) return false;
    iWriter.WriteBytes(iArray.subspan(static_cast<std::size_t>(iIndex), static_cast<std::size_t>(iLength)));
    return true;
}

std::span<const std::byte> UtilsBinaryFile::PopBytes(ByteReader& iReader, std::size_t iLength) {
    const std::string_view bytes = iReader.ReadText(std::min(iLength, iReader.Left()));
    return std::as_bytes(std::span(bytes));
}

bool UtilsBinaryFile::PushChars(ByteWriter& iWriter, std::u16string_view iArray, std::int64_t iIndex,
                                std::int64_t iLength) {
    if (!HasPart(iArray.size(), iIndex, iLength)) return false;
    iWriter.WriteText(
        utf16::ToUtf8(iArray.substr(static_cast<std::size_t>(iIndex), static_cast<std::size_t>(iLength))));
    return true;
}

std::u16string UtilsBinaryFile::PopChars(ByteReader& iReader, std::size_t iLength) {
    ByteReader ahead = iReader;
    const std::string_view rest = ahead.ReadText(ahead.Left());
    const std::size_t size = utf16::OffsetOf(rest, iLength);
    return utf16::FromUtf8(iReader.ReadText(size));
}

String UtilsBinaryFile::ToBytes(const JsonData& iData) {
    ByteWriter writer;
    iData.WriteToBinaryFile(writer);
    return std::string_view(reinterpret_cast<const char*>(writer.Bytes().data()), writer.Size());
}

void UtilsBinaryFile::FromBytes(std::string_view iBytes, JsonData& oData) {
    ByteReader reader(std::as_bytes(std::span(iBytes)));
    oData.ReadFromBinaryFile(reader);
    if (reader.Left() != 0) {
        throw FormatException(Format("{0} bytes are left behind the {1}", reader.Left(), oData.ClassName()));
    }
}

}  // namespace rail
