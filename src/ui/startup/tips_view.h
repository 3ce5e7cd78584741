#pragma once

#include <functional>
#include <string_view>

#include "base/object/ref.h"
#include "base/text/string.h"
#include "engine/scene/behaviour.h"

namespace rail::ui {

// The hidden way into the developer console: 7 taps on a left zone, then 12 on a right one.
class ConsoleGesture {
public:
    static inline std::function<void()> openConsole;  // set by the application

    // Listens to the buttons "Button_Left" and "Button_Right" below `zones`.
    static void Attach(const engine::Transform& zones);

private:
    void TapLeft();
    void TapRight();

    int _leftCount = 0;
    int _rightCount = 0;
};

// The hot update's dialog. Each button hides it and then runs its callback.
class TipsView final : public engine::Behaviour {
public:
    using Callback = std::function<void()>;

    static TipsView* Current() { return _current.Get(); }  // the one that started last, or null

    // `isActiveCancelBG` makes a tap beside the dialog cancel. `isDownloading` selects the buttons' second faces.
    void Tips(const String& context, const String& confirm, const String& cancel, Callback configCB, Callback cancelCB,
              bool isActiveCancelBG = false, bool isDownloading = false);
    void OnlyConfirmTips(const String& context, const String& confirm, Callback confirmCB, bool isDownloading = false);
    // `tips` is a note that is shown only on a mobile data network.
    void DownloadingTips(const String& content, const String& tips, const String& confirm, const String& cancel,
                         Callback configCB, Callback cancelCB, bool isActiveCancelBG);

protected:
    void Start() override;

private:
    engine::Transform& Dialog() const;
    void Show(const String& message);  // with all buttons hidden
    engine::Transform& ShowButton(std::string_view name, Callback onClick);

    static inline Ref<TipsView> _current;
};

}  // namespace rail::ui
