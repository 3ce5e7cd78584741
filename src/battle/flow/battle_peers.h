#pragma once

namespace rail {

class BattleConfigCA;
class CABase;
class CBus;
class DataManager;
class EventManager;
class FactoryBase;
class GameSetting;
class LuaManager;
class SkillFactory;

namespace battle {

class BattleCamera;
class BattleInfos;
class BattleControlManager;
class BattleOperationFactory;
class BattleScreen;
class BuffFactory;
class CardFactory;
class HitTestManager;
class LevelManager;
class LockStepManager;
class ReplayManager;
class SnapshotFactory;
class UnitManager;
class WeatherManager;

// The managers and factories that a battle works with. They are looked up once, when the battle's managers are
// registered, so products keep no service pointers of their own. Outside a battle all of them are null.
struct BattlePeers {
    static void Bind(CBus& bus);  // throws for a peer that isn't registered
    static void Unbind();

    BattleControlManager* control = nullptr;
    LevelManager* levels = nullptr;
    UnitManager* units = nullptr;
    HitTestManager* hitTests = nullptr;
    WeatherManager* weather = nullptr;
    BattleScreen* screen = nullptr;
    BattleCamera* camera = nullptr;
    BattleInfos* infos = nullptr;

    ReplayManager* replays = nullptr;
    LockStepManager* lockStep = nullptr;
    EventManager* events = nullptr;
    DataManager* data = nullptr;
    LuaManager* lua = nullptr;
    const BattleConfigCA* config = nullptr;
    const GameSetting* setting = nullptr;

    FactoryBase* unitFactory = nullptr;
    FactoryBase* actionFactory = nullptr;
    FactoryBase* stateFactory = nullptr;
    FactoryBase* controllerFactory = nullptr;
    FactoryBase* frameEventFactory = nullptr;
    FactoryBase* bulletFactory = nullptr;
    FactoryBase* bulletControllerFactory = nullptr;
    FactoryBase* tagFactory = nullptr;
    FactoryBase* effectFactory = nullptr;
    FactoryBase* weatherFactory = nullptr;
    FactoryBase* listFactory = nullptr;
    FactoryBase* unitViewFactory = nullptr;
    FactoryBase* leaderConditionFactory = nullptr;
    FactoryBase* cardAIFactory = nullptr;
    FactoryBase* cardAISensorFactory = nullptr;
    FactoryBase* cardAIConditionFactory = nullptr;
    FactoryBase* cardAIActionFactory = nullptr;
    BuffFactory* buffFactory = nullptr;
    SnapshotFactory* snapshotFactory = nullptr;
    CardFactory* cardFactory = nullptr;
    SkillFactory* skillFactory = nullptr;
    BattleOperationFactory* operationFactory = nullptr;

private:
    friend const BattlePeers& Peers();
    static BattlePeers _current;
};

inline const BattlePeers& Peers() { return BattlePeers::_current; }

// For the `Init` of products that need their peers: throws when a script makes one outside a battle.
void RequireBattle(const CABase& record);

}  // namespace battle

}  // namespace rail
