// Buffs that change the cooldown of the discard button and the interval of the automatic draw.

#include <utility>

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/flow/safe_math.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_reduce_discard_cdca.h"
#include "records/buff_reste_cdca.h"
#include "records/buff_set_auto_draw_card_interval_ca.h"

namespace rail::battle {

// Adds a computed number of frames to the discard interval of the carrier's team. A carrier
// without a team is left alone, and the buff still returns `all`.
class BuffReduceDiscardCD : public InstantBuff<BuffReduceDiscardCDCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffReduceDiscardCD, OnStart, target);
        BuffBase::OnStart(target);
        if (TeamData* team = FindCarrierTeam(target)) {
            const std::int64_t frames_SN =
                SourceValueSN(ca().costSource, ca().customDataTag, ca().costRate_SN, &target);
            team->AddDiscardInterval(SafeMath::SafeNumberToInt(frames_SN));
        }
        return branch::all;
    }
};

// Sets the team's discard interval index back to 0, whatever it was before.
class BuffResteCD : public InstantBuff<BuffResteCDCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffResteCD, OnStart, target);
        BuffBase::OnStart(target);
        if (TeamData* team = FindCarrierTeam(target)) team->SetDiscardCardsIntervalIndex(0);
        return branch::all;
    }
};

// What `OnEnd` needs to undo the change. The zero default means that nothing was changed and
// nothing is due back.
struct AutoDrawIntervalState {
    std::int32_t teamNO = 0;  // kept, as a card that is being recycled no longer knows its team
    std::int64_t shortenedBy_SN = 0;
};

// It gives back the difference that it made, so other changes to the interval outlast it.
class BuffSetAutoDrawCardInterval
    : public WithState<AutoDrawIntervalState, LastingBuff<BuffSetAutoDrawCardIntervalCA>> {
    static constexpr auto interval = Enum_Unit::TeamAttritebuteType::AutoDrawInterval;

    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffSetAutoDrawCardInterval, OnStart, target);
        BuffSustain::OnStart(target);
        const TeamData* team = FindCarrierTeam(target);
        // A buff that its base start has already ended must not touch the interval, as no later
        // end could be relied on to give the change back.
        if (team == nullptr || IsEnd()) return branch::all;
        // At an interval of 300 and a record value of 200 the difference is 100, so 100 is taken
        // off. If something else adds 50 meanwhile, the end turns 250 into 350. A record value
        // above the interval makes the difference negative and lengthens it.
        state = {.teamNO = team->GetTeamNO(), .shortenedBy_SN = team->property().GetValueSN(interval) - ca().frameSN};
        AddAttributeBase(-state.shortenedBy_SN);
        return branch::all;
    }

    void OnEnd() override {
        HOT_PATCH(BuffSetAutoDrawCardInterval, OnEnd);
        BuffSustain::OnEnd();
        // The exchange leaves 0 behind, so a repeated end gives nothing back twice.
        AddAttributeBase(std::exchange(state.shortenedBy_SN, 0));
    }

    void AddAttributeBase(std::int64_t valueSN) const {
        // While everything is being cleared the team is not looked up at all, and the difference
        // is dropped.
        if (valueSN == 0 || CBus::Instance().IsClearing) return;
        // Looked up by number on each call instead of being held as a pointer, so a team that no
        // longer exists is skipped.
        if (TeamData* team = Peers().control->GetTeamData(state.teamNO)) {
            team->property().AddAttributeBase(valueSN, interval, Enum_Unit::AttributeNumType::Number);
        }
    }
};

void DescribeCardTimerBuffs(ClassRegistry& classes) {
    AddProducts<BuffReduceDiscardCD, BuffResteCD, BuffSetAutoDrawCardInterval>(classes);
}

}  // namespace rail::battle
