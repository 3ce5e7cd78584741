#pragma once

#include <gtest/gtest.h>

#include <utility>

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/events.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/summon.h"
#include "core/events/event_manager.h"
#include "tests/battle/card_table.h"

namespace rail::battle {

// For kinds that apply another buff: `child` counts its starts.
class TriggerTable : public testing::Test, public CardTable {
protected:
    // Replaces the hero's buffs with one of that kind, whose `buffId` is `child` unless the columns say otherwise.
    std::int32_t Arm(std::string_view kind, const std::string& columns = "") {
        hero->DispelAll();
        const std::int32_t id = Row(kind, "durationFrame=1000 cooldownFrame=0 buffId={0} {1}", child, columns);
        Cast(id, *hero, *hero);
        fired = 0;
        return id;
    }
    int Fired(const std::function<void()>& action) {
        fired = 0;
        action();
        return fired;
    }
    // Real damage of that many points, from the hero.
    std::int32_t Hit(Unit& unit, int points, const std::string& columns = "") {
        const std::int32_t id =
            Row("BuffDamage", "type=Real source=FixedValue banCrit=true skillRateFactorSN={0} {1}", points, columns);
        Cast(id, *hero, unit);
        return id;
    }
    Unit& Summoned(Unit& summoner, std::int32_t unitId) {
        Cast(Row("BuffCallSummon", "summonID={0}", unitId), summoner, summoner);
        return *summoner.summonList.back();
    }

    int fired = 0;
    std::function<void(BuffBase&)> onChild;
    std::int32_t child = Calls([this](BuffBase& buff) {
        ++fired;
        if (onChild) onChild(buff);
    });
};

}  // namespace rail::battle
