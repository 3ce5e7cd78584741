/*
 * Picks the train map's scene name from the settings at each call.
 */
#include "core/bus/peers.h"

#include "core/settings/game_setting.h"

namespace rail {

String TrainScenes::TRAIN_MAP_SCENE_NAME() {
    return GameSetting::Instance().IsUseTrainMap2() ? "TrainMap2" : "TrainMap";
}

}  // namespace rail
