#pragma once

#include "engine/render/material.h"
#include "ui/components/ui_txt.h"

namespace rail::ui {

// A rich text with its own copy of the material, so that each text can have its own outline, shadow and glow.
class UITextMeshPro final : public UITextBase {
public:
    void InitPrivate() override;
    void Clear() override;

    void SetText(const String& text);
    void SetMatPropertyColor(const String& keyword, engine::Color color);
    void SetMatPropertyColor(const String& keyword, const String& colorStr);  // ignores an empty string
    void SetMatPropertyFloat(const String& keyword, float value);
    void SetMatKeyword(const String& keyword, bool enabled);

    void InitMatProperties();  // writes the settings below to the material
    void SaveProperties();     // reads them back

    engine::Color _faceColor = engine::Color::white, _outlineColor = engine::Color::black;
    float _outlineSoftness = 0, _faceDilate = 0, _outlineThickness = 0;
    bool _underlayOn = false;
    engine::Color _underlayColor;
    float _underlayOffsetX = 0, _underlayOffsetY = 0, _underlayDilate = 0, _underlaySoftness = 0;
    bool _glowOn = false;
    engine::Color _glowColor;
    float _glowOffset = 0, _glowInnter = 0, _glowOuter = 0, _glowPower = 0;

private:
    engine::Material& OwnMaterial();  // throws after `Clear`

    Shared<engine::Material> defaultMat;
    Shared<engine::Material> renderingMat;
};

}  // namespace rail::ui
