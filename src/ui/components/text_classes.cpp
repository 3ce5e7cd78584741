/*
 * Registers the text components in a class registry, giving each class its base and its fields,
 * properties and methods under quoted names. One entry point runs the two helpers and then adds
 * the icon classes itself. Within these calls a class is added before the classes that name it as
 * their base, so UITextBase comes before both UITxt and UITextMeshPro.
 */
#include "data/manager/data_manager.h"
#include "ui/components/component_classes.h"
#include "ui/components/text_icon.h"
#include "ui/components/ui_text_mesh_pro.h"
#include "ui/components/ui_txt.h"

namespace rail::ui {

namespace {

// The quoted names are separate from the C++ names. Renaming a member leaves its registered name
// as it was, and the compiler doesn't notice a misspelt string.
void DescribeTxt(ClassRegistry& classes) {
    using B = UITextBase;
    // SetColor, SetHeight and SetWidth are each registered twice under one name, once for each
    // parameter list. `Taking` or a cast picks the overload, because the bare address of an
    // overloaded method doesn't say which one is meant. The SetHeight that isn't cast is the one
    // from UIBase.
    classes.Add<B, UIBase>("UITextBase")
        .Field("TextId", &B::TextId)
        .Property("Txt", GetLazily<&B::Txt>)
        .Method("SetColor", Taking<const String&>(&B::SetColor))
        .Method("SetColor", Taking<engine::Color>(&B::SetColor))
        .Method("SetTextEnable", &B::SetTextEnable)
        .Method("SetAlignment", &B::SetAlignment)
        .Method("SetTxtFontSize", &B::SetTxtFontSize)
        .Method("SetHeight", static_cast<void (B::*)()>(&B::SetHeight))
        .Method("SetHeight", &UIBase::SetHeight)
        .Method("SetWidth", static_cast<void (B::*)()>(&B::SetWidth))
        .Method("SetWidth", static_cast<void (B::*)(float)>(&B::SetWidth))
        .Method("GetHeight", &B::GetHeight)
        .Method("GetWidth", &B::GetWidth)
        .Method("GetLength", &B::GetLength);
    // UITxt lists just what it adds to UITextBase. SetTweenContent and SetTweenFade also pass a
    // list of values after the method pointer, which has to be looked at again when their
    // parameters change.
    classes.Add<UITxt, B>("UITxt")
        .Field("perCharSpeed", &UITxt::perCharSpeed)
        .Field("IsNonBreakSpaceDisabled", &UITxt::IsNonBreakSpaceDisabled)
        .Property("Tmp", GetLazily<&UITxt::Tmp>)
        .Property("emojiText", GetLazily<&UITxt::emojiText>)
        .Method("SetText", &UITxt::SetText)
        .Method("SetTextCallback", &UITxt::SetTextCallback)
        .Method("SetTextAlpha", &UITxt::SetTextAlpha)
        .Method("OnTextChange", &UITxt::OnTextChange)
        .Method("TMPSetText", &UITxt::TMPSetText)
        .Method("TMPSetAlpha", &UITxt::TMPSetAlpha)
        .Method("TMPSetColor", Taking<const String&>(&UITxt::TMPSetColor))
        .Method("TMPSetColor", Taking<engine::Color>(&UITxt::TMPSetColor))
        .Method("SetTweenContent", &UITxt::SetTweenContent, {nullptr, 0})
        .Method("SetTweenFade", &UITxt::SetTweenFade, {nullptr})
        .Method("CompleteTween", &UITxt::CompleteTween)
        .Method("PauseTween", &UITxt::PauseTween)
        .Method("PlayTween", &UITxt::PlayTween)
        .Method("FilterText", &UITxt::FilterText)
        .Method("SetupNonBreakingSpace", &UITxt::SetupNonBreakingSpace);
    // The base here is UITxt, so the chain runs from UITxtScroll through UITxt and UITextBase to
    // UIBase.
    classes.Add<UITxtScroll, UITxt>("UITxtScroll")
        .Field("unitSpeed", &UITxtScroll::unitSpeed)
        .Field("isRecycle", &UITxtScroll::isRecycle)
        .Method("ContentScroll", &UITxtScroll::ContentScroll);
}

void DescribeRichText(ClassRegistry& classes) {
    using C = UITextMeshPro;
    // This class derives from UITextBase and not from UITxt, so it has to register a SetText of
    // its own.
    classes.Add<C, UITextBase>("UITextMeshPro")
        .Field("_faceColor", &C::_faceColor)
        .Field("_outlineSoftness", &C::_outlineSoftness)
        .Field("_faceDilate", &C::_faceDilate)
        .Field("_outlineColor", &C::_outlineColor)
        .Field("_outlineThickness", &C::_outlineThickness)
        .Field("_underlayOn", &C::_underlayOn)
        .Field("_underlayColor", &C::_underlayColor)
        .Field("_underlayOffsetX", &C::_underlayOffsetX)
        .Field("_underlayOffsetY", &C::_underlayOffsetY)
        .Field("_underlayDilate", &C::_underlayDilate)
        .Field("_underlaySoftness", &C::_underlaySoftness)
        .Field("_glowOn", &C::_glowOn)
        .Field("_glowColor", &C::_glowColor)
        .Field("_glowOffset", &C::_glowOffset)
        .Field("_glowInnter", &C::_glowInnter)
        .Field("_glowOuter", &C::_glowOuter)
        .Field("_glowPower", &C::_glowPower)
        .Method("SetText", &C::SetText)
        .Method("SetMatPropertyColor", Taking<const String&, const String&>(&C::SetMatPropertyColor))
        .Method("SetMatPropertyColor", Taking<const String&, engine::Color>(&C::SetMatPropertyColor))
        .Method("SetMatPropertyFloat", &C::SetMatPropertyFloat)
        .Method("SetMatKeyword", &C::SetMatKeyword)
        .Method("InitMatProperties", &C::InitMatProperties)
        .Method("SaveProperties", &C::SaveProperties);
}

}  // namespace

void DescribeTextComponents(ClassRegistry& classes) {
    // This goes first because it adds UITextBase, which the next call names as a base.
    DescribeTxt(classes);
    DescribeRichText(classes);
    // TextIcon is a Label and not a UIBase, so it is registered apart from the component that
    // feeds it.
    classes.Add<TextIcon, engine::Label>("TextIcon").Property("emojiText", &TextIcon::emojiText);
    classes.Add<UITextIcon, UIAssetView>("UITextIcon")
        .Property("TextIcon", &UITextIcon::GetTextIcon)
        .Property("dataManager", &UITextIcon::dataManager)
        .Method("SetText", &UITextIcon::SetText)
        .Method("SetMaterial", &UITextIcon::SetMaterial);
}

}  // namespace rail::ui
