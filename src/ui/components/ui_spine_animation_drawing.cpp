/*
 * Shows a spine figure in one of two ways when useSpine2RawImg is on: directly through its mesh
 * renderer while its colour is white and almost opaque, and otherwise as a texture on a separate
 * quad that is tinted as a whole. UpdateQuad makes that choice and, for the quad, ends in
 * DrawOntoQuad, which captures the mesh, places the quad and gives it texture and colour. In this
 * mode SetColor only stores the colour, so a change shows at the next UpdateQuad. The quad's
 * material stays clear until a picture has been drawn for it.
 */
#include <utility>

#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/sorting_group.h"
#include "engine/scene/game_object.h"
#include "ui/components/ui_spine_animation.h"

namespace rail::ui {

using engine::Color;
using engine::MeshRenderer;

namespace {

Shared<engine::Material> MaterialOfQuad(const Ref<engine::GameObject>& quad) {
    const auto* renderer = quad ? quad->GetComponent<MeshRenderer>() : nullptr;
    return renderer == nullptr ? nullptr : renderer->SharedMaterial();
}

}  // namespace

void UISpineAnimation::SetColor(Color color) {
    HOT_PATCH(UISpineAnimation, SetColor, color);
    static const engine::ShaderProperty tint("_Color");
    m_Color = color;
    Init();
    if (!useSpine2RawImg) SetShaderColor(tint, color);
}

void UISpineAnimation::SetGray() {
    HOT_PATCH(UISpineAnimation, SetGray);
    Init();
    SetShaderValue("_Is_Gray", 1.0f);
}

void UISpineAnimation::SetOrder(std::int32_t newOrder, bool replaceOrder) {
    HOT_PATCH(UISpineAnimation, SetOrder, newOrder, replaceOrder);
    Init();
    if (replaceOrder) order = newOrder;
    // BaseOrder is added for sorting only: with a newOrder of 5 and a BaseOrder of 100 the figure
    // sorts at 105, while order holds 5 or, without replaceOrder, its former value.
    SortFigure(newOrder + BaseOrder);
}

void UISpineAnimation::SetActive(bool isActive) {
    HOT_PATCH(UISpineAnimation, SetActive, isActive);
    UIFigure::SetActive(isActive);
    // Until the next step has drawn it, the quad would show the old pose.
    if (const auto material = MaterialOfQuad(quad)) material->SetMainColor(Color::clear);
    if (quad) quad->SetActive(isActive);
}

void UISpineAnimation::InitSpine2RawImg(const engine::Transform& trans) {
    HOT_PATCH(UISpineAnimation, InitSpine2RawImg, trans);
    if (!useSpine2RawImg) return;
    _mesh = trans.GetComponent<MeshRenderer>();
    if (!_capture) _capture.emplace("UISpineAnimation");
    auto* panels = CBus::Instance().Find<PanelHost>();
    // Without a panel host the camera stays unset, and DrawOntoQuad comes back here to try again.
    if (!targetCamera && panels != nullptr) targetCamera = panels->UICamera();
}

void UISpineAnimation::SetQuadMat(const String& shaderUrl) {
    HOT_PATCH(UISpineAnimation, SetQuadMat, shaderUrl);
    auto* renderer = quad ? quad->GetComponent<MeshRenderer>() : nullptr;
    if (renderer == nullptr) return;
    auto* shader = LoadForPanel<engine::Shader>(shaderUrl);
    renderer->SetSharedMaterial(shader == nullptr ? nullptr : MakeShared<engine::Material>(shader));
    // A new material starts clear, so the quad stays invisible until DrawOntoQuad has a texture
    // for it.
    if (shader != nullptr) renderer->SharedMaterial()->SetMainColor(Color::clear);
}

void UISpineAnimation::ClearQuad() {
    if (_capture) _capture->Release();
    if (const auto material = MaterialOfQuad(quad)) material->SetMainTexture(nullptr);
}

// Whether to draw directly isn't known before the first steps, and a tinted figure must not flash up untinted.
void UISpineAnimation::OnEnable() {
    if (!useSpine2RawImg) return;
    _processAlphaInited = false;
    if (_mesh) _mesh->forceOff = true;
}

void UISpineAnimation::SortFigure(std::int32_t sortingOrder) {
    if (_mesh) _mesh->sortingOrder = sortingOrder;
    auto* group = quad ? quad->GetComponent<engine::SortingGroup>() : nullptr;
    if (group != nullptr) group->sortingOrder = sortingOrder;
}

void UISpineAnimation::UpdateQuad() {
    // After OnEnable the first call only sets the flag, and the choice below is made from the
    // second call on.
    if (!std::exchange(_processAlphaInited, true) || !_mesh) return;
    // White at alpha 0.95 is drawn directly; at 0.94, or with a red of 0.99, the quad takes over.
    if (m_Color.r == 1 && m_Color.g == 1 && m_Color.b == 1 && m_Color.a >= 0.95f) {
        _mesh->forceOff = false;
        if (!std::exchange(_isSpineFading, false)) return;
        ClearQuad();
        if (quad) quad->SetActive(false);
        return;
    }
    // The first tinted step goes to the else branch and prepares the quad, and the second one
    // switches the mesh off. A quad that has vanished meanwhile also leads there and is made anew.
    if (std::exchange(_isSpineFading, true) && quad) {
        _mesh->forceOff = true;
    } else {  // the figure stays for one more step, so that there is no gap
        if (!quad) CreateQuadChild();
        SetQuadMat(quadShaderPath);
        quad->SetActive(true);
    }
    DrawOntoQuad();
}

void UISpineAnimation::CreateQuadChild() {
    quad = engine::GameObject::Create(Owner().name.Str() + " RenderTexture");
    // The quad becomes the figure's sibling, so that the local scale copied in DrawOntoQuad means
    // the same for both.
    quad->GetTransform().SetParent(GetTransform().Parent(), engine::Placement::KeepLocal);
    quad->layer = Owner().layer;
    auto& renderer = quad->AddComponent<MeshRenderer>();
    auto& group = quad->AddComponent<engine::SortingGroup>();
    group.sortingOrder = renderer.sortingOrder = _mesh->sortingOrder;
    group.sortingLayer = renderer.sortingLayer = _mesh->sortingLayer;
    auto mesh = MakeShared<engine::Mesh>();
    mesh->name = "RenderTexture Quad";
    mesh->MarkDynamic();
    quad->AddComponent<engine::MeshFilter>().sharedMesh = std::move(mesh);
}

void UISpineAnimation::DrawOntoQuad() {
    if (!_capture) throw InvalidOperationException("动画" + Owner().name.Str() + "的commandBuffer是null");
    if (!targetCamera) InitSpine2RawImg(_mesh->GetTransform());
    auto* filter = quad->GetComponent<engine::MeshFilter>();
    if (!targetCamera || filter == nullptr || !filter->sharedMesh) return;
    if (!_capture->Draw(*_mesh, _mesh->GetPropertyBlock(), *targetCamera, maxRenderTextureSize)) return ClearQuad();

    engine::Transform& place = quad->GetTransform();
    place.SetPosition(GetTransform().Position());
    place.SetRotation(GetTransform().Rotation());
    place.SetLocalScale(GetTransform().LocalScale());
    // FillQuad receives the quad's transform, so the quad is placed first.
    _capture->FillQuad(*filter->sharedMesh, place);
    if (const auto material = MaterialOfQuad(quad)) {
        material->SetMainTexture(_capture->Texture());
        material->SetMainColor(m_Color);
    }
}

}  // namespace rail::ui
