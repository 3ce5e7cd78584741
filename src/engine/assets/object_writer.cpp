/*
 * Writes an object as JSON by walking the stored fields of its class. `WriteTree` writes the
 * braces and the optional class name, `WriteFields` gets the field values, and `Write` picks the
 * JSON form by kind, returning to `WriteTree` for structs and owned objects. The text gathers in
 * one `JsonWriter` and is taken at the end. An object that is referenced twice is written twice.
 */
#include "engine/assets/object_writer.h"

#include <cmath>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/json_writer.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "engine/assets/asset.h"

namespace rail::engine {

namespace {

class ObjectTreeWriter {
public:
    // Structs pass an empty name, as the field's type determines theirs. For objects, "class"
    // tells the reader which type to create.
    void WriteTree(const void* self, const Class& type, std::string_view className) {
        _json.BeginObject();
        if (!className.empty()) {
            _json.Key("class");
            _json.WriteString(className);
        }
        WriteFields(self, type);
        _json.EndObject();
    }
    std::string Take() { return _json.Take(); }

private:
    // JSON has no numbers for these, so they become the strings "Infinity", "-Infinity" and "NaN".
    template <class T>
    void WriteReal(T number) {
        std::isfinite(number) ? _json.WriteReal(number) : _json.WriteString(TextOf(Value(number)));
    }

    void WriteFields(const void* self, const Class& type) {
        // Base class fields come first, at the same level as the derived ones.
        if (type.Base() != nullptr) WriteFields(self, *type.Base());
        for (const Field* field : type.Fields()) {
            if (!field->isStored) continue;
            const Value value = field->Get(self);
            // Null fields are left out, so a reader leaves them as the new object has them.
            if (value.IsNull()) continue;
            _json.Key(field->name);
            Write(value);
        }
    }
    void Write(const Value& value) {
        if (const Collection* items = value.GetCollection()) return WriteCollection(*items);
        switch (value.Kind()) {
            case ValueKind::Null: return _json.WriteNull();
            case ValueKind::Bool: return _json.WriteBool(value.Bool());
            // Narrowed so that the number is written as a float: as a double, 0.1f is
            // 0.10000000149011612.
            case ValueKind::Float: return WriteReal(static_cast<float>(value.Real()));
            case ValueKind::Double: return WriteReal(value.Real());
            case ValueKind::Struct: return WriteTree(SelfOf(value), value.GetObject()->GetClass(), {});
            case ValueKind::Object: return WriteChild(*value.GetObject());
            case ValueKind::Text:
            case ValueKind::Class: return _json.WriteString(TextOf(value));
            default: return _json.WriteRaw(TextOf(value));
        }
    }
    void WriteCollection(const Collection& items) {
        const bool isMap = items.IsMap();
        isMap ? _json.BeginObject() : _json.BeginArray();
        items.Each([&](const Value& key, const Value& item) {
            // JSON keys must be strings, so the key 12 becomes "12", which `ObjectReader` parses
            // back. Null items are written, unlike null fields, which keeps list indices.
            if (isMap) _json.Key(TextOf(key));
            Write(item);
        });
        isMap ? _json.EndObject() : _json.EndArray();
    }
    void WriteChild(const Object& object) {
        const Class& type = object.GetClass();
        // Applies to references only: `WriteObject` calls `WriteTree` directly, so the outermost
        // object may be an asset.
        if (dynamic_cast<const Asset*>(&object) != nullptr) {
            throw InvalidOperationException("can't serialize a reference to another asset: " +
                                            std::string(type.Name()));
        }
        WriteTree(&object, type, type.Name());
    }

    JsonWriter _json{JsonWriter::Layout::Spaced};
};

}  // namespace

std::string WriteObject(const Object& object) {
    ObjectTreeWriter writer;
    writer.WriteTree(&object, object.GetClass(), object.GetClass().Name());
    return writer.Take();
}

}  // namespace rail::engine
