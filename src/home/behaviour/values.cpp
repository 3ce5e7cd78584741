#include "home/behaviour/values.h"

#include <algorithm>

#include "base/text/format.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "home/behaviour/home_values.h"

namespace rail::home::ai {

namespace {

struct ValueType {
    std::string_view className;
    Shared<ValueBase> (*create)();
};

template <class V>
Shared<ValueBase> MakeValue() {
    return MakeShared<V>();
}

// In the order of `enValueType`.
constexpr ValueType valueTypes[] = {
    {"Value<int>", MakeValue<Value<std::int32_t>>},
    {"Value<float>", MakeValue<Value<float>>},
    {"Value<bool>", MakeValue<Value<bool>>},
    {"Value<string>", MakeValue<Value<String>>},
    {"Value<Vector3>", MakeValue<Value<engine::Vector3>>},
    {"ValueGameObject", MakeValue<ValueGameObject>},
    {"ValueCharacter", MakeValue<ValueCharacter>},
    {"ValueTile", MakeValue<ValueTile>},
    {"ValueFurniture", MakeValue<ValueFurniture>},
    {"ValueGroup", MakeValue<ValueGroup>},
    {"ValueRoom", MakeValue<ValueRoom>},
};

}  // namespace

std::string_view ValueClassName(enValueType type) {
    const auto index = static_cast<std::size_t>(type);
    return index < std::size(valueTypes) ? valueTypes[index].className : std::string_view();
}

Shared<ValueBase> ValueBase::Create(std::string_view className) {
    const auto* found = std::ranges::find(valueTypes, className, &ValueType::className);
    return found == std::end(valueTypes) ? nullptr : found->create();
}

void ValueBase::Describe(Archive& archive) {
    enValueType storedType = type();  // written for the editing tool; when reading, the class decides
    archive.Members("name, region, type", name, region, storedType);
    archive.Skip({"curNode"});
}

Ref<engine::GameObject> ValueGameObject::GetVal(const Node*) const {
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
