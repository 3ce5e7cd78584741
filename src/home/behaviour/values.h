#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "base/object/ref.h"
#include "base/registry/convert.h"
#include "home/behaviour/files/tree_data.h"

namespace rail::engine {
class GameObject;
}

namespace rail::home {
class HomeCharacter;
class HomeFurniture;
class HomeGroup;
class RoomVO;
class TileVO;
}  // namespace rail::home

namespace rail::home::ai {

class Node;

// Where a value lives: in its record, in the blackboard of the running tree, or in the one that all trees share.
enum class enValueRegion : std::int32_t { constant, tree, global };

enum class enValueType : std::int32_t {
    Int,
    Float,
    Bool,
    String,
    Vector3,
    GameObject,
    Character,
    Tile,
    Furniture,
    Group,
    Room,
    max,
};

// The kind of the values of type T.
template <class T>
inline constexpr enValueType valueTypeOf = [] {
    const bool matches[] = {
        std::same_as<T, std::int32_t>,
        std::same_as<T, float>,
        std::same_as<T, bool>,
        std::same_as<T, String>,
        std::same_as<T, engine::Vector3>,
        std::same_as<T, Ref<engine::GameObject>>,
        std::same_as<T, Ref<HomeCharacter>>,
        std::same_as<T, Ref<TileVO>>,
        std::same_as<T, Ref<HomeFurniture>>,
        std::same_as<T, Ref<HomeGroup>>,
        std::same_as<T, Ref<RoomVO>>,
    };
    int type = 0;
    while (!matches[type]) ++type;
    return static_cast<enValueType>(type);
}();

std::string_view ValueClassName(enValueType type);

// An input or output of a node's record, or the declaration of a variable.
class ValueBase : public TreeData {
public:
    static Shared<ValueBase> Create(std::string_view className);

    virtual enValueType type() const = 0;
    bool IsVariable() const { return region != enValueRegion::constant && !name.IsNullOrEmpty(); }

    std::string_view ClassName() const override { return ValueClassName(type()); }
    bool IsPolymorphic() const override { return true; }
    void Describe(Archive& archive) override;

    String name = "";
    enValueRegion region = enValueRegion::constant;
};

template <class T>
class ValueOf : public ValueBase {
public:
    explicit ValueOf(enValueRegion where = enValueRegion::constant) { region = where; }

    enValueType type() const final { return valueTypeOf<T>; }
    // Its own value, whatever variable it names. `reader` is null for a declaration.
    virtual T GetVal(const Node* reader) const = 0;
};

// A number, bool, string or vector.
template <class T>
class Value final : public ValueOf<T> {
public:
    Value() {
        if constexpr (std::same_as<T, String>) v = "";
    }
    explicit Value(T value, enValueRegion where = enValueRegion::constant) : ValueOf<T>(where), v(std::move(value)) {}

    T GetVal(const Node*) const override { return v; }
    TREE_MEMBERS(ValueOf<T>, v);

    T v{};
};

// For outputs, and inputs that usually come from another node.
template <class T>
Value<T> TreeVariable(T value = Value<T>().v) {
    return Value<T>(std::move(value), enValueRegion::tree);
}

// A scene object, looked up once.
class ValueGameObject final : public ValueOf<Ref<engine::GameObject>> {
public:
    Ref<engine::GameObject> GetVal(const Node* reader) const override;
    void Describe(Archive& archive) override;

    String path = "";

private:
    mutable std::optional<Ref<engine::GameObject>> _found;
};

// A variable while its tree runs, or a global one.
class ShareValueBase : public Object {
public:
    explicit ShareValueBase(const ValueBase& declaration) : name(declaration.name), type(declaration.type()) {}

    virtual void Reset() = 0;  // to the declared value
    // For scripts.
    virtual rail::Value Get() const = 0;
    virtual void Set(const rail::Value& value) = 0;  // throws for another kind of value

    const String name;
    const enValueType type;
};

template <class T>
class ShareValue final : public ShareValueBase {
public:
    explicit ShareValue(const ValueOf<T>& declaration)
        : ShareValueBase(declaration), InitVal(declaration.GetVal(nullptr)), ShareVal(InitVal) {}

    void Reset() override { ShareVal = InitVal; }
    rail::Value Get() const override { return Convert<T>::Box(ShareVal); }
    void Set(const rail::Value& value) override { ShareVal = Convert<T>::Unbox(value); }

    const T InitVal;
    T ShareVal;
};

std::unique_ptr<ShareValueBase> CreateShareValue(const ValueBase& declaration);

}  // namespace rail::home::ai
