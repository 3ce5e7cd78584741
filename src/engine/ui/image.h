#pragma once

#include <cstdint>

#include "engine/render/sprite.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout/layout.h"

namespace rail::engine {

enum class ImageType : std::uint8_t { Simple, Sliced, Tiled, Filled };
enum class FillMethod : std::uint8_t { Horizontal, Vertical, Radial90, Radial180, Radial360 };

// The texture coordinates of a sprite; the whole texture for null.
Rect TexturePartOf(const Sprite* sprite);

// Draws a sprite, or a white rectangle if it has none.
class Image : public Graphic, public LayoutSource {
public:
    Shared<Sprite> GetSprite() const { return _sprite; }
    void SetSprite(Shared<Sprite> sprite);
    ImageType Type() const { return _type; }
    void SetType(ImageType type);
    float FillAmount() const { return _fillAmount; }  // 0 to 1, for filled images
    void SetFillAmount(float amount);
    FillMethod Method() const { return _method; }
    void SetMethod(FillMethod method);
    int FillOrigin() const { return _origin; }
    void SetFillOrigin(int origin);
    bool FillClockwise() const { return _isClockwise; }
    void SetFillClockwise(bool isClockwise);
    void SetNativeSize();  // resizes to the sprite's pixel size

    Shared<Texture> MainTexture() const override;
    LayoutSize Measure(RectAxis axis) const override;  // the sprite's size, or its borders if it stretches

protected:
    void FillMesh(WidgetMesh& mesh) override;

private:
    Rect TexturePart() const { return TexturePartOf(_sprite.Get()); }
    void AddSlices(WidgetMesh& mesh) const;
    void AddTiles(WidgetMesh& mesh) const;
    void AddFilled(WidgetMesh& mesh) const;
    void AddSector(WidgetMesh& mesh) const;

    Shared<Sprite> _sprite;
    ImageType _type = ImageType::Simple;
    FillMethod _method = FillMethod::Radial360;
    // For linear fills, 0 is left or bottom and 1 the opposite side. Radial fills start at the bottom or the lower left
    // corner, and count clockwise.
    int _origin = 0;
    bool _isClockwise = true;
    float _fillAmount = 1;
};

// Draws a texture directly, without a sprite.
class RawImage : public Graphic {
public:
    void SetTexture(Shared<Texture> texture);
    Shared<Texture> MainTexture() const override { return _texture; }
    Rect UvRect() const { return _uvRect; }
    void SetUvRect(Rect uv);

protected:
    void FillMesh(WidgetMesh& mesh) override;

private:
    Shared<Texture> _texture;
    Rect _uvRect{0, 0, 1, 1};
};

}  // namespace rail::engine
