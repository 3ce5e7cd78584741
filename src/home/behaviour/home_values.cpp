/*
 * Yields a slot's own value, as its selector describes it, for when no variable supplies one. The
 * selector is checked first; then the tree's owner is cast to the type that is needed, so an owner
 * of another kind gives null. Furniture has nothing to select and is null. A number that matches
 * no enumerator is logged and gives null.
 */
#include "home/behaviour/home_values.h"

#include "base/text/format.h"
#include "engine/log/log.h"
#include "home/behaviour/node.h"
#include "home/characters/home_character.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"

namespace rail::home::ai {

namespace {

template <class Selector>
void ReportUnknown(Selector selector) {
    engine::Log::Error(Format("未知的类型:{0}", static_cast<int>(selector)));
}

// Whether the selector picks something relative to the tree's owner.
template <class Selector>
bool SelectsFromOwner(Selector selector, Selector last, const Node* reader) {
    // With `target` as `last`, 0 is quietly refused, 1 and 2 pass if there is a reader, and 3 is
    // logged. If an enumerator is added at the end, the caller must pass it as `last`.
    if (selector >= Selector::none && selector <= last) return selector != Selector::none && reader != nullptr;
    ReportUnknown(selector);
    return false;
}

}  // namespace

Ref<HomeCharacter> ValueCharacter::GetVal(const Node* reader) const {
    if (!SelectsFromOwner(roleType, enValueCharacter::target, reader)) return nullptr;
    HomeCharacter* owner = reader->GetOwner<HomeCharacter>();
    return owner != nullptr && roleType == enValueCharacter::target ? owner->targetCharacter : Ref(owner);
}

Ref<RoomVO> ValueRoom::GetVal(const Node* reader) const {
    if (!SelectsFromOwner(roomType, enValueRoom::self, reader)) return nullptr;
    const HomeCharacter* owner = reader->GetOwner<HomeCharacter>();
    // The room is found through the tile, so a character without a current tile has none.
    return owner == nullptr || owner->curTile() == nullptr ? nullptr : owner->Home().GetRoom(owner->curTile()->roomIdx);
}

Ref<HomeGroup> ValueGroup::GetVal(const Node* reader) const {
    return SelectsFromOwner(groupType, enValueGroup::self, reader) ? reader->GetOwner<HomeGroup>() : nullptr;
}

Ref<TileVO> ValueTile::GetVal(const Node* reader) const {
    return SelectsFromOwner(tileType, enValueTile::outdoor, reader) ? reader->GetOwner<TileVO>() : nullptr;
}

// There is no furniture to select: pieces come only from variables.
Ref<HomeFurniture> ValueFurniture::GetVal(const Node*) const {
    if (tileType != enValueFurniture::none) ReportUnknown(tileType);
    return nullptr;
}

}  // namespace rail::home::ai
