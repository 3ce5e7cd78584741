/*
 * Turns touches on a piece of furniture into drags, stacking previews and script calls, depending
 * on the manager's homeMode. In design mode a press makes this piece the dragged one, entering
 * another piece during the drag sets a temporary stacking target, and letting go commits the drag.
 * The dragged piece is kept in home.drag, shared by all pieces, so the piece that gets a touch
 * need not be the one that is moved or released.
 */
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/input/input.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"

namespace rail::home {

using engine::Vector3;

namespace {

enum class StackPreview : bool { Commit, Drop };

// Does nothing if no piece is dragged. The piece is released before home.drag lets go of it, and
// Drop reaches ReleaseFurniture as true, Commit as false.
void EndFurnitureDrag(HomeManager& home, StackPreview preview) {
    HomeFurniture* dragged = home.drag.moveFurniture();
    if (dragged == nullptr) return;
    dragged->ShowCollider(true);
    dragged->ReleaseFurniture(preview == StackPreview::Drop);
    home.drag.ReleaseMoveFurniture();
}

}  // namespace

void HomeFurniture::ClickDownAction() {
    HOT_PATCH(HomeFurniture, ClickDownAction);
    HomeManager& home = Manager();
    if (home.homeMode != HomeMode::DesignMode) return home.Scripts().SpecialFurnitureRelease();
    if (!TurnCameraToPlace()) return;

    const engine::Camera& lens = home.cam->Lens();
    const Vector3 position = GetTran().Position();
    home.drag.LastFurniturePos = position;
    home.drag.LastMousePositionY = 0;
    home.drag.LastFurnitureScreenPos = lens.WorldToScreenPoint(position);
    // The mouse is projected at the piece's own screen depth, so that the grabbed point and the
    // piece's position can be compared in the world.
    home.drag.recordMouseDownFurPos =
        lens.ScreenToWorldPoint(ToVector3(engine::Input::Get().MousePosition(), home.drag.LastFurnitureScreenPos.z));
    // A drag that is still open is dropped first, since home.drag holds a single piece.
    EndFurnitureDrag(home, StackPreview::Drop);
    home.drag.SetMoveFurniture(this);
    home.drag.isPressedOn = true;
    ReportSelected();
}

void HomeFurniture::ClickUpAction() {
    HOT_PATCH(HomeFurniture, ClickUpAction);
    HomeManager& home = Manager();
    if (home.homeMode == HomeMode::DesignMode) {
        if (TurnCameraToPlace()) EndFurnitureDrag(home, StackPreview::Commit);
    } else if (home.homeMode == HomeMode::FocusMode && !home.cam->IsMoving()) {
        FastFishes(ToVector3(engine::Input::Get().MousePosition()));
    } else if (home.homeMode == HomeMode::TrainInnerMode && !home.cam->IsMoving()) {
        const engine::Bounds box = VisibleBounds();
        // The anchor is the middle of the box's right side: centre x 4 and extent 1.5 give 5.5.
        const Vector3 rightSide =
            viewPart.boxColliders.empty() ? GetTran().Position() : box.center + Vector3{box.extents.x, 0, 0};
        home.Scripts().SpecialFurnitureClick(ToVector3(home.cameraModes.GetUIPosition(rightSide)), ufid, ca().id);
    }
}

void HomeFurniture::OnPointerEnterAction() {
    HOT_PATCH(HomeFurniture, OnPointerEnterAction);
    HomeManager& home = Manager();
    HomeFurniture* dragged = home.homeMode == HomeMode::DesignMode ? home.drag.moveFurniture() : nullptr;
    // Entering the present target again must not build a second preview.
    if (dragged == nullptr || dragged->tempPileUpFur == this) return;
    if (dragged->IsStackedWith(*this) || !dragged->CanPileUp(*this)) return;
    dragged->tempPileUpFur = this;
    home.drag.exitFurnitureLst.clear();
    home.drag.InstantiateTempPileUpObj(*dragged, *this);
}

void HomeFurniture::OnPointerExitAction() {
    HOT_PATCH(HomeFurniture, OnPointerExitAction);
    if (Manager().homeMode == HomeMode::DesignMode) Manager().drag.exitFurnitureLst.emplace_back(this);
}

void HomeFurniture::ReportSelected() const {
    Manager().Scripts().FurnitureClick(ToVector3(Manager().cameraModes.GetUIPosition(GetTran().Position())), TypeId(),
                                       ufid);
}

// Returns false if the touch is used up: one on the room's shell only turns the camera.
bool HomeFurniture::TurnCameraToPlace() const {
    HomeManager& home = Manager();
    // While the camera is dragged it is not switched, and the result is true even for a shell.
    if (home.cam->isDrag) return true;
    const String& place = ca().place.Text();
    if (IsShell() || home.cameraModes.IsChangeCameraType(place)) home.Scripts().FurnitureRelease();
    home.cameraModes.SwitchCameraType(place, {.needTween = true});
    return !IsShell();
}

}  // namespace rail::home
