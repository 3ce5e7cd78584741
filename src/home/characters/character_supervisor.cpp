/*
 * Finds the character manager on the bus, and tells from furniture records whether a piece is a
 * passenger seat. A piece whose default skin has no record counts as no seat.
 */
#include "home/characters/character_supervisor.h"

#include <algorithm>

#include "home/furniture/home_furniture.h"
#include "home/rooms/home_records.h"
#include "records/furniture_tag_fvo.h"

namespace rail::home {

CharacterSupervisor* CharacterSupervisor::Find() { return CBus::Instance().Find<CharacterSupervisor>(); }

bool CharacterSupervisor::IsSeat(const HomeFurniture& furniture) {
    constexpr std::int32_t passengerSeatTag = 12600596;
    const auto* skin = FindRecord<HomeFurnitureSkinCA>("HomeFurnitureSkinFactory", furniture.ca().defaultSkin.id);
    return skin != nullptr &&
           std::ranges::any_of(skin->tagList, [](const FurnitureTagFVO& tag) { return tag.id.id == passengerSeatTag; });
}

}  // namespace rail::home
