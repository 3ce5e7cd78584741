/*
 * Adds creatures to furniture and removes them by the furniture's ufid, and steps the creatures of
 * furniture that the home camera sees. Additions go through Add(), which also enters the piece in
 * lstCreatureFurs, the list that FixedStep() walks. InitParams() must run before creatures are
 * added or removed, since it fetches the HomeManager that finds the furniture. Start() has
 * FixedStep() called from then on.
 */
#include "home/creatures/home_creature_manager.h"

#include <algorithm>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "home/camera/home_camera.h"
#include "home/creatures/home_creature.h"
#include "home/rooms/home_manager.h"

namespace rail::home {

using engine::Vector3;

namespace {

// A larger number makes AddFurCreatureNum() throw before it adds anything, rather than add a part.
constexpr std::int32_t maxCreaturesPerCall = 1000;

}  // namespace

void HomeCreatureManager::InitParams() {
    HOT_PATCH(HomeCreatureManager, InitParams);
    _homeManager = _cbus->Get<HomeManager>();
}

void HomeCreatureManager::Clear() {
    HOT_PATCH(HomeCreatureManager, Clear);
    ClearInfo();
    ManagerBase::Clear();
}

void HomeCreatureManager::Start() {
    HOT_PATCH(HomeCreatureManager, Start);
    OEF::Instance().AddUnscalable(*this, {"HomeCreatureManager.FixedStep", [this] { FixedStep(); }});
}

void HomeCreatureManager::FixedStep() {
    HOT_PATCH(HomeCreatureManager, FixedStep);
    // By index, because a patched step may add and remove creatures.
    for (std::size_t i = 0; i < lstCreatureFurs.size(); ++i) {
        const HomeFurniture* fur = lstCreatureFurs[i].Get();
        // Furniture that is gone, not loaded or out of view is passed over but stays in the list,
        // so its creatures go on when it is seen again.
        if (fur == nullptr || !fur->viewPart.IsLoaded() || !IsInCamera(*fur)) continue;
        const auto& creatures = fur->viewPart.lstCreatures;
        for (std::size_t k = 0; k < creatures.size(); ++k) {
            // The list holds the base type, so anything that isn't a HomeCreature is skipped.
            if (auto* creature = dynamic_cast<HomeCreature*>(creatures[k].Get())) creature->FixedStep();
        }
    }
}

void HomeCreatureManager::ClearInfo() {
    HOT_PATCH(HomeCreatureManager, ClearInfo);
    lstCreatureFurs.clear();
}

void HomeCreatureManager::RemoveFurniture(HomeFurniture* fur) {
    HOT_PATCH(HomeCreatureManager, RemoveFurniture, fur);
    std::erase(lstCreatureFurs, fur);
}

void HomeCreatureManager::AddFurCreatureNum(const String& ufid, std::int32_t creatureId, std::int32_t num) {
    HOT_PATCH(HomeCreatureManager, AddFurCreatureNum, ufid, creatureId, num);
    if (num > maxCreaturesPerCall) throw ArgumentException(Format("{0} creatures are too many for {1}", num, ufid));
    HomeFurniture* fur = _homeManager->GetFurnitureByUfid(ufid);
    // The highest index is asked for again each time: if it is 4, three new creatures get 5, 6 and
    // 7. A num of 0 or less adds nothing.
    for (; fur != nullptr && num > 0; --num) Add(*fur, creatureId, fur->GetCreatureMaxIndex() + 1);
}

void HomeCreatureManager::AddFurCreatures(const String& ufid, const std::vector<std::int32_t>& creatureIds) {
    HOT_PATCH(HomeCreatureManager, AddFurCreatures, ufid, creatureIds);
    HomeFurniture* fur = _homeManager->GetFurnitureByUfid(ufid);
    if (fur == nullptr) return;
    // Counted here and not asked for again, so that a 0 leaves a gap: after a highest index of 4,
    // the ids 7, 0 and 9 put 7 at index 5 and 9 at index 7.
    std::int32_t index = fur->GetCreatureMaxIndex();
    for (const std::int32_t id : creatureIds) {
        ++index;
        if (id != 0) Add(*fur, id, index);
    }
}

void HomeCreatureManager::AddFurIndexCreature(const String& ufid, std::int32_t creatureId, std::int32_t index) {
    HOT_PATCH(HomeCreatureManager, AddFurIndexCreature, ufid, creatureId, index);
    if (HomeFurniture* fur = _homeManager->GetFurnitureByUfid(ufid)) Add(*fur, creatureId, index);
}

void HomeCreatureManager::Add(HomeFurniture& fur, std::int32_t creatureId, std::int32_t index) {
    fur.AddCreature(creatureId, index);
    // A piece is listed once however many creatures it gets; listed twice, its creatures would be
    // stepped twice in each pass.
    if (std::ranges::count(lstCreatureFurs, Ref(fur)) == 0) lstCreatureFurs.emplace_back(fur);
}

// Removing creatures, here or in the methods below, doesn't take the furniture off
// lstCreatureFurs; RemoveFurniture() and ClearInfo() do that.
void HomeCreatureManager::RemoveFurCreatureNum(const String& ufid, std::int32_t creatureId, std::int32_t num) {
    HOT_PATCH(HomeCreatureManager, RemoveFurCreatureNum, ufid, creatureId, num);
    HomeFurniture* fur = _homeManager->GetFurnitureByUfid(ufid);
    if (fur == nullptr) return;
    // Limits the calls to the number of entries at the start: a num of 1000 with 5 entries makes 5
    // calls. The count is signed, so a negative num makes none.
    for (auto left = std::min<std::ptrdiff_t>(num, std::ssize(fur->lstSpawnCreaturesData)); left > 0; --left) {
        fur->RemoveCreatureById(creatureId);
    }
}

void HomeCreatureManager::RemoveFurCreatures(const String& ufid, const std::vector<std::int32_t>& creatureIds) {
    HOT_PATCH(HomeCreatureManager, RemoveFurCreatures, ufid, creatureIds);
    // An id that is listed twice removes up to two creatures.
    for (const std::int32_t id : creatureIds) RemoveFurCreatureById(ufid, id);
}

void HomeCreatureManager::RemoveFurCreatureByIndex(const String& ufid, std::int32_t index) {
    HOT_PATCH(HomeCreatureManager, RemoveFurCreatureByIndex, ufid, index);
    if (HomeFurniture* fur = _homeManager->GetFurnitureByUfid(ufid)) fur->RemoveCreatureByIndex(index);
}

void HomeCreatureManager::RemoveFurAllCreatures(const String& ufid) {
    HOT_PATCH(HomeCreatureManager, RemoveFurAllCreatures, ufid);
    if (HomeFurniture* fur = _homeManager->GetFurnitureByUfid(ufid)) fur->RemoveAllCreatures();
}

bool HomeCreatureManager::IsInCamera(const HomeFurniture& fur) const {
    // False as long as there is no manager or camera, and then FixedStep() steps nothing.
    return _homeManager && _homeManager->cam && IsFurInCamera(&_homeManager->cam->Lens(), fur);
}

bool HomeCreatureManager::IsFurInCamera(const engine::Camera* cam, const HomeFurniture& fur) const {
    return useOldCamCheck ? IsFurInCameraOld(cam, fur) : IsFurInCameraOptimize(cam, fur);
}

bool HomeCreatureManager::IsFurInCameraOptimize(const engine::Camera* cam, const HomeFurniture& fur) const {
    if (cam == nullptr || !fur.view) return false;
    const Vector3 half = fur.GetSize() / 2, centre = fur.view->GetTransform().Position();
    // A piece without a size has no sides to test and counts as in view.
    if (half == Vector3::zero) return true;
    // Across the view x runs from 0 to 1. The piece is out when its right side lies before 0 or
    // its left side beyond 1: sides at -0.2 and 0.3 are in view, sides at 1.1 and 1.4 are not.
    return cam->WorldToViewportPoint(centre + Vector3{half.x, 0, half.z}).x >= 0 &&
           cam->WorldToViewportPoint(centre + Vector3{-half.x, 0, half.z}).x <= 1;
}

bool HomeCreatureManager::IsFurInCameraOld(const engine::Camera* cam, const HomeFurniture& fur) const {
    if (cam == nullptr || !fur.view) return false;
    const Vector3 half = fur.GetSize() / 2, centre = fur.view->GetTransform().Position();
    // Positive when the piece is to the right of the camera. Its left side is then the nearer one,
    // and the loops test the four corners of that side.
    const float toTheRight = Dot(centre - cam->GetTransform().Position(), cam->GetTransform().Right());
    if (half == Vector3::zero || toTheRight == 0) return true;
    for (const float y : {half.y, -half.y}) {
        for (const float z : {half.z, -half.z}) {
            if (IsPointInCamera(*cam, centre + Vector3{toTheRight > 0 ? -half.x : half.x, y, z})) return true;
        }
    }
    // Catches a piece whose corners are all outside although it covers the view: ends at -0.5 and
    // 1.5 give sides 1 and 2, which differ. Ends at 1.2 and 1.8 both give 2, so that piece is not
    // in view.
    return GetPointInCameraSide(*cam, centre + half) !=
           GetPointInCameraSide(*cam, centre + Vector3{-half.x, half.y, half.z});
}

bool HomeCreatureManager::IsPointInCamera(const engine::Camera& cam, Vector3 pos) const {
    const Vector3 seen = cam.WorldToViewportPoint(pos);
    // A point exactly on an edge of the picture is out, while one exactly on a clip plane is in.
    return seen.x > 0 && seen.x < 1 && seen.y > 0 && seen.y < 1 && seen.z >= cam.nearClipPlane &&
           seen.z <= cam.farClipPlane;
}

std::int32_t HomeCreatureManager::GetPointInCameraSide(const engine::Camera& cam, Vector3 pos) const {
    const float x = cam.WorldToViewportPoint(pos).x;
    // A point beyond the right edge gives 2 as well, so 2 doesn't mean that it is visible.
    return x < 0 ? 1 : x > 0 ? 2 : 0;
}

}  // namespace rail::home
