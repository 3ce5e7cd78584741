/*
 * Converts between records and JSON text by walking the fields that a record's class lists.
 * Writing is recursive: WriteJsonFields emits an object and hands each stored value to
 * WriteJsonValue, which calls it back for a nested struct and calls itself for list items. Reading
 * first parses the whole text into a tree, then assigns the matching members to the record field
 * by field.
 */
#include "framework/io/utils_json.h"

#include <string>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/json_reader.h"
#include "base/text/json_writer.h"
#include "base/text/number_text.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"

namespace rail {

namespace {

void WriteJsonValue(JsonWriter& json, const Value& value);

void WriteJsonFields(JsonWriter& json, const Class& type, const void* content) {
    json.BeginObject();
    for (const Field* field : type.Fields()) {
        if (!field->isStored) continue;
        json.Key(field->name);
        WriteJsonValue(json, field->Get(content));
    }
    json.EndObject();
}

void WriteJsonValue(JsonWriter& json, const Value& value) {
    switch (value.Kind()) {
        case ValueKind::Null: return json.WriteNull();
        case ValueKind::Bool: return json.WriteBool(value.Bool());
        case ValueKind::Text: return json.WriteString(value.TextView());
        case ValueKind::Struct: return WriteJsonFields(json, value.GetObject()->GetClass(), SelfOf(value));
        // The cast makes the digits unsigned: an Integer() of -1 is written as
        // 18446744073709551615.
        case ValueKind::UInt64: return json.WriteRaw(ToText(static_cast<std::uint64_t>(value.Integer())));
        case ValueKind::Float: return json.WriteReal(static_cast<float>(value.Real()));
        case ValueKind::Double: return json.WriteReal(value.Real());
        default: break;
    }
    // Kinds without a case above end up here, and what is neither an integer nor a collection
    // throws.
    if (value.IsInteger()) return json.WriteRaw(ToText(value.Integer()));
    const Collection* list = value.GetCollection();
    if (list == nullptr) throw NotSupportedException("JSON can't hold " + Describe(value));
    json.BeginArray();
    for (std::size_t i = 0; i < list->Count(); ++i) WriteJsonValue(json, list->At(i));
    json.EndArray();
}

}  // namespace

String UtilsJson::ConvertToJsonString(const JsonData& iJson, bool iPretty) {
    if (!iJson.Valid()) return nullptr;
    JsonWriter writer(iPretty ? JsonWriter::Layout::Indented : JsonWriter::Layout::Compact);
    // The cast to void yields the address of the complete object, not of its JsonData base, which
    // may lie at an offset within it.
    WriteJsonFields(writer, *iJson.Rows().described, dynamic_cast<const void*>(&iJson));
    return writer.Take();
}

void UtilsJson::Read(std::string_view iJsonStr, JsonData& oJson) {
    const Value tree = ReadJson(iJsonStr);
    const Collection* members = tree.GetCollection();
    if (members == nullptr || !members->IsMap()) {
        throw FormatException("expected the members of a " + std::string(oJson.ClassName()) + ", got " +
                              Describe(tree));
    }
    for (const Field* field : oJson.Rows().described->Fields()) {
        const Value given = members->FindMember(field->name);
        // An explicit null counts as missing, so the field keeps its value. Members that match no
        // field are ignored, as the loop runs over the fields.
        if (!field->isStored || given.IsNull()) continue;
        try {
            field->Set(dynamic_cast<void*>(&oJson), given);
        } catch (const Exception& error) {
            // Prefixes the class and field to the message. Fields set before the failing one keep
            // their new values.
            throw FormatException(std::string(oJson.ClassName()) + "." + field->name + ": " + error.Message());
        }
    }
}

}  // namespace rail
