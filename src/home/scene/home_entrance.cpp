/*
 * Ties the home's managers to the scene and turns the pointer into drags. Init hands over the
 * scene's transforms and camera, and Destory clears up unless another root has taken the manager
 * over. In between, Update goes through a frame in a set order: a release, ended previews, a
 * character's drag step, then focus or design mode. The state of a drag lives in the home manager,
 * and scripts called on the way can change it, so it is read again after them. The playground's
 * entrance wraps both ends to swap the shadow distance and put it back.
 */
#include "home/scene/home_entrance.h"

#include <algorithm>
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/util/pointer_util.h"
#include "data/framework/find_record.h"
#include "engine/input/input.h"
#include "engine/render/quality_settings.h"
#include "engine/ui/event_system.h"
#include "home/camera/home_camera.h"
#include "home/creatures/home_creature_manager.h"
#include "records/playground_ca.h"
#include "train/scenery/home_scene_manager.h"

namespace rail::home {

using engine::Input;
using engine::Vector3;

namespace {

HomeCamera& HomeCameraIn(const engine::Scene& scene) {
    for (const auto& root : scene.Roots()) {
        // Inactive objects count too, so a camera that is switched off at this point is still
        // found.
        if (auto* camera = root->GetComponentInChildren<HomeCamera>(engine::Inactive::Include)) return *camera;
    }
    throw InvalidOperationException("the scene " + scene.name.Str() + " has no home camera");
}

}  // namespace

void HomeEntrance::Init() {
    HOT_PATCH(HomeEntrance, Init);
    _defaultPanel = "UI/MainUI/MainUI";
    auto& manager = _cbus->Get<HomeManager>();
    // Destory compares this with its own `home` to tell whether the manager still serves this
    // root.
    manager.homeTran = home;
    manager.Start();
    manager.SetCamera(&HomeCameraIn(Owner().GetScene()));
    _cbus->Get<train::HomeSceneManager>().sceneTran = outScene;
    manager.homeMode = HomeMode::None;
    _cbus->Get<HomeCreatureManager>().Start();
    playgroundId = -1;
    manager.playgroundCA = nullptr;
    manager.playgroundSceneObj = nullptr;
    // Set last, since Update does nothing without it. If the camera is missing, the exception
    // comes before this line.
    homeManager = manager;
}

// If another home's Init has already run, `homeTran` points to that home, and clearing here would
// wipe its rooms. The scripts are told of the exit in either case.
void HomeEntrance::Destory() {
    HOT_PATCH(HomeEntrance, Destory);
    if (const LuaManager* lua = LuaMgrHelper::GetMgr()) lua->ExitHomeScene.CallIfBound();
    // An inner scene is unloaded without a scene change, so nothing else removes the rooms and characters.
    if (!homeManager || (homeManager->homeTran && homeManager->homeTran != home)) return;
    if (auto* roster = _cbus->Find<OccupantRoster>()) roster->RecycleAll();
    homeManager->Clear();
}

void HomeEntrance::Update() {
    if (!homeManager || !homeManager->cam) return;
    const Input& input = Input::Get();
    // During a camera flight nothing is dragged, and only a release is handled.
    if (homeManager->cameraModes.isTween) {
        if (input.WasButtonReleased()) ReleaseDuringFlight();
        return;
    }
    if (homeManager->cam->isDrag) ReportRoomUnderCamera();
    if (input.WasButtonReleased()) EndDrags();
    EndPileUpPreviews();
    if (Occupant* character = homeManager->drag.moveCharacter(); character != nullptr && input.IsButtonHeld()) {
        DragCharacter(*character);
    }
    if (homeManager->homeMode == HomeMode::FocusMode) FollowStackInView();
    if (homeManager->homeMode != HomeMode::DesignMode) return;

    HomeFurniture* fur = homeManager->drag.moveFurniture();
    // A press on the piece clears the note, and a press elsewhere stores the piece. Holding the
    // button then drags it only in the first case.
    if (input.WasButtonPressed()) _besidePress = homeManager->drag.isPressedOn ? nullptr : fur;
    if (fur != nullptr && fur->CanMove() && input.IsButtonHeld() && _besidePress != fur) DragFurniture(*fur);
    if (!input.WasButtonPressed() || IsPointerOverUI(input.MousePosition())) return;
    // The mode is read again because the drag step above calls scripts.
    if (homeManager->homeMode != HomeMode::DesignMode) {  // a script has just left it
        homeManager->Scripts().SpecialFurnitureRelease();
    } else if (!homeManager->cam->isDrag) {
        homeManager->Scripts().FurnitureRelease();
    }
}

bool HomeEntrance::IsPointerOverUI(engine::Vector2 mousePosition) const {
    // Without an event system, Update therefore treats each press as one on the UI and ignores it.
    return engine::EventSystem::Current() == nullptr || !PointerHitsAt(mousePosition).empty();
}

void HomeEntrance::ReportRoomUnderCamera() {
    const std::int32_t room = homeManager->cameraModes.GetCamRoomIndex();
    // Stores the new index and compares the old one, so with room 2 stored, indices 2, 3, 3 give a
    // single report, for 3.
    if (std::exchange(homeManager->camRoom, room) != room) homeManager->Scripts().HomeRoomIndex(room);
}

// While the camera flies, a piece stays the moving one until the next release. But the next press must not drag it, nor
// the character.
void HomeEntrance::ReleaseDuringFlight() {
    // Unless this is set again, Update takes the next press as one beside the piece.
    homeManager->drag.isPressedOn = false;
    homeManager->drag.SetMoveCharacter(nullptr);
}

void HomeEntrance::EndDrags() {
    HomeFurniture* fur = homeManager->drag.moveFurniture();
    if (fur != nullptr) {
        fur->ShowCollider(true);
        fur->ReleaseFurniture();
    }
    homeManager->drag.DestoryTempPileUpObj();  // the preview of a piece that was sold during its drag
    // Must be read before both are set to null below. In the next condition the exchange stands
    // first, so that it always runs and resets the flag.
    const bool wasDragging = fur != nullptr || homeManager->drag.moveCharacter() != nullptr;
    // What was dragged may be gone, but the camera is still locked.
    if (std::exchange(_holdsCamera, false) || wasDragging || homeManager->homeMode == HomeMode::DesignMode) {
        homeManager->cameraModes.CameraLock(false);
    }
    homeManager->drag.SetMoveFurniture(nullptr);
    homeManager->drag.SetMoveCharacter(nullptr);
    // The next drag then reports its first position even if the piece hasn't moved since.
    lastPos.reset();
}

void HomeEntrance::EndPileUpPreviews() {
    HomeFurniture* fur = homeManager->drag.moveFurniture();
    if (fur != nullptr && fur->tempPileUpFur &&
        std::ranges::count(homeManager->drag.exitFurnitureLst, fur->tempPileUpFur) > 0) {
        fur->tempPileUpFur = nullptr;
        homeManager->drag.DestoryTempPileUpObj();
    }
    // Emptied in each pass, so an exit can't end a preview that begins later.
    homeManager->drag.exitFurnitureLst.clear();
}

void HomeEntrance::DragCharacter(Occupant& character) {
    // This call may set `LastMousePositionY`, so it has to come before that is passed on. The old
    // screen depth keeps the character at its distance from the camera.
    const Vector3 pointer = BeginDragStep(homeManager->drag.LastCharacterScreenPos.z);
    homeManager->drag.SetCharacterPosOffset(character, pointer - homeManager->drag.LastCharacterPos,
                                            homeManager->drag.LastMousePositionY);
}

void HomeEntrance::DragFurniture(HomeFurniture& fur) {
    const Vector3 position = fur.GetTran().Position();
    // An empty `lastPos` differs from any position, so the first step of a drag is reported too.
    // After that, only a move is.
    if (std::exchange(lastPos, position) != position) {
        homeManager->Scripts().FurnitureClick(ToVector3(homeManager->cameraModes.GetUIPosition(position)), fur.TypeId(),
                                              fur.ufid);
        // Only the address is compared, so this holds even if the script has removed the piece.
        if (homeManager->drag.moveFurniture() != &fur) return;  // the script has ended the drag
    }
    const Vector3 pointer = BeginDragStep(homeManager->drag.LastFurnitureScreenPos.z);
    homeManager->drag.SetFurniturePosOffset(fur, pointer - homeManager->drag.recordMouseDownFurPos);
}

// Holds the camera still and returns the pointer's place in the world at that depth.
Vector3 HomeEntrance::BeginDragStep(float depth) {
    homeManager->cameraModes.CameraLock(true);
    // Lets EndDrags unlock the camera even when the dragged piece or character no longer exists.
    _holdsCamera = true;
    const Vector3 pointer = homeManager->cam->Lens().ScreenToWorldPoint(ToVector3(Input::Get().MousePosition(), depth));
    // A height under 0.01 counts as not yet recorded. Once a greater one is stored, later steps
    // keep it.
    if (homeManager->drag.LastMousePositionY < 0.01f) homeManager->drag.LastMousePositionY = pointer.y;
    return pointer;
}

// As a close-up pans along a stack, notes which of its pieces is fully in view.
void HomeEntrance::FollowStackInView() {
    const HomeCamera& camera = *homeManager->cam;
    const Ref<HomeFurniture> focused = homeManager->cameraModes.focusFurniture;
    if (!camera.IsMoving() || camera.isLockFocus || !focused || !focused->IsPileUp()) return;
    // Tests two points, the base moved forward by half the box's depth and the point above it at
    // the piece's own height. Both must be in the picture.
    const auto isInView = [&](const Ref<HomeFurniture>& fur) {
        const Vector3 base = fur->view->GetTransform().Position() + Vector3::forward * fur->BoxBounds().extents.z;
        return camera.IsPointInCamera(base, 0) && camera.IsPointInCamera(base + Vector3::up * fur->GetSelfHeight(), 0);
    };
    const Ref<HomeFurniture> viewed =
        homeManager->cameraModes.curFocusViewFurniture ? homeManager->cameraModes.curFocusViewFurniture : focused;
    // The current piece stays chosen while it is in view, even if a neighbour is fully visible as
    // well.
    if (isInView(viewed)) return;
    const auto next = std::ranges::find_if(viewed->furGroup, isInView);
    // When no piece of the group fits the view, the earlier choice stands.
    if (next != viewed->furGroup.end()) homeManager->cameraModes.curFocusViewFurniture = *next;
}

void PlaygroundEntrance::Init() {
    HOT_PATCH(PlaygroundEntrance, Init);
    // Comes first because it sets `homeManager`, which the rest uses.
    HomeEntrance::Init();
    playgroundId = homeManager->Scripts().GetCurPlaygroundId();
    // With an id that has no record, the default measures and the shadow distance stay as they
    // are.
    if (const auto* playground = FindCA<PlaygroundCA>(*_cbus->GetFactory("PlaygroundFactory"), playgroundId)) {
        homeManager->UpdateDefaultInfoByPlayground(playgroundId);
        cacheShadowDistance = std::exchange(engine::QualitySettings::Get().shadowDistance,
                                            static_cast<float>(playground->qualityShadowDistance));
    }
    // Has to follow the base Init, which sets this to null.
    homeManager->playgroundSceneObj = playgroundSceneObj;
}

void PlaygroundEntrance::Destory() {
    HOT_PATCH(PlaygroundEntrance, Destory);
    // Restored before the base runs, so it happens even if the base leaves the manager to another
    // home. Empty if Init found no playground.
    if (cacheShadowDistance) engine::QualitySettings::Get().shadowDistance = *cacheShadowDistance;
    HomeEntrance::Destory();
}

}  // namespace rail::home
