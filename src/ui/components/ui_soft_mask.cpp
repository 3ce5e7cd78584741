/*
 * Masks a group of graphics with this object's rectangle by giving them one shared material.
 * `LoadDefaultRes` collects the graphics, copies the material and writes the rectangle and matrix
 * into it. `MaskAllManaged` then puts it on the graphics, and `ReleaseRes` takes it off again.
 * After the object has moved, `RefreshMaskPosition` has to be called to bring the matrix up to
 * date.
 */
#include "ui/components/ui_soft_mask.h"

#include <algorithm>
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"
#include "engine/ui/rect_transform.h"
#include "ui/components/ui_drag.h"
#include "ui/panels/ui_manager.h"

namespace rail::ui {

using engine::Graphic;

namespace {

// Picks the graphics that can take the mask's material without losing one of their own. Images and
// raw images must be enabled, not fully transparent, and have no material or the default one.
// Other graphics, such as text, pass without these tests, but hit areas and masks are refused.
bool LooksTheSameWhenMasked(const Graphic& graphic) {
    if (graphic.GetComponent<UIEmpty4Raycast>() || graphic.GetComponent<engine::Mask>()) return false;
    const Graphic* picture = graphic.GetComponent<engine::Image>();
    if (picture == nullptr) picture = graphic.GetComponent<engine::RawImage>();
    if (picture == nullptr) return true;
    const Shared<engine::Material> material = picture->GetMaterial();
    return picture->IsEnabled() && picture->GetColor().a != 0 && (!material || material->name == "Default UI Material");
}

}  // namespace

void UISoftMask::InitPrivate() {
    UIAssetView::InitPrivate();
    auto* panels = CBus::Instance().Find<UIManager>();
    const auto* canvas = panels == nullptr ? nullptr : panels->GetCanvas();
    // Without a manager or canvas this stays unset, and `SetMaskMatrix` then writes nothing.
    if (canvas != nullptr) _rootCanvas = canvas->GetComponent<engine::Canvas>();
}

void UISoftMask::LoadDefaultRes() {
    HOT_PATCH(UISoftMask, LoadDefaultRes);
    UIAssetView::LoadDefaultRes();
    // Comes before the material is replaced, because graphics that left the list are recognised by
    // the material they still wear.
    RefreshMaskableList();
    SetMaskMaterial(materialPath);
    SetMaterialData(maskMaterial.Get());
}

void UISoftMask::ReleaseRes() {
    HOT_PATCH(UISoftMask, ReleaseRes);
    // Needs the list, so it has to run before the list is emptied.
    ResetAllManaged();
    _maskableList.clear();
    SetMaskMaterial("");
    // An object on show has a scale other than zero, so the emptied cache makes the next
    // `RectHasChanged` report a change.
    _rectPos = _rectRot = _rectScale = {};
    UIAssetView::ReleaseRes();
}

void UISoftMask::MaskAllManaged() {
    HOT_PATCH(UISoftMask, MaskAllManaged);
    RefreshMaskableList();
    for (const Ref<Graphic>& graphic : _maskableList) MaskSingle(graphic.Get());
}

void UISoftMask::ResetAllManaged() {
    HOT_PATCH(UISoftMask, ResetAllManaged);
    for (const Ref<Graphic>& graphic : _maskableList) ResetSingle(graphic.Get());
}

void UISoftMask::MaskSingle(Graphic* img) const {
    if (img != nullptr) img->SetMaterial(maskMaterial);
}

void UISoftMask::ResetSingle(Graphic* img) const {
    // Masking keeps no record of an earlier material, so a reset sets none. This suits the
    // graphics that `SetAllChildImg` picks.
    if (img != nullptr) img->SetMaterial(nullptr);
}

void UISoftMask::RefreshMaskableList() {
    HOT_PATCH(UISoftMask, RefreshMaskableList);
    // The new list starts as a copy of the static one, and the old list is kept for the comparison
    // below.
    const std::vector<Ref<Graphic>> before = std::exchange(_maskableList, staticMaskableList);
    for (const Ref<engine::Transform>& top : dynamicMaskableList) {
        if (!top) continue;
        for (Graphic* graphic : top->Owner().GetComponentsInChildren<Graphic>(engine::Inactive::Include)) {
            // The top object's own graphic is left out; only those below it are managed.
            if (&graphic->Owner() != &top->Owner()) _maskableList.emplace_back(graphic);
        }
    }
    // An item that was dragged out of the list must not stay masked.
    for (const Ref<Graphic>& graphic : before) {
        // A graphic that has been given another material since then keeps it.
        if (graphic && maskMaterial && graphic->GetMaterial() == maskMaterial &&
            std::ranges::find(_maskableList, graphic) == _maskableList.end())
            ResetSingle(graphic.Get());
    }
}

void UISoftMask::SetAllChildImg() {
    HOT_PATCH(UISoftMask, SetAllChildImg);
    // Only the static list is rebuilt here. The graphics become managed at the next
    // `RefreshMaskableList`.
    staticMaskableList.clear();
    for (Graphic* graphic : Owner().GetComponentsInChildren<Graphic>()) {
        if (LooksTheSameWhenMasked(*graphic)) staticMaskableList.emplace_back(graphic);
    }
}

void UISoftMask::SetMaskMaterial(const String& path) {
    HOT_PATCH(UISoftMask, SetMaskMaterial, path);
    Init();
    if (!NeedsMaterial(path)) return;
    // A copy, because other masks may use the same asset for rectangles of their own.
    const auto* original = LoadForPanel<engine::Material>(path);
    // If the load fails, the material is null, and `SetMaterialData` and `RefreshMaskPosition` do
    // nothing.
    maskMaterial = original == nullptr ? nullptr : MakeShared<engine::Material>(*original);
    _currentMaterialPath = path.View();
}

void UISoftMask::SetMaterialData(engine::Material* mat) {
    HOT_PATCH(UISoftMask, SetMaterialData, mat);
    if (mat == nullptr) return;
    // Called only to store the current placement, so that `RefreshMaskPosition` reacts just to
    // later changes.
    RectHasChanged();
    // The corners are in the object's own space: 200 by 100 with a centred pivot gives -100, -50,
    // 100, 50.
    mat->SetVector("_SoftMask_Rect", RectToVector(Rect().GetRect()));
    mat->SetVector("_SoftMask_RectUV", {0, 0, 1, 1});
    SetMaskMatrix(*mat);
}

void UISoftMask::RefreshMaskPosition() {
    if (RectHasChanged() && maskMaterial) SetMaskMatrix(*maskMaterial);
}

bool UISoftMask::RectHasChanged() {
    HOT_PATCH(UISoftMask, RectHasChanged);
    const auto update = [](engine::Vector3& cached, engine::Vector3 now) {
        return !engine::Approximately(std::exchange(cached, now), now);
    };
    const engine::Transform& place = GetTransform();
    // Each result gets its own variable so that all three caches are updated. Joined directly with
    // `||`, the first change would skip the rest and leave them out of date.
    const bool hasMoved = update(_rectPos, place.LocalPosition());
    const bool hasTurned = update(_rectRot, place.LocalEulerAngles());
    const bool hasGrown = update(_rectScale, place.LocalScale());
    return hasMoved || hasTurned || hasGrown;
}

engine::Matrix4x4 UISoftMask::WorldPosToMask(const engine::Canvas& canvas) const {
    // Applied from right to left: from the canvas's space to the world, then into this object's
    // space, where the rectangle is given.
    return GetTransform().WorldToLocal() * canvas.GetTransform().LocalToWorld();
}

engine::Vector4 UISoftMask::RectToVector(engine::Rect rect) const {
    return {rect.Min().x, rect.Min().y, rect.Max().x, rect.Max().y};
}

void UISoftMask::SetMaskMatrix(engine::Material& material) const {
    static const engine::ShaderProperty posWSToMask("_SoftMask_PosWSToMask");
    if (_rootCanvas) material.SetMatrix(posWSToMask, WorldPosToMask(*_rootCanvas));
}

}  // namespace rail::ui
