/*
 * Recomputes the scales and battle camera values in the shared settings from the current
 * resolution, and has to be called again whenever that changes.
 */
#include "core/settings/screen_metrics.h"

#include <algorithm>

#include "core/settings/game_setting.h"
#include "engine/platform/screen.h"

namespace rail {

void UpdateScreenMetrics() {
    GameSetting& setting = GameSetting::Instance();
    const engine::Resolution& screen = engine::Screen::Get().resolution;
    const auto width = static_cast<float>(screen.width);
    const auto height = static_cast<float>(screen.height);
    setting.sceneWidth = screen.width;
    setting.sceneHeight = screen.height;
    setting.scaleWidth = width / static_cast<float>(setting.screenWidthDefault);
    setting.scaleHeight = height / static_cast<float>(setting.screenHeightDefault);
    // The smaller scale makes the default layout fit both ways. If the default is 1920 by 1080, a
    // 2400 by 1080 screen gives 1.25 and 1, so the factor is 1.
    setting.scaleFactor = std::min(setting.scaleWidth, setting.scaleHeight);
    setting.screenWidthRate = setting.screenHeightRate = 1;
    if (setting.scaleWidth > setting.scaleHeight) {
        // In that example the rate is 1.25 and the current width 2400.
        setting.screenWidthRate = setting.scaleWidth / setting.scaleHeight;
        setting.screenWidthCurrent =
            static_cast<int>(setting.screenWidthRate * static_cast<float>(setting.screenWidthDefault));
    }
    // Narrow screens get a larger vertical field of view. It isn't reset when the screen widens again.
    const float narrower = setting.battleCameraBaseWH - width / height;
    if (narrower > 0) setting.battleCameraFOV = narrower * setting.battleCameraFOVFactor + setting.battleCameraBaseFOV;
    // Must follow the field of view's update, as the size grows in proportion to it.
    setting.battleCameraSize = setting.battleCameraFOV / setting.battleCameraBaseFOV * setting.battleCameraBaseSize;
}

}  // namespace rail
