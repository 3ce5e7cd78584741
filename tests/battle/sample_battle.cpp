/*
 * Sets up a battle from the sample game's tables and lets the card AI play it, so that a seed is
 * all a caller has to give. Levels and crew are looked up by their names in the tables rather than
 * by number. Two helpers act on the memory pools of every registered factory.
 */
#include "tests/battle/sample_battle.h"

#include "battle/levels/level_manager.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "data/manager/factory_data.h"

namespace rail::battle {

SampleBattle::SampleBattle() : BattleFixture(Tables::OfTheSampleGame) {
    GameSetting::Instance().logSwitch_battle = false;
    setup.levelId = IdOf("LevelFactory", "The blocked tunnel");
}

void SampleBattle::StartAutomatic(std::int32_t seed) {
    setup.randomSeed = seed;
    Start(setup, Crew());
    // Follows Start, which sets up the battle whose control is switched to the AI here.
    control().SetCardAIActive(true);
}

std::vector<UnitInfo> SampleBattle::Crew() {
    std::vector<UnitInfo> crew;
    for (const char* name : {"Guard", "Stoker", "Scout", "Engineer", "Doctor"}) {
        crew.push_back({.id = IdOf("UnitFactory", name), .lv = 5});
    }
    return crew;
}

std::int32_t SampleBattle::IdOf(std::string_view factory, std::string_view name) {
    const std::int32_t* id = CBus::Instance().GetFactory(factory)->GetFactoryData()->idCN2IdDic().Find(name);
    if (id == nullptr) throw MissingKeyException(Format("{0} has no row {1}", factory, name));
    return *id;
}

bool SampleBattle::IsOver() { return Peers().levels->IsGameOver(); }

// A pointer to member named through a derived class has the base's type, so Access can reach the
// capacity of any FactoryBase without being its real type.
void SampleBattle::ClosePools() {
    struct Access : FactoryBase {
        static void Close(FactoryBase& factory) { factory.*& Access::_memoryPoolCapacityEach = 0; }
    };
    CBus& bus = CBus::Instance();
    for (const std::string& name : bus.factoryNameList()) Access::Close(*bus.GetFactory(name));
}

void SampleBattle::EmptyPools() {
    CBus& bus = CBus::Instance();
    for (const std::string& name : bus.factoryNameList()) bus.GetFactory(name)->ClearMemoryPool();
}

}  // namespace rail::battle
