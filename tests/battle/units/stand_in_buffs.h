#pragma once

#include <cstdint>
#include <string>

#include "battle/buffs/buff_sustain.h"
#include "tests/battle/duel.h"

namespace rail::battle {

// A duel with the simplest possible buff for each key that units ask for. Those that are called write a word into
// `calls`, so that a test sees who was asked and in which order.
class UnitDuel : public Duel {
public:
    explicit UnitDuel(const std::string& heroColumns = "");

    std::int32_t StandIn(SpecialEffect key, const std::string& columns = "");  // a row; it lasts for ever
    BuffSustain& Give(Unit& unit, SpecialEffect key, const std::string& columns = "");
    BuffSustain& Give(Unit& unit, std::int32_t buffId);
    static std::string TakeCalls();

    static std::int64_t Get(Unit& unit, AttributeName name) { return unit.property().GetValueSN(name); }
    static void Put(Unit& unit, AttributeName name, std::int64_t valueSN);
};

}  // namespace rail::battle
