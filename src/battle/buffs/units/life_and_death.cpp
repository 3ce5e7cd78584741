// The buffs that revive or kill a unit.

#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_kill_unit_ca.h"
#include "records/buff_revive_ca.h"
#include "records/buff_revive_unit_ca.h"
#include "records/unit_tag_fvo.h"

namespace rail::battle {

// Revives its carrier if that is dead, else the first fallen character of the carrier's team.
class BuffRevive : public InstantBuff<BuffReviveCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffRevive, OnStart, target);
        BuffBase::OnStart(target);
        const Unit* carrier = target.AsUnit();
        TeamData* team = Peers().control->GetTeamData(target.GetTeamNO());
        Unit* revived =
            team == nullptr ? nullptr : team->Revive(carrier != nullptr && !carrier->isAlive ? carrier : nullptr);
        if (revived != nullptr && !isRecycled) {
            Place(*revived);
            if (ca().buffId.id > 0) revived->AddBuff(Peers().buffFactory->Produce(ca().buffId.id, Origin(), &target));
        }
        return ca().isReviveCondition ? branch::Of(revived != nullptr) : branch::all;
    }

    void Place(Unit& revived) const {
        constexpr std::int64_t farthestBehind_SN = 130000;  // a body may have been left in an earlier fight area
        constexpr std::int64_t besideCaster_SN = 1000;
        if (ca().isUseTargetPosition) {
            const std::int64_t leftmost_SN = Peers().levels->GetFightAreaCenterX_SN() - farthestBehind_SN;
            if (revived.x_SN < leftmost_SN)
                revived.SetCoordinate(leftmost_SN, revived.y_SN, revived.z_SN, Direction::right);
        } else if (const Unit* caster = owner()) {
            revived.SetCoordinate(caster->x_SN + besideCaster_SN, caster->y_SN, revived.z_SN, Direction::right);
        }
    }
};

// Revives the first fallen unit of a side that has the record's id or, without one, any of its tags.
class BuffReviveUnit : public InstantBuff<BuffReviveUnitCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffReviveUnit, OnStart, target);
        BuffBase::OnStart(target);
        const UnitManager& units = *Peers().units;
        const std::int32_t side = ca().team.Number();
        Unit* fallen = ca().unit.id >= 1 ? units.GetDeadUnit(side, ca().unit.id)
                                         : units.GetDeadUnitbyTag(side, ca().targetTagList);
        if (fallen == nullptr) return branch::all;
        fallen->Revive();
        Apply(ca().buff, fallen);
        return branch::all;
    }
};

// Without any damage or its events.
class BuffKillUnit : public InstantBuff<BuffKillUnitCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffKillUnit, OnStart, target);
        BuffBase::OnStart(target);
        if (Unit* unit = target.AsUnit()) unit->Dead();
        return branch::all;
    }
};

void DescribeLifeAndDeathBuffs(ClassRegistry& classes) {
    AddProducts<BuffRevive, BuffReviveUnit, BuffKillUnit>(classes);
}

}  // namespace rail::battle
