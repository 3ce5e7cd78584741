#pragma once

#include <gtest/gtest.h>

#include <string_view>

#include "battle/buffs/buff_factory.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "tests/battle/card_table.h"

namespace rail::battle {

// A card table at which the hero casts buffs, all with one snapshot that the test can prepare and read.
class TeamBuffTable : public CardTable {
public:
    TeamBuffTable() { snapshot.SetActionData(&Peers().snapshotFactory->NewActionData()); }

    std::int32_t CastOn(IBuffSystem& target, std::int32_t buffId) {
        return Peers().buffFactory->Apply(buffId, {.owner = hero, .snapshot = &snapshot}, &target);
    }
    // Writes a row and casts it on the hero's team. Returns the branch code.
    template <class... A>
    std::int32_t CastNew(std::string_view kind, std::string_view columns = "", const A&... arguments) {
        return CastOn(team(), Row(kind, "{0}", Format(columns, arguments...)));
    }

    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshot();
};

}  // namespace rail::battle
