/*
 * Turns parsed JSON into the stored fields of registered objects. `Fill` passes each key to
 * `FillField`, which looks up the field and lets `Read` choose a conversion by the field's type;
 * lists, maps, structs and owned objects come back to `Read` for their items. Problems are thrown
 * as exceptions and caught by the innermost `At`, which logs them with the place, so only the part
 * it encloses is lost. References go through the callbacks or the `AssetStore`, so `SetObjects`
 * must be called before reading a tree with "object" links.
 */
#include "engine/assets/object_reader.h"

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/similar_name.h"
#include "engine/assets/asset_store.h"
#include "engine/assets/sprite_atlas.h"
#include "engine/log/log.h"
#include "engine/math/quaternion.h"
#include "engine/scene/game_object.h"

namespace rail::engine {

namespace {

// Converts a scalar field's value here, while the location is still known for errors.
Value Fitted(const Value& given, const Type& type) {
    const bool isNumber = type.kind >= ValueKind::Bool && type.kind <= ValueKind::Double;
    if (isNumber && type.slot != nullptr) return convert::EnumerationNumber(*type.slot, given);
    // Text isn't converted for a number field, except the three words that stand for non-finite
    // numbers in JSON. "NaN" goes to `ConvertTo`, while "5" goes on to the fit check.
    const std::string_view word = given.Kind() == ValueKind::Text ? given.TextView() : "";
    const bool isNonFinite = word == "Infinity" || word == "-Infinity" || word == "NaN";
    if (isNumber && (given.Kind() != ValueKind::Text || isNonFinite)) return ConvertTo(type.kind, given);
    if (type.fit(given) != Fit::None) return given;
    throw InvalidCastException("expected " + type.Name() + ", got " + Describe(given));
}

// Gives the value that a list item keeps if it is null or can't be read.
Value EmptyOf(const Type& type) {
    if (type.kind == ValueKind::Struct) return MakeShared<ValueMap>();
    return type.kind >= ValueKind::Bool && type.kind <= ValueKind::Double ? ConvertTo(type.kind, {}) : Value();
}

}  // namespace

const Collection& MembersOf(const Value& tree) {
    const Collection* members = tree.GetCollection();
    if (members == nullptr || !members->IsMap()) throw FormatException("expected {...}, got " + Describe(tree));
    return *members;
}

// Doesn't throw, unlike `MembersOf`: a member that isn't text gives "" too, so callers can't tell
// it from a missing or empty one.
std::string TextIn(const Value& tree, std::string_view name) {
    const Collection* members = tree.GetCollection();
    const Value text = members == nullptr ? Value() : members->FindMember(name);
    return text.Kind() == ValueKind::Text ? std::string(text.TextView()) : "";
}

std::vector<Value> ItemsOf(const Value& tree, std::string_view name) {
    return Convert<std::vector<Value>>::Unbox(MembersOf(tree).FindMember(name));
}

void ObjectReader::ReportError(const std::exception& error) const {
    Log::Error(_file + (_place.empty() ? "" : ", " + _place) + ": " + error.what());
}

void ObjectReader::Fill(Object& object, const Value& tree) {
    MembersOf(tree).Each([&](const Value& key, const Value& given) {
        // "class" names the object's type, which is settled before the object is filled, so it
        // isn't looked up as a field.
        if (key.TextView() != "class") FillField(object, std::string(key.TextView()), given);
    });
}

// Everything runs inside `At`, so a bad field is logged and the caller goes on with the next.
// `Read` finishes before `Set`, so a value that can't be read leaves the field as it was.
void ObjectReader::FillField(Object& object, const std::string& name, const Value& given) {
    At("." + name, [&] {
        const Class& type = object.GetClass();
        const Field* field = type.FindField(name);
        if (field == nullptr || !field->isStored) {
            std::vector<std::string_view> names;
            // Walks up the base classes so that the suggestions include inherited fields.
            for (const Class* owner = &type; owner != nullptr; owner = owner->Base()) {
                for (const Field* known : owner->Fields()) {
                    if (known->isStored) names.push_back(known->name);
                }
            }
            throw MissingKeyException(Format("{0} stores no such field{1}", type.Name(), DidYouMean(name, names)));
        }
        field->Set(&object, Read(given, *field->type));
    });
}

// The order matters. Null passes through for every type, and a map type has an element type as
// well as a key type, so testing the element first would treat maps as lists.
Value ObjectReader::Read(const Value& given, const Type& type) {
    if (given.IsNull()) return given;
    if (type.key != nullptr) return ReadMap(given, type);
    if (type.element != nullptr) return ReadList(given, type);
    if (type.kind == ValueKind::Struct) return ReadStruct(given, type);
    if (type.kind == ValueKind::Object && type.slot != nullptr) return ReadObject(given, ClassIn(*type.slot));
    if (type.kind == ValueKind::Class) return ClassRegistry::Get().Get(given.TextView());
    return Fitted(given, type);
}

Value ObjectReader::ReadList(const Value& given, const Type& type) {
    const Collection& list = convert::ListOf(given);
    // All slots exist from the start, so a null or failed item leaves its slot empty. If the
    // second of three items fails, the third still has index 2.
    auto items = MakeShared<ValueList>(std::vector<Value>(list.Count(), EmptyOf(*type.element)));
    for (std::size_t i = 0; i < list.Count(); ++i) {
        const Value item = list.At(i);
        if (item.IsNull()) continue;
        At("[" + std::to_string(i) + "]", [&] { items->items[i] = Read(item, *type.element); });
    }
    return items;
}

// An entry that throws is logged and left out, since a map has no positions to keep.
Value ObjectReader::ReadMap(const Value& given, const Type& type) {
    auto items = MakeShared<ValueMap>();
    // Numeric keys are strings in JSON.
    const bool isNumber = type.key->kind >= ValueKind::Int8 && type.key->kind <= ValueKind::UInt64;
    MembersOf(given).Each([&](const Value& key, const Value& item) {
        At("." + std::string(key.TextView()), [&] {
            // The key "12" becomes the number 12. Parsing inside `At` means that a bad key costs
            // only its own entry.
            const Value name = isNumber ? Value(Parse<std::int64_t>(key.TextView())) : key;
            items->items.emplace_back(name, Read(item, *type.element));
        });
    });
    return items;
}

// Returns a map from field names to values. An array is matched to the stored fields by position,
// an object by name.
Value ObjectReader::ReadStruct(const Value& given, const Type& type) {
    const Class& described = ClassIn(*type.slot);
    std::vector<const Field*> fields;
    for (const Field* field : described.Fields()) {
        if (field->isStored) fields.push_back(field);
    }
    const Collection* list = given.GetCollection();
    auto members = MakeShared<ValueMap>();
    if (list != nullptr && !list->IsMap()) {
        // Must come before the positional case, which would take [0, 90, 0] as the first three
        // fields instead of angles.
        if (type.slot == &slotOf<Quaternion> && list->Count() == 3) {
            return Convert<Quaternion>::Box(Quaternion::Euler(
                ToNumber<float>(list->At(0)), ToNumber<float>(list->At(1)), ToNumber<float>(list->At(2))));
        }
        // Keeps `fields[i]` below in range. Fewer items are allowed, and the fields without one
        // are left out of the result.
        if (list->Count() > fields.size()) {
            throw FormatException(std::string(described.Name()) + " has less than " + std::to_string(list->Count()) +
                                  " fields");
        }
        // There is no `At` per item here, so an item that throws discards the whole struct. In the
        // named form below, only the bad member is skipped.
        for (std::size_t i = 0; i < list->Count(); ++i) {
            members->items.emplace_back(fields[i]->name, Read(list->At(i), *fields[i]->type));
        }
        return members;
    }
    MembersOf(given).Each([&](const Value& key, const Value& item) {
        At("." + std::string(key.TextView()), [&] {
            const auto field = std::ranges::find(fields, key.TextView(), &Field::name);
            if (field == fields.end()) {
                throw MissingKeyException(std::string(described.Name()) + " has no such field");
            }
            members->items.emplace_back(key, Read(item, *(*field)->type));
        });
    });
    return members;
}

// The keys are tried in the order "asset", "atlas", "object", and a tree with none of them
// describes a new object.
Value ObjectReader::ReadObject(const Value& given, const Class& type) {
    const Collection& members = MembersOf(given);
    if (const std::string path = TextIn(given, "asset"); !path.empty()) {
        Object* asset = _find(path, type);
        if (asset == nullptr) throw MissingKeyException("there is no " + std::string(type.Name()) + " " + path);
        return asset;
    }
    if (const std::string name = TextIn(given, "atlas"); !name.empty()) {
        const SpriteAtlas* atlas = AssetStore::Get().RequestAtlas(name);
        Asset* sprite = atlas == nullptr ? nullptr : atlas->GetSprite(TextIn(given, "sprite"));
        if (sprite == nullptr) throw MissingKeyException("no atlas " + name + " has it");
        return sprite;
    }
    // Tests for the member itself and not its text, because "object" may be "", which means the
    // root.
    if (!members.FindMember("object").IsNull()) return ReadOwn(given, type);

    const std::string name = TextIn(given, "class");
    const Class& wanted = name.empty() ? type : ClassRegistry::Get().Get(name);
    // The `Shared` takes over the pointer that `release` gives up, so the new object has one owner
    // throughout.
    const auto made = Shared<Object>::Adopt(wanted.Create().release());
    // Bad fields are logged in `Fill`, so the object is still returned with the others set.
    Fill(*made, given);
    return made;
}

Object* ObjectReader::ReadOwn(const Value& link, const Class& type) const {
    const std::string path = TextIn(link, "object");
    // Without a callback, each link fails with the same error as an unknown path.
    GameObject* object = _findObject ? _findObject(path) : nullptr;
    if (object == nullptr) throw MissingKeyException("the file has no object \"" + path + "\"");

    const std::string name = TextIn(link, "component");
    // The object itself is the result only if no component is named and the field accepts its
    // class. Otherwise a component is looked up: for a field of type Light, {"object":
    // "Post/Bulb"} gives the Light on Bulb.
    if (name.empty() && object->GetClass().IsA(type)) return object;
    const Class& wanted = name.empty() ? type : ClassRegistry::Get().Get(name);
    Component* component = object->GetComponent(wanted);
    if (component == nullptr) throw MissingKeyException(object->name.Str() + " has no " + std::string(wanted.Name()));
    return component;
}

}  // namespace rail::engine
