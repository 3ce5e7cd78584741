/*
 * Finds, hides and shows the furniture that stands in a room. The searches and bulk operations
 * read `floorFurniture` and `wallFurniture`, which the furnishing code fills, so a piece carried
 * by a character isn't found here. `HideAllFurniture` and `ReShowAllHide` work as a pair through
 * `hideFurniture`, which remembers just what the first one has hidden.
 */
#include <utility>

#include "home/furniture/box_fitting.h"
#include "home/furniture/furniture_click_button.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/room.h"
#include "script/containers/random.h"

namespace rail::home {

namespace {

// Returns the first match in the order of the lists, so a floor piece wins over a wall piece when
// both match, or null when none does.
template <class Test>
HomeFurniture* FindInLists(std::initializer_list<const FurnitureList*> lists, const Test& test) {
    for (const FurnitureList* list : lists) {
        for (const Ref<HomeFurniture>& piece : *list) {
            if (test(*piece)) return piece.Get();
        }
    }
    return nullptr;
}

}  // namespace

// The result is a new list, so a caller can go on looping over it while pieces leave the room's
// own lists.
FurnitureList RoomVO::AllFurniture() const {
    FurnitureList all = floorFurniture;
    all.insert(all.end(), wallFurniture.begin(), wallFurniture.end());
    return all;
}

HomeFurniture* RoomVO::GetReception() const {
    return FindInLists({&floorFurniture}, [](auto& piece) { return piece.TypeId() == HomeFurniture::ReceptionID; });
}

HomeFurniture* RoomVO::GetRandomFurniture() const {
    const auto count = static_cast<std::int32_t>(floorFurniture.size());
    // The limit ends the search in a room that holds nothing but a reception. Null is thus also
    // possible, if hardly likely, when other pieces exist: with one reception and one chair, all
    // 100 draws would have to hit the reception.
    for (int tries = 0; tries < 100 && count > 0; ++tries) {
        HomeFurniture& piece = *floorFurniture[static_cast<std::size_t>(vj::Random::Range(0, count))];
        if (piece.TypeId() != HomeFurniture::ReceptionID) return &piece;
    }
    return nullptr;
}

HomeFurniture* RoomVO::FindFurnitureByType(std::int32_t id) const {
    return FindInLists({&floorFurniture, &wallFurniture}, [&](auto& piece) { return piece.TypeId() == id; });
}

HomeFurniture* RoomVO::GetFurniture(const String& ufid) const {
    return FindInLists({&floorFurniture, &wallFurniture}, [&](auto& piece) { return piece.ufid == ufid; });
}

HomeFurniture* RoomVO::FindFurnitureByView(const engine::GameObject* view) const {
    return FindInLists({&floorFurniture, &wallFurniture}, [&](auto& piece) { return piece.view == view; });
}

FurnitureList RoomVO::GetFurnitureByCaId(std::int32_t caId) const {
    FurnitureList found = AllFurniture();
    std::erase_if(found, [&](const Ref<HomeFurniture>& piece) { return piece->ca().id != caId; });
    return found;
}

void RoomVO::HideAllFurniture(const HomeFurniture& exceptFur) {
    for (const Ref<HomeFurniture>& piece : AllFurniture()) {
        if (piece->IsCovering() || exceptFur.IsStackedWith(*piece)) continue;
        // A piece that is already inactive isn't recorded, so `ReShowAllHide` won't show what
        // something else has hidden, and a second call adds no duplicates.
        if (!piece->container || !piece->container->IsActiveSelf()) continue;
        piece->SetActive(false);
        hideFurniture.push_back(piece);
    }
}

void RoomVO::ReShowAllHide() {
    // The list is emptied before the loop starts, so calling this again does nothing until more is
    // hidden.
    for (const Ref<HomeFurniture>& piece : std::exchange(hideFurniture, {})) {
        if (piece) piece->SetActive(true);
    }
}

void RoomVO::HideAllTip() {
    for (const Ref<HomeFurniture>& piece : AllFurniture()) {
        if (piece->ClickButton) piece->ClickButton->Owner().SetActive(false);
    }
}

void RoomVO::ShowAllTip() {
    for (const Ref<HomeFurniture>& piece : AllFurniture()) {
        if (!piece->ClickButton) continue;
        piece->ClickButton->Owner().SetActive(true);
        piece->ClickButton->SetActive(true);
    }
}

void RoomVO::HideFurnitureCollider(std::int32_t typeId) {
    for (const Ref<HomeFurniture>& piece : AllFurniture()) {
        if (piece->TypeId() == typeId) piece->HideCollider();
    }
}

void RoomVO::HideAllFurnitureCollider() {
    for (const Ref<HomeFurniture>& piece : AllFurniture()) piece->HideCollider();
}

void RoomVO::CalcBoxCollider(engine::GameObject& go) const { FitBoxCollider(go); }

}  // namespace rail::home
