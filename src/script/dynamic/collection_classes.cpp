/*
 * Describes the script-visible collection types to the class registry: the pair, the enumerator,
 * two keyed maps and the sparse array. `DescribeCollections` is the entry point. The maps share
 * one template, `DescribeMap`, and both it and `DescribeArray` start from `DescribeCollection`,
 * which adds the common members. Enumerating a map and copying any of these collections go through
 * `PairsOf`, which turns the entries into boxed key-value pairs before anything else happens. The
 * script names and the C++ members often differ, so a rename on one side must not be carried over
 * to the other blindly.
 */
#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "script/dynamic/array_enum.h"
#include "script/dynamic/dynamic_classes.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

namespace {

// Builds a separate list by visiting the entries once, in the order `Each` gives them. Since the
// result doesn't refer back to the collection's storage, entries that are added or removed later
// don't change a list already made. An empty collection gives an empty list.
std::vector<Value> PairsOf(const Collection& entries) {
    std::vector<Value> pairs;
    entries.Each([&](const Value& key, const Value& value) {
        pairs.push_back(Convert<KeyValuePair>::Box({.key = key, .value = value}));
    });
    return pairs;
}

// Writes the pairs to consecutive indices starting at `index`: two entries copied to index 3 land
// at 3 and 4. The list of pairs is complete before the first `Set`, so `list` may be the same
// collection as `entries` without being changed in the middle of a visit.
void CopyPairs(const Collection& entries, Collection& list, std::int32_t index) {
    for (const Value& pair : PairsOf(entries)) list.Set(index++, pair);
}

// The members that all collections have.
template <class Entries>
ClassBuilder<Entries>& DescribeCollection(ClassBuilder<Entries>& described) {
    // Returns the same builder, so callers go on chaining their own members. The type must derive
    // from `Collection`, because `CopyTo` passes it to `CopyPairs`, and must offer the members
    // named here. `set_Item` uses the type's own `Set`, so in a map assigning undefined removes
    // the key.
    return described
        .Property(
            "Count", +[](const Entries& entries) { return static_cast<std::int32_t>(entries.Count()); })
        .Property("Keys", &Entries::Keys)
        .Property("Values", &Entries::Values)
        .Property(
            "IsSynchronized", +[](const Entries&) { return false; })
        .Property(
            "SyncRoot", +[](const Entries&) { return Value(); })
        .Method("get_Item", &Entries::Find)
        .Method("set_Item", &Entries::Set)
        .Method("Clear", &Entries::Clear)
        .Method(
            "CopyTo", +[](Entries& entries, const Shared<Collection>& list, std::int32_t index) {
                // Checked before `list` is dereferenced. A null target throws even if the
                // collection is empty and there would be nothing to copy.
                if (list == nullptr) throw NullArgumentException("can't copy entries to null");
                CopyPairs(entries, *list, index);
            });
}

// Matches a pair by key and value together, for the script's `Contains` and `Remove` overloads
// that take a pair.
template <class Map>
bool HasPair(Map& map, const KeyValuePair& pair) {
    // The key is checked first because a missing key reads as undefined. Without that, a pair
    // whose value is undefined could match a key that isn't there.
    return map.ContainsKey(pair.key) && map[pair.key] == pair.value;
}

// Scripts may pass any value as a key.
template <class Map>
void DescribeMap(ClassRegistry& classes, std::string_view name) {
    // Lambdas wrap the map's methods so that a script's `Value` is converted to the map's own key
    // type at the call. `Contains`, `Remove` and `Add` each exist twice, for a key and for a pair.
    // Removing a pair needs a matching value: with "a" stored as 1, removing ("a", 2) returns
    // false and changes nothing. `Add` on a key that exists replaces its value instead of
    // throwing.
    auto described = classes.Add<Map>(name);
    DescribeCollection(described)
        .template Constructor<>()
        .Property(
            "IsReadOnly", +[](const Map&) { return false; })
        .Property(
            "IsFixedSize", +[](const Map&) { return false; })
        .Method(
            "GetEnumerator", +[](Map& map) { return MakeShared<ArrayEnum>(PairsOf(map)); })
        .Method(
            "ContainsKey", +[](Map& map, const Value& key) { return map.ContainsKey(key); })
        .Method(
            "Contains", +[](Map& map, const Value& key) { return map.ContainsKey(key); })
        .Method("Contains", HasPair<Map>)
        .Method(
            "Remove", +[](Map& map, const Value& key) { return map.Remove(key); })
        .Method(
            "Remove", +[](Map& map, const KeyValuePair& pair) { return HasPair(map, pair) && map.Remove(pair.key); })
        .Method(
            "Add", +[](Map& map, const Value& key, const Value& value) { map.Add(key, value); })
        .Method(
            "Add", +[](Map& map, const KeyValuePair& pair) { map.Add(pair.key, pair.value); })
        .Method(
            "TryGetValue", +[](Map& map, const Value& key) { return map.getObject(key); })  // null if missing
        .Method("getObject",
                +[](Map& map, const Value& key, const Value& otherwise) { return map.getObject(key, otherwise); },
                {nullptr})
        .Method("getString",
                +[](Map& map, const Value& key, const String& otherwise) { return map.getString(key, otherwise); },
                {nullptr})
        .Method(
            "getBoolean", +[](Map& map, const Value& key) { return map.getBoolean(key); })
        .Method(
            "getInt", +[](Map& map, const Value& key) { return map.getInt(key); })
        .Method(
            "getUint", +[](Map& map, const Value& key) { return map.getUint(key); })
        .Method(
            "getDouble", +[](Map& map, const Value& key) { return map.getDouble(key); })
        .Method("ToString", &Map::ToText)
        .Static(
            "Comparer", +[](const Map& one, const Map& two) { return Map::Comparer(one, two); })
        .Static(
            "Copy", +[](const Map& sou, Map& des) { Map::Copy(sou, des); });
}

// Enumerates only as many indices as there are stored elements, so holes hide the last ones.
Shared<ArrayEnum> EnumerateElements(AS3Array& array) {
    std::vector<Value> items;
    // With elements at 0, 1 and 5, `Size` is 3, so indices 0 to 2 are tried. Index 2 is a hole and
    // is skipped, and the enumerator gets two items.
    for (std::size_t i = 0; i < array.Elements().Size(); ++i) {
        if (const Value* element = array.Elements().Find(static_cast<std::int32_t>(i))) items.push_back(*element);
    }
    return MakeShared<ArrayEnum>(std::move(items));
}

// Declared to return bool so that it can serve as a property getter, although it has no normal
// return. Reading `IsReadOnly` or `IsFixedSize` on an array therefore throws, whereas the maps
// answer false.
bool ThrowsNotImplemented(const AS3Array&) {
    throw NotImplementedException("arrays don't say whether they can be changed");
}

void DescribeArray(ClassRegistry& classes) {
    using Sort = void (AS3Array::*)(std::int32_t);
    // Static because the loop below hands out the address of each number in this table, which must
    // stay valid after the function returns.
    static constexpr std::pair<std::string_view, std::int32_t> sortOptions[] = {
        {"CASEINSENSITIVE", AS3Array::CASEINSENSITIVE},
        {"DESCENDING", AS3Array::DESCENDING},
        {"UNIQUESORT", AS3Array::UNIQUESORT},
        {"RETURNINDEXEDARRAY", AS3Array::RETURNINDEXEDARRAY},
        {"NUMERIC", AS3Array::NUMERIC},
    };
    auto described = classes.Add<AS3Array>("as3R.AS3Array");
    // The binding must be a reference. A copy would make `&option` point to a loop variable that
    // is gone after the iteration.
    for (const auto& [name, option] : sortOptions) described.StaticField(name, &option);
    // Static for the same reason as the option table: the field is registered by address.
    static const Value undefined = Value::Undefined();
    // Several script names lead to one method, such as `insertAt` and `Insert`, so a change to
    // that method affects both spellings. The casts choose one overload where the C++ name alone
    // would be ambiguous. The values in braces stand in for trailing arguments that a script
    // leaves out.
    DescribeCollection(described)
        .Constructor(+[](Rest values) { return MakeShared<AS3Array>(values); })
        .StaticField("defaultValue", &undefined)
        .Property("IsReadOnly", ThrowsNotImplemented)
        .Property("IsFixedSize", ThrowsNotImplemented)
        .Method("GetEnumerator", EnumerateElements)
        .Method("ToNativeArray", &AS3Array::ToNativeArray)
        .Method("ToList", &AS3Array::Values)
        .Property("Length", &AS3Array::Length, &AS3Array::SetLength)
        .Property("length", &AS3Array::Length, &AS3Array::SetLength)
        .Method("push", &AS3Array::push)
        .Method(
            "pushRange", +[](AS3Array& array, const Shared<Collection>& values) { return array.pushRange(*values); })
        .Method("Add", &AS3Array::Add)
        .Method("unshift", &AS3Array::unshift)
        .Method("pop", &AS3Array::pop)
        .Method("shift", &AS3Array::shift)
        .Method("insertAt", &AS3Array::insertAt)
        .Method("Insert", &AS3Array::insertAt)
        .Method("removeAt", &AS3Array::removeAt)
        .Method("RemoveAt", &AS3Array::removeAt)
        .Method("Remove", &AS3Array::Remove)
        .Method("splice", &AS3Array::splice, {std::numeric_limits<std::int32_t>::max()})
        .Method("slice", &AS3Array::slice, {0, 0xFF'FFFF})
        .Method("concat", &AS3Array::concat)
        .Method("filter", &AS3Array::filter)
        .Method("map", &AS3Array::map, {nullptr})
        .Method("forEach", &AS3Array::forEach)
        .Method("Contains", &AS3Array::Contains)
        .Method("indexOf", &AS3Array::indexOf, {0})
        .Method("lastIndexOf", &AS3Array::lastIndexOf, {std::numeric_limits<std::int32_t>::max()})
        .Method("IndexOf", &AS3Array::IndexOf)
        .Method("reverse", &AS3Array::reverse)
        .Method("sort", static_cast<void (AS3Array::*)()>(&AS3Array::sort))
        .Method("sort", static_cast<Sort>(&AS3Array::sort))
        .Method(
            "sort", +[](AS3Array& array, const Shared<Callable>& comparison) { array.sort(*comparison); })
        .Method("sortOn", static_cast<void (AS3Array::*)(std::string_view, std::int32_t)>(&AS3Array::sortOn), {0})
        // With a single option value, the array of names is treated as one name.
        .Method("sortOn",
                +[](AS3Array& array, const AS3Array& names, std::int32_t options) {
                    array.sortOn(names.ToText(), options);
                },
                {0})
        .Method("sortOn", static_cast<void (AS3Array::*)(const AS3Array&, const AS3Array&)>(&AS3Array::sortOn))
        .Method("join", &AS3Array::join)
        .Method("print", &AS3Array::print)
        .Method("ToString", &AS3Array::ToText)
        .Method("getElement", static_cast<Value (AS3Array::*)(std::int32_t) const>(&AS3Array::getElement))
        .Method("getObject", &AS3Array::getObject, {nullptr})
        .Method("getString", &AS3Array::getString, {nullptr})
        .Method("getBoolean", &AS3Array::getBoolean)
        .Method("getInt", &AS3Array::getInt)
        .Method("getUint", &AS3Array::getUint)
        .Method("getDouble", &AS3Array::getDouble)
        .Method("getFloat", &AS3Array::getFloat)
        .Static("FromNativeArray", &WideCast::CSArrayToASArray)
        .Static("getValue", &AS3Array::getValue);
}

}  // namespace

void DescribeCollections(ClassRegistry& classes) {
    // This is the type that `PairsOf` boxes, so scripts read `Key` and `Value` on what they get
    // from enumerating a map or from `CopyTo`.
    classes.Add<KeyValuePair>("System.Collections.Generic.KeyValuePair")
        .Constructor<const Value&, const Value&>()
        .Field("Key", &KeyValuePair::key)
        .Field("Value", &KeyValuePair::value);
    // The result of `GetEnumerator` for maps and arrays alike. It owns its list of items, so it
    // works the same for both.
    classes.Add<ArrayEnum>("as3R.ArrayEnum")
        .Property("Current", &ArrayEnum::Current)
        .Method("MoveNext", &ArrayEnum::MoveNext)
        .Method("Reset", &ArrayEnum::Reset);
    DescribeMap<AS3DynamicObject>(classes, "as3R.AS3DynamicObject");
    DescribeMap<AS3Dictionary>(classes, "as3R.flash.utils.AS3Dictionary");
    DescribeArray(classes);
}

}  // namespace rail::as3r
