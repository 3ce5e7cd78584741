/*
 * Implements the part of the conversions that doesn't depend on a C++ type at compile time. A
 * `ClassSlot` stands in for the type, so one function serves many instantiations of `Convert`. The
 * fit functions rate how well a value suits a type without converting it, while the others fetch
 * the content or throw. Null is treated by kind: objects, texts, collections and callables rate it
 * as convertible, whereas structs refuse it.
 */
#include "base/registry/convert.h"

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/registry/type_name.h"

namespace rail {

namespace {

// Prefers the registered name, then falls back to the C++ type name, so that error messages also
// work for types that aren't registered.
std::string NameOf(const ClassSlot& slot) {
    if (slot.described != nullptr) return std::string(slot.described->Name());
    if (slot.enumeration != nullptr) return slot.enumeration->name;
    return ReadableTypeName(slot.cppName);
}

[[noreturn]] void ThrowTypeMismatch(const std::string& wanted, const Value& value) {
    throw InvalidCastException("expected " + wanted + ", got " + Describe(value));
}

// A reference-counted view of a collection that something else owns, such as a field of an object.
class BorrowedCollection final : public Collection {
public:
    explicit BorrowedCollection(Collection& items) : _items(items) {}

    bool IsMap() const override { return _items->IsMap(); }
    std::size_t Count() const override { return _items->Count(); }
    Value At(std::size_t index) const override { return _items->At(index); }
    Value Find(const Value& key) const override { return _items->Find(key); }
    Value FindMember(std::string_view name) const override { return _items->FindMember(name); }
    bool HasKey(const Value& key) const override { return _items->HasKey(key); }
    void Each(const Visit& visit) const override { _items->Each(visit); }
    void EachItem(const std::function<void(const Value& item)>& visit) const override { _items->EachItem(visit); }
    void Set(const Value& key, const Value& value) override { _items->Set(key, value); }
    void SetCount(std::int32_t count) override { _items->SetCount(count); }

private:
    Ref<Collection> _items;
};

}  // namespace

// For callers that can't go on without the description. Code that tolerates an unregistered type
// tests `slot.described` itself.
const Class& ClassIn(const ClassSlot& slot) {
    if (slot.described == nullptr) {
        throw MissingKeyException("the class " + ReadableTypeName(slot.cppName) + " isn't in the class registry");
    }
    return *slot.described;
}

// Yields the pointer that field offsets and method calls are based on: the content of the box for
// a struct, and the `Object` itself otherwise. This has to agree with `Self` in `ClassBuilder`.
void* SelfOf(const Value& value) {
    Object* object = value.GetObject();
    return value.Kind() == ValueKind::Struct ? static_cast<Box*>(object)->Content() : object;
}

// Tests the key first, because a map has an element type too. Nested containers recurse, giving
// names such as "list of list of" followed by the innermost type.
std::string Type::Name() const {
    if (key != nullptr) return "map of " + key->Name() + " to " + element->Name();
    if (element != nullptr) return "list of " + element->Name();
    if (slot != nullptr) return NameOf(*slot);
    return kind == ValueKind::Null ? "any value" : std::string(KindName(kind));
}

const Class* Convert<const Class*>::Unbox(const Value& value) {
    if (value.Kind() != ValueKind::Class && !value.IsNull()) ThrowTypeMismatch("a class", value);
    return value.GetClass();
}

namespace convert {

// Needs the number kinds to be ordered with the floating-point ones from `Float` upwards. For a
// wanted `Int32`, a `Float` value gives `Converted`, while a number of another kind below `Float`
// gives `Close`. A number never fits a wanted `Bool` unless it is a `Bool` itself.
Fit NumberFit(ValueKind wanted, const Value& value) {
    const ValueKind kind = value.Kind();
    if (kind == wanted) return Fit::Exact;
    if (!value.IsNumber() || wanted == ValueKind::Bool) return Fit::None;
    return (kind >= ValueKind::Float) == (wanted >= ValueKind::Float) ? Fit::Close : Fit::Converted;
}

Fit ObjectFit(const ClassSlot& slot, const Value& value) {
    if (value.IsNull()) return Fit::Converted;
    const Object* object = value.GetObject();
    // Nothing fits an unregistered class here, since there is no description to compare with.
    if (object == nullptr || slot.described == nullptr) return Fit::None;
    const Class& own = object->GetClass();
    if (&own == slot.described) return Fit::Exact;
    return own.IsA(*slot.described) ? Fit::Close : Fit::None;
}

// A collection counts as convertible because its named members can fill a struct. Null has to be
// ruled out before `ObjectFit`, which would accept it.
Fit StructFit(const ClassSlot& slot, const Value& value) {
    return value.GetCollection() != nullptr ? Fit::Converted : value.IsNull() ? Fit::None : ObjectFit(slot, value);
}

Object* ObjectOf(const ClassSlot& slot, const Value& value) {
    Object* object = value.GetObject();
    // Fast path: type names are unique pointers, so an exact match needs no registry lookup.
    if (object != nullptr && typeid(*object).name() == slot.cppName) return object;
    if (value.IsNull()) return nullptr;
    // A struct is refused even when its class fits: the object is then a `Box` around the value,
    // and the caller's cast to the wanted class would be wrong.
    if (ObjectFit(slot, value) == Fit::None || value.Kind() == ValueKind::Struct)
        ThrowTypeMismatch("a " + NameOf(slot), value);
    return object;
}

// Starts with the class itself and goes on to its bases, so inherited fields are filled too. A
// null member counts as not given: with only `x` present, `y` keeps its value, and a field can't
// be set to null this way.
void FillStruct(const ClassSlot& slot, void* made, const Collection& members) {
    for (const Class* described = &ClassIn(slot); described != nullptr; described = described->Base()) {
        for (const Field* field : described->Fields()) {
            if (field->isStatic) continue;
            const Value given = members.FindMember(field->name);
            if (!given.IsNull()) field->Set(made, given);
        }
    }
}

// Points into the box that `value` holds, so the caller has to copy the content or keep the value
// alive.
void* StructOf(const ClassSlot& slot, const Value& value) {
    if (value.Kind() != ValueKind::Struct || ObjectFit(slot, value) == Fit::None)
        ThrowTypeMismatch("a " + NameOf(slot), value);
    return SelfOf(value);
}

// A number passes without a check that some member has it. A name has to belong to a registered
// enum, or this throws.
std::int64_t EnumerationNumber(const ClassSlot& slot, const Value& value) {
    if (value.Kind() != ValueKind::Text) return ToNumber<std::int64_t>(value);
    const Enumeration::Member* member =
        slot.enumeration == nullptr ? nullptr : slot.enumeration->Find(value.TextView());
    if (member == nullptr) ThrowTypeMismatch("a member of " + NameOf(slot), value);
    return member->value;
}

// Without a matching member, a value of 7 becomes the text "7".
std::string EnumerationText(const ClassSlot& slot, std::int64_t value) {
    const Enumeration::Member* member = slot.enumeration == nullptr ? nullptr : slot.enumeration->Find(value);
    return member == nullptr ? std::to_string(value) : std::string(member->name);
}

Collection& CollectionOf(const Value& value) {
    Collection* collection = value.GetCollection();
    if (collection == nullptr) ThrowTypeMismatch("a list", value);
    return *collection;
}

// A counted collection is shared directly. One that isn't counted can't be kept alive by a
// `Shared`, so the result owns a small view instead.
Shared<Collection> SharedCollectionOf(const Value& value) {
    Collection& items = CollectionOf(value);
    if (items.IsCounted()) return Shared<Collection>(&items);
    return MakeShared<BorrowedCollection>(items);
}

const Collection& ListOf(const Value& value) {
    const Collection& list = CollectionOf(value);
    // An empty map loses nothing as an empty list, whereas the keys of a filled one would be lost.
    if (list.IsMap() && list.Count() != 0) ThrowTypeMismatch("a list", value);
    return list;
}

// Doesn't look at the items or at list against map, so a conversion may still throw after an
// `Exact` fit.
Fit CollectionFit(const Value& value) {
    return value.GetCollection() != nullptr ? Fit::Exact : value.IsNull() ? Fit::Converted : Fit::None;
}

// Numbers aren't turned into text; they throw like other kinds.
String TextOf(const Value& value) {
    if (value.Kind() != ValueKind::Text && !value.IsNull()) ThrowTypeMismatch("a text", value);
    return value.Text();
}

Fit TextFit(const Value& value) {
    return value.Kind() == ValueKind::Text ? Fit::Exact : value.IsNull() ? Fit::Converted : Fit::None;
}

Fit CallableFit(const Value& value) {
    return value.Kind() == ValueKind::Callable ? Fit::Exact : value.IsNull() ? Fit::Converted : Fit::None;
}

Shared<Callable> CallableOf(const Value& value) {
    // Null throws here as well. The callers that accept it test for it first.
    if (value.Kind() != ValueKind::Callable) ThrowTypeMismatch("a function", value);
    return Shared<Callable>(value.GetCallable());
}

void ThrowNullArgument(const ClassSlot& slot) {
    throw NullArgumentException("expected a " + NameOf(slot) + ", got null");
}

void ThrowNullClass() { throw NullArgumentException("expected a class, got null"); }

}  // namespace convert

}  // namespace rail
