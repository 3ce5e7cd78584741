// Buffs that act on the leader card and on the chain of skills.

#include <optional>
#include <utility>

#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/events.h"
#include "battle/skills/skill_factory.h"
#include "battle/units/snapshot.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "data/framework/product_rows.h"
#include "records/buff_add_chain_ca.h"
#include "records/buff_ban_leader_card_ca.h"
#include "records/leader_buff_add_process_by_id_ca.h"
#include "records/skill_active_ca.h"
#include "records/unit_action_ca.h"

namespace rail::battle {

struct LeaderBanState {
    std::optional<std::int32_t> bannedTeamNO;
    bool isRecordEnable = false;  // the card was ready when the ban began
};

// Bans are not counted: the first of two to end lets the card charge again. Replays rely on that.
class BuffBanLeaderCard : public WithState<LeaderBanState, LastingBuff<BuffBanLeaderCardCA>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffBanLeaderCard, OnStart, target);
        BuffSustain::OnStart(target);
        TeamData* team = FindCarrierTeam(target);
        if (team == nullptr || IsEnd()) return branch::all;

        CardSystem& cards = team->cardSystem();
        cards.BuffBanProgressing(false);
        state = {.bannedTeamNO = team->GetTeamNO(), .isRecordEnable = cards.isLeaderCardEnable()};
        if (state.isRecordEnable) cards.SetLeaderCardEnable(false);
        return branch::all;
    }

    void OnEnd() override {
        HOT_PATCH(BuffBanLeaderCard, OnEnd);
        const LeaderBanState ban = std::exchange(state, {});
        // Not while the scene is cleared: enabling the card would cast its buff.
        const bool isLifted = ban.bannedTeamNO && !CBus::Instance().IsClearing;
        if (TeamData* team = isLifted ? Peers().control->GetTeamData(*ban.bannedTeamNO) : nullptr) {
            if (ban.isRecordEnable && team->cardSystem().IsLeaderCardCharged()) {
                team->cardSystem().SetLeaderCardEnable(true);
            }
            team->cardSystem().BuffBanProgressing(true);
        }
        BuffSustain::OnEnd();
    }
};

// The conditions of both teams hear it; a negative id charges all of them.
class LeaderBuffAddProcessById : public InstantBuff<LeaderBuffAddProcessByIdCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(LeaderBuffAddProcessById, OnStart, target);
        BuffBase::OnStart(target);
        Peers().events->Broadcast(Events::LeaderAddProcessById, ca().leaderId.id, ca().progress);
        return branch::all;
    }
};

class BuffAddChain : public InstantBuff<BuffAddChainCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffAddChain, OnStart, target);
        BuffBase::OnStart(target);
        const UnitAction* cast = action.Product();  // it may have ended
        if (cast == nullptr || owner() == nullptr || snapshot().skillId() <= 0) return branch::all;
        if (const auto* skill = FindCA<SkillActiveCA>(*Peers().skillFactory, snapshot().skillId())) {
            Peers().control->AddChainPoint(skill, snapshot().skillLv(), cast->ca().id, *owner());
        } else {
            ReportMistake("only an active skill can be chained");
        }
        return branch::all;
    }
};

void DescribeLeaderAndChainBuffs(ClassRegistry& classes) {
    AddProducts<BuffBanLeaderCard, LeaderBuffAddProcessById, BuffAddChain>(classes);
}

}  // namespace rail::battle
