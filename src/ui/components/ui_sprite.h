#pragma once

#include "engine/render/sprite_renderer.h"
#include "ui/components/ui_asset_view.h"

namespace rail::ui {

// A panel's sprite that is drawn by a renderer instead of the canvas.
class UISprite final : public UIAssetView {
public:
    void InitPrivate() override;

    void SetSprite(const String& url);
    void SetMaterial(const String& path);

    engine::SpriteRenderer* render();

    bool isBuildInMasterial = false;  // for scripts

private:
    Ref<engine::SpriteRenderer> _render;
};

// Loads a renderer's sprite when it is enabled, outside any panel. It is its own resource key.
class UISpriteRenderer final : public engine::Behaviour {
public:
    Ref<engine::SpriteRenderer> sr;
    String resPath;

private:
    void OnEnable() override;
    void OnDestroy() override;
};

// Sorts its renderer just above another one.
class SpriteText final : public engine::Behaviour {
public:
    Ref<engine::Transform> parent;

private:
    void Start() override;
};

}  // namespace rail::ui
