/*
 * Covers components that show pictures, mask them, blur the background or play a panel's sound,
 * with an eye to what they hold and give back. Picture tests request an asset by path, tell the
 * result by its width and ask `IsHeld` about the bundles. Background loads run between a request
 * and `FinishBackgroundLoads`, so tests can replace the request or destroy the object in that gap.
 * The mask, sound and blur tests follow a component from loading to release or through being
 * hidden and shown.
 */
#include "engine/render/camera.h"
#include "resources/effects/ui_blur.h"
#include "tests/ui/components/component_game.h"
#include "ui/components/ui_drag.h"
#include "ui/components/ui_img.h"
#include "ui/components/ui_img_blur.h"
#include "ui/components/ui_soft_mask.h"
#include "ui/components/ui_sound.h"
#include "ui/panels/ui_manager.h"

namespace rail::ui {
namespace {

using engine::Image;

class Pictures : public ComponentTest {
protected:
    UIImg& AddBackgroundImage() {
        GameSetting::Instance().isUIImgPreload = true;
        UIImg& image = Add<UIImg, Image>("Img");
        // Small is set before background loading is switched on, so tests start with a picture
        // already on show.
        image.SetSprite("Small");
        image.isLoadResAsync = true;
        return image;
    }
    // Small gives 2 and Large gives 8. A missing sprite, or one that has ended, gives 0.
    static int WidthShown(UIImg& image) {
        const auto sprite = image.Img()->GetSprite();
        return sprite && !sprite->HasEnded() ? sprite->texture->Width() : 0;
    }
};

TEST_F(Pictures, OnlyTheShownSpriteIsHeldAndALostOneIsLoadedAgain) {
    UIImg& image = Add<UIImg, Image>("Img");
    image.SetSprite("Small");
    image.SetSprite("Large");
    EXPECT_FALSE(IsHeld("Small"));
    EXPECT_TRUE(IsHeld("Large"));

    panel.ReleaseGCKey();
    EXPECT_FALSE(IsHeld("Large"));
    // The path hasn't changed, but the sprite was lost with the release, so it has to be loaded
    // again.
    image.SetSprite("Large");
    EXPECT_EQ(WidthShown(image), 8);
    EXPECT_TRUE(IsHeld("Large"));
}

TEST_F(Pictures, ABackgroundLoadKeepsTheOldSpriteThenReleasesItAndFadesIn) {
    UIImg& image = AddBackgroundImage();
    image.alphaTweenTime = 1;
    image.SetSprite("Large");
    EXPECT_EQ(WidthShown(image), 2);
    FinishBackgroundLoads();
    EXPECT_EQ(WidthShown(image), 8);
    // The fade has begun but is not yet half done, although `FinishBackgroundLoads` has already
    // run some frames of it.
    EXPECT_LT(image.Img()->GetColor().a, 0.5f);
    EXPECT_FALSE(IsHeld("Small"));
    game.app.Frames(60);
    EXPECT_EQ(image.Img()->GetColor().a, 1);
}

TEST_F(Pictures, ASupersededOrFailedBackgroundLoadChangesAndHoldsNothing) {
    UIImg& image = AddBackgroundImage();
    image.SetSprite("Large");
    // Returns to the picture that is still on show while Large is loading. The late result must
    // neither replace it nor stay held.
    image.SetSprite("Small");
    FinishBackgroundLoads();
    EXPECT_FALSE(IsHeld("Large"));

    // The second round shows that a failed path is tried and reported again, not remembered as the
    // current one.
    for (int attempt = 0; attempt < 2; ++attempt) {
        game.said.clear();
        image.SetSprite("Missing");
        FinishBackgroundLoads();
        EXPECT_TRUE(game.Said("Img can't show Missing"));
    }
    EXPECT_TRUE(IsHeld("Small"));
    EXPECT_EQ(WidthShown(image), 2);

    image.SetSprite("Large");
    // The image is gone before its load ends, so the finished load must not keep the bundle held.
    engine::GameObject::DestroyImmediate(&image.Owner());
    FinishBackgroundLoads();
    EXPECT_FALSE(IsHeld("Large"));
}

TEST_F(Pictures, APhotoInAReusedCellGivesWayToTheCellsOwnPicture) {
    const auto photo = MakeShared<engine::Texture2D>(16, 16);
    UIImg& image = Add<UIImg, Image>("Img");
    auto& raw = Add<UIRawImg, engine::RawImage>("RawImg");
    image.SetSprite("Small");
    raw.SetTexture2D("Small");
    image.SetTexture2D(photo);
    raw.SetTexture(photo);
    EXPECT_EQ(WidthShown(image) + raw.GetImgWidht(), 32);
    // The path is the one used before the photo. The component must notice that something else is
    // on show, or the photo's 16 would remain instead of 2.
    image.SetSprite("Small");
    raw.SetTexture2D("Small");
    EXPECT_EQ(WidthShown(image) + raw.GetImgWidht(), 4);
}

TEST_F(Pictures, ANewLanguageBringsItsOwnPictures) {
    Translation& translation = Translate("Small", "Large");
    UIImg& image = Add<UIImg, Image>("Img");
    for (const bool isTranslated : {false, true, false}) {
        translation.isOn = isTranslated;
        image.SetSprite("Small");
        EXPECT_EQ(WidthShown(image), isTranslated ? 8 : 2);
        EXPECT_EQ(IsHeld("Large"), isTranslated);
    }
}

TEST_F(Pictures, ARawImageShowsATextureOrASpritesTexture) {
    auto& image = Add<UIRawImg, engine::RawImage>("RawImg");
    image.SetTexture2D("Small");
    EXPECT_EQ(image.GetImgWidht(), 2);
    // From here the path is loaded as a sprite and the sprite's texture is shown. The native size
    // is then Large's 8 by 4.
    image.isTexture = false;
    image.SetTexture2D("Large");
    image.SetNativeSize();
    EXPECT_EQ(image.Rect().SizeDelta(), (engine::Vector2{8, 4}));
    image.SetTexture2D("Missing");
    // A failed load leaves this component without a picture, unlike the background load of
    // `UIImg`, which keeps the old one.
    EXPECT_EQ(image.GetImgWidht(), 0);
}

TEST_F(Pictures, ASoftMaskPicksUpNewCellsAndGivesThemBackOnRelease) {
    auto& mask = Add<UISoftMask>("SoftMask");
    const auto addImage = [](engine::GameObject& parent) -> Image& {
        return engine::TestCanvas::Add("Img", parent, {}).AddComponent<Image>();
    };
    Image& list = addImage(mask.Owner());
    Image& clear = addImage(mask.Owner());
    clear.SetColor(engine::Color::clear);
    engine::TestCanvas::Add("Area", mask.Owner(), {}).AddComponent<UIEmpty4Raycast>();
    mask.SetAllChildImg();
    // Of the three children just the first is collected; the fully transparent image and the
    // raycast area are left out.
    ASSERT_EQ(mask.staticMaskableList.size(), 1u);

    mask.materialPath = "Glow";
    // Images added below this transform later, such as `cell`, are picked up by the next
    // `MaskAllManaged`.
    mask.dynamicMaskableList = {list.GetTransform()};
    mask.LoadDefaultRes();
    Image& cell = addImage(list.Owner());
    mask.MaskAllManaged();
    ASSERT_TRUE(cell.GetMaterial());
    EXPECT_EQ(cell.GetMaterial()->GetVector("_SoftMask_Rect"), (engine::Vector4{0, 0, 200, 100}));

    place.width = 300;
    auto& other = Add<UISoftMask>("Other");
    other.materialPath = "Glow";
    other.LoadDefaultRes();
    // Both masks load the same material path but differ in width, 200 and 300. The cell must keep
    // its own mask's values, so the second mask may not write to a shared material.
    EXPECT_EQ(cell.GetMaterial()->GetVector("_SoftMask_Rect"), (engine::Vector4{0, 0, 200, 100}));
    cell.GetTransform().SetParent(&other.GetTransform());
    mask.MaskAllManaged();
    // Once the cell has moved out of the list, the mask takes its material back from it.
    EXPECT_FALSE(cell.GetMaterial());
    cell.GetTransform().SetParent(&list.GetTransform());
    mask.MaskAllManaged();

    mask.SetAnchoredPositionX(5);
    EXPECT_TRUE(mask.RectHasChanged());
    // Asking also resets the answer, so one change is reported once.
    EXPECT_FALSE(mask.RectHasChanged());
    mask.ReleaseRes();
    EXPECT_FALSE(cell.GetMaterial() || list.GetMaterial());
}

TEST_F(Pictures, APanelSoundKeepsOneCopyOfItsTemplateUntilReleased) {
    auto& sound = Add<UISound>("Sound");
    sound.resPath = "Click";
    sound.LoadDefaultRes();
    const Ref source = sound.Owner().GetComponentInChildren<engine::AudioSource>();
    // The second load must keep the first copy: `source` points to it and is expected to play
    // below.
    sound.LoadDefaultRes();
    game.app.Frame();
    sound.Stop();
    sound.Play();
    EXPECT_TRUE(source->IsPlaying());
    sound.ReleaseRes();
    // Playing after the release must not bring the template back.
    sound.Play();
    game.app.Frame();
    EXPECT_EQ(sound.GetTransform().ChildCount(), 0);
}

TEST_F(Pictures, ABlurredBackgroundHidesUntilItsPictureIsTaken) {
    GameSetting::Instance().isBlurWithRTEnabled = true;
    CBus::Instance().RegManager(Make<UIManager>());
    UIImg_Blur& image = Add<UIImg_Blur, Image>("Blur");
    EXPECT_TRUE(image.Img()->IsEnabled()) << "without a camera it stays a plain image";
    EXPECT_EQ(image.Rect().SizeDelta(), (engine::Vector2{200, 100}));

    engine::GameObject& camera = engine::GameObject::Create("UICamera");
    camera.AddComponent<engine::Camera>();
    camera.AddComponent<BlurBehaviour>();
    // Hiding and showing the image makes it look for the camera again, which now exists.
    image.Owner().SetActive(false);
    image.Owner().SetActive(true);
    EXPECT_FALSE(image.Img()->IsEnabled());
    // With a camera the image grows from its own 200 by 100 to the size of the canvas, and it
    // stays hidden until a frame has supplied the picture.
    EXPECT_EQ(image.Rect().SizeDelta(), canvas.Root().GetComponent<engine::RectTransform>()->SizeDelta());
    game.app.Frame();
    EXPECT_TRUE(image.Img()->IsEnabled());
    EXPECT_EQ(image.Img()->GetMaterial()->MainTexture()->name, "RT_Blur");

    image.Owner().SetActive(false);
    image.Owner().SetActive(true);
    // Two images now wait for a picture in the same frame, and the second request must not leave
    // the first one hidden.
    Add<UIImg_Blur, Image>("Second");
    game.app.Frame();
    EXPECT_TRUE(image.Img()->IsEnabled()) << "two panels may open at once";
}

}  // namespace
}  // namespace rail::ui
