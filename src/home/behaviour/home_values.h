#pragma once

#include "home/behaviour/values.h"

// Values that refer to things of the home. Unless they name a variable, they are what their selector says.
namespace rail::home::ai {

enum class enValueCharacter : std::int32_t { none, self, target };
enum class enValueRoom : std::int32_t { none, self };
enum class enValueGroup : std::int32_t { none, self };
enum class enValueTile : std::int32_t { none, outdoor };
enum class enValueFurniture : std::int32_t { none };

class ValueCharacter final : public ValueOf<Ref<HomeCharacter>> {
public:
    using ValueOf::ValueOf;
    explicit ValueCharacter(enValueCharacter selector) : roleType(selector) {}

    Ref<HomeCharacter> GetVal(const Node* reader) const override;
    bool IsAlwaysNull() const { return region == enValueRegion::constant && roleType == enValueCharacter::none; }
    TREE_MEMBERS(ValueOf, roleType);

    enValueCharacter roleType = enValueCharacter::self;  // the tree's owner, or its `targetCharacter`
};

class ValueRoom final : public ValueOf<Ref<RoomVO>> {
public:
    using ValueOf::ValueOf;

    Ref<RoomVO> GetVal(const Node* reader) const override;
    TREE_MEMBERS(ValueOf, roomType);

    enValueRoom roomType = enValueRoom::self;  // where the tree's owner stands
};

class ValueGroup final : public ValueOf<Ref<HomeGroup>> {
public:
    using ValueOf::ValueOf;

    Ref<HomeGroup> GetVal(const Node* reader) const override;
    TREE_MEMBERS(ValueOf, groupType);

    enValueGroup groupType = enValueGroup::self;  // the tree's owner, if that is a group
};

class ValueTile final : public ValueOf<Ref<TileVO>> {
public:
    using ValueOf::ValueOf;

    Ref<TileVO> GetVal(const Node* reader) const override;
    TREE_MEMBERS(ValueOf, tileType);

    enValueTile tileType = enValueTile::none;  // `outdoor` is the tree's owner, if that is a tile
};

class ValueFurniture final : public ValueOf<Ref<HomeFurniture>> {
public:
    using ValueOf::ValueOf;

    Ref<HomeFurniture> GetVal(const Node* reader) const override;
    TREE_MEMBERS(ValueOf, tileType);

    enValueFurniture tileType = enValueFurniture::none;
};

}  // namespace rail::home::ai
