/*
 * Ties each kind of value to its stored class name and to the functions that create it. One table,
 * indexed by enValueType, serves both directions: a class name read from a record gives a new
 * value, and a declaration gives the variable that holds it at run time. A value that names a
 * scene object looks it up on first use and keeps the answer.
 */
#include "home/behaviour/values.h"

#include <algorithm>

#include "base/text/format.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "home/behaviour/home_values.h"
#include "home/characters/home_character.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/room.h"

namespace rail::home::ai {

namespace {

struct ValueType {
    std::string_view className;
    Shared<ValueBase> (*create)();
    std::unique_ptr<ShareValueBase> (*createVariable)(const ValueBase& declaration);
};

// T is deduced from the ValueOf base of the concrete class, so one function serves both Value<T>
// and the classes for scene and home objects.
template <class T>
std::unique_ptr<ShareValueBase> MakeVariable(const ValueOf<T>& declaration) {
    return std::make_unique<ShareValue<T>>(declaration);
}

template <class V>
constexpr ValueType ValueTypeOf(std::string_view className) {
    return {.className = className,
            .create = []() -> Shared<ValueBase> { return MakeShared<V>(); },
            .createVariable =
                [](const ValueBase& declaration) { return MakeVariable(static_cast<const V&>(declaration)); }};
}

// In the order of `enValueType`.
constexpr ValueType valueTypes[] = {
    ValueTypeOf<Value<std::int32_t>>("Value<int>"),
    ValueTypeOf<Value<float>>("Value<float>"),
    ValueTypeOf<Value<bool>>("Value<bool>"),
    ValueTypeOf<Value<String>>("Value<string>"),
    ValueTypeOf<Value<engine::Vector3>>("Value<Vector3>"),
    ValueTypeOf<ValueGameObject>("ValueGameObject"),
    ValueTypeOf<ValueCharacter>("ValueCharacter"),
    ValueTypeOf<ValueTile>("ValueTile"),
    ValueTypeOf<ValueFurniture>("ValueFurniture"),
    ValueTypeOf<ValueGroup>("ValueGroup"),
    ValueTypeOf<ValueRoom>("ValueRoom"),
};

}  // namespace

// An index past the table gives an empty name: max is 11 and the table has entries 0 to 10.
std::string_view ValueClassName(enValueType type) {
    const auto index = static_cast<std::size_t>(type);
    return index < std::size(valueTypes) ? valueTypes[index].className : std::string_view();
}

Shared<ValueBase> ValueBase::Create(std::string_view className) {
    const auto* found = std::ranges::find(valueTypes, className, &ValueType::className);
    return found == std::end(valueTypes) ? nullptr : found->create();
}

std::unique_ptr<ShareValueBase> CreateShareValue(const ValueBase& declaration) {
    return valueTypes[static_cast<std::size_t>(declaration.type())].createVariable(declaration);
}

void ValueBase::Describe(Archive& archive) {
    // A local copy, so a stored type that disagrees with the class is read and dropped.
    enValueType storedType = type();  // written for the editing tool; when reading, the class decides
    archive.Members("name, region, type", name, region, storedType);
    archive.Skip({"curNode"});
}

Ref<engine::GameObject> ValueGameObject::GetVal(const Node*) const {
    // The optional tells "not looked up yet" from "looked up and missing", so a failed search is
    // logged once and its null is kept.
    if (_found) return *_found;
    _found = path.IsNullOrEmpty() ? nullptr : engine::GameObject::Find(path);
    if (!*_found && !path.IsNullOrEmpty()) {
        engine::Log::Error(Format("行为树找不到游戏对象值里设定的游戏对象，请确定场景里有这个游戏对象:{0}", path));
    }
    return *_found;
}

void ValueGameObject::Describe(Archive& archive) {
    ValueBase::Describe(archive);
    archive.Members("path", path);
    archive.Skip({"cache", "v"});
}

}  // namespace rail::home::ai
