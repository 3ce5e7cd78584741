/*
 * Runs the life of a lasting buff, from its reset through start, frame countdown and end to
 * recycling. SetSnapshot copies the given values and has CountSkillParam work out level, duration
 * and rates, which OnStart then applies to the carrier. Update counts the frames down; at zero
 * OnTimeUp applies the time-up list and dispels every level, which leads to OnEnd. With a recycle
 * delay, the buff has two endings: OnEnd runs at the time-up, and BuffBase::OnEnd follows once the
 * delay has been counted.
 */
#include "battle/buffs/buff_sustain.h"

#include "base/text/format.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/buffs/units/buff_damage.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/snapshot.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_adjust_sustain_base_ca.h"
#include "records/buff_dot_attribute_change_fvo.h"
#include "records/buff_dot_effect_fvo.h"

namespace rail::battle {

void BuffSustain::InitParams() {
    HOT_PATCH_UPPER(BuffSustain, InitParams);
    BuffBase::InitParams();
    Level = levelMax = CurrentFrame = lastingFrame = 0;
    _delay = RecycleDelay::None;
    _isBeingDispelled = _isLevelApplied = false;
    _shownLevel = -1;
    _appliedLevel = 0;
    _skillRateValues.clear();
    _outdatedRateValues.clear();
    TakeOwnSnapshot();

    const std::int32_t typeId = ca().buffTypeFO.id;
    _buffType = typeId > 0 ? Peers().buffFactory->FindBuffType(typeId) : nullptr;
    if (typeId > 0 && _buffType == nullptr) ReportMistake(Format("buffTypeFO {0} is not a buff type", typeId));
}

void BuffSustain::RecyclePrivate() {
    HOT_PATCH_UPPER(BuffSustain, RecyclePrivate);
    if (_delay == RecycleDelay::Waiting) BuffBase::OnEnd();  // it has been through its kind's `OnEnd` already
    // Without this reset, a buff recycled while timing out would have OnEnd move it to Waiting
    // instead of ending it.
    _delay = RecycleDelay::None;
    if (!IsEnd()) OnEnd();
    ClearLastingEffects();
    BuffBase::RecyclePrivate();
}

void BuffSustain::SetSnapshot(Snapshot* given) {
    HOT_PATCH_UPPER(BuffSustain, SetSnapshot, given);
    Snapshot& own = snapshot();
    // Null, or the buff's own snapshot, keeps the present values and just sets the flags and
    // recounts.
    if (given != nullptr && given != &own) own.Clone(*given);
    own.comboId = {};
    own.isNotSaveValue = true;
    own.isRecordDamageAsCard = !ca().isNotRecordDamageAsCard;
    own.isDot = true;
    CountSkillParam();
}

void BuffSustain::CountSkillParam() {
    HOT_PATCH_UPPER(BuffSustain, CountSkillParam);
    const BuffSustainCA& record = ca();
    // The maximum has to be known first, since SetLevel caps at it: a level of 5 with a maximum of
    // 3 becomes 3.
    levelMax = WholeParamOr(record.levelMaxTag, record.levelMax);
    SetLevel(WholeParamOr(record.levelTag, record.level));
    const bool isCustomDuration = record.sourceBase == Enum_Buff::DamageSource::CustomData;
    CurrentFrame = lastingFrame =
        isCustomDuration ? WholeParamOr(record.customDataTagBase, record.durationFrame) : record.durationFrame;

    _skillRateValues.clear();
    for (const BuffDotAttributeChangeFVO& entry : record.attributeChangeList) {
        // The rates are stored at the index of their entry in attributeChangeList, and later
        // lookups pair the two lists by that index.
        _skillRateValues.push_back(SafeMath::Multiplication(BaseRateSN(), ParamOr(entry.rateTag, entry.value_SN)));
        // When the levels are alike, the first entry stands for each of them, so one rate is
        // enough.
        if (record.isSameAttribute) break;
    }
}

std::int32_t BuffSustain::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffSustain, OnStart, target);
    BuffBase::OnStart(target);
    if (IsOver()) return branch::all;  // a listener has dispelled it at once
    CreateAppearEffect(target);
    OnLevelChangeEffect();
    // Rates that depend on a selected skill must be in place before the level below puts them on
    // the carrier.
    SetSelectSkillRate();
    // OnLevelChangeAtt returns at once while this is false. Passing 0 as the last level makes the
    // whole starting level count as a gain.
    _isLevelApplied = true;
    OnLevelChangeAtt(Level, 0, false);
    if (IsOver()) return branch::all;
    ShowLevelInfo();
    for (auto& bonus : target.buffSystem().GetSpecialLink<SpecialEffect::AddAttributeByBuffId>().WithEnded()) {
        bonus.AddAttribute(true);
    }
    // The carrier's duration adjusters count once the buff is on it. Setting both fields makes a
    // later time reset return to the adjusted duration.
    CurrentFrame = lastingFrame = AdjustFrame(CurrentFrame);
    return branch::all;
}

void BuffSustain::Update() {
    HOT_PATCH_UPPER(BuffSustain, Update);
    // A duration of 3 leaves 2, 1 and 0 after three updates, and the fourth reaches -1 and goes
    // on. A buff that lasts forever is never counted down.
    if (ca().bForever || --CurrentFrame >= 0) return;
    if (_delay != RecycleDelay::None) return BuffBase::OnEnd();
    if (ca().recycleDelayFrame > 0) {
        // Both must be set before OnTimeUp, because the dispel in it reaches OnEnd, which reads
        // the delay to decide whether the buff stays. The same countdown then measures the delay.
        CurrentFrame = ca().recycleDelayFrame;
        _delay = RecycleDelay::TimingOut;
    }
    OnTimeUp();
}

void BuffSustain::OnTimeUp() {
    HOT_PATCH_UPPER(BuffSustain, OnTimeUp);
    // The list runs while the buff still has its level, which HandleBuff may pass on to damage;
    // the dispel after it takes the level to 0.
    HandleBuff(ca().timeUpEffectList);
    Dispel(levelMax, false);
}

void BuffSustain::OnEnd() {
    HOT_PATCH_UPPER(BuffSustain, OnEnd);
    // While a scene is being cleared, the carrier and its other buffs may be gone already.
    if (target() != nullptr && !CBus::Instance().IsClearing) {
        CreateDisappearEffect();
        for (auto& bonus : target()->buffSystem().GetSpecialLink<SpecialEffect::AddAttributeByBuffId>().WithEnded()) {
            bonus.AddAttribute(false);
        }
    }
    if (_delay == RecycleDelay::TimingOut) {
        // The base end is held back, so the buff isn't ended yet, but IsOver already holds and
        // further level changes and dispels are refused.
        _delay = RecycleDelay::Waiting;
    } else {
        BuffBase::OnEnd();
    }
}

void BuffSustain::HandleBuff(const RecordList<BuffDotEffectFVO>& list, Snapshot* given, bool isDotUpdate) {
    HOT_PATCH_UPPER(BuffSustain, HandleBuff, list, given, isDotUpdate);
    if (!IsInBattle()) return;
    for (const BuffDotEffectFVO& entry : list) {
        BuffCarrier* receiver = Receiver(entry.targetType);
        // An entry without a buff or a receiver is skipped, and the rest of the list still runs.
        if (entry.buffId.id < 1 || receiver == nullptr) continue;
        BuffOrigin origin = Origin();
        if (given != nullptr) origin.snapshot = given;
        BuffBase* buff = Peers().buffFactory->Produce(entry.buffId.id, origin, receiver);
        if (BuffDamage* damage = buff == nullptr ? nullptr : buff->AsDamage()) {
            // These go in before AddBuff, so that they are set by the time the receiver gets the
            // damage.
            damage->isDotUpdate = isDotUpdate;
            if (ca().bDamageWithLevel) damage->SetLevel(Level);
        }
        if (receiver->AddBuff(buff) < 0) return;
    }
}

std::int32_t BuffSustain::AdjustFrame(std::int32_t frame, BuffCarrier* carrier) {
    HOT_PATCH_UPPER(BuffSustain, AdjustFrame, frame, carrier);
    // The buff's own carrier wins over the argument, which matters just for a buff that has none
    // yet. With neither, the frames come back unchanged.
    if (target() != nullptr) carrier = target();
    if (carrier == nullptr) return frame;
    std::int64_t frames_SN = SafeMath::IntToSafeNumber(frame);
    std::int64_t factor_SN = 0;
    for (DurationAdjusterRole& adjuster :
         carrier->buffSystem().GetSpecialLink<SpecialEffect::AdjustSustain>().WithEnded()) {
        if (!adjuster.Compare(*this)) continue;
        const BuffAdjustSustainBaseCA& rule = adjuster.ca();
        const BuffSustain& source = rule.customTagSource == Enum_Buff::Target::Target ? *this : adjuster;
        const std::int64_t amount_SN = source.ParamOr(rule.customTag, rule.value_SN);
        (rule.isPrecent ? factor_SN : frames_SN) += rule.isAddTime ? amount_SN : -amount_SN;
    }
    return SafeMath::SafeNumberToInt(factor_SN > 0 ? SafeMath::Multiplication(frames_SN, factor_SN) : frames_SN);
}

std::int64_t BuffSustain::BaseRateSN() const { return ParamOr(ca().baseRateTag, ca().baseValue_SN); }

}  // namespace rail::battle
