/*
 * Registers the Spine figure components, both those drawn through a skeleton graphic and those
 * drawn through a skeleton animation. DescribeFigureComponents adds UIFigure first, with the
 * color, fade and move methods its subclasses share, and then calls the two groups. Overloaded
 * methods are picked by a cast to the exact signature, and optional trailing arguments get their
 * defaults here.
 */
#include "engine/scene/game_object.h"
#include "ui/components/component_classes.h"
#include "ui/components/ui_spine.h"
#include "ui/components/ui_spine_animation.h"

namespace rail::ui {

namespace {

void DescribeCanvasFigures(ClassRegistry& classes) {
    using Text = const String&;
    // LoadFormat is also the name of a field of UISpine, which refers to the C++ member
    // loadFormat.
    classes.AddEnumeration<LoadFormat>("LoadFormat", {{"Panel", LoadFormat::Panel}, {"Node", LoadFormat::Node}});
    // SetData is registered once with one string and once with two, so the number of arguments
    // tells the overloads apart. SetAction may be called without its last two flags, which are
    // then true.
    classes.Add<UISpine, UIFigure>("UISpine")
        .Field("defaultAction", &UISpine::defaultAction)
        .Field("LoadFormat", &UISpine::loadFormat)
        .Property("skeletonGraphic", GetLazily<&UISpine::skeletonGraphic>)
        .Method("SetData", static_cast<void (UISpine::*)(Text)>(&UISpine::SetData))
        .Method("SetData", static_cast<void (UISpine::*)(Text, Text)>(&UISpine::SetData))
        .Method("SetAction", &UISpine::SetAction, {true, true})
        .Method("SetMaterial", &UISpine::SetMaterial);
    using C = UISpineNode;
    // Extends UIAssetView and not UIFigure, so the shared color, fade and move methods aren't
    // available on it. A change to one of those has to be made here separately if this class needs
    // it.
    classes.Add<C, UIAssetView>("UISpineNode")
        .StaticField("threadSwitch", &C::threadSwitch)
        .Field("defaultAction", &C::defaultAction)
        .Property("skeletonGraphic", GetLazily<&C::skeletonGraphic>)
        .Method("SetData", static_cast<void (C::*)(Text)>(&C::SetData))
        .Method("SetData", static_cast<void (C::*)(Text, Text)>(&C::SetData))
        .Method("SetDataAsync", &C::SetDataAsync)
        .Method("SetAction", &C::SetAction, {true, true})
        .Method("SetMaterial", &C::SetMaterial);
}

void DescribeRenderedFigures(ClassRegistry& classes) {
    using C = UISpineAnimation;
    // threadSwitch is static, so writing it affects all instances at once. Writing the color
    // property goes through SetColor, while writing m_Color sets the member and runs no other
    // code. SetOrder is registered both from UIBase and as the overload with an integer and a
    // bool. The trailing nullptr defaults let callers leave out the callback, as in SetAction,
    // where the two flags before it are true by default.
    classes.Add<C, UIFigure>("UISpineAnimation")
        .StaticField("threadSwitch", &C::threadSwitch)
        .Field("m_Color", &C::m_Color)
        .Field("order", &C::order)
        .Field("soundID", &C::soundID)
        .Field("delayFrame", &C::delayFrame)
        .Field("useSpine2RawImg", &C::useSpine2RawImg)
        .Field("maxRenderTextureSize", &C::maxRenderTextureSize)
        .Field("quadShaderPath", &C::quadShaderPath)
        .Field("targetCamera", &C::targetCamera)
        .Property("color", &C::color, static_cast<void (C::*)(engine::Color)>(&C::SetColor))
        .Property("quad", &C::Quad)
        .Property("skeletonAnimation", GetLazily<&C::skeletonAnimation>)
        .Method("SetData", &C::SetData, {"", true})
        .Method("SetSpineInit", &C::SetSpineInit)
        .Method("SetAction", &C::SetAction, {true, true, nullptr})
        .Method("SetActionWithoutMix", &C::SetActionWithoutMix, {true, true, nullptr})
        .Method("SetClickAction", &C::SetClickAction, {nullptr})
        .Method("SetPrepareAniAction", &C::SetPrepareAniAction, {nullptr})
        .Method("StopAction", &C::StopAction)
        .Method("ChangeSpineSkin", &C::ChangeSpineSkin)
        .Method("ChangeSpineAttachment", &C::ChangeSpineAttachment)
        .Method("ChangeSkin", &C::ChangeSkin)
        .Method("SetSoundId", &C::SetSoundId)
        .Method("StartPlaySound", &C::StartPlaySound)
        .Method("SetGray", &C::SetGray)
        .Method("SetPos", &C::SetPos)
        .Method("SetOrder", &UIBase::SetOrder)
        .Method("SetOrder", static_cast<void (C::*)(std::int32_t, bool)>(&C::SetOrder))
        .Method("InitSpine2RawImg", &C::InitSpine2RawImg)
        .Method("SetQuadMat", &C::SetQuadMat)
        .Method("ClearQuad", &C::ClearQuad);
    // Extends UISpineAnimation, so it is added after it and lists only its own methods.
    classes.Add<UISpineSecondMode, C>("UISpineSecondMode")
        .Method("SetPrefab", &UISpineSecondMode::SetPrefab)
        .Method("BindAnimation", &UISpineSecondMode::BindAnimation)
        .Method("SetChildrenOrder", &UISpineSecondMode::SetChildrenOrder)
        .Method("SetActiveAllEffects", &UISpineSecondMode::SetActiveAllEffects);
}

}  // namespace

void DescribeFigureComponents(ClassRegistry& classes) {
    // Both groups below contain classes that name UIFigure as their base, so it is added before
    // them. SetColor accepts a string or a color, and Taking selects the overload for each.
    classes.Add<UIFigure, UIAssetView>("UIFigure")
        .Field("isLoadResAsync", &UIFigure::isLoadResAsync)
        .Method("SetColor", Taking<const String&>(&UIFigure::SetColor))
        .Method("SetColor", Taking<engine::Color>(&UIFigure::SetColor))
        .Method("SetColorFadeIn", &UIFigure::SetColorFadeIn)
        .Method("SetColorFadeOut", &UIFigure::SetColorFadeOut)
        .Method("SetMove", &UIFigure::SetMove)
        .Method("GetTweenStatus", &UIFigure::GetTweenStatus);
    DescribeCanvasFigures(classes);
    DescribeRenderedFigures(classes);
}

}  // namespace rail::ui
