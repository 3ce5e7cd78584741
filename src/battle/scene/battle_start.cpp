/*
 * Sets up a battle in two steps. RegBattle fills the bus with the battle's managers, chosen from a
 * table by whether the battle is shown, and binds the peers to it. LoadBattle then reaches those
 * managers through Peers() and builds the level from the replay manager's record, so it must run
 * second. The replay manager isn't in the table and has to exist already.
 */
#include "battle/scene/battle_start.h"

#include <string_view>

#include "battle/actions/hit_test_manager.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_operation.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/battle_test_manager.h"
#include "battle/flow/safe_math.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_camera.h"
#include "battle/view/battle_infos.h"
#include "battle/view/battle_screen.h"
#include "battle/view/effects/figure_effects.h"
#include "battle/view/effects/post_effects.h"
#include "battle/view/effects/shake_manager.h"
#include "battle/view/info/battle_info_manager.h"
#include "battle/view/scenery/camera_manager.h"
#include "battle/view/screen/battle_ui_manager.h"
#include "battle/weather/weather_manager.h"
#include "core/bus/cbus.h"
#include "resources/scenes/layer_manager.h"

namespace rail::battle {

namespace {

// Gives the makers of all managers the same return type, so that their addresses fit into one
// table.
template <class T>
std::unique_ptr<ManagerBase> NewBattleManager() {
    return Make<T>();
}

struct BattleManagerRow {
    std::string_view name;
    std::unique_ptr<ManagerBase> (*make)() = nullptr;       // null: only a battle that is shown has this manager
    std::unique_ptr<ManagerBase> (*makeShown)() = nullptr;  // what a battle that is shown has instead
};

// A replacement for a shown battle is registered under the name of the plain manager, so lookups
// by that name work in both cases. A shown battle gets all 13 rows; any other gets 9, without the
// four that have only makeShown.
constexpr BattleManagerRow battleManagers[] = {
    {.name = UnitManager::busName, .make = NewBattleManager<UnitManager>},
    {.name = LevelManager::busName, .make = NewBattleManager<LevelManager>},
    {.name = BattleControlManager::busName, .make = NewBattleManager<BattleControlManager>},
    {.name = HitTestManager::busName, .make = NewBattleManager<HitTestManager>},
    {.name = BattleInfos::busName,
     .make = NewBattleManager<BattleInfos>,
     .makeShown = NewBattleManager<BattleInfoManager>},
    {.name = BattleCamera::busName,
     .make = NewBattleManager<BattleCamera>,
     .makeShown = NewBattleManager<CameraManager>},
    {.name = BattleScreen::busName,
     .make = NewBattleManager<BattleScreen>,
     .makeShown = NewBattleManager<BattleUIManager>},
    {.name = LayerManager::busName, .makeShown = NewBattleManager<LayerManager>},
    {.name = ShakeManager::busName, .makeShown = NewBattleManager<ShakeManager>},
    {.name = GhostEffectManager::busName, .makeShown = NewBattleManager<GhostEffectManager>},
    {.name = PostEffectManager::busName, .makeShown = NewBattleManager<PostEffectManager>},
    {.name = BattleTestManager::busName, .make = NewBattleManager<BattleTestManager>},
    {.name = WeatherManager::busName, .make = NewBattleManager<WeatherManager>},
};

}  // namespace

void RegBattle(CBus& bus, BattleViews views) {
    for (const BattleManagerRow& row : battleManagers) {
        // A row without makeShown falls back to make, even in a shown battle.
        const auto make = views == BattleViews::Shown && row.makeShown != nullptr ? row.makeShown : row.make;
        if (make != nullptr) bus.RegManager(row.name, make(), CBus::OperationType::Destroy);
    }
    auto operations = Make<BattleOperationFactory>();
    // Must be done before the factory is moved into the bus, as the pointer is empty afterwards.
    operations->InitRegProperty();
    bus.RegFactory("BattleOperationFactory", std::move(operations), CBus::OperationType::Destroy);
    // Comes last, when the bus already holds everything registered above.
    BattlePeers::Bind(bus);
}

void LoadBattle() {
    ReplayManager& replays = *Peers().replays;
    Replay& record = replays.replay;
    // Only the log is emptied, so a restarted battle keeps its teams. In a playback the log is the
    // input and must stay.
    if (!replays.isReplay) record.operationLogList.clear();  // of the attempt before a restart
    // The seed is set before the level is created, so that whatever the level's setup draws from
    // SafeMath already follows the record and comes out the same in a playback.
    SafeMath::SetRandomSeed(record.randomSeed);
    Peers().control->currentPlayerTeamData = Peers().control->GetTeamData(replays.playerTeamNO);
    // The background comes from the manager, not the record, because the replay string doesn't
    // carry it.
    Peers().levels->CreateLevel(record.levelId, record.isLevelFinished, replays.bgId);
    Peers().levels->currentLevel->InitLevel();
}

}  // namespace rail::battle
