/*
 * Drives the startup dialogs through their buttons and judges them by which objects can be found
 * and which callbacks ran. The tips tests share a fixture that instantiates a small hand-made
 * prefab, while the agreement test loads the real prefab and its art from the content folder.
 * Buttons are looked up by name at each press, so a test can only press what the previous step
 * left on show.
 */
#include <gtest/gtest.h>

#include "engine/platform/outside_calls.h"
#include "engine/ui/selectable.h"
#include "tests/ui/panel_game.h"
#include "ui/startup/tips_view.h"
#include "ui/startup/ui_user_agreement.h"

namespace rail::ui {
namespace {

using engine::GameObject;

std::string PlainButton(std::string_view name) {
    return Node(name, {"Engine.Button"}, {Node("Txt_", {"Engine.Label"})});
}

// A name that Find cannot return counts as hidden, so a misspelt name would also satisfy an
// EXPECT_FALSE.
bool IsShown(std::string_view path) { return GameObject::Find(path) != nullptr; }

// Notifies onClick directly, without pointer input, so whatever blocks raycasts has no effect on
// these presses.
void Press(std::string_view path, int times = 1) {
    while (times-- > 0) Ref(GameObject::Find(path))->GetComponent<engine::Button>()->onClick.Notify();
}

class StartupDialog : public testing::Test {
protected:
    // The body runs after the member initializers, so this frame passes with the dialog already
    // instantiated.
    StartupDialog() { game.app.Frames(1); }

    PanelGame game{
        {{"Tips.prefab",
          Node("Tips", {"TipsView"},
               {Node("Dialog", {},
                     {PlainButton("Btn_BG_Cancel"), PlainButton("Btn_Cancel"), PlainButton("Btn_Confirm"),
                      PlainButton("Btn_Confirm_Only"),
                      Node("Img_BG", {}, {Node("Txt_", {"Engine.Label"}), Node("Txt_5G", {"Engine.Label"})})}),
                Node("Parent", {}, {Node("Touch", {}, {PlainButton("Button_Left"), PlainButton("Button_Right")})})})}}};
    // Has to be declared after game, whose resources supply the prefab.
    GameObject& object = GameObject::Instantiate(*game.resources().GetRes<GameObject>("Tips", "test"));
};

TEST_F(StartupDialog, EachFormReplacesTheLastAndACallbackMayShowTheNext) {
    TipsView& view = *TipsView::Current();
    std::string calls;
    view.Tips(
        "Old", "Yes", "No", [&] { calls += "old "; }, nullptr, true);
    engine::Application::Get().networkReachability = engine::NetworkReachability::Carrier;
    // Opens the next form from inside the confirm callback of the current one. That form must
    // still be showing after the press, so closing the old one may not undo it.
    const auto retry = [&] { view.OnlyConfirmTips("Failed", "OK", [&] { calls += "ok "; }); };
    view.DownloadingTips("Download?", "Mobile data", "Yes", "No", retry, nullptr, false);
    EXPECT_TRUE(IsShown("Txt_5G"));
    EXPECT_FALSE(IsShown("Btn_BG_Cancel"));
    Press("Btn_Confirm");
    EXPECT_FALSE(IsShown("Txt_5G") || IsShown("Btn_Cancel"));
    Press("Btn_Confirm_Only");
    // The first form's callback is absent because the second form replaced it before any press.
    EXPECT_EQ(calls, "ok ");
    EXPECT_FALSE(IsShown("Dialog"));
}

TEST_F(StartupDialog, OnlyTheExactGestureOpensTheConsole) {
    int opened = 0;
    const auto previous = std::exchange(ConsoleGesture::openConsole, [&] { ++opened; });
    // Counts alternate between left and right, starting with left. 7 then 12 opens the console, 8
    // left taps spoil it, and 7, 5, 1, 12 fails although 12 right taps come last; 24 right taps
    // still open it just once.
    for (const auto& [taps, expected] :
         {std::pair{std::vector{7, 12}, 1}, {{8, 12}, 0}, {{7, 5, 1, 12}, 0}, {{7, 24}, 1}}) {
        opened = 0;
        for (std::size_t i = 0; i < taps.size(); ++i) Press(i % 2 == 0 ? "Button_Left" : "Button_Right", taps[i]);
        EXPECT_EQ(opened, expected) << testing::PrintToString(taps);
    }
    // The hook is static and the lambda refers to the local counter, so it must not outlive this
    // test.
    ConsoleGesture::openConsole = previous;
}

TEST(UIUserAgreement, LinksRefusesAndAccepts) {
    PackedGame::Sources files;
    for (const std::string file : {"UserAgreement/UserAgreement.prefab", "Look/Night.png", "Look/Panel.asset",
                                   "Look/PanelShape.png", "Look/Button.asset", "Look/ButtonShape.png"}) {
        files[file] = engine::Files::Read("content/GameRes/Res/OriginPack/UI/" + file);
    }
    PanelGame game(files);
    GameSetting::Instance().privacyPolicyURL = "https://rail.example/privacy";
    int accepted = 0;
    GameObject::Instantiate(*game.resources().GetRes<GameObject>("UserAgreement/UserAgreement", "test"))
        .AddComponent<UIUserAgreement>()
        .Init({.FuncConfirm = [&] { ++accepted; }});
    EXPECT_FALSE(IsShown("Btn_Exit"));
    Press("Btn_Policy");
    EXPECT_EQ(engine::OutsideCalls::Get().Calls().back().values[0].TextView(), "https://rail.example/privacy");
    // Refusing and then reading again must lead back to the first state, with Btn_Exit hidden and
    // Btn_Accept still usable.
    Press("Btn_Confuse");
    Press("Btn_ReadAgain");
    EXPECT_FALSE(IsShown("Btn_Exit"));
    Press("Btn_Accept");
    EXPECT_EQ(accepted, 1);
}

}  // namespace
}  // namespace rail::ui
