/*
 * Loads skeleton figures from small JSON assets and checks which motion plays, which bundles are
 * held and when callbacks run. `AddCat` gives most tests a loaded figure; they then change its
 * asset, action, colour or visibility, let frames pass and read the result through `Playing`,
 * `IsHeld` or the notes. Two kinds of component behave differently in time: `UISpineAnimation`
 * needs frames after `SetData`, while the canvas figures play the requested motion at once.
 * Requests that arrive in the middle of a load, or after an asset was released, are the main
 * concern.
 */
#include "engine/render/graphics.h"
#include "engine/render/sorting_group.h"
#include "tests/ui/components/component_game.h"
#include "ui/components/ui_spine.h"
#include "ui/components/ui_spine_animation.h"
#include "ui/panels/ui_prefab.h"

namespace rail::ui {
namespace {

using engine::MeshRenderer;
using engine::SkeletonGraphic;

// The order, lengths and box size matter to the tests: idle comes first and plays when no name is
// given, a length of 0.5 sets how many frames a motion needs, and the 700 by 100 box decides the
// texture size.
constexpr const char* catSkeleton = R"({"class": "Engine.SkeletonData", "bones": [{"name": "body", "parent": ""}],
    "slots": [{"name": "fur", "bone": "body", "attachment": "fur"}],
    "skins": [{"name": "default", "entries": [{"slot": 0, "name": "fur", "attachment": {"size": [700, 100]}}]}],
    "motions": [{"name": "idle", "length": 0.5}, {"name": "wave", "length": 0.5}, {"name": "bow", "length": 0.5},
                {"name": "blink"}]})";  // a single frame

// The figure and its effect are siblings. The language test counts these two children to recognise
// the template.
constexpr const char* catWithEffects = R"({"name": "Stage", "children": [
    {"name": "Cat", "components": [{"class": "Engine.MeshRenderer"},
                                   {"class": "Engine.SkeletonAnimation", "skeletonData": {"asset": "Cat.asset"}}]},
    {"name": "Cat_effect", "components": [{"class": "Engine.SortingGroup"}]}]})";

class Figures : public ComponentTest {
protected:
    // Cat and Dog have the same contents, so tests tell them apart by path and by which bundle is
    // held, not by what they play.
    Figures()
        : ComponentTest({{"Cat.asset", catSkeleton},
                         {"Dog.asset", catSkeleton},
                         {"Stage.prefab", catWithEffects},
                         {"Empty.prefab", R"({"name": "Empty"})"},
                         {"Shader/Spine/RenderQuadShader.shader", "{}"}}) {}

    UISpineAnimation& AddCat(const std::function<void(UISpineAnimation&)>& setUp = {}) {
        auto& figure = Add<UISpineAnimation, MeshRenderer, engine::SkeletonAnimation>("Cat", setUp);
        figure.SetData("Cat", "", true);
        // `SetData` doesn't finish at once on this component; these frames let the first motion
        // start before the test goes on.
        game.app.Frames(3);
        return figure;
    }
    // Returns an empty string both when the skeleton isn't valid and when nothing plays on track
    // 0.
    static std::string Playing(engine::SkeletonPlayer& skeleton) {
        const auto entry = skeleton.IsValid() ? skeleton.Tracks().Current(0) : nullptr;
        return entry ? entry->motion->name.Str() : "";
    }
    static std::string Playing(UISpineAnimation& figure) { return Playing(figure.skeletonAnimation()->player); }
};

TEST_F(Figures, TheLastAnimationRequestedWhileLoadingPlays) {
    UISpineAnimation& figure = AddCat();
    EXPECT_EQ(Playing(figure), "idle");
    figure.SetData("Cat", "wave", true);
    // The skeleton has no motion of this name, and idle plays rather than the wave requested just
    // before.
    figure.SetAction("fly");
    EXPECT_EQ(Playing(figure), "idle");

    figure.SetData("Dog", "wave", true);
    // One step leaves the load unfinished, so the next action arrives in the middle of it and must
    // win over the wave given to `SetData`.
    game.app.Step();
    figure.SetAction("bow");
    game.app.Frames(2);
    EXPECT_EQ(Playing(figure), "bow");
    EXPECT_FALSE(IsHeld("Cat"));
}

TEST_F(Figures, ABackgroundLoadBringsTheNewSkeletonAndWhatWasAskedOfIt) {
    UISpineAnimation& figure = AddCat();
    figure.isLoadResAsync = true;
    figure.SetData("Dog", "wave", true);
    // The old skeleton stays in use, and its path is still reported, until the new one has
    // arrived.
    EXPECT_EQ(figure.CurrentResPath(), "Cat");
    FinishBackgroundLoads();
    EXPECT_EQ(figure.CurrentResPath(), "Dog");
    EXPECT_EQ(Playing(figure), "wave");

    // The second path has no asset. The action and its callback must then still run, on the
    // skeleton that is already shown.
    for (const char* path : {"Cat", "Missing"}) {
        figure.SetData(path, "wave", true);
        figure.SetAction("bow", false, true, [&] { Note("bowed"); });
        FinishBackgroundLoads();
        EXPECT_EQ(Playing(figure), "bow") << path;
        game.app.Frames(60);
        EXPECT_EQ(TakeNotes(), "bowed ") << path;
    }
}

TEST_F(Figures, ClothesThatArePutOnWhileTheFigureLoadsStayOn) {
    UISpineAnimation& figure = AddCat();
    figure.SetData("Dog", "", true);
    // The clothes are requested before Dog has loaded, so they have to be kept and put on the new
    // skeleton. Otherwise its skin would still be the one named default.
    figure.ChangeSkin(R"({"1": [{"resPath": "Coats", "skinPath": "red"}]})", "");
    game.app.Frames(3);
    EXPECT_EQ(figure.skeletonAnimation()->player.GetSkeleton().GetSkin()->name, "custom");
}

TEST_F(Figures, CompletionCallbacksRunOnceAndCanBeChained) {
    UISpineAnimation& figure = AddCat();
    // The outer callback sets a new callback while it is running, so clearing the old one must not
    // wipe out the new one.
    figure.SetAction("wave", false, true, [&] { figure.SetAction("bow", false, true, [&] { Note("bowed"); }); });
    game.app.Frames(120);
    EXPECT_EQ(TakeNotes(), "bowed ");
    figure.SetAction("wave", false, true, [&] {
        Note("waved");
        figure.SetAction("idle");
    });
    // Enough frames for idle to run through several times. A callback left behind by the wave
    // would be noted again.
    game.app.Frames(150);
    figure.SetData("Dog", "", true);
    game.app.Frames(60);
    EXPECT_EQ(TakeNotes(), "waved ") << "not after each loop, nor for the next skeleton";

    EXPECT_TRUE(figure.SetClickAction("wave", [&] { Note("first"); }));
    // A tap is refused while the previous one still plays, and its callback is dropped: the notes
    // below hold just the first.
    EXPECT_FALSE(figure.SetClickAction("bow", [&] { Note("second"); }));
    game.app.Frames(40);
    EXPECT_TRUE(figure.SetClickAction("bow", {}));
    EXPECT_EQ(TakeNotes(), "first ");
    figure.StopAction();
    game.app.Frames(2);
    // This motion has no length, yet it must still count as completed, or its callback would not
    // run and later taps would stay refused.
    EXPECT_TRUE(figure.SetClickAction("blink", [&] { Note("blinked"); })) << "an interrupted tap is over";
    game.app.Frames(2);
    EXPECT_TRUE(figure.SetClickAction("bow", {}));
    EXPECT_EQ(TakeNotes(), "blinked ");
}

TEST_F(Figures, AFadeOutEndsTransparent) {
    UISpineAnimation& figure = AddCat();
    const auto alpha = [&] { return figure.GetComponent<MeshRenderer>()->GetPropertyBlock().GetColor("_Color").a; };
    figure.SetColorFadeOut();
    // Half of the fade takes 25 steps, so alpha is 0.5 here and reaches 0 after 25 more.
    for (int i = 0; i < 25; ++i) game.app.Step();
    EXPECT_NEAR(alpha(), 0.5f, 0.001f);
    EXPECT_FALSE(figure.GetTweenStatus());
    game.app.Frames(25);
    EXPECT_EQ(alpha(), 0);
    EXPECT_TRUE(figure.GetTweenStatus());
}

TEST_F(Figures, ATranslucentFigureIsShownThroughATextureThatIsGivenBack) {
    auto& camera = engine::GameObject::Create("Camera").AddComponent<engine::Camera>();
    camera.orthographic = true;
    camera.orthographicSize = 300;
    UISpineAnimation& figure = AddCat([&](UISpineAnimation& made) {
        made.useSpine2RawImg = true;
        made.maxRenderTextureSize = 512;
        made.targetCamera = camera;
    });
    const auto& renderer = *figure.GetComponent<MeshRenderer>();
    // Returns whether the mesh itself is switched off, which is the sign that the figure is being
    // shown through the texture.
    const auto fadeTo = [&](float alpha) {
        figure.SetColor(engine::Color{1, 1, 1, alpha});
        game.app.Frames(3);
        return renderer.forceOff;
    };
    // The switch lies just below 0.95: that value still draws the mesh directly, and 0.949 uses
    // the texture.
    EXPECT_FALSE(fadeTo(0.95f));
    ASSERT_TRUE(fadeTo(0.949f));
    // Kept as a `Ref` so that the end of the test can see that the quad was destroyed together
    // with its figure.
    const Ref quad = figure.Quad();
    const auto material = quad->GetComponent<MeshRenderer>()->SharedMaterial();
    EXPECT_EQ(material->MainColor().a, 0.949f);
    // The box is 700 wide, so the cap of 512 applies. In proportion the height would be about 73,
    // and 128 is the next power of two.
    EXPECT_EQ(material->MainTexture()->Width(), 512);
    EXPECT_EQ(material->MainTexture()->Height(), 128);
    // The smaller texture must not shrink the figure: the quad keeps the full width of 700.
    EXPECT_NEAR(quad->GetComponent<MeshRenderer>()->GetBounds().Size().x, 700, 0.1f);

    EXPECT_FALSE(fadeTo(1));
    EXPECT_EQ(engine::Graphics::Get().TemporariesInUse(), 0);
    fadeTo(0.5f);
    engine::GameObject::Destroy(&figure.Owner());
    // `Destroy` doesn't take effect at once, so frames must pass before the texture and the quad
    // are checked.
    game.app.Frames(2);
    EXPECT_EQ(engine::Graphics::Get().TemporariesInUse(), 0);
    EXPECT_FALSE(quad);
}

TEST_F(Figures, ATemplatesEffectsSortJustAboveItsFigure) {
    auto& stage = Add<UISpineSecondMode>("Stage");
    stage.BaseOrder = 10;
    // The order is set before the template exists and must be applied to it later: 10 + 5 puts the
    // figure at 15 and its effects at 16.
    stage.SetOrder(5);
    stage.SetPrefab("Stage");
    // Asking for the same template again must not add a second copy; the child count below checks
    // this.
    stage.SetPrefab("Stage");
    stage.SetActiveAllEffects(false);
    game.app.Frames(3);
    ASSERT_EQ(stage.GetTransform().ChildCount(), 1);
    EXPECT_EQ(Playing(stage), "idle");
    EXPECT_EQ(stage.Owner().GetComponentInChildren<MeshRenderer>()->sortingOrder, 15);
    // Inactive objects are included because the effects were switched off above and would not be
    // found otherwise.
    const auto* effects = stage.Owner().GetComponentInChildren<engine::SortingGroup>(engine::Inactive::Include);
    EXPECT_EQ(effects->sortingOrder, 16);
    EXPECT_FALSE(effects->Owner().IsActiveSelf());
    panel.ReleaseGCKey();
    EXPECT_FALSE(IsHeld("Stage", ResType::Prefab));
    stage.SetPrefab("Empty");
    EXPECT_TRUE(game.Said("Stage can't show Empty: the template has no figure"));
}

TEST_F(Figures, CanvasFiguresHoldTheirSkeletonOnlyWhileEnabled) {
    auto& figure = Add<UISpine, SkeletonGraphic>("Spine", [](UISpine& made) {
        made.loadFormat = LoadFormat::Node;
        made.resPath = "Cat";
    });
    auto& node = Add<UISpineNode, SkeletonGraphic>("SpineNode", [](UISpineNode& made) { made.resPath = "Dog"; });
    // Shown, hidden and shown again: hiding must let both bundles go, and showing must load them
    // once more.
    for (const bool isActive : {true, false, true}) {
        figure.SetActive(isActive);
        node.SetActive(isActive);
        game.app.Frames(2);
        EXPECT_EQ(IsHeld("Cat"), isActive);
        EXPECT_EQ(IsHeld("Dog"), isActive);
    }
    EXPECT_EQ(Playing(figure.skeletonGraphic()->player), "idle");
    figure.SetData("Cat", "wave");
    node.SetData("Dog", "bow");
    EXPECT_EQ(Playing(figure.skeletonGraphic()->player), "wave");
    EXPECT_EQ(Playing(node.skeletonGraphic()->player), "bow");

    node.SetDataAsync("Cat", "");
    // Hides the node before the load can finish. The late result must be dropped, which leaves the
    // path empty.
    node.SetActive(false);
    game.app.Frames(2);
    EXPECT_EQ(node.CurrentResPath(), "") << "a load must not finish after the node is hidden";
}

TEST_F(Figures, StandStillOnceTheirAssetIsUnloadedAndMoveWhenItComesBack) {
    auto& spine = Add<UISpine, SkeletonGraphic>("Spine");
    spine.SetData("Cat", "wave");
    UISpineAnimation& figure = AddCat();
    panel.ReleaseGCKey();
    EXPECT_FALSE(IsHeld("Cat"));
    spine.SetAction("bow");
    figure.SetAction("bow");
    game.app.Frames(2);
    // The joined string is empty only if neither figure plays anything.
    EXPECT_EQ(Playing(spine.skeletonGraphic()->player) + Playing(figure), "");
    // The path is the same as before, but the asset is gone, so this call must not be skipped as
    // unchanged.
    spine.SetData("Cat", "wave");
    figure.SetData("Cat", "wave", true);
    game.app.Frames(3);
    EXPECT_EQ(Playing(spine.skeletonGraphic()->player) + Playing(figure), "wavewave");
}

TEST_F(Figures, ANewLanguageBringsItsOwnFiguresAndTemplates) {
    Translation& translation = Translate("Cat", "Dog");
    auto& node = Add<UISpineNode, SkeletonGraphic>("SpineNode");
    // The requested path stays the same throughout, so the component has to look up the
    // translation on each call. Going back also releases Dog.
    for (const bool isTranslated : {false, true, false}) {
        translation.isOn = isTranslated;
        node.SetData("Cat", "wave");
        EXPECT_EQ(IsHeld("Dog"), isTranslated);
    }

    translation.original = "Stage";
    translation.translated.path = "Empty";
    auto& holder = Add<UIPrefab>("Prefab");
    for (const bool isTranslated : {false, true, false}) {
        translation.isOn = isTranslated;
        holder.SetData("Stage");
        // Stage has two children and Empty has none. The old copy must be gone, or index 0 would
        // still be Stage.
        EXPECT_EQ(holder.GetTransform().GetChild(0).ChildCount(), isTranslated ? 0 : 2);
    }
}

}  // namespace
}  // namespace rail::ui
