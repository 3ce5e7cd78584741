#include "framework/io/utils_json.h"

#include <cmath>
#include <string>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/json_reader.h"
#include "base/text/json_text.h"
#include "base/text/number_text.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"

namespace rail {

namespace {

class JsonWriter {
public:
    explicit JsonWriter(bool isPretty) : _isPretty(isPretty) {}

    void WriteContent(const Class& type, const void* content) {
        _text += '{';
        ++_depth;
        const char* separator = "";
        for (const Field* field : type.Fields()) {
            if (!field->isStored) continue;
            _text += std::exchange(separator, ",");
            BreakLine();
            AppendJsonText(_text, field->name);
            _text += _isPretty ? ": " : ":";
            Write(field->Get(content));
        }
        Close('}', *separator != '\0');
    }
    std::string Take() { return std::move(_text); }

private:
    void Write(const Value& value) {
        switch (value.Kind()) {
            case ValueKind::Null: _text += "null"; return;
            case ValueKind::Bool: _text += value.Bool() ? "true" : "false"; return;
            case ValueKind::Text: AppendJsonText(_text, value.TextView()); return;
            case ValueKind::Struct: WriteContent(value.GetObject()->GetClass(), SelfOf(value)); return;
            case ValueKind::UInt64: AppendText(_text, static_cast<std::uint64_t>(value.Integer())); return;
            case ValueKind::Float:
            case ValueKind::Double: WriteReal(value); return;
            default: break;
        }
        if (value.IsInteger()) {
            AppendText(_text, value.Integer());
        } else if (const Collection* list = value.GetCollection()) {
            WriteList(*list);
        } else {
            throw NotSupportedException("JSON can't hold " + Describe(value));
        }
    }

    void WriteReal(const Value& value) {
        if (!std::isfinite(value.Real())) throw NotSupportedException("JSON can't hold " + Describe(value));
        _text +=
            value.Kind() == ValueKind::Float ? ExactText(static_cast<float>(value.Real())) : ExactText(value.Real());
    }

    void WriteList(const Collection& list) {
        _text += '[';
        ++_depth;
        for (std::size_t i = 0; i < list.Count(); ++i) {
            if (i > 0) _text += ',';
            BreakLine();
            Write(list.At(i));
        }
        Close(']', list.Count() > 0);
    }

    void Close(char bracket, bool hasItems) {
        --_depth;
        if (hasItems) BreakLine();
        _text += bracket;
    }

    void BreakLine() {
        if (_isPretty) _text.append("\n").append(_depth * 4, ' ');
    }

    std::string _text;
    std::size_t _depth = 0;
    bool _isPretty;
};

}  // namespace

String UtilsJson::ConvertToJsonString(const JsonData& iJson, bool iPretty) {
    if (!iJson.Valid()) return nullptr;
    JsonWriter writer(iPretty);
    writer.WriteContent(*iJson.Rows().described, dynamic_cast<const void*>(&iJson));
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
        if (!field->isStored || given.IsNull()) continue;
        try {
            field->Set(dynamic_cast<void*>(&oJson), given);
        } catch (const Exception& error) {
            throw FormatException(std::string(oJson.ClassName()) + "." + field->name + ": " + error.Message());
        }
    }
}

}  // namespace rail
