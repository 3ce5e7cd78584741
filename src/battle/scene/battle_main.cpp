/*
 * Runs the battle scene from loading to the first moment of play. StartScene optionally preloads
 * the assets and calls GameStart, which builds the battle from the replay manager's record and
 * pauses it. From then on Update moves _phase forward: it waits for the background, lifts the
 * pause, waits for the loading screen to go, and starts the level once.
 */
#include "battle/scene/battle_main.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/scene/battle_start.h"
#include "battle/view/battle_scenery.h"
#include "battle/view/battle_screen.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/render/camera.h"
#include "engine/time/clock.h"
#include "records/battle_config_ca.h"
#include "resources/loading/editor_loader.h"
#include "resources/loading/res_manager.h"
#include "resources/preload/preload_collector.h"
#include "ui/panels/loading_manager.h"

namespace rail::battle {

namespace {

// Reads the record directly, so both teams and the level must have been set before the scene
// starts.
void CollectBattleAssets(PreloadCollector& assets) {
    const Replay& record = Peers().replays->replay;
    assets.context = "player";
    for (const UnitInfo& role : record.unitInfoListTeam1) assets.AddId(role.id);
    assets.context = "enemy";
    for (const UnitInfo& role : record.unitInfoListTeam2) assets.AddId(role.id);
    assets.context = "level";
    assets.AddId(record.levelId);
    assets.context = "config";
    assets.AddId(Peers().config->id);
}

// The work runs in any case; the setting only decides whether its time is logged.
template <class Work>
void TimeLoading(std::string_view label, const Work& work) {
    const double start = engine::Clock::Get().RealtimeSinceStartup();
    work();
    if (!GameSetting::Instance().logSwitch_resLoader) return;
    engine::Log::Info(Format("{0} = {1}", label, engine::Clock::Get().RealtimeSinceStartup() - start));
}

}  // namespace

void BattleMain::SceneAwake() {
    HOT_PATCH(BattleMain, SceneAwake);
    SceneBase::SceneAwake();
    sceneName = "BattleMain";
    _phase = Phase::Idle;  // a restart wakes the same scene again
}

void BattleMain::Reg() {
    HOT_PATCH(BattleMain, Reg);
    RegBattle(*_cbus, BattleViews::Shown);
}

void BattleMain::Init() {
    HOT_PATCH(BattleMain, Init);
    Peers().screen->InitUI();
    if (engine::Camera* camera = engine::Camera::Main()) camera->orthographicSize = Peers().setting->battleCameraSize;
}

void BattleMain::StartScene() {
    HOT_PATCH(BattleMain, StartScene);
    SceneBase::StartScene();
    if (_cbus->IsClearing) return;  // it is already being left, as after a logout that waited for it
    // Stops here with a clear message, because GameStart uses the control manager without a check.
    if (Peers().control == nullptr) throw InvalidOperationException("The battle's scene starts without its managers");
    if (WIP_PRELOAD_STRATEGY < 0) return;
    if (WIP_PRELOAD_STRATEGY > 0) Preload();
    GameStart();
}

void BattleMain::Preload() {
    HOT_PATCH(BattleMain, Preload);
    PreloadCollector assets;
    TimeLoading("预加载计算和解压CA时间", [&] { CollectBattleAssets(assets); });
    auto& resources = _cbus->Get<ResManager>();
    // With the editor's loader the ids have been collected, but nothing is prewarmed or queued.
    if (dynamic_cast<ResLoaderEditor*>(resources.resloader()) != nullptr) return;
    TimeLoading("AB包预热时间", [&] { resources.PrewarmSyn(assets.GetPrewarmResPathList()); });
    if (WIP_PRELOAD_STRATEGY > 1) resources.AddPreloadList(assets.GetPreloadResPathList());
}

// The phase is set last: if loading throws, it remains Idle and Update leaves the unfinished
// battle alone.
void BattleMain::GameStart() {
    HOT_PATCH(BattleMain, GameStart);
    LoadBattle();
    Peers().control->Pause(true);
    _phase = Phase::LoadingBackground;
}

// Takes at most one step per call. When the background is ready in one call, the level starts in
// the next at the earliest, even if there is no loading screen.
void BattleMain::Update() {
    if (_phase == Phase::Idle || _cbus->IsClearing || Peers().levels == nullptr) return;
    LevelManager& levels = *Peers().levels;
    if (_phase == Phase::LoadingBackground) {
        // A level without a background counts as loaded.
        if (levels.bg != nullptr && !levels.bg->isLoaded()) return;
        _phase = Phase::WaitingForLoadingScreen;
        Peers().control->Pause(false);
        if (IsLoadingScreenShown()) _cbus->Get<ui::LoadingManager>().SetLoadingPercent(1);
    } else if (!IsLoadingScreenShown()) {
        // Set before the call, so that StartBattle isn't repeated on the next update if it throws.
        _phase = Phase::Idle;
        levels.currentLevel->StartBattle();
    }
}

// Without a loading manager the screen counts as gone, so the battle doesn't wait for it.
bool BattleMain::IsLoadingScreenShown() const {
    const auto* loading = _cbus->Find<ui::LoadingManager>();
    return loading != nullptr && loading->isLoading;
}

}  // namespace rail::battle
