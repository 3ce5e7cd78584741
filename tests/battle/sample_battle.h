#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "tests/battle/battle_fixture.h"

namespace rail::battle {

// Battles without views on the tables in content/GameRes/Config, which `./dev play` uses too.
class SampleBattle : public BattleFixture {
public:
    SampleBattle();

    // These two make the sample battle itself: the whole crew, with all cards played by the card AI.
    void StartAutomatic(std::int32_t seed = 2024);
    static std::vector<UnitInfo> Crew();

    static std::int32_t IdOf(std::string_view factory, std::string_view name);
    static bool IsOver();
    static void EmptyPools();  // so that the next products are new ones
    static void ClosePools();  // so that every product that returns is destroyed, and set up again for its next use
};

}  // namespace rail::battle
