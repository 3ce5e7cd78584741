#pragma once

#include <vector>

#include "engine/math/matrix.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "ui/components/ui_asset_view.h"

namespace rail::ui {

// Fades a group of graphics towards the edges of this rectangle. They all share one material, whose shader needs to
// know where the rectangle is.
class UISoftMask final : public UIAssetView {
public:
    void InitPrivate() override;
    void LoadDefaultRes() override;
    void ReleaseRes() override;

    void MaskAllManaged();
    void ResetAllManaged();  // only those found by the last refresh
    void MaskSingle(engine::Graphic* img) const;
    void ResetSingle(engine::Graphic* img) const;
    void RefreshMaskableList();
    void SetAllChildImg();  // fills `staticMaskableList` with the descendants that look the same when masked

    void SetMaskMaterial(const String& path);
    void SetMaterialData(engine::Material* mat);  // call after resizing the rectangle
    void RefreshMaskPosition();                   // call after moving it
    bool RectHasChanged();                        // since the last call

    engine::Matrix4x4 WorldPosToMask(const engine::Canvas& canvas) const;
    engine::Vector4 RectToVector(engine::Rect rect) const;

    Shared<engine::Material> maskMaterial;
    String maskResPath;  // for scripts
    std::vector<Ref<engine::Graphic>> staticMaskableList;
    std::vector<Ref<engine::Transform>> dynamicMaskableList;  // their descendants are collected at each refresh

private:
    void SetMaskMatrix(engine::Material& material) const;

    std::vector<Ref<engine::Graphic>> _maskableList;
    Ref<engine::Canvas> _rootCanvas;
    engine::Vector3 _rectPos, _rectRot, _rectScale;
};

}  // namespace rail::ui
