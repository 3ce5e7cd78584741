/*
 * Holds the desktop window to a ratio of width to height. While enabled, the component compares
 * the window with `Ratio` on each `Update` and corrects the height, leaving the width and the top
 * left corner alone. The helper's functions reach it through `GetInstance`, which needs a PC and a
 * component whose `Awake` has run.
 */
#include "core/platform/window_ratio.h"

#include <cmath>

#include "core/hotpatch/hot_patch.h"
#include "core/platform/platform_helper.h"
#include "engine/platform/player_prefs.h"
#include "engine/platform/window.h"
#include "engine/scene/game_object.h"

namespace rail {

namespace {

constexpr std::string_view ratioPreference = "Setting_Graphics_ResolutionRatio";
constexpr float defaultWindowRatio = 16.0f / 9;
constexpr float windowRatioTolerance = 0.01f;
// Well within the range of `int`, so that the cast of the height in `Update` is defined.
constexpr float tallestWindow = 100'000;

}  // namespace

void WindowRatioAdjustComp::Awake() {
    Instance = this;
    engine::GameObject::KeepAcrossScenes(Owner());
}

void WindowRatioAdjustComp::SetRatio(float value) {
    HOT_PATCH(WindowRatioAdjustComp, SetRatio, value);
    _ratio = value;
    engine::PlayerPrefs::Get().SetFloat(ratioPreference, value);
}

float WindowRatioAdjustComp::Ratio() const {
    // Until `SetRatio` has supplied a positive value, the stored preference counts, with 16:9 as
    // its default.
    return _ratio > 0 ? _ratio : engine::PlayerPrefs::Get().GetFloat(ratioPreference, defaultWindowRatio);
}

void WindowRatioAdjustComp::Update() {
    if (!_enabled) return;
    engine::Window& window = engine::Window::Get();
    const engine::Window::Edges edges = window.Rectangle();
    const int width = edges.right - edges.left;
    const int height = edges.bottom - edges.top;
    const float ratio = Ratio();
    // The tolerance absorbs the fraction that the cast below drops. At 1000 by 600 the ratio is
    // 1.667 instead of 1.778, so the height becomes 562.5, cut to 562. That gives 1.779, and the
    // next update returns here.
    if (std::abs(static_cast<float>(width) / static_cast<float>(height) - ratio) <= windowRatioTolerance) return;
    const float wanted = static_cast<float>(width) / ratio;
    // The range check also rejects a nonsensical stored ratio.
    if (wanted >= 1 && wanted <= tallestWindow) window.Move(edges.left, edges.top, width, static_cast<int>(wanted));
}

WindowRatioAdjustComp* WindowRatioAdjustHelper::GetInstance() {
    return PlatformHelper::IsPC() ? WindowRatioAdjustComp::Instance.Get() : nullptr;
}

void WindowRatioAdjustHelper::Run() {
    if (WindowRatioAdjustComp* keeper = GetInstance()) keeper->Run();
}

void WindowRatioAdjustHelper::Stop() {
    if (WindowRatioAdjustComp* keeper = GetInstance()) keeper->Stop();
}

void WindowRatioAdjustHelper::SetRatio(float value) {
    if (WindowRatioAdjustComp* keeper = GetInstance()) keeper->SetRatio(value);
}

}  // namespace rail
