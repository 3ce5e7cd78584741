#include "framework/io/utils_binary_file.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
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
        .push = [](ByteWriter& writer, const Value& value) {
            writer.Write(std::is_floating_point_v<T> ? static_cast<T>(value.Real()) : static_cast<T>(value.Integer()));
        },
        .pop = [](ByteReader& reader) { return Value(reader.Read<T>()); },
    };
}

constexpr NumberForm numberForms[] = {
    {.kind = ValueKind::Bool,
     .push = [](ByteWriter& writer, const Value& value) { writer.Write<std::uint8_t>(value.Bool()); },
     .pop = [](ByteReader& reader) { return Value(reader.Read<std::uint8_t>() != 0); }},
    FormOf<std::int8_t>(),  FormOf<std::int16_t>(),  FormOf<std::int32_t>(),  FormOf<std::int64_t>(),
    FormOf<std::uint8_t>(), FormOf<std::uint16_t>(), FormOf<std::uint32_t>(), FormOf<std::uint64_t>(),
    FormOf<float>(),        FormOf<double>(),
};

const NumberForm& NumberFormOf(const Type& type) {
    for (const NumberForm& form : numberForms) {
        if (form.kind == type.kind) return form;
    }
    throw NotSupportedException("binary files can't hold a " + type.Name());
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
    std::size_t size = iValue.size();
    for (; size > 127; size >>= 7) iWriter.Write(static_cast<std::uint8_t>(size | 128));
    iWriter.Write(static_cast<std::uint8_t>(size));
    iWriter.WriteText(iValue);
}

String UtilsBinaryFile::PopText(ByteReader& iReader) {
    std::uint64_t size = 0;
    for (int shift = 0;; shift += 7) {
        if (shift > 28) throw FormatException("the size of a text takes more than five bytes");
        const auto byte = iReader.Read<std::uint8_t>();
        size |= static_cast<std::uint64_t>(byte & 127) << shift;
        if (byte < 128) break;
    }
    const std::string_view text = iReader.ReadText(size);
    return text == placeholder ? String() : String(text);
}

}  // namespace rail
