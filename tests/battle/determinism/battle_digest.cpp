/*
 * Boils each played step of a battle down to a few hashes, one for each aspect, so that two runs
 * can be compared step by step. Start hooks TakeStep into the frame loop, and TakeStep feeds
 * units, bullets, teams and random streams through the Mix functions. Course folds all steps into
 * one number, while Difference finds the first step that deviates. Order counts in every hash, so
 * the same objects visited in another order give another result.
 */
#include "tests/battle/determinism/battle_digest.h"

#include <algorithm>

#include "base/text/format.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/bullets/bullet_base.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/s_random.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "core/frame/oef.h"
#include "data/framework/factory_base.h"
#include "records/battle_config_ca.h"
#include "records/buff_sustain_ca.h"
#include "records/bullet_base_ca.h"
#include "records/card_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// Written out, because std::hash differs between libraries.
template <class... Numbers>
[[gnu::always_inline]] inline void MixInto(std::uint64_t& hash, Numbers... numbers) {
    ((hash = (hash + static_cast<std::uint64_t>(numbers) + 1) * 0x9E3779B97F4A7C15u, hash ^= hash >> 29), ...);
}

// By their text: the numbers of names depend on what the process has seen before.
std::uint64_t HashOfName(AttributeName name) {
    // A cache indexed by the name's number, in which 0 means not computed yet. The number only
    // finds the slot and never enters the hash.
    static std::vector<std::uint64_t> known;
    if (name.Number() >= known.size()) known.resize(name.Number() + 1);
    // Taken after the resize, which may move the elements.
    std::uint64_t& hash = known[name.Number()];
    if (hash != 0) return hash;
    for (const char letter : name.Text()) MixInto(hash, static_cast<unsigned char>(letter));
    return hash;
}

void MixAttributes(std::uint64_t& hash, const Property& property) {
    for (const PropertyUnit& attribute : property.propertyDic()) {
        // An attribute of value 0 is left out, so an entry that has fallen back to 0 hashes like
        // one that was never made.
        if (const std::int64_t value = attribute.ReadValueSN()) MixInto(hash, HashOfName(attribute.type), value);
    }
}

void MixBuffs(std::uint64_t& hash, const BuffSystem& buffs) {
    for (const BuffLink<> link : {buffs.GetBuffLink(), buffs.GetCannotBeDispelledBuffLink()}) {
        for (const BuffSustain& buff : link.WithEnded())
            MixInto(hash, buff.ca().id, buff.Level, buff.CurrentFrame, buff.IsEnd());
        // The size closes each list. Without it, a buff that moved from the end of the first list
        // to the start of the second would leave the hash unchanged.
        MixInto(hash, link.WithEnded().size());
    }
}

void MixUnit(std::uint64_t& hash, const Unit& unit) {
    MixInto(hash, unit.ca().id, unit.birthNumber(), unit.Side(), unit.isAlive, unit.x_SN, unit.y_SN, unit.z_SN,
            unit.direction(), unit.CountShield());
    if (const UnitAction* action = unit.currentAction) MixInto(hash, action->ca().id, action->currentFrame);
}

void MixCard(std::uint64_t& hash, const CardProperty& card) {
    MixInto(hash, card.card()->ca().id, card.card()->owner->birthNumber(), card.cardUniqueId, card.GetCardLv());
}

void MixCards(std::uint64_t& hash, const TeamData& team) {
    const CardSystem& cards = team.cardSystem();
    MixInto(hash, team.Cost_SN(), team.IsDiscardBtnReady(), cards.isLeaderCardEnable());
    if (cards.leaderCard != nullptr) MixCard(hash, *cards.leaderCard);
    for (const CardPile* pile : {&cards.deck, &cards.hand, &cards.graveyard}) {
        for (const CardProperty* card : *pile) MixCard(hash, *card);
        // As with the buffs, the count marks where one pile ends and the next begins.
        MixInto(hash, pile->count());
    }
}

}  // namespace

void BattleDigest::Start() {
    _steps.clear();
    _aiStream = 0;
    _control = Peers().control;
    OEF::Instance().Remove(*this);  // from its place in the last battle
    OEF::Instance().Add(*this, {"TakeStep", [this] { TakeStep(); }});
}

void BattleDigest::TakeStep() {
    // The callback stays registered after the battle, so it must notice by itself that the control
    // it began with is gone or has been replaced.
    if (!_control || _control.Get() != Peers().control) return;  // its battle is over
    const BattleControlManager& control = *_control;
    if (control.IsStepSkipped() || Peers().levels->IsGameOver()) return;

    // The fields not named here start at 0, which MixInto needs as a defined beginning.
    Step& step = _steps.emplace_back(Step{.frame = control.GetBattleFrame()});
    MixInto(step.flow, step.frame, control.currentState, Peers().levels->currentEnemyWave());
    for (const UnitList* side : Peers().units->GetUnitListByHitMask(7)) {
        for (const Unit* unit : *side) {
            MixUnit(step.units, *unit);
            MixAttributes(step.attributes, unit->property());
            MixBuffs(step.buffs, unit->buffSystem());
        }
    }
    for (const Product* product : Peers().bulletFactory->productList()) {
        const auto& bullet = static_cast<const BulletBase&>(*product);
        const PointSN& at = bullet.position;
        const bool isCardTrail = bullet.ca().id == Peers().config->cardUseEffectId.id;  // flies only on a screen
        // The product list also holds recycled bullets that wait for reuse.
        if (!bullet.isRecycled && !isCardTrail) MixInto(step.bullets, bullet.ca().id, at.x_SN, at.y_SN, at.z_SN);
    }
    for (const std::int32_t teamNO : {1, 2}) {
        TeamData& team = *control.GetTeamData(teamNO);
        MixCards(step.cards, team);
        // Teams share these two hashes with the units, so a difference in "attributes" or "buffs"
        // may come from either.
        MixAttributes(step.attributes, team.property());
        MixBuffs(step.buffs, team.buffSystem());
    }
    MixInto(step.battleStream, SRandom::GetRandSeed(SRandom::RandomType::battle));
    // One hash runs through the whole battle and is no field of Step, so Course and Difference
    // don't see it.
    MixInto(_aiStream, SRandom::GetRandSeed(SRandom::RandomType::ai));
}

std::uint64_t BattleDigest::Course() const {
    std::uint64_t hash = 0;
    for (const Step& step : _steps) {
        // Only what is listed in `parts` counts, so a new field of Step needs an entry there. The
        // frame is covered through `flow`.
        for (const Part& part : parts) MixInto(hash, step.*part.hash);
    }
    return hash;
}

std::string BattleDigest::Difference(const BattleDigest& other) const {
    // Shared steps are compared first. Different lengths are reported only if all of those agree,
    // for example as "120 steps against 118".
    for (std::size_t i = 0; i < std::min(StepCount(), other.StepCount()); ++i) {
        std::string names;
        for (const Part& part : parts) {
            if (_steps[i].*part.hash != other._steps[i].*part.hash) names += Format(" {0};", part.name);
        }
        if (!names.empty()) return Format("step {0} (frame {1}) differs in:{2}", i, _steps[i].frame, names);
    }
    return StepCount() == other.StepCount() ? "" : Format("{0} steps against {1}", StepCount(), other.StepCount());
}

}  // namespace rail::battle
