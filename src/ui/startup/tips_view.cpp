/*
 * Fills one dialog with the texts and callbacks it is given, and counts taps on two zones to open
 * the console. Each kind of dialog starts with Show, which resets what an earlier call left
 * visible, and then calls ShowButton for the buttons it needs. DownloadingTips builds on Tips and
 * adds a note. Start makes the view available through Current() and attaches the gesture.
 */
#include "ui/startup/tips_view.h"

#include <memory>
#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "engine/platform/application.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "ui/startup/plain_controls.h"

namespace rail::ui {

using engine::Transform;

namespace {

constexpr int consoleLeftTaps = 7;
constexpr int consoleRightTaps = 12;
constexpr std::string_view networkNotePath = "Img_BG/Txt_5G";

void DressDialogButton(const Transform& button, const String& caption, bool isDownloading) {
    SetPartText(button, "Txt_", caption);
    // Child 0 is active outside a download and child 1 during one. The caption is passed over, so
    // it stays visible even if it is among these two.
    for (int face = 0; face < 2 && face < button.ChildCount(); ++face) {
        engine::GameObject& child = button.GetChild(face).Owner();
        if (child.name != "Txt_") child.SetActive((face == 1) == isDownloading);  // the faces are optional
    }
}

}  // namespace

void ConsoleGesture::Attach(const Transform& zones) {
    // Both handlers share this object, which keeps the two counts alive for as long as either
    // handler exists.
    const auto gesture = std::make_shared<ConsoleGesture>();
    SetPartClick(zones, "Button_Left", [gesture] { gesture->TapLeft(); });
    SetPartClick(zones, "Button_Right", [gesture] { gesture->TapRight(); });
}

void ConsoleGesture::TapLeft() {
    ++_leftCount;
    _rightCount = 0;
}

void ConsoleGesture::TapRight() {
    // The count must match exactly: 7 left taps arm the gesture and an eighth disarms it, even in
    // the middle of the right taps. The next right tap then clears both counts.
    const bool isArmed = _leftCount == consoleLeftTaps;
    // While armed, the first 11 right taps return here, and the 12th goes on to clear the counts
    // and open the console.
    if (isArmed && ++_rightCount < consoleRightTaps) return;
    _leftCount = _rightCount = 0;
    if (isArmed && openConsole) openConsole();
}

void TipsView::Start() {
    _current = this;
    ConsoleGesture::Attach(RequirePart(GetTransform(), "Parent/Touch"));
}

void TipsView::Tips(const String& context, const String& confirm, const String& cancel, Callback configCB,
                    Callback cancelCB, bool isActiveCancelBG, bool isDownloading) {
    HOT_PATCH(TipsView, Tips, context, confirm, cancel, configCB, cancelCB, isActiveCancelBG, isDownloading);
    Show(context);
    DressDialogButton(ShowButton("Btn_Confirm", std::move(configCB)), confirm, isDownloading);
    // The callback is copied here, because the background button may need it too.
    DressDialogButton(ShowButton("Btn_Cancel", cancelCB), cancel, isDownloading);
    if (isActiveCancelBG) ShowButton("Btn_BG_Cancel", std::move(cancelCB));
}

void TipsView::OnlyConfirmTips(const String& context, const String& confirm, Callback confirmCB, bool isDownloading) {
    HOT_PATCH(TipsView, OnlyConfirmTips, context, confirm, confirmCB, isDownloading);
    Show(context);
    SetPartText(ShowButton("Btn_Confirm_Only", std::move(confirmCB)), "Txt_", confirm);
}

void TipsView::DownloadingTips(const String& content, const String& tips, const String& confirm, const String& cancel,
                               Callback configCB, Callback cancelCB, bool isActiveCancelBG) {
    HOT_PATCH(TipsView, DownloadingTips, content, tips, confirm, cancel, configCB, cancelCB, isActiveCancelBG);
    // Tips goes first, because its call to Show hides the note that is switched on below.
    Tips(content, confirm, cancel, std::move(configCB), std::move(cancelCB), isActiveCancelBG);
    const Transform* note = Dialog().Find(networkNotePath);
    if (note == nullptr || engine::Application::Get().networkReachability != engine::NetworkReachability::Carrier)
        return;
    note->Owner().SetActive(true);
    SetPartText(Dialog(), networkNotePath, tips);
}

// The dialog is found by position, so it must stay the first child.
Transform& TipsView::Dialog() const { return GetTransform().GetChild(0); }

void TipsView::Show(const String& message) {
    const Transform& dialog = Dialog();
    dialog.Owner().SetActive(true);
    for (const char* button : {"Btn_Confirm", "Btn_Cancel", "Btn_BG_Cancel", "Btn_Confirm_Only"})
        RequirePart(dialog, button).Owner().SetActive(false);
    // Unlike the buttons, the note may be absent from the template.
    if (const Transform* note = dialog.Find(networkNotePath)) note->Owner().SetActive(false);
    SetPartText(dialog, "Img_BG/Txt_", message);
}

Transform& TipsView::ShowButton(std::string_view name, Callback onClick) {
    // Hiding comes first, so that a retry that fails at once can show the dialog again.
    SetPartClick(Dialog(), name, [dialog = Ref(Dialog().Owner()), callback = std::move(onClick)] {
        dialog->SetActive(false);
        // A button without a callback only closes the dialog.
        if (callback) callback();
    });
    Transform& button = RequirePart(Dialog(), name);
    button.Owner().SetActive(true);
    return button;
}

}  // namespace rail::ui
