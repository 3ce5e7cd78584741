/*
 * Registers the UI component classes with their bases, fields, properties and methods, so that
 * they can be used by name. DescribeComponents is the entry point: it includes the base and audio
 * descriptions, adds UIAssetView, which many of the later classes extend, and then runs one
 * function per group. The strings are the names that callers use, so their spelling has to stay
 * even where a C++ member is renamed.
 */
#include "ui/components/component_classes.h"

#include "engine/scene/game_object.h"
#include "ui/audio/audio_classes.h"
#include "ui/components/ui_asset_view.h"
#include "ui/components/ui_base_classes.h"
#include "ui/components/ui_img_blur.h"
#include "ui/components/ui_soft_mask.h"
#include "ui/components/ui_sound.h"
#include "ui/components/ui_sprite.h"

namespace rail::ui {

namespace {

// UIPicture holds what both image classes share, so it is added first and its methods aren't
// repeated for UIImg and UIRawImg.
void DescribeImages(ClassRegistry& classes) {
    // SetColor has two overloads under one name, and a bare method pointer would be ambiguous.
    // Taking selects each one by its parameter type: a string or a color.
    classes.Add<UIPicture, UIAssetView>("UIPicture")
        .Method("SetMaterial", &UIPicture::SetMaterial)
        .Method("SetColor", Taking<const String&>(&UIPicture::SetColor))
        .Method("SetColor", Taking<engine::Color>(&UIPicture::SetColor))
        .Method("SetEnable", &UIPicture::SetEnable)
        .Method("SetPos", &UIPicture::SetPos)
        .Method("SetRotate", &UIPicture::SetRotate)
        .Method("SetImgWidthAndHeight", &UIPicture::SetImgWidthAndHeight);
    // Img goes through GetLazily because its getter isn't const, so reading the property may
    // initialize the component.
    classes.Add<UIImg, UIPicture>("UIImg")
        .Field("isLoadResAsync", &UIImg::isLoadResAsync)
        .Field("alphaTweenTime", &UIImg::alphaTweenTime)
        .Property("Img", GetLazily<&UIImg::Img>)
        .Method("SetSprite", &UIImg::SetSprite)
        .Method("SetTexture2D", &UIImg::SetTexture2D)
        .Method("ClearSprite", &UIImg::ClearSprite)
        .Method("SetFilledImgAmount", &UIImg::SetFilledImgAmount)
        .Method("SetNativeSize", &UIImg::SetNativeSize)
        .Method("GetSize", &UIImg::GetSize)
        .Method("GetImgWidht", &UIImg::GetImgWidht)
        .Method("GetImgHeight", &UIImg::GetImgHeight);
    classes.Add<UIImg_Blur, UIImg>("UIImg_Blur").Field("blurSize", &UIImg_Blur::blurSize);
    // SetTexture2D is registered twice, the second time with the C++ method SetTexture, which can
    // also be called by its own name. A change to SetTexture therefore affects both names.
    classes.Add<UIRawImg, UIPicture>("UIRawImg")
        .Field("isTexture", &UIRawImg::isTexture)
        .Property("RawImg", GetLazily<&UIRawImg::RawImg>)
        .Method("SetTexture2D", &UIRawImg::SetTexture2D)
        .Method("SetTexture2D", &UIRawImg::SetTexture)
        .Method("SetTexture", &UIRawImg::SetTexture)
        .Method("ClearSprite", &UIRawImg::ClearSprite)
        .Method("SetNativeSize", &UIRawImg::SetNativeSize)
        .Method("GetImgWidht", &UIRawImg::GetImgWidht)
        .Method("GetImgHeight", &UIRawImg::GetImgHeight);
}

void DescribeSprites(ClassRegistry& classes) {
    classes.Add<UISprite, UIAssetView>("UISprite")
        .Field("isBuildInMasterial", &UISprite::isBuildInMasterial)
        .Property("render", GetLazily<&UISprite::render>)
        .Method("SetSprite", &UISprite::SetSprite)
        .Method("SetMaterial", &UISprite::SetMaterial);
    // UISpriteRenderer and SpriteText extend Behaviour directly and get nothing from UIAssetView.
    // The resPath here is the renderer's own field, not the one that UIAssetView registers.
    classes.Add<UISpriteRenderer, engine::Behaviour>("UISpriteRenderer")
        .Field("sr", &UISpriteRenderer::sr)
        .Field("resPath", &UISpriteRenderer::resPath);
    classes.Add<SpriteText, engine::Behaviour>("SpriteText").Field("parent", &SpriteText::parent);
}

// Both maskable lists are registered as fields, so a caller can replace or edit them without going
// through RefreshMaskableList or the other methods.
void DescribeSoftMask(ClassRegistry& classes) {
    using C = UISoftMask;
    classes.Add<C, UIAssetView>("UISoftMask")
        .Field("maskMaterial", &C::maskMaterial)
        .Field("maskResPath", &C::maskResPath)
        .Field("staticMaskableList", &C::staticMaskableList)
        .Field("dynamicMaskableList", &C::dynamicMaskableList)
        .Method("MaskAllManaged", &C::MaskAllManaged)
        .Method("ResetAllManaged", &C::ResetAllManaged)
        .Method("MaskSingle", &C::MaskSingle)
        .Method("ResetSingle", &C::ResetSingle)
        .Method("RefreshMaskableList", &C::RefreshMaskableList)
        .Method("SetAllChildImg", &C::SetAllChildImg)
        .Method("SetMaskMaterial", &C::SetMaskMaterial)
        .Method("SetMaterialData", &C::SetMaterialData)
        .Method("RefreshMaskPosition", &C::RefreshMaskPosition)
        .Method("RectHasChanged", &C::RectHasChanged)
        .Method("WorldPosToMask", &C::WorldPosToMask)
        .Method("RectToVector", &C::RectToVector);
}

}  // namespace

void DescribeComponents(ClassRegistry& classes) {
    // Include receives the functions themselves, while the groups below are called directly with
    // the registry.
    classes.Include(DescribeUIBase);
    classes.Include(DescribeAudio);
    // Added before the groups below, because classes in them name it as their base.
    classes.Add<UIAssetView, UIBase>("UIAssetView")
        .Field("resPath", &UIAssetView::resPath)
        .Field("materialPath", &UIAssetView::materialPath);
    classes.Add<UISound, UIAssetView>("UISound")
        .Method("SetSoundPrefab", &UISound::SetSoundPrefab)
        .Method("Play", &UISound::Play)
        .Method("Stop", &UISound::Stop);
    DescribeImages(classes);
    DescribeSprites(classes);
    DescribeSoftMask(classes);
    // These are declared in the header because, unlike the functions above, they aren't local to
    // this source.
    DescribeControlComponents(classes);
    DescribeTextComponents(classes);
    DescribeFigureComponents(classes);
}

}  // namespace rail::ui
