/*
 * Gathers the services of a battle into one static set that `Peers()` hands out. `Bind` fills it
 * from the bus, managers by type and factories by name, and `Unbind` empties it again. In between,
 * code reads the pointers without looking anything up, and a null `control` tells it that there is
 * no battle.
 */
#include "battle/flow/battle_peers.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/actions/hit_test_manager.h"
#include "battle/buffs/buff_factory.h"
#include "battle/cards/card_factory.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_operation.h"
#include "battle/levels/level_manager.h"
#include "battle/lock_step/lock_step_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/skills/skill_factory.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_camera.h"
#include "battle/view/battle_infos.h"
#include "battle/view/battle_screen.h"
#include "battle/weather/weather_manager.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "data/manager/battle_config.h"
#include "data/manager/data_manager.h"

namespace rail::battle {

// Initialized at compile time, so code that runs during the start of the program can already call
// `Peers()` and finds only null pointers.
constinit BattlePeers BattlePeers::_current;

void BattlePeers::Bind(CBus& bus) {
    const auto manager = [&]<class T>(T*& peer) { peer = &bus.Get<T>(); };
    const auto factory = [&]<class T>(T*& peer, const char* name) {
        // The cast gives null both for a missing factory and for one of another class, so the one
        // test below covers both cases. `T` is deduced from the member, which makes the member's
        // declared type the one that is required.
        peer = dynamic_cast<T*>(bus.GetFactory(name));
        if (peer == nullptr) throw InvalidCastException(Format("{0} is not of the class that battles need", name));
    };

    // Filled as a local copy and published by the last line only. If a lookup throws, `_current`
    // keeps what it held before, never a half-filled set.
    BattlePeers peers;
    manager(peers.control);
    manager(peers.levels);
    manager(peers.units);
    manager(peers.hitTests);
    manager(peers.weather);
    manager(peers.screen);
    manager(peers.camera);
    manager(peers.infos);
    manager(peers.replays);
    manager(peers.lockStep);
    manager(peers.events);
    manager(peers.data);
    manager(peers.lua);

    factory(peers.unitFactory, "UnitFactory");
    factory(peers.actionFactory, "UnitActionFactory");
    factory(peers.stateFactory, "UnitStateFactory");
    factory(peers.controllerFactory, "ControllerFactory");
    factory(peers.frameEventFactory, "FrameEventFactory");
    factory(peers.bulletFactory, "BulletFactory");
    factory(peers.bulletControllerFactory, "BulletControllerFactory");
    factory(peers.tagFactory, "TagFactory");
    factory(peers.effectFactory, "EffectFactory");
    factory(peers.weatherFactory, "WeatherFactory");
    factory(peers.listFactory, "ListFactory");
    factory(peers.unitViewFactory, "UnitViewFactory");
    factory(peers.leaderConditionFactory, "LeaderCardConditionFactory");
    factory(peers.cardAIFactory, "CardAIFactory");
    factory(peers.cardAISensorFactory, "CardAISensorFactory");
    factory(peers.cardAIConditionFactory, "CardAIConditionFactory");
    factory(peers.cardAIActionFactory, "CardAIActionFactory");
    factory(peers.buffFactory, "BuffFactory");
    factory(peers.snapshotFactory, "SnapshotFactory");
    factory(peers.cardFactory, "CardFactory");
    factory(peers.skillFactory, "SkillFactory");
    factory(peers.operationFactory, "BattleOperationFactory");

    // Uses the data manager found above, so this can't move ahead of the managers.
    if (peers.data->battleConfig == nullptr) {
        throw InvalidOperationException("A battle can't start before the battle configuration is loaded");
    }
    // Points to the record of the configuration that is loaded now. If `battleConfig` is replaced
    // later, the peers go on using the old record's address until the next `Bind`.
    peers.config = &peers.data->battleConfig->ca();
    peers.setting = &GameSetting::Instance();
    _current = peers;
}

void BattlePeers::Unbind() { _current = {}; }

void RequireBattle(const CABase& record) {
    // Testing `control` is enough for the whole set, because `Bind` publishes all the peers
    // together and `Unbind` clears them together.
    if (Peers().control != nullptr) return;
    throw InvalidOperationException(Format("{0} can only be produced in a battle", record.DebugName()));
}

}  // namespace rail::battle
