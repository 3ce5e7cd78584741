#pragma once

#include <cstdint>

#include "engine/tween/tween.h"
#include "engine/ui/image.h"
#include "ui/components/ui_asset_view.h"

namespace rail::ui {

// What images and raw images have in common. Operations do nothing if the object has no such graphic.
class UIPicture : public UIAssetView {
public:
    void SetMaterial(const String& path);
    void SetColor(engine::Color color);
    void SetColor(const String& colorStr);
    void SetAlpha(float alpha) override;  // of the graphic's colour, not of a canvas group
    void SetEnable(bool enable) { SetEnabled(enable); }
    void SetPos(float posX, float posY) { SetAnchoredPosition({posX, posY}); }
    void SetRotate(float posZ);
    void SetImgWidthAndHeight(float width, float height) { SetSize({width, height}); }

protected:
    virtual engine::Graphic* FindGraphic() = 0;
    void ForgetPaths();  // without releasing them

    Ref<const engine::Asset> _loaded;  // what the current path brought; a script may show something else
};

class UIImg : public UIPicture {
public:
    void InitPrivate() override;

    void SetSprite(const String& url);
    void SetTexture2D(const Shared<engine::Texture2D>& texture);  // ignores null
    void ClearSprite();
    void SetFilledImgAmount(float amount);  // only for filled images
    void SetNativeSize();

    engine::Image* Img();
    engine::Vector2 GetSize() const;
    std::int32_t GetImgWidht() const;
    std::int32_t GetImgHeight() const;

    bool isLoadResAsync = false;  // the old sprite stays until the new one has loaded
    float alphaTweenTime = 0;     // the fade-in after a background load

private:
    engine::Graphic* FindGraphic() override { return Img(); }
    void FadeIn();

    Ref<engine::Image> _img;
    Shared<engine::Tween> _fade;
};

class UIRawImg final : public UIPicture {
public:
    void InitPrivate() override;

    void SetTexture2D(const String& url);
    void SetTexture(const Shared<engine::Texture>& texture);  // ignores null
    void ClearSprite();
    void SetNativeSize();

    engine::RawImage* RawImg();
    // The texture's size in pixels, or 0 without one.
    std::int32_t GetImgWidht();
    std::int32_t GetImgHeight();

    bool isTexture = true;  // otherwise paths name sprites, whose textures are shown

private:
    engine::Graphic* FindGraphic() override { return RawImg(); }
    Shared<engine::Texture> ShownTexture() { return RawImg() ? _img->MainTexture() : nullptr; }

    Ref<engine::RawImage> _img;
};

}  // namespace rail::ui
