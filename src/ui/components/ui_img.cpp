/*
 * Shows sprites and textures in a panel's images, either loaded by path or supplied by the caller.
 * The setters that take a path first ask whether a load is needed, then swap the resource, put it
 * on the graphic and note in `_loaded` what the path brought. `Img` and `RawImg` run `Init` before
 * they return the graphic, so the setters that use them don't depend on an earlier initialization.
 */
#include "ui/components/ui_img.h"

#include "base/value/conversion.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/scene/game_object.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/rect_transform.h"
#include "ui/components/kill_tween.h"
#include "ui/components/script_strings.h"

namespace rail::ui {

using engine::Color;
using engine::Sprite;

void UIPicture::SetMaterial(const String& path) {
    HOT_PATCH(UIPicture, SetMaterial, path);
    engine::Graphic* graphic = FindGraphic();
    if (graphic != nullptr && NeedsMaterial(path)) graphic->SetMaterial(SwapMaterial(path));
}

void UIPicture::SetColor(Color color) {
    if (engine::Graphic* graphic = FindGraphic()) graphic->SetColor(color);
}

void UIPicture::SetColor(const String& colorStr) { SetColor(ParseColor(colorStr)); }

void UIPicture::SetAlpha(float alpha) {
    // The colour is read back first, so that red, green and blue stay as they are.
    if (engine::Graphic* graphic = FindGraphic()) graphic->SetColor(WithAlpha(graphic->GetColor(), alpha));
}

void UIPicture::SetRotate(float posZ) { GetTransform().SetEulerAngles({0, 0, posZ}); }

void UIPicture::ForgetPaths() {
    // A load still under way is given up too, or its result could appear after the picture was
    // cleared.
    AbandonLoad();
    _currentResPath = _currentMaterialPath = "";
}

void UIImg::InitPrivate() {
    _img = GetComponent<engine::Image>();
    UIPicture::InitPrivate();
}

void UIImg::SetSprite(const String& url) {
    HOT_PATCH(UIImg, SetSprite, url);
    if (!Img()) return;
    const Sprite* shown = _img->GetSprite().Get();
    // The second argument is true only while the image still shows what the last path brought.
    // After `SetTexture2D` has put another sprite there, the two pointers differ, even if the path
    // is the same.
    if (!NeedsLoad(url, IsLoaded(shown) && _loaded == shown)) return;
    SwapRes<Sprite>(url, isLoadResAsync && GameSetting::Instance().isUIImgPreload, [this](Shared<Sprite> sprite) {
        // The pointer has to be noted before the move, which hands `sprite` over to the image.
        _loaded = sprite.Get();
        _img->SetSprite(std::move(sprite));
        if (IsLoadPending()) FadeIn();
    });
}

void UIImg::SetTexture2D(const Shared<engine::Texture2D>& texture) {
    HOT_PATCH(UIImg, SetTexture2D, texture);
    if (!texture || !Img()) return;
    // Without this, a background load could finish later and replace the given texture.
    AbandonLoad();
    // The sprite covers the whole texture: one of 256 by 128 pixels gives the rectangle 0, 0, 256,
    // 128.
    const engine::Rect whole{0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    _img->SetSprite(MakeShared<Sprite>(texture, whole, engine::Vector2()));
}

void UIImg::ClearSprite() {
    HOT_PATCH(UIImg, ClearSprite);
    if (Img()) _img->SetSprite(nullptr);
    ForgetPaths();
}

void UIImg::SetFilledImgAmount(float amount) {
    if (Img() && _img->Type() == engine::ImageType::Filled) _img->SetFillAmount(amount);
}

void UIImg::SetNativeSize() {
    if (Img()) _img->SetNativeSize();
}

engine::Image* UIImg::Img() {
    Init();
    return _img.Get();
}

engine::Vector2 UIImg::GetSize() const { return Rect().SizeDelta(); }
std::int32_t UIImg::GetImgWidht() const { return ToNumber<std::int32_t>(GetSize().x, Rounding::Truncate); }
std::int32_t UIImg::GetImgHeight() const { return ToNumber<std::int32_t>(GetSize().y, Rounding::Truncate); }

void UIImg::FadeIn() {
    KillTween(_fade);
    // Without a fade time the alpha goes straight to 1, which also repairs a fade that was stopped
    // halfway.
    SetAlpha(alphaTweenTime > 0 ? 0 : 1);
    if (alphaTweenTime <= 0) return;
    _fade = engine::TweenTo(
        this, [] { return 0.0f; }, [this](float alpha) { SetAlpha(alpha); }, 1.0f, alphaTweenTime);
}

void UIRawImg::InitPrivate() {
    _img = GetComponent<engine::RawImage>();
    UIPicture::InitPrivate();
}

void UIRawImg::SetTexture2D(const String& url) {
    HOT_PATCH(UIRawImg, SetTexture2D, url);
    // `ShownTexture` goes through `RawImg` and so runs `Init`. This has to come before `_img` is
    // tested on the next line.
    const Shared<engine::Texture> shown = ShownTexture();
    if (!_img || !NeedsLoad(url, IsLoaded(shown.Get()) && _loaded == shown.Get())) return;
    if (isTexture) {
        _img->SetTexture(SwapRes<engine::Texture2D>(url));
    } else {
        const Shared<Sprite> sprite = SwapRes<Sprite>(url);
        _img->SetTexture(sprite ? sprite->texture : nullptr);
    }
    // Read back from the graphic, because the next call compares it with `ShownTexture`. For a
    // sprite path this is the sprite's texture, not the sprite.
    _loaded = ShownTexture().Get();
}

void UIRawImg::SetTexture(const Shared<engine::Texture>& texture) {
    HOT_PATCH(UIRawImg, SetTexture, texture);
    if (texture && RawImg()) _img->SetTexture(texture);
}

void UIRawImg::ClearSprite() {
    HOT_PATCH(UIRawImg, ClearSprite);
    if (RawImg()) _img->SetTexture(nullptr);
    ForgetPaths();
}

void UIRawImg::SetNativeSize() {
    HOT_PATCH(UIRawImg, SetNativeSize);
    if (!ShownTexture()) return;
    // With both anchors at one point, the size no longer depends on the parent's.
    Rect().SetAnchorMax(Rect().AnchorMin());
    // Only the part chosen by the UV rectangle counts: a texture of 512 by 256 with a UV size of
    // 0.5 by 1 gives 256 by 256.
    SetSize(engine::Vector2{static_cast<float>(GetImgWidht()), static_cast<float>(GetImgHeight())} *
            _img->UvRect().Size());
}

engine::RawImage* UIRawImg::RawImg() {
    Init();
    return _img.Get();
}

std::int32_t UIRawImg::GetImgWidht() { return ShownTexture() ? ShownTexture()->Width() : 0; }
std::int32_t UIRawImg::GetImgHeight() { return ShownTexture() ? ShownTexture()->Height() : 0; }

}  // namespace rail::ui
