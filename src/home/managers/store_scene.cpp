/*
 * Stages the short scenes in the station store. CreateRole clears the previous scene, spawns the
 * set and fills its performer slots; food and staff are then added to the same set, so they need
 * CreateRole first. Performers, staff and captain are kept in separate lists, and the play and
 * pause methods each address one of them. AfterStorePlay tears the scene down through ClearStage
 * and returns the store to its default camera and its people.
 */
#include <algorithm>
#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/layers.h"
#include "home/managers/home_character_manager.h"
#include "home/managers/home_station_store_manager.h"
#include "home/rooms/render_layer.h"
#include "home/rooms/room.h"
#include "home/scene/stage_slot.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

using engine::Transform;

namespace {

// The values are child indices in the set's prefab, so their order must match it. The enum is
// unscoped so that they convert to the int that GetChild takes.
enum StageSlots : int { PerformerSlots, FoodSlots, StaffSlots };

}  // namespace

void HomeStationStoreManager::SetFastFoodPath(const String& path) {
    HOT_PATCH(HomeStationStoreManager, SetFastFoodPath, path);
    // An empty path keeps the current one. The new path takes effect at the next CreateRole.
    if (!path.IsNullOrEmpty()) FastFoodPath = path;
}

void HomeStationStoreManager::CreateRole(const std::vector<std::int32_t>& role) {
    HOT_PATCH(HomeStationStoreManager, CreateRole, role);
    ClearStage();
    spNode = SpawnProp(FastFoodPath, nullptr);
    spNode->GetTransform().SetPosition({});
    const Transform& slots = spNode->GetTransform().GetChild(PerformerSlots);
    // The last slot is reserved for the captain, so a set needs at least two slots to hold any
    // other performer.
    const int captainSlot = slots.ChildCount() - 1;
    int place = 0;
    for (const std::int32_t id : role) {
        const bool isCaptain = id == femaleCaptainId || id == maleCaptainId;
        // `place` counts captains too, and performers beyond the free slots share the last of
        // them. With 4 slots and the roles A, captain, B, C, they get slots 0, 3, 2 and 2, and
        // slot 1 stays empty.
        Transform& slot = slots.GetChild(isCaptain ? captainSlot : std::min(place, captainSlot - 1));
        CreateActor(id, isCaptain ? _captain : tempCharactor, slot);
        // The effect hangs on the slot's first child and stays hidden until ShowEffect turns it
        // on.
        effectList.emplace_back(SpawnProp(effectPath, &slot.GetChild(0)))->SetActive(false);
        ++place;
    }
    SetSpecialCamera();
}

void HomeStationStoreManager::CreatFoodList(std::int32_t count, const String& foodPath) {
    HOT_PATCH(HomeStationStoreManager, CreatFoodList, count, foodPath);
    const int layer = engine::Layers::Find(StoreLayer);
    for (std::int32_t i = 0; i < count; ++i) {
        // Food number i needs a child i under the food slots, so `count` must not exceed their
        // number. Zero creates nothing.
        SetLayerOfTree(SpawnProp(foodPath, &spNode->GetTransform().GetChild(FoodSlots).GetChild(i)), layer);
    }
}

void HomeStationStoreManager::CreateNPC(const std::vector<std::int32_t>& role) {
    HOT_PATCH(HomeStationStoreManager, CreateNPC, role);
    // A set with fewer than three children has no staff slots, and the call then does nothing.
    if (spNode->GetTransform().ChildCount() <= StaffSlots) return;
    const Transform& slots = spNode->GetTransform().GetChild(StaffSlots);
    // Stops at the shorter of the two: 3 slots and 5 ids give the first 3 staff, with no sharing
    // of slots.
    for (int i = 0; i < slots.ChildCount() && i < std::ssize(role); ++i) {
        CreateActor(role[static_cast<std::size_t>(i)], npcCharactor, slots.GetChild(i));
    }
}

void HomeStationStoreManager::SetRolePickFood(const String& food) {
    HOT_PATCH(HomeStationStoreManager, SetRolePickFood, food);
    // The captain is in a list of its own, so both lists are visited. Staff get no food.
    for (const CharacterList* cast : {&tempCharactor, &_captain}) {
        cast->Each([&](HomeCharacter& actor) { actor.animePart().ChangeSpineAttachment(food, true); });
    }
}

void HomeStationStoreManager::TempCharacterPlay(const String& ani, bool isLoop, const Callback& action) {
    HOT_PATCH(HomeStationStoreManager, TempCharacterPlay, ani, isLoop, action);
    // The same callback goes to each performer, so three performers receive it three times, and
    // with none it is never handed on.
    tempCharactor.Each([&](HomeCharacter& actor) { actor.animePart().Play(ani, isLoop, action); });
}

void HomeStationStoreManager::TempCharacterPause() {
    HOT_PATCH(HomeStationStoreManager, TempCharacterPause);
    tempCharactor.Each([](HomeCharacter& actor) { actor.animePart().Pause(); });
}

void HomeStationStoreManager::TempCharacterPlaySingle(std::int32_t index, const String& ani, bool isLoop,
                                                      Callback action) {
    HOT_PATCH(HomeStationStoreManager, TempCharacterPlaySingle, index, ani, isLoop, action);
    // The index follows the list of performers, which leaves the captain out: for the roles A,
    // captain, B, index 2 is B. It must be from 1 to the number of performers.
    tempCharactor.At(index - 1).animePart().Play(ani, isLoop, std::move(action));
}

void HomeStationStoreManager::TempCharacterPauseSingle(std::int32_t index) {
    HOT_PATCH(HomeStationStoreManager, TempCharacterPauseSingle, index);
    tempCharactor.At(index - 1).animePart().Pause();
}

void HomeStationStoreManager::NpcCharacterPlaySingle(std::int32_t index, const String& ani, bool isLoop,
                                                     Callback action) {
    HOT_PATCH(HomeStationStoreManager, NpcCharacterPlaySingle, index, ani, isLoop, action);
    // An index past the end is ignored, since CreateNPC may have made fewer staff than the script
    // asked for, or none. The callback is then dropped.
    if (index <= npcCharactor.Count()) npcCharactor.At(index - 1).animePart().Play(ani, isLoop, std::move(action));
}

void HomeStationStoreManager::NpcCharacterPauseSingle(std::int32_t index) {
    HOT_PATCH(HomeStationStoreManager, NpcCharacterPauseSingle, index);
    if (index <= npcCharactor.Count()) npcCharactor.At(index - 1).animePart().Pause();
}

void HomeStationStoreManager::NpcCharacterPause() {
    HOT_PATCH(HomeStationStoreManager, NpcCharacterPause);
    npcCharactor.Each([](HomeCharacter& actor) { actor.animePart().Pause(); });
}

void HomeStationStoreManager::PlayGenerAni(const String& ani, bool isLoop, Callback action) {
    HOT_PATCH(HomeStationStoreManager, PlayGenerAni, ani, isLoop, action);
    // Without a captain nothing plays and the callback is dropped, so a script can't count on it
    // to continue.
    if (_captain.Count() > 0) _captain.At(0).animePart().Play(ani, isLoop, std::move(action));
}

void HomeStationStoreManager::PauseGenerAni() {
    HOT_PATCH(HomeStationStoreManager, PauseGenerAni);
    _captain.Each([](HomeCharacter& actor) { actor.animePart().Pause(); });
}

void HomeStationStoreManager::ShowEffect(bool isShow) {
    HOT_PATCH(HomeStationStoreManager, ShowEffect, isShow);
    // Works on a copy, so the loop stays valid if switching an object on or off leads to a change
    // of effectList, as ClearStage makes.
    for (const Ref<engine::GameObject>& effect : std::vector(effectList)) {
        if (effect) effect->SetActive(isShow);
    }
}

void HomeStationStoreManager::AfterStorePlay() {
    HOT_PATCH(HomeStationStoreManager, AfterStorePlay);
    ClearStage();
    SetDefaultCamera();
    ReShowAll();
}

void HomeStationStoreManager::CreateActor(std::int32_t id, CharacterList& cast, Transform& slot) {
    HomeCharacter& actor = cast.Add(Characters().RequireCharactor(id));
    actor.animePart().ForceLoadModel(-1);
    // Without a room, or with no layer named in it, the actor keeps the layer it has.
    if (room && !room->modelLayer.IsNullOrEmpty()) actor.SetLayer(engine::Layers::Find(room->modelLayer));
    PutIntoSlot(actor.view->GetTransform(), slot);
}

engine::GameObject& HomeStationStoreManager::SpawnProp(const String& path, Transform* parent) {
    engine::GameObject& prop = Spawn(path, *this);
    // Each path is recorded once however many props use it: five foods from one template make one
    // entry, and so one release in ClearStage.
    if (std::ranges::count(_propPaths, path) == 0) _propPaths.push_back(path);
    if (parent != nullptr) PutIntoSlot(prop.GetTransform(), *parent);
    return prop;
}

// The order matters: actors are recycled before the set that holds their slots is destroyed, and
// templates are released only after that. Props aren't destroyed one by one, because they sit in
// the set's slots. Members are emptied as they are used, so the next CreateRole starts afresh.
void HomeStationStoreManager::ClearStage() {
    for (CharacterList* cast : {&tempCharactor, &npcCharactor, &_captain}) cast->RecycleAll();
    engine::GameObject::Destroy(std::exchange(spNode, nullptr).Get());
    effectList.clear();
    for (const String& path : std::exchange(_propPaths, {})) ReleaseTemplate(path, *this);
}

}  // namespace rail::home
