// What cards add to a battle step.

#include <benchmark/benchmark.h>

#include "battle/teams/team_data.h"
#include "core/settings/game_setting.h"
#include "tests/battle/duel.h"

namespace rail::battle {
namespace {

// A hero with a full hand of seven, and `range(0)` more cards in the deck.
struct DealtDuel : Duel {
    DealtDuel(const benchmark::State& state, const std::string& cardColumns) {
        GameSetting::Instance().logSwitch_battle = false;
        Config("defaultUseCardActionId={0}", Row("CardAIActionUseCard"));
        const std::int32_t skill = Row("SkillActive", "cardID={0}", Row("CardNoAction", "{0}", cardColumns));
        cards.AddCardToLibrary(skill, 1, *hero, 7 + static_cast<std::int32_t>(state.range(0)));
        cards.DrawCard(7, false, false);
    }

    CardSystem& cards = team().cardSystem();
};

void TeamStepWithoutInput(benchmark::State& state) {
    DealtDuel duel(state, "");
    for (auto _ : state) duel.team().Update(0);
}
BENCHMARK(TeamStepWithoutInput)->Arg(20);

// Every step is a think over seven cards that the team can't afford.
void CardAIThink(benchmark::State& state) {
    DealtDuel duel(state, "cost_SN=99");
    const std::int32_t alive = duel.Row("CardAIConditionOwnerAlive");
    duel.team().InitCardAICore(
        duel.Row("CardAICore",
                 "thinkInterval=1 commonCardAvailableConditionList=[{0}] commonWeightAdjustmentList=[{0}]", alive),
        true);
    for (auto _ : state) duel.team().UpdateCardCore();
}
BENCHMARK(CardAIThink)->Arg(20);

// With the refills and shuffles that come of it.
void DiscardAndDrawAHand(benchmark::State& state) {
    DealtDuel duel(state, "");
    for (auto _ : state) {
        duel.cards.Update();
        duel.cards.DiscardAllHandCards(true, false, false, nullptr);
        duel.cards.DrawCard(7, false, true);
    }
}
BENCHMARK(DiscardAndDrawAHand)->Arg(20)->Arg(190);

}  // namespace
}  // namespace rail::battle
