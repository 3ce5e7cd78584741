#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

namespace rail {

class Value;

// Appends `text` as a quoted, escaped JSON string.
void AppendJsonString(std::string& out, std::string_view text);

// Builds a JSON document piece by piece and takes care of commas and indentation. The caller balances Begin and End.
class JsonWriter {
public:
    enum class Layout : std::uint8_t {
        Compact,   // {"a":1,"b":2}
        Spaced,    // {"a": 1, "b": 2}
        Indented,  // one item per line, four spaces per level
    };

    explicit JsonWriter(Layout layout = Layout::Compact) : _layout(layout) {}

    void BeginObject() { Open('{'); }
    void EndObject() { Close('}'); }
    void BeginArray() { Open('['); }
    void EndArray() { Close(']'); }
    void Key(std::string_view name);

    void WriteNull() { WriteRaw("null"); }
    void WriteBool(bool value) { WriteRaw(value ? "true" : "false"); }
    void WriteString(std::string_view text);
    // Shortest form that reads back exactly. Throws NotSupportedException for NaN and infinity.
    void WriteReal(float value);
    void WriteReal(double value);
    void WriteRaw(std::string_view json);  // an integer, or any other value that is already valid JSON

    std::string Take() { return std::move(_json); }

private:
    void Open(char bracket);
    void Close(char bracket);
    void BeginItem();
    void BreakLine();

    std::string _json;
    std::size_t _depth = 0;
    Layout _layout;
    bool _hasItems = false;  // the innermost open object or array
    bool _isAfterKey = false;
};

// A tree of lists, maps and plain values; other objects count as null. Throws for one that is nested too deeply, such
// as a list that contains itself.
std::string WriteJson(const Value& tree, JsonWriter::Layout layout = JsonWriter::Layout::Compact,
                      std::string_view nullValue = "null");

}  // namespace rail
