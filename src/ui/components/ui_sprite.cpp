/*
 * Gives sprite renderers their sprite, material or sorting. UISprite swaps in a resource through
 * its asset view when the path needs loading, while UISpriteRenderer asks ResManager itself and
 * passes itself along both when loading and when unloading. SpriteText copies another renderer's
 * sorting once, at its start.
 */
#include "ui/components/ui_sprite.h"

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "resources/loading/res_manager.h"

namespace rail::ui {

void UISprite::InitPrivate() {
    _render = GetComponent<engine::SpriteRenderer>();
    UIAssetView::InitPrivate();
}

void UISprite::SetSprite(const String& url) {
    HOT_PATCH(UISprite, SetSprite, url);
    // render() comes first because it runs Init before _render is used, and its null result ends
    // the test.
    if (render() && NeedsLoad(url, IsLoaded(_render->sprite.Get()))) _render->sprite = SwapRes<engine::Sprite>(url);
}

void UISprite::SetMaterial(const String& path) {
    HOT_PATCH(UISprite, SetMaterial, path);
    if (render() && NeedsMaterial(path)) _render->SetSharedMaterial(SwapMaterial(path));
}

engine::SpriteRenderer* UISprite::render() {
    Init();
    return _render.Get();
}

void UISpriteRenderer::OnEnable() {
    if (!sr) sr = GetComponent<engine::SpriteRenderer>();
    if (!sr) return;
    auto& resources = CBus::Instance().Get<ResManager>();
    sr->sprite = Shared<engine::Sprite>(resources.GetRes<engine::Sprite>(resPath, *this));
}

void UISpriteRenderer::OnDestroy() {
    if (!sr || !sr->sprite) return;
    sr->sprite = nullptr;
    // The bus may be gone already when the object is destroyed, and then there is nobody to return
    // the sprite to.
    auto* resources = CBus::HasInstance() ? CBus::Instance().Find<ResManager>() : nullptr;
    if (resources != nullptr) resources->UnloadRes(resPath, false, *this);
}

void SpriteText::Start() {
    auto* own = GetComponent<engine::Renderer>();
    const auto* below = parent ? parent->GetComponent<engine::Renderer>() : nullptr;
    if (own == nullptr || below == nullptr) return;
    own->sortingLayer = below->sortingLayer;
    own->sortingOrder = below->sortingOrder + 1;
}

}  // namespace rail::ui
