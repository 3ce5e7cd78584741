/*
 * Gives a rich label a private copy of its material and carries settings between that copy and the
 * component's fields. Three tables pair a shader name with a field, and InitMatProperties and
 * SaveProperties walk them in opposite directions. InitPrivate makes the copy before it writes the
 * settings, and Clear returns the label to its default material. The setters for colours, floats
 * and keywords change the material alone, and the fields learn of it from SaveProperties.
 */
#include "ui/components/ui_text_mesh_pro.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "ui/components/script_strings.h"

namespace rail::ui {

namespace {

// A setting of the text's material. It is only written while its feature, if any, is on.
template <class T>
struct TextMaterialSetting {
    const char* property;
    T UITextMeshPro::*field;
    // Null means that the setting is written without a condition, as for _FaceColor.
    bool UITextMeshPro::*feature = nullptr;

    bool AppliesTo(const UITextMeshPro& text) const { return feature == nullptr || text.*feature; }
};

constexpr TextMaterialSetting<bool> textKeywords[] = {
    {"UNDERLAY_ON", &UITextMeshPro::_underlayOn},
    {"GLOW_ON", &UITextMeshPro::_glowOn},
};

constexpr TextMaterialSetting<engine::Color> textColors[] = {
    {"_FaceColor", &UITextMeshPro::_faceColor},
    {"_OutlineColor", &UITextMeshPro::_outlineColor},
    {"_UnderlayColor", &UITextMeshPro::_underlayColor, &UITextMeshPro::_underlayOn},
    {"_GlowColor", &UITextMeshPro::_glowColor, &UITextMeshPro::_glowOn},
};

constexpr TextMaterialSetting<float> textFloats[] = {
    {"_OutlineSoftness", &UITextMeshPro::_outlineSoftness},
    {"_FaceDilate", &UITextMeshPro::_faceDilate},
    {"_OutlineWidth", &UITextMeshPro::_outlineThickness},
    {"_UnderlayOffsetX", &UITextMeshPro::_underlayOffsetX, &UITextMeshPro::_underlayOn},
    {"_UnderlayOffsetY", &UITextMeshPro::_underlayOffsetY, &UITextMeshPro::_underlayOn},
    {"_UnderlayDilate", &UITextMeshPro::_underlayDilate, &UITextMeshPro::_underlayOn},
    {"_UnderlaySoftness", &UITextMeshPro::_underlaySoftness, &UITextMeshPro::_underlayOn},
    {"_GlowOffset", &UITextMeshPro::_glowOffset, &UITextMeshPro::_glowOn},
    {"_GlowInner", &UITextMeshPro::_glowInnter, &UITextMeshPro::_glowOn},
    {"_GlowOuter", &UITextMeshPro::_glowOuter, &UITextMeshPro::_glowOn},
    {"_GlowPower", &UITextMeshPro::_glowPower, &UITextMeshPro::_glowOn},
};

}  // namespace

void UITextMeshPro::InitPrivate() {
    m_Text = GetComponent<engine::RichLabel>();
    UITextBase::InitPrivate();
    if (!m_Text) return;
    defaultMat = m_Text->GetMaterial();
    // A label without a material gets an empty one, so that OwnMaterial has something to return in
    // either case.
    renderingMat = defaultMat ? MakeShared<engine::Material>(*defaultMat) : MakeShared<engine::Material>();
    m_Text->SetMaterial(renderingMat);
    InitMatProperties();
    if (const String text = StartingText(); !text.IsNullOrEmpty()) SetText(text);
    m_Text->SetEnabled(true);
}

void UITextMeshPro::Clear() {
    HOT_PATCH(UITextMeshPro, Clear);
    UITextBase::Clear();
    // A set renderingMat shows that InitPrivate has swapped the material, so a second Clear leaves
    // the label's material alone.
    if (m_Text && renderingMat) m_Text->SetMaterial(defaultMat);
    renderingMat = nullptr;
}

void UITextMeshPro::SetText(const String& text) {
    HOT_PATCH(UITextMeshPro, SetText, text);
    Txt().SetText(UnescapeLineBreaks(text));
}

void UITextMeshPro::SetMatPropertyColor(const String& keyword, engine::Color color) {
    OwnMaterial().SetColor(keyword, color);
}

void UITextMeshPro::SetMatPropertyColor(const String& keyword, const String& colorStr) {
    if (!colorStr.IsNullOrEmpty()) SetMatPropertyColor(keyword, ParseColor(colorStr));
}

void UITextMeshPro::SetMatPropertyFloat(const String& keyword, float value) { OwnMaterial().SetFloat(keyword, value); }

void UITextMeshPro::SetMatKeyword(const String& keyword, bool enabled) {
    enabled ? OwnMaterial().EnableKeyword(keyword) : OwnMaterial().DisableKeyword(keyword);
}

void UITextMeshPro::InitMatProperties() {
    HOT_PATCH(UITextMeshPro, InitMatProperties);
    engine::Material& material = OwnMaterial();
    // Keywords are written whether on or off, since this is what switches a feature off. With
    // _underlayOn false, UNDERLAY_ON is disabled, and the underlay's colour and four floats keep
    // what the material had.
    for (const auto& keyword : textKeywords) SetMatKeyword(keyword.property, this->*keyword.field);
    for (const auto& color : textColors) {
        if (color.AppliesTo(*this)) material.SetColor(color.property, this->*color.field);
    }
    for (const auto& number : textFloats) {
        if (number.AppliesTo(*this)) material.SetFloat(number.property, this->*number.field);
    }
}

void UITextMeshPro::SaveProperties() {
    HOT_PATCH(UITextMeshPro, SaveProperties);
    const engine::Material& material = OwnMaterial();
    for (const auto& keyword : textKeywords) this->*keyword.field = material.IsKeywordEnabled(keyword.property);
    // Reading takes no account of AppliesTo, so the values of a feature that is off are saved too
    // and are there when it is switched on again.
    for (const auto& color : textColors) this->*color.field = material.GetColor(color.property);
    for (const auto& number : textFloats) this->*number.field = material.GetFloat(number.property);
    engine::Log::Info("组件:" + Owner().name.Str() + ",参数保存成功");
}

engine::Material& UITextMeshPro::OwnMaterial() {
    // Init comes first, so a setter may be the first call on this component.
    Init();
    if (!renderingMat) throw InvalidOperationException("the text " + Owner().name.Str() + " has no material");
    return *renderingMat;
}

}  // namespace rail::ui
