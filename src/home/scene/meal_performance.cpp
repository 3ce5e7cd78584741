#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "home/camera/home_camera.h"
#include "home/characters/home_character.h"
#include "home/furniture/home_furniture.h"
#include "home/managers/home_character_manager.h"
#include "home/rooms/home_manager.h"
#include "home/scene/stage_slot.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

namespace {

constexpr std::int32_t diningTableId = 81300015;

HomeCharacterManager* FindMealCast() { return CBus::Instance().Find<HomeCharacterManager>(); }

}  // namespace

void HomeManager::SetFastFoodCam(std::int32_t genderId, std::int32_t tempId, const Callback& action) {
    HOT_PATCH(HomeManager, SetFastFoodCam, genderId, tempId, action);
    const FurnitureList tables = GetFurnitureByCaId(diningTableId);
    HomeCharacterManager* characters = FindMealCast();
    if (tables.empty() || characters == nullptr) return;

    // What can fail comes first, so that a bad prop doesn't leave the home empty and the camera pinned.
    const bool isRestaged = spNode && cam->focusMode;
    ClearRole();
    const engine::Vector3 place = tables.front()->GetTran().Position();
    _propPath = FastFoodPath;
    spNode = Spawn(_propPath, *this);
    spNode->GetTransform().SetPosition(place);
    gener_character = SeatDiner(genderId, 0);
    if (tempId > 0) temp_character = SeatDiner(tempId, 1);

    characters->HideAll();
    engine::Transform& camera = cam->GetTransform();
    if (!isRestaged) {
        cam->RecordPos = camera.LocalPosition();
        cam->RecordEulerAngles = camera.LocalEulerAngles();
    }
    camera.SetLocalPosition({place.x, camera.LocalPosition().y, camera.LocalPosition().z});
    RoomAt(GetCamRoomIndex()).HideAllTip();
    cam->SetFocusMode(true, 0, 0, 0, 0);
}

// The seats are the children of the prop's first child. Each has a child that marks the place of its effect.
HomeCharacter* HomeManager::SeatDiner(std::int32_t id, int seatIndex) {
    engine::Transform& seat = spNode->GetTransform().GetChild(0).GetChild(seatIndex);
    engine::Transform& effectPlace = seat.GetChild(0);
    if (engine::GameObject* effect = TrySpawn(effectPath, *this)) {
        PutIntoSlot(effect->GetTransform(), effectPlace);
        effectList.emplace_back(effect)->SetActive(false);
    }
    HomeCharacter* diner = FindMealCast()->CreatePerformCharactor(id);
    if (diner == nullptr) return nullptr;
    PutIntoSlot(diner->view->GetTransform(), seat);
    diner->animePart().ForceLoadModel(-1);
    return diner;
}

void HomeManager::PlayGenerAnim(const String& animName, Callback act) {
    HOT_PATCH(HomeManager, PlayGenerAnim, animName, act);
    if (gener_character) gener_character->animePart().Play(animName, false, std::move(act));
}

void HomeManager::PauseGenerAnim() {
    HOT_PATCH(HomeManager, PauseGenerAnim);
    if (gener_character) gener_character->animePart().Pause();
}

void HomeManager::PlayTempAnim(const String& animName) {
    HOT_PATCH(HomeManager, PlayTempAnim, animName);
    if (temp_character) temp_character->animePart().Play(animName);
}

void HomeManager::PauseTempAnim() {
    HOT_PATCH(HomeManager, PauseTempAnim);
    if (temp_character) temp_character->animePart().Pause();
}

void HomeManager::ShowEffect(bool isShow) {
    HOT_PATCH(HomeManager, ShowEffect, isShow);
    for (const Ref<engine::GameObject>& effect : effectList) {
        if (effect) effect->SetActive(isShow);
    }
}

void HomeManager::ReSetFoodCam() {
    HOT_PATCH(HomeManager, ReSetFoodCam);
    if (HomeCharacterManager* characters = FindMealCast()) characters->ReShowAll(false);
    RoomVO& room = RoomAt(GetCamRoomIndex());
    room.ReShowAllHide();
    room.ShowAllTip();
    cam->GetTransform().SetLocalPosition(cam->RecordPos);
    cam->GetTransform().SetLocalEulerAngles(cam->RecordEulerAngles);
    cam->SetFocusMode(false, 0, 0, 0, 0);
}

void HomeManager::ClearRole() {
    HOT_PATCH(HomeManager, ClearRole);
    if (HomeCharacterManager* characters = FindMealCast()) characters->ClearPerformRoles();
    DestroyMealProp();
}

void HomeManager::DestroyMealProp() {
    gener_character = temp_character = nullptr;
    effectList.clear();
    engine::GameObject::Destroy(std::exchange(spNode, nullptr).Get());
    ReleaseTemplate(std::exchange(_propPath, "").View(), *this);
}

}  // namespace rail::home
