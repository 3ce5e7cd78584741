#include "engine/assets/object_writer.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/json_text.h"
#include "base/text/number_text.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "engine/assets/asset.h"

namespace rail::engine {

namespace {

class Writer {
public:
    void AppendMembers(const void* self, const Class& type) {
        if (type.Base() != nullptr) AppendMembers(self, *type.Base());
        for (const Field* field : type.Fields()) {
            if (!field->isStored) continue;
            const Value value = field->Get(self);
            if (value.IsNull()) continue;
            AppendName(field->name);
            Append(value);
        }
    }
    void Append(const Value& value) {
        if (const Collection* items = value.GetCollection()) {
            const bool isMap = items->IsMap();
            text += isMap ? '{' : '[';
            items->Each([&](const Value& key, const Value& item) {
                if (isMap) {
                    AppendName(TextOf(key));
                } else {
                    AppendComma();
                }
                Append(item);
            });
            text += isMap ? '}' : ']';
            return;
        }
        switch (value.Kind()) {
            case ValueKind::Null: text += "null"; break;
            case ValueKind::Bool: text += value.Bool() ? "true" : "false"; break;
            case ValueKind::Float: text += ExactText(static_cast<float>(value.Real())); break;
            case ValueKind::Double: text += ExactText(value.Real()); break;
            case ValueKind::Struct: AppendTree(SelfOf(value), value.GetObject()->GetClass(), {}); break;
            case ValueKind::Object: AppendObject(*value.GetObject()); break;
            case ValueKind::Text:
            case ValueKind::Class: AppendJsonText(text, TextOf(value)); break;
            default: AppendTextOf(text, value);
        }
    }
    void AppendTree(const void* self, const Class& type, std::string_view className) {
        text += '{';
        if (!className.empty()) {
            AppendName("class");
            AppendJsonText(text, className);
        }
        AppendMembers(self, type);
        text += '}';
    }

    std::string text;

private:
    void AppendObject(const Object& object) {
        const Class& type = object.GetClass();
        if (dynamic_cast<const Asset*>(&object) != nullptr) {
            throw InvalidOperationException("a tree can't hold another asset, here a " + std::string(type.Name()));
        }
        AppendTree(&object, type, type.Name());
    }
    void AppendName(std::string_view name) {
        AppendComma();
        AppendJsonText(text, name);
        text += ": ";
    }
    void AppendComma() {
        if (text.back() != '{' && text.back() != '[') text += ", ";
    }
};

}  // namespace

std::string WriteObject(const Object& object) {
    Writer writer;
    writer.AppendTree(&object, object.GetClass(), object.GetClass().Name());
    return writer.text;
}

}  // namespace rail::engine
