#pragma once

#include <string_view>

#include "core/bus/cbus.h"
#include "home/behaviour/catalogue.h"
#include "home/behaviour/home_values.h"
#include "home/characters/home_character.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"

// What the nodes that act on the home share. `Find…` may return null; `Need…` throws instead, which logs once and makes
// the node fail. Recycled characters and furniture count as missing.
namespace rail::home::ai {

inline constexpr enValueRegion inTree = enValueRegion::tree;

[[noreturn]] void ThrowMissingInput(std::string_view what, std::string_view variable = {});

template <class T>
T* Find(const Node& node, const ValueOf<Ref<T>>& slot) {
    T* found = node.GetValue(slot).Get();
    if constexpr (std::derived_from<T, Product>) {
        if (found != nullptr && found->isRecycled) return nullptr;
    }
    return found;
}

template <class T>
T& Need(const Node& node, const ValueOf<Ref<T>>& slot) {
    if (T* found = Find(node, slot)) return *found;
    ThrowMissingInput(slot.ClassName(), slot.name);
}

HomeCharacter& NeedOwner(const Node& node);
TileVO& NeedTile(const HomeCharacter& character);
RoomVO& NeedRoom(const HomeCharacter& character);  // of its tile

bool HasSkinTag(const HomeFurniture& piece, int tagId);
double GameTime();
void GoIdle(HomeCharacter& character);
void Emote(HomeCharacter& character, const String& animation, float holdTime);
bool MayLeaveState(HomeCharacter& character);
bool IsBetweenEmotes(HomeCharacter& character);  // idle, or at an emote's end

void KeepWalking(HomeCharacter& character, TileVO& tile);  // sets off unless it is on its way
// The same, but returns true, and stops, once the character is on the tile.
bool StepTowards(HomeCharacter& character, TileVO& tile);
// If the walk has found no path, ends it and returns true.
bool AbandonFailedWalk(HomeCharacter& character);
// Walks to the use tile, or to another one of the piece if somebody else has taken it. The character is one of the
// piece's users meanwhile.
enNodeState GoToPlace(HomeCharacter& character, HomeFurniture& piece, TileVO& wished);

}  // namespace rail::home::ai
