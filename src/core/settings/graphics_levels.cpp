// Maps the player's quality levels to engine settings, within the device's limits.

#include <algorithm>

#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/render/quality_settings.h"
#include "engine/time/loop.h"
#include "records/set_config_ca.h"
#include "records/set_drive_horizon_fvo.h"
#include "records/set_every_default.h"
#include "records/set_resolution_fvo.h"
#include "records/set_texture_quality_fvo.h"
#include "resources/effects/depth_texure_manager.h"
#include "resources/scenes/screen_helper.h"

namespace rail {

namespace {

// Passed along with each resolution change. The frame rate is limited separately, through
// `targetFrameRate` in `SetVisualFPS`.
constexpr int refreshRate = 60;

// Returns the level's value, or that of level `otherwise` if it is out of range.
template <std::size_t N>
std::int32_t ValueOfLevel(const std::array<std::int32_t, N>& levels, std::int32_t level, std::size_t otherwise) {
    // `otherwise` itself isn't checked and must be below N. With the five heights and a fallback
    // of 2, level 7 gives `levels[2]`.
    const bool isKnown = level >= 0 && static_cast<std::size_t>(level) < N;
    return levels[isKnown ? static_cast<std::size_t>(level) : otherwise];
}

// Copies one column of the table by index. A table with three rows replaces levels 0 to 2 and
// leaves the built-in values above them, while rows beyond N are ignored.
template <std::size_t N, class T>
void TakeLevels(std::array<std::int32_t, N>& levels, const RecordList<T>& rows, std::int32_t T::*value) {
    for (std::size_t i = 0; i < std::min(N, rows.size()); ++i) levels[i] = rows[i].*value;
}

TrainView& Train() { return CBus::Instance().Get<TrainView>(); }

}  // namespace

void GameSetting::Init() {
    // A set `_setConfigCA` marks the work as done, here and in `PrepareChange`, so repeated calls
    // cost nothing.
    if (_setConfigCA) return;
    _setConfigCA = CBus::Instance().GetFactory("ConfigFactory")->GetCA<SetConfigCA>(SetConfigCA::recordId);
    const SetConfigCA& table = *_setConfigCA;
    defaultShadow = defaultBloom = 0;
    // Levels are row indexes, so five rows give level 4 as the default. These table-based defaults
    // last only if no device entry matches below.
    defaultQuality = static_cast<std::int32_t>(table.resolutionList.size()) - 1;
    defaultDriveHorizon = static_cast<std::int32_t>(table.driveHorizonList.size()) - 1;
    defaultTextureQuality = static_cast<std::int32_t>(table.textureQualityList.size()) - 1;

    // Use the first entry with enough memory for this device, or else the last entry's limits.
    setEveryDefault =
        platformType() == PlatformType::IOS ? table.everyIosDefaultSetList : table.everyAndroidDefaultSetList;
    // The first match wins, so the order of the entries matters: a large `memory` listed early
    // would hide the smaller ones after it. The loop variable must stay a reference, because its
    // address gives the index.
    for (const SetEveryDefault& device : setEveryDefault) {
        // Set before the memory check, so that `defaultIndex` ends on the last entry when none has
        // enough memory.
        defaultIndex = static_cast<std::int32_t>(&device - setEveryDefault.begin());
        // Equal memory is enough. With 6 on the device and entries of 4, 6 and 8, the first is
        // skipped and the second chosen.
        if (static_cast<float>(device.memory) < systemMemorySize) continue;
        // Points into `setEveryDefault`, so replacing that list would invalidate it.
        chooseDefultData = &device;
        defaultShadow = device.defaultShadow;
        defaultBloom = device.defaultBloom;
        defaultQuality = device.defaultQuality;
        defaultDriveHorizon = device.defaultDriveHorizon;
        defaultTextureQuality = device.defaultTextureQuality;
        break;
    }
    TakeLevels(_qualityHeights, table.resolutionList, &SetResolutionFVO::height);
    TakeLevels(_cameraFars, table.driveHorizonList, &SetDriveHorizonFVO::horizon);
    TakeLevels(_mipmapLimits, table.textureQualityList, &SetTextureQualityFVO::num);
}

const SetEveryDefault* GameSetting::Device() const {
    // The list is empty until `Init` has filled it, so callers must handle null.
    return setEveryDefault.empty() ? nullptr : &setEveryDefault[static_cast<std::size_t>(defaultIndex)];
}

void GameSetting::SaveUnless(bool internalCall) {
    if (!internalCall) SavePlayerConfig();
}

void GameSetting::SetVisualFPS(std::int32_t _fps, bool internalCall, bool isTrain) {
    PrepareChange(internalCall);
    const std::int32_t rate = _fps == 0 ? 30 : 60;
    // The engine has one target rate, so the last call decides it, whether for the train or not.
    // Only the stored fields are separate.
    engine::Loop::Get().targetFrameRate = rate;
    (isTrain ? currentVisualTrainFPS : currentVisualFPS) = _fps;
    (isTrain ? currentVisualTrainFPSNum : currentVisualFPSNum) = rate;
    SaveUnless(internalCall);
}

void GameSetting::SetShadowQuality(std::int32_t quality, bool internalCall) {
    PrepareChange(internalCall);
    currentVisualShadow = quality;
    // Without train lights the level is only stored.
    if (auto* environment = CBus::Instance().Find<TrainLights>()) {
        environment->SetLightShadow(quality);
    }
    SaveUnless(internalCall);
}

void GameSetting::SetVisualQuality(std::int32_t quality, bool internalCall) {
    PrepareChange(internalCall);
    currentVisualQuality = quality;
    if (Device() == nullptr) return;
    // On a weak device only the stored level is capped; the requested one is still applied.
    currentVisualQuality = std::min(quality, Device()->greyQualityMin);
    const std::int32_t height = ValueOfLevel(_qualityHeights, quality, 2);
    // Keeps the original screen's proportions: a height of 720 on a 2400 by 1080 screen gives 720
    // * 2400 / 1080 = 1600. Multiplying first matters, as the integer division 2400 / 1080 would
    // give 2. The check avoids dividing by zero.
    const std::int32_t width = screenHeightOrigin == 0 ? 0 : height * screenWidthOrigin / screenHeightOrigin;
    ScreenHelper::TrySetResolution(width, height, true, refreshRate);
    // Comes after the resolution change and uses the same size.
    if (DepthTexureManager* textures = DepthTexureManager::Instance()) textures->Refresh(width, height);
    SaveUnless(internalCall);
}

void GameSetting::SetFarValue(std::int32_t far, bool internalCall) {
    PrepareChange(internalCall);
    // As with the resolution, only the stored level is capped. With a cap of 2, a request for 4
    // stores 2 but still takes its distance from level 4.
    currentVisualFar = Device() == nullptr ? far : std::min(far, Device()->greyDriveHorizonMin);
    const std::int32_t distance = ValueOfLevel(_cameraFars, far, 3);
    SaveUnless(internalCall);
    // The distance isn't part of the saved string. It is derived from the level again whenever a
    // level is applied.
    currentVisualFarNum = distance;
    Train().SetCameraFar(distance);
}

void GameSetting::SetVisualbloom(std::int32_t isBloom, bool internalCall) {
    PrepareChange(internalCall);
    currentVisualBloom = isBloom;
    SaveUnless(internalCall);
    Train().SetProfileIsBloom(isBloom != 0);
}

void GameSetting::SetAntiAliasing(std::int32_t isMSAA, bool internalCall) {
    PrepareChange(internalCall);
    // The number is stored as given, but the train view gets only on or off.
    currentAntiAliasing = isMSAA;
    SaveUnless(internalCall);
    Train().SetProfileAntiAliasing(isMSAA != 0);
}

// Neither stores nor saves the value, so loading the player's config doesn't bring it back.
void GameSetting::SetAntiAliasing(std::int32_t lv) { engine::QualitySettings::Get().antiAliasing = lv; }

void GameSetting::SetTextureLimit(std::int32_t limit, bool internalCall) {
    PrepareChange(internalCall);
    currentTextureLimit = Device() == nullptr ? limit : std::min(limit, Device()->greyTextureQualityMin);
    std::int32_t& engineLimit = engine::QualitySettings::Get().textureMipmapLimit;
    // The built-in limits fall from 3 to 0 as the level rises, so the last one is the sharpest.
    const std::int32_t finest = _mipmapLimits.back();
    const bool isBattle = CBus::Instance().IsInBattleScene();
    const bool isTrainMap = engine::SceneManager::Get().ActiveScene().name == TrainScenes::TRAIN_MAP_SCENE_NAME();
    // The player's level matters only on the train map and in battles. "Home" and other scenes get
    // the finest textures.
    if (CBus::Instance().currentScene == "Home" || (!isTrainMap && !isBattle)) {
        engineLimit = finest;
    } else if (chooseDefultData == nullptr || !isBattle) {
        // Reached on the train map, or in a battle on a device with more memory than any entry.
        engineLimit = ValueOfLevel(_mipmapLimits, limit, 3);
        SaveUnless(internalCall);
    } else {
        // Battles use one level sharper than selected.
        const RecordList<SetTextureQualityFVO>& levels = _setConfigCA->textureQualityList;
        // Level 1 takes the limit of row 2. With four rows, level 3 would need row 4, which
        // doesn't exist, so it gets the finest limit. `Init` sets the table before
        // `chooseDefultData`, so the table is present in this branch.
        const auto next = static_cast<std::size_t>(limit + 1);
        engineLimit = next < levels.size() ? levels[next].num : finest;
    }
}

}  // namespace rail
