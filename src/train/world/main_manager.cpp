#include "train/world/main_manager.h"

#include "core/settings/game_setting.h"

namespace rail {

String MainManager::TRAIN_MAP_SCENE_NAME() {
    return GameSetting::Instance().IsUseTrainMap2() ? "TrainMap2" : "TrainMap";
}

}  // namespace rail
