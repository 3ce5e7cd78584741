// The stack level of a lasting buff, and the attribute changes that follow it.

#include <algorithm>
#include <utility>

#include "battle/buffs/buff_roles.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/transferable.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_dot_attribute_change_fvo.h"
#include "records/buff_dot_effect_fvo.h"
#include "records/buff_effect_amendment_ca.h"

namespace rail::battle {

void BuffSustain::AddLevel(std::int32_t levelNum) {
    HOT_PATCH_UPPER(BuffSustain, AddLevel, levelNum);
    if (IsOver()) return;
    // A stacking policy may take levels from a newcomer, which has no carrier yet.
    const bool isCarried = target() != nullptr;
    isCarried ? ChangeLevel(levelNum) : ChangeLevelSilently(levelNum);
    if (!isCarried) return;

    ShowLevelInfo();
    if (Level >= 1) {
        OnLevelChangeEffect();
    } else if (!IsOver()) {
        OnEnd();
    }
    if (Level >= levelMax) Apply(ca().maxLevelBuffId, target());
}

void BuffSustain::SetLevel(std::int32_t lv, bool isChangeAtt, bool noEvent) {
    HOT_PATCH_UPPER(BuffSustain, SetLevel, lv, isChangeAtt, noEvent);
    if (!isChangeAtt) {
        Level = std::min(lv, levelMax);
        return;
    }
    if (IsOver()) return;  // nothing would take the level's attribute changes back
    const std::int32_t lastLevel = Level;
    Level = std::max(0, std::min(Level + lv, levelMax));
    OnLevelChangeAtt(Level, lastLevel, noEvent);
}

void BuffSustain::OnLevelChangeAtt(std::int32_t currentLevel, std::int32_t lastLevel, bool noEvent) {
    HOT_PATCH_UPPER(BuffSustain, OnLevelChangeAtt, currentLevel, lastLevel, noEvent);
    // The level may have been set without its attribute changes, so `lastLevel` isn't what the carrier has.
    if (!_isLevelApplied || (currentLevel == lastLevel && currentLevel == _appliedLevel)) return;
    const auto hasChanges = [this] { return !_skillRateValues.empty() && target() != nullptr; };
    // Before the events: a trigger that they start may change the level again, and that must last.
    _wantedLevel = currentLevel;
    if (hasChanges()) SetLevel(currentLevel);
    if (!noEvent && currentLevel != lastLevel && IsInBattle()) {
        Peers().events->Broadcast(Events::BuffLevelChange, this, currentLevel - lastLevel);
    }
    if (!hasChanges()) return;
    ApplyWantedLevel(noEvent);
    if (!noEvent) SpecialEffectAdjustAttribute();
}

// Does nothing if a trigger of the level's events has changed the level again, which has applied that one already.
void BuffSustain::ApplyWantedLevel(bool noEvent) {
    const std::int32_t lastLevel = std::exchange(_appliedLevel, _wantedLevel);
    std::vector<std::int64_t> lastRates = std::exchange(_outdatedRateValues, {});
    if (lastRates.empty()) return ChangeAttributes(_appliedLevel, lastLevel, noEvent);
    // The new rates come first, as a lower maximum could cost the last hit points.
    ChangeAttributes(_appliedLevel, 0, true);
    std::swap(_skillRateValues, lastRates);
    ChangeAttributes(0, lastLevel, true);
    std::swap(_skillRateValues, lastRates);
    if (!noEvent) AnnounceAttributeChange();
}

void BuffSustain::ChangeAttributes(std::int32_t currentLevel, std::int32_t lastLevel, bool noEvent) {
    if (currentLevel == lastLevel) return;
    if (ca().isSameAttribute) {
        ChangeSameAttribute(currentLevel - lastLevel, noEvent);
    } else {
        ChangeAttributesByLevel(currentLevel, lastLevel, noEvent);
    }
}

// The record's first entry counts once for each level.
void BuffSustain::ChangeSameAttribute(std::int32_t levelChange, bool noEvent) {
    const BuffDotAttributeChangeFVO& entry = ca().attributeChangeList[0];
    ChangeAttribute(entry, _skillRateValues[0], levelChange);
    if (!noEvent) AnnounceAttributeChange();
    CountTransfer(levelChange * _skillRateValues[0], entry.attributeType);
}

// Each entry is the whole change at its level, so the old level's entries are taken back, after the new ones have come.
void BuffSustain::ChangeAttributesByLevel(std::int32_t currentLevel, std::int32_t lastLevel, bool noEvent) {
    std::int32_t changes = 0;
    for (const auto& [level, times] : {std::pair(currentLevel, 1), std::pair(lastLevel, -1)}) {
        for (std::size_t i = 0; i < _skillRateValues.size(); ++i) {
            const BuffDotAttributeChangeFVO& entry = ca().attributeChangeList[i];
            if (std::max(entry.level, 1) != level) continue;
            ChangeAttribute(entry, _skillRateValues[i], times);
            CountTransfer(times * _skillRateValues[i], entry.attributeType);
            ++changes;
        }
    }
    for (; changes > 0 && !noEvent; --changes) AnnounceAttributeChange();
}

// Adds the rate that many times, or takes it back. The configured limits hold for the player's side only.
void BuffSustain::ChangeAttribute(const BuffDotAttributeChangeFVO& entry, std::int64_t rate_SN, std::int32_t times) {
    if (target() == nullptr) return;
    const bool isLimited = targetUnit() != nullptr && targetUnit()->Side() == Enum_Unit::Side::Team1;
    target()->property().ChangeAttribute(
        {.amount_SN = rate_SN, .type = entry.attributeType, .numType = entry.numberType, .isLimited = isLimited}, times,
        *this);
}

void BuffSustain::AnnounceAttributeChange() {
    if (IsInBattle()) Peers().events->Broadcast(Events::Attribute_Change, targetUnit());
}

std::int32_t BuffSustain::Dispel(std::int32_t lv, bool isTriggerDispelEffect) {
    HOT_PATCH_UPPER(BuffSustain, Dispel, lv, isTriggerDispelEffect);
    if (IsOver()) return 0;
    const std::int32_t levels = std::max(0, std::min(lv, Level));
    if (levels > 0) DispelValue(levels);
    ChangeLevel(-levels);
    if (Level < 1) {
        OnDispel(isTriggerDispelEffect);
    } else {
        OnLevelChangeEffect();
    }
    return levels;
}

void BuffSustain::OnDispel(bool isTriggerDispelEffect) {
    HOT_PATCH_UPPER(BuffSustain, OnDispel, isTriggerDispelEffect);
    // The buff counts as live while its list runs, which may dispel it again, or hit the bar that has just broken.
    if (_isBeingDispelled || IsOver()) return;
    _isBeingDispelled = true;
    if (isTriggerDispelEffect) HandleBuff(ca().dispelEffectList);
    _isBeingDispelled = false;
    EndEarly();  // a broken shield still has its levels, and so has a buff that its own list has added again
}

// Without the events of a dispel: only the attributes are announced.
void BuffSustain::EndEarly() {
    if (IsOver()) return;
    if ((Level != 0 || _appliedLevel != 0) && !_skillRateValues.empty()) {
        ChangeLevelSilently(-Level);
        AnnounceAttributeChange();
    }
    if (!IsOver()) OnEnd();
}

void BuffSustain::CountTransfer(std::int64_t sourceSN, AttributeName sourceType) {
    HOT_PATCH_UPPER(BuffSustain, CountTransfer, sourceSN, sourceType);
    Unit* unit = targetUnit();
    if (unit == nullptr || !IsTransferable(sourceType)) return;
    for (auto& transfer : unit->buffSystem().GetSpecialLink<SpecialEffect::AttributeTransfer>().WithEnded()) {
        transfer.Transfer(sourceSN, sourceType);
    }
}

void BuffSustain::SpecialEffectAdjustAttribute() {
    HOT_PATCH_UPPER(BuffSustain, SpecialEffectAdjustAttribute);
    if (target() == nullptr) return;
    for (AmendmentRole& amendment : target()->buffSystem().GetSpecialLink<SpecialEffect::BuffFixer>().WithEnded()) {
        if (amendment.ca().targetBuffId.id == ca().id) amendment.AmendmetAttribute(Level);
    }
}

void BuffSustain::SetSelectSkillRate() {
    HOT_PATCH_UPPER(BuffSustain, SetSelectSkillRate);
    if (_skillRateValues.empty() || CastingPlayer() == nullptr) return;
    for (std::size_t i = 0; i < _skillRateValues.size(); ++i) {
        const std::int64_t rate_SN = GetSkillRateSN(ca().attributeChangeList[i]);
        if (rate_SN != 0) _skillRateValues[i] = SafeMath::Multiplication(BaseRateSN(), rate_SN);
    }
}

std::int64_t BuffSustain::GetSkillRateSN(const BuffDotAttributeChangeFVO& entry) {
    HOT_PATCH_UPPER(BuffSustain, GetSkillRateSN, entry);
    if (entry.skillSelect == Enum_Buff::SkillSelect::Default || entry.rateTag.IsNullOrEmpty()) return 0;
    return SelectedSkillParamSN(entry.skillSelect, entry.rateTag).value_or(SafeMath::safeNumberTime);
}

}  // namespace rail::battle
