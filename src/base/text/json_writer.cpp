#include "base/text/json_writer.h"

#include <cmath>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"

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

}  // namespace rail
