#include "base/text/json_writer.h"

#include <cmath>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"

namespace rail {

namespace {

std::string JsonNumber(auto value) {
    if (!std::isfinite(value)) throw NotSupportedException("JSON can't hold the number " + ExactText(value));
    return ExactText(value);
}

}  // namespace

void AppendJsonString(std::string& out, std::string_view text) {
    constexpr std::string_view escaped = "\"\\\b\f\n\r\t";
    constexpr std::string_view letters = "\"\\bfnrt";
    out += '"';
    for (char c : text) {
        if (const std::size_t found = escaped.find(c); found != std::string_view::npos) {
            out += '\\';
            out += letters[found];
        } else if (static_cast<unsigned char>(c) < 0x20) {
            out += Format("\\u{0:x4}", static_cast<int>(c));
        } else {
            out += c;
        }
    }
    out += '"';
}

void JsonWriter::Key(std::string_view name) {
    WriteString(name);
    _json += _layout == Layout::Compact ? ":" : ": ";
    _isAfterKey = true;
}

void JsonWriter::WriteString(std::string_view text) {
    BeginItem();
    AppendJsonString(_json, text);
}

void JsonWriter::WriteReal(float value) { WriteRaw(JsonNumber(value)); }

void JsonWriter::WriteReal(double value) { WriteRaw(JsonNumber(value)); }

void JsonWriter::WriteRaw(std::string_view json) {
    BeginItem();
    _json += json;
}

void JsonWriter::Open(char bracket) {
    BeginItem();
    _json += bracket;
    ++_depth;
    _hasItems = false;
}

void JsonWriter::Close(char bracket) {
    --_depth;
    if (_hasItems) BreakLine();
    _json += bracket;
    _hasItems = true;
}

void JsonWriter::BeginItem() {
    if (std::exchange(_isAfterKey, false) || _depth == 0) return;
    if (std::exchange(_hasItems, true)) _json += _layout == Layout::Spaced ? ", " : ",";
    BreakLine();
}

void JsonWriter::BreakLine() {
    if (_layout == Layout::Indented) _json.append("\n").append(_depth * 4, ' ');
}

namespace {

constexpr int maxDepth = 200;

// A script's table is a list or a map, depending on its keys.
bool HasNamedMembers(const Collection& items) {
    bool isMap = items.IsMap();
    if (!isMap && items.Count() == 0) items.Each([&](const Value&, const Value&) { isMap = true; });
    return isMap;
}

void WriteTree(JsonWriter& json, const Value& tree, std::string_view nullValue, int depth) {
    const Collection* items = tree.GetCollection();
    if (depth > maxDepth) throw InvalidOperationException("the value is nested too deeply for JSON");
    if (items != nullptr && HasNamedMembers(*items)) {
        json.BeginObject();
        items->Each([&](const Value& key, const Value& value) {
            json.Key(TextOf(key));
            WriteTree(json, value, nullValue, depth + 1);
        });
        json.EndObject();
    } else if (items != nullptr) {
        json.BeginArray();
        items->EachItem([&](const Value& item) { WriteTree(json, item, nullValue, depth + 1); });
        json.EndArray();
    } else if (tree.Kind() == ValueKind::Bool) {
        json.WriteBool(tree.Bool());
    } else if (tree.IsNumber() && std::isfinite(ToNumber<double>(tree))) {
        json.WriteRaw(TextOf(tree));
    } else if (tree.IsNumber()) {
        json.WriteReal(ToNumber<double>(tree));  // throws
    } else if (tree.Kind() == ValueKind::Text) {
        json.WriteString(tree.TextView());
    } else {
        json.WriteRaw(nullValue);
    }
}

}  // namespace

std::string WriteJson(const Value& tree, JsonWriter::Layout layout, std::string_view nullValue) {
    JsonWriter json(layout);
    WriteTree(json, tree, nullValue, 0);
    return json.Take();
}

}  // namespace rail
