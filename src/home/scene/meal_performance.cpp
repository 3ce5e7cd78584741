/*
 * Stages a meal at the first dining table, with a prop, one or two performers and a camera lined
 * up with them, while the residents are hidden. SetFastFoodCam has to come first, because the
 * animation and effect calls work on the diners and effects that it stores, and skip a diner that
 * is absent. The end takes two separate calls: ReSetFoodCam gives back the view and the residents,
 * and ClearRole removes the performers and the prop.
 */
#include "home/scene/meal_performance.h"

#include <utility>

#include "core/bus/cbus.h"
#include "home/camera/home_camera.h"
#include "home/characters/home_character.h"
#include "home/furniture/home_furniture.h"
#include "home/managers/home_character_manager.h"
#include "home/rooms/home_part.h"
#include "home/scene/stage_slot.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

namespace {

constexpr std::int32_t diningTableId = 81300015;

HomeCharacterManager* FindMealCast() { return CBus::Instance().Find<HomeCharacterManager>(); }

}  // namespace

void MealPerformance::SetFastFoodCam(std::int32_t genderId, std::int32_t tempId, const Callback& action) {
    HOT_PATCH_HOME(meal, SetFastFoodCam, genderId, tempId, action);
    const FurnitureList tables = _home.GetFurnitureByCaId(diningTableId);
    HomeCharacterManager* characters = FindMealCast();
    // Returns before anything is touched, so an earlier meal stays as it was.
    if (tables.empty() || characters == nullptr) return;

    // What can fail comes first, so that a bad prop doesn't leave the home empty and the camera pinned.
    const bool isRestaged = spNode && _home.cam->focusMode;
    // This empties `spNode`, so `isRestaged` had to be read before it.
    ClearRole();
    const engine::Vector3 place = tables.front()->GetTran().Position();
    // Kept apart from `FastFoodPath`, which scripts may change before Clear releases this prop's
    // template.
    _propPath = FastFoodPath;
    spNode = Spawn(_propPath, _home);
    spNode->GetTransform().SetPosition(place);
    gener_character = SeatDiner(genderId, 0);
    // An id of 0 or less means that the first diner eats alone.
    if (tempId > 0) temp_character = SeatDiner(tempId, 1);

    characters->HideAll();
    engine::Transform& camera = _home.cam->GetTransform();
    // On a restaging the camera already stands at the meal. Recording it again would lose the
    // place to which ReSetFoodCam returns.
    if (!isRestaged) {
        _home.cam->RecordPos = camera.LocalPosition();
        _home.cam->RecordEulerAngles = camera.LocalEulerAngles();
    }
    // Only the column changes: a camera at (3, 2, -8) and a table at x = 12 give (12, 2, -8).
    camera.SetLocalPosition({place.x, camera.LocalPosition().y, camera.LocalPosition().z});
    _home.RoomAt(_home.cameraModes.GetCamRoomIndex()).HideAllTip();
    _home.cam->SetFocusMode(true);
}

// The seats are the children of the prop's first child. Each has a child that marks the place of its effect.
HomeCharacter* MealPerformance::SeatDiner(std::int32_t id, int seatIndex) {
    engine::Transform& seat = spNode->GetTransform().GetChild(0).GetChild(seatIndex);
    engine::Transform& effectPlace = seat.GetChild(0);
    if (engine::GameObject* effect = TrySpawn(effectPath, _home)) {
        PutIntoSlot(effect->GetTransform(), effectPlace);
        // Hidden until ShowEffect turns it on.
        effectList.emplace_back(effect)->SetActive(false);
    }
    HomeCharacter* diner = FindMealCast()->CreatePerformCharactor(id);
    // The seat then stays empty, but its effect is already in the list.
    if (diner == nullptr) return nullptr;
    PutIntoSlot(diner->view->GetTransform(), seat);
    diner->animePart().ForceLoadModel(-1);
    return diner;
}

void MealPerformance::PlayGenerAnim(const String& animName, Callback act) {
    HOT_PATCH_HOME(meal, PlayGenerAnim, animName, act);
    if (gener_character) gener_character->animePart().PlayOnce(animName, std::move(act));
}

void MealPerformance::PauseGenerAnim() {
    HOT_PATCH_HOME(meal, PauseGenerAnim);
    if (gener_character) gener_character->animePart().Pause();
}

void MealPerformance::PlayTempAnim(const String& animName) {
    HOT_PATCH_HOME(meal, PlayTempAnim, animName);
    if (temp_character) temp_character->animePart().Play(animName);
}

void MealPerformance::PauseTempAnim() {
    HOT_PATCH_HOME(meal, PauseTempAnim);
    if (temp_character) temp_character->animePart().Pause();
}

void MealPerformance::ShowEffect(bool isShow) {
    HOT_PATCH_HOME(meal, ShowEffect, isShow);
    for (const Ref<engine::GameObject>& effect : effectList) {
        if (effect) effect->SetActive(isShow);
    }
}

void MealPerformance::ReSetFoodCam() {
    HOT_PATCH_HOME(meal, ReSetFoodCam);
    if (HomeCharacterManager* characters = FindMealCast()) characters->ReShowAll();
    RoomVO& room = _home.RoomAt(_home.cameraModes.GetCamRoomIndex());
    room.ReShowAllHide();
    room.ShowAllTip();
    // These values come from SetFastFoodCam, so a meal must have been staged before.
    _home.cam->GetTransform().SetLocalPosition(_home.cam->RecordPos);
    _home.cam->GetTransform().SetLocalEulerAngles(_home.cam->RecordEulerAngles);
    _home.cam->SetFocusMode(false);
}

void MealPerformance::ClearRole() {
    HOT_PATCH_HOME(meal, ClearRole);
    if (HomeCharacterManager* characters = FindMealCast()) characters->ClearPerformRoles();
    // Runs even without a character manager, so the prop goes in any case.
    Clear();
}

void MealPerformance::Clear() {
    gener_character = temp_character = nullptr;
    effectList.clear();
    // The exchange empties the member, so a second Clear can't destroy the same prop again. The
    // object goes before the template that it was made from is released.
    engine::GameObject::Destroy(std::exchange(spNode, nullptr).Get());
    ReleaseTemplate(std::exchange(_propPath, "").View(), _home);
}

}  // namespace rail::home
