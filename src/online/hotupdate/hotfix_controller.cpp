#include "online/hotupdate/hotfix_controller.h"

#include "core/files/hotfix_setting.h"
#include "resources/scenes/scene_render_settings.h"

namespace rail {

void HotfixController::InitParams(const std::function<void()>& callback) {
    // The update may add scenes or change their lighting.
    if (SceneRenderSettings* scenes = SceneRenderSettings::GetInstance()) {
        scenes->ImportBinary(HotfixSetting::Instance().GetFilePath(FileType::Config, ""));
    }
    callback();
}

}  // namespace rail
