/*
 * Turns JSON text into a tree of Datum and back, recursing over nested values in both directions.
 * Reading makes structs of objects and arrays of lists, while a leading "__type" member turns a
 * struct into an instance. Writing puts that member first again, so that the result is recognised
 * when it is read. Positions stay 0, since they belong to the binary form.
 */
#include "base/error/exception.h"
#include "base/text/json_reader.h"
#include "base/text/json_writer.h"
#include "base/value/collection.h"
#include "home/behaviour/files/datum.h"

namespace rail::home::ai {

namespace {

constexpr std::string_view classMember = "__type";

Datum DatumOfJson(const rail::Value& json, int depth) {
    // The root has depth 0 and scalars count as a level too, so any value at depth 257 is refused.
    if (depth > Datum::maxDepth) throw FormatException("the tree is nested too deeply");
    const Collection* collection = json.GetCollection();
    if (collection == nullptr) return {.scalar = json};
    Datum datum{.kind = collection->IsMap() ? Datum::Kind::Struct : Datum::Kind::Array};
    collection->Each([&](const rail::Value& key, const rail::Value& item) {
        // `items` is empty only until the first ordinary member is stored. {"__type": "A", "x": 1}
        // gives an instance with one item, but with "x" first, "__type" is kept as an ordinary
        // member of a struct.
        if (datum.items.empty() && key.TextView() == classMember) {
            datum.kind = Datum::Kind::Instance;
            datum.scalar = item;
        } else {
            datum.items.push_back(DatumOfJson(item, depth + 1));
            if (collection->IsMap()) datum.items.back().name = key.Text();
        }
    });
    return datum;
}

void WriteJsonScalar(JsonWriter& json, const rail::Value& scalar) {
    // Integers are handled before the switch, so that they are written without a fraction.
    if (scalar.IsInteger()) return json.WriteRaw(std::to_string(scalar.Integer()));
    switch (scalar.Kind()) {
        case ValueKind::Bool: return json.WriteBool(scalar.Bool());
        case ValueKind::Float: return json.WriteReal(static_cast<float>(scalar.Real()));
        case ValueKind::Double: return json.WriteReal(scalar.Real());
        case ValueKind::Text: return json.WriteString(scalar.TextView());
        default: return json.WriteNull();
    }
}

void WriteJsonDatum(JsonWriter& json, const Datum& datum) {
    if (datum.kind == Datum::Kind::Scalar) return WriteJsonScalar(json, datum.scalar);
    if (datum.kind == Datum::Kind::Array) {
        json.BeginArray();
        for (const Datum& item : datum.items) WriteJsonDatum(json, item);
        return json.EndArray();
    }
    json.BeginObject();
    if (datum.kind == Datum::Kind::Instance) {
        json.Key(classMember);
        json.WriteString(datum.scalar.TextView());
    }
    for (const Datum& member : datum.items) {
        json.Key(member.name);
        WriteJsonDatum(json, member);
    }
    json.EndObject();
}

}  // namespace

Datum ParseTreeJson(std::string_view text) { return DatumOfJson(ReadJson(text), 0); }

std::string WriteTreeJson(const Datum& root) {
    JsonWriter json(JsonWriter::Layout::Indented);
    WriteJsonDatum(json, root);
    return json.Take();
}

}  // namespace rail::home::ai
