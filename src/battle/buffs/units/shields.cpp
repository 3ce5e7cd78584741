/*
 * Counts, spends and ends the values that soak up hits, caps single hits, and swings the view of a
 * staggered unit. A value buff takes its rate in CountSkillParam, multiplies it into a stock at
 * OnStart, and lives until AddSEValueSN brings that stock to 0 or below. The shield swaps in its
 * own formula through CountSEValueSNPrivate, while the strong shield keeps no stock and judges
 * each hit alone. The stagger steps a frame counter in Update, and its OnEnd puts the view back at
 * rest.
 */
#include "battle/buffs/units/shields.h"

#include <algorithm>

#include "battle/actions/unit_action.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/formula.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/view/effect_base.h"
#include "battle/view/unit_view_base.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_shield_ca.h"
#include "records/buff_strike_shake_ca.h"
#include "records/buff_strong_shield_ca.h"

namespace rail::battle {

void BuffSustainWithValue::InitParams() {
    HOT_PATCH_UPPER(BuffSustainWithValue, InitParams);
    BuffSustain::InitParams();
    // The inherited amount is cleared too, or a buff set up again would start with what its
    // previous run was given.
    _seValue_SN = _seValueMax_SN = _inherited_SN = _skillRate_SN = 0;
}

void BuffSustainWithValue::CountSkillParam() {
    HOT_PATCH_UPPER(BuffSustainWithValue, CountSkillParam);
    BuffSustain::CountSkillParam();
    _skillRate_SN = ParamOr(ca().skillRateTag, ca().skillRateFactorSN);
}

std::int32_t BuffSustainWithValue::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffSustainWithValue, OnStart, target);
    BuffSustain::OnStart(target);
    CountSEValueSN(target);
    // Counting overwrites the value, so what came in before the start is added only now. The
    // maximum leaves it out: a count of 500 with 200 inherited gives 700 over a maximum of 500.
    _seValue_SN += _inherited_SN;
    return branch::all;
}

void BuffSustainWithValue::CountSEValueSN(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffSustainWithValue, CountSEValueSN, target);
    const std::int64_t source_SN =
        SourceValueSN(ca().source, ca().customDataTag, SafeMath::safeNumberTime, target.AsUnit());
    _seValue_SN = _seValueMax_SN = CountSEValueSNPrivate(source_SN, _skillRate_SN);
}

// Negative amounts spend the value. A hit of -150 on a value of 100 leaves -50, so 50 broke
// through.
void BuffSustainWithValue::AddSEValueSN(std::int64_t valueSN) {
    HOT_PATCH_UPPER(BuffSustainWithValue, AddSEValueSN, valueSN);
    // A hit from the dispel list must not be charged again with what broke through before it.
    _seValue_SN = (IsBeingDispelled() ? 0 : _seValue_SN) + valueSN;
    if (!isStart()) {
        _inherited_SN += valueSN;
    } else if (_seValue_SN <= 0) {
        const std::int64_t left_SN = _seValue_SN;  // the caller reads from it how much of its hit broke through
        OnDispel(true);
        // Dispel effects can call back into this method and change the value, so the remainder of
        // the outer hit is written again last.
        _seValue_SN = left_SN;
    }
}

std::int64_t BuffSustainWithValue::GetSEValuePercentSN() const {
    return SafeMath::Division(_seValue_SN, _seValueMax_SN);
}

std::int64_t BuffSustainWithValue::CountSEValueSNPrivate(std::int64_t atkSN, std::int64_t skillRateSN) {
    return SafeMath::Multiplication(atkSN, skillRateSN);
}

std::int32_t BuffShield::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffShield, OnStart, target);
    BuffSustainWithValue::OnStart(target);
    Unit* unit = target.AsUnit();
    // The event goes out only when the unit's shield link holds exactly one entry; a shield that
    // starts beside another stays silent.
    if (unit != nullptr && unit->buffSystem().GetSpecialLink(SpecialEffect::Shield).WithEnded().size() == 1) {
        Peers().events->Broadcast(Events::GetShield, unit);
    }
    return branch::all;
}

void BuffShield::SetHitEffect() {
    HOT_PATCH_UPPER(BuffShield, SetHitEffect);
    Unit* unit = ca().hitEffect.id < 1 ? nullptr : targetUnit();
    EffectBase* effect = unit == nullptr ? nullptr : CreateEffect(OwnersEffectId(ca().hitEffect.id));
    if (effect == nullptr) return;
    PointSN point = unit->PeekHitPoint();
    if (effect->isCountStateY()) point.y_SN += unit->PeekActionOffset().y_SN;
    const engine::Vector3 position = point.ExchangeToVector3();
    effect->SetOwner(unit);
    effect->SetDirection(unit->direction());
    effect->SetLocalPosition(position.x, position.y, position.z - 0.5f);
    effect->Excute();
}

std::int64_t BuffShield::CountSEValueSNPrivate(std::int64_t atkSN, std::int64_t skillRateSN) {
    HOT_PATCH_UPPER(BuffShield, CountSEValueSNPrivate, atkSN, skillRateSN);
    // The level scales the rate before the formula sees it: at Level 3 it gets three times the
    // record's rate.
    return Formula::CountShield(atkSN, skillRateSN * Level, snapshot());
}

void BuffStrongShield::CountSkillParam() {
    HOT_PATCH_UPPER(BuffStrongShield, CountSkillParam);
    BuffSustain::CountSkillParam();
    _skillParamSN = ParamOr(ca().skillParamTag, ca().skillParamSN);
}

std::int64_t BuffStrongShield::Count(std::int64_t damageSN, std::int64_t hpMaxSN, BuffDamage& hit) {
    HOT_PATCH_UPPER(BuffStrongShield, Count, damageSN, hpMaxSN, hit);
    const std::int64_t cap_SN = SafeMath::Multiplication(hpMaxSN, _skillParamSN);
    // With 1000 maximum hit points and a share of 0.3 the cap is 300: a hit of 250 passes whole
    // and applies no buff, a hit of 500 comes back as 300, or as 0 if the record is immune.
    if (damageSN <= 0 || cap_SN >= damageSN) return damageSN;
    Apply(ca().buffId, target());
    return ca().isImmune ? 0 : std::max<std::int64_t>(cap_SN, SafeMath::safeNumberTime);
}

bool BuffStrikeShake::CheckCanAddBuff(Unit& target) {
    HOT_PATCH_UPPER(BuffStrikeShake, CheckCanAddBuff, target);
    return !target.buffSystem().Has(SpecialEffect::SuperArmor);
}

std::int32_t BuffStrikeShake::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffStrikeShake, OnStart, target);
    BuffSustain::OnStart(target);
    const Unit* unit = target.AsUnit();
    if (unit != nullptr && unit->currentAction != nullptr &&
        unit->currentAction->actionLevel() > LevelOf(Enum_Unit::ActionLevel::NormalAttack)) {
        Dispel(1);
    }
    return branch::all;
}

void BuffStrikeShake::Update() {
    HOT_PATCH_UPPER(BuffStrikeShake, Update);
    BuffSustain::Update();
    // The base update may have ended the buff, and another swing after OnEnd would leave the view
    // off its rest position.
    if (!IsEnd() && owner() != nullptr && owner()->isAlive) SingleShake();
}

void BuffStrikeShake::OnEnd() {
    HOT_PATCH_UPPER(BuffStrikeShake, OnEnd);
    BuffSustain::OnEnd();
    ShakeView(0);
}

// The view swings between rest and the full offset, on the side that the attacker faced.
void BuffStrikeShake::SingleShake() {
    HOT_PATCH_UPPER(BuffStrikeShake, SingleShake);
    const std::int32_t frames = ca().shakeLastFrame;
    if (frames < 1) return;
    // With 2 frames the counter runs 1, 2, -2, -1, 0 and the direction flips at -2 and at 0. Their
    // product is 1, 2, 2, 1, 0, so it is never negative and the view stays on one side.
    if (++state.shakeFrame > frames) {
        state.direction = -state.direction;
        state.shakeFrame = -frames;
    } else if (state.shakeFrame == 0) {
        state.direction = -state.direction;
    }
    ShakeView(ca().shakeOffsetX / frames * state.shakeFrame * state.direction * Sign(snapshot().direction));
}

void BuffStrikeShake::ShakeView(double offsetX) const {
    const Unit* unit = targetUnit();
    if (unit != nullptr && unit->view != nullptr) unit->view->ShakeView(offsetX);
}

}  // namespace rail::battle
