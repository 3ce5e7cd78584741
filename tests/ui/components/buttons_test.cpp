/*
 * Plays pointer input on buttons and drag surfaces and compares the Lua handler calls that follow
 * with an expected string. A test adds a component, registers handlers under names made of the
 * object's name and the event, moves the pointer and reads the notes, which also empties them for
 * the next step. An event without a registered handler leaves no note.
 */
#include "engine/media/audio.h"
#include "engine/ui/scroll_view.h"
#include "tests/ui/components/component_game.h"
#include "ui/components/ui_btn.h"
#include "ui/components/ui_drag.h"

namespace rail::ui {
namespace {

using engine::Image;

class Buttons : public ComponentTest {
protected:
    UIBtn& AddButton() {
        Handle({"Btn_Click", "Btn_LongPress", "Btn_MoveEnter", "Btn_MoveExit"});
        return Add<UIBtn, Image, ButtonExtension>("Btn", [](UIBtn& button) {
            button.IsCanLongPress = true;
            // Tests wait `Frames(6)` to get past this interval, so the numbers must change
            // together.
            button.ClickIntervalFrame = 6;
            button.soundId = clickSound;
        });
    }
    static int SoundsPlaying() {
        int playing = 0;
        for (auto* source : engine::GameObject::FindAll(ClassIn(slotOf<engine::AudioSource>))) {
            playing += static_cast<engine::AudioSource*>(source)->IsPlaying();
        }
        return playing;
    }

    // The default `place` spans x 100 to 300 and y 100 to 200, so `on` is inside it and `off` is
    // not.
    const engine::Vector2 on{110, 110}, off{500, 500};
};

TEST_F(Buttons, ClicksWithinTheIntervalCountOnce) {
    AddButton().SetClickParam("7");
    player.Click(on).Click(on);
    EXPECT_EQ(TakeNotes(), "Btn_Click:7 ");
    game.app.Frames(6);
    player.Click(on);
    EXPECT_EQ(TakeNotes(), "Btn_Click:7 ");
}

TEST_F(Buttons, ALongPressReplacesTheClickUnlessThePressIsInterrupted) {
    UIBtn& button = AddButton();
    // The interruption comes before the frames pass, so the long press can't have fired yet. The
    // six frames after the release clear the click interval for the next case.
    const auto hold = [&](int frames, const std::function<void()>& interrupt) {
        player.Press(on);
        interrupt();
        game.app.Frames(frames);
        player.Release();
        game.app.Frames(6);
        return TakeNotes();
    };
    EXPECT_EQ(hold(60, [] {}), "Btn_LongPress ");
    EXPECT_EQ(hold(60, [&] { player.Move(off).Move(on); }), "Btn_Click ");
    const auto hideAndShow = [&] {
        button.SetActive(false);
        player.Release();
        button.SetActive(true);
    };
    // The pointer is released while the button is hidden, so neither a click nor a long press may
    // follow.
    EXPECT_EQ(hold(60, hideAndShow), "");
}

TEST_F(Buttons, ARefusedClickStillSounds) {
    UIBtn& button = AddButton();
    button.SetBtnInteractable(false);
    button.BtnClick();
    EXPECT_EQ(SoundsPlaying(), 1);
    button.SetBtnInteractable(true);
    CBus::Instance().Get<PanelGuide>().SetForbidBtnClick(true);
    button.BtnClick();
    EXPECT_EQ(TakeNotes(), "");
}

TEST_F(Buttons, AButtonWhoseSoundIsUnknownStillWorks) {
    AddButton().soundId = 30009999;
    player.Click(on);
    EXPECT_EQ(TakeNotes(), "Btn_Click ");
    EXPECT_TRUE(game.Said("30009999"));
}

TEST_F(Buttons, ATutorialLetsOnlyTheAwaitedClickThrough) {
    UIBtn& button = AddButton();
    button.SetGuideState(true);
    button.GuideSuccessCallBack = [&] { Note("success"); };
    button.SetExtraBtnClick([&] { Note("extra"); });
    button.CurrFunction = "Btn_Other_Click";
    button.BtnClick();
    button.BtnLongPress();
    EXPECT_EQ(TakeNotes(), "");
    button.CurrFunction = "Btn_Click";
    button.BtnClick();
    // The string fixes the order: success callback, the guide's stop and next, the button's own
    // handler, then the extra callback.
    EXPECT_EQ(TakeNotes(), "success stop next Btn_Click extra ");
}

TEST_F(Buttons, AHandlerMayDestroyItsButton) {
    UIBtn& button = AddButton();
    // The owner is gone when this handler returns, so the click code must not touch the button
    // afterwards. The second click then finds nothing.
    button.SetClickFunction([](UIBtn* clicked, String) { engine::GameObject::DestroyImmediate(&clicked->Owner()); });
    game.said.clear();
    player.Click(on).Click(on);
    EXPECT_EQ(game.said, "");
    EXPECT_EQ(canvas.Root().GetTransform().ChildCount(), 0);
}

TEST_F(Buttons, AScrollViewKeepsADragUntilItClearlyCrossesTheAxis) {
    engine::GameObject& window = canvas.Add("List", {0, 0, 800, 600});
    engine::GameObject& content = engine::TestCanvas::Add("Content", window, {0, -600, 800, 1800});
    auto& view = window.AddComponent<engine::ScrollView>();
    view.content = content.GetComponent<engine::RectTransform>();
    view.horizontal = view.inertia = false;
    // `Add` reads `place` when it is called, so this must come first. The button covers the whole
    // content.
    place = {0, 0, 800, 1800};
    Add<UIButtonMultipleInOne, Image, ButtonMultipleInOneExtension>(
        "Btn", [](auto& button) { button.IsCanDrag = true; }, &content);
    Handle({"List_Content_Btn_OnDrag_MO", "List_Content_Btn_Click"});

    struct Case {
        engine::Vector2 movement;
        float scrolled;
        bool isTaken;
    };
    // Moving 3 across and 20 along scrolls by 20, 5 straight across does nothing, and 8 across
    // with 2 along goes to the button while the list stays put.
    for (const Case c : {Case{{3, 20}, 20, false}, Case{{5, 0}, 0, false}, Case{{8, 2}, 0, true}}) {
        const float before = view.content->AnchoredPosition().y;
        // The first move of 20 starts the drag and isn't part of the scrolled distance: the first
        // case scrolls by 20, not 40.
        player.Press({300, 280}).Move({300, 300}).Move(engine::Vector2{300, 300} + c.movement).Release();
        EXPECT_FLOAT_EQ(view.content->AnchoredPosition().y - before, c.scrolled);
        EXPECT_EQ(TakeNotes(), c.isTaken ? "List_Content_Btn_OnDrag_MO " : "");
    }
}

TEST_F(Buttons, ADragSurfaceReportsScreenPositionsOnlyWhenBound) {
    UIDrag& surface = Add<UIDrag, DragGraphicExtension>("Drag");
    Handle({"Drag_BeginDrag", "Drag_EndDrag"});
    std::vector<float> xs;
    surface.SetDragEvent({}, {}, [&](String, engine::Vector3 position) { xs.push_back(position.x); });
    player.Press(on).Move({150, 110}).Move({400, 110}).Release();
    EXPECT_EQ(TakeNotes(), "Drag_BeginDrag Drag_EndDrag ");

    // Without a handler table the drag callback stays silent too, so the second drag adds no third
    // value to `xs`.
    surface.SetViewFunction(nullptr);
    player.Press(on).Move({150, 110}).Release();
    EXPECT_EQ(xs, (std::vector<float>{150, 400}));
}

}  // namespace
}  // namespace rail::ui
