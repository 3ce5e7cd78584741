// The stack level of a lasting buff, and the attribute changes that follow it.

#include <algorithm>
#include <cstdlib>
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
#include "records/battle_config_att_ctrl_fvo.h"
#include "records/buff_dot_attribute_change_fvo.h"
#include "records/buff_dot_effect_fvo.h"
#include "records/buff_effect_amendment_ca.h"

namespace rail::battle {

bool BuffSustain::IsFactor(const BuffDotAttributeChangeFVO& entry) {
    return Property::IsFactor(entry.attributeType, entry.numberType);
}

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
    if (!_isLevelApplied) return;
    // The level may have been set without its attribute changes, so `lastLevel` isn't what the carrier has.
    lastLevel = std::exchange(_appliedLevel, currentLevel);
    if (currentLevel == lastLevel) return;
    const std::int32_t keptLevel = TakeBackOutdatedChanges(lastLevel) ? 0 : lastLevel;
    const auto hasChanges = [this] { return !_skillRateValues.empty() && target() != nullptr; };
    // Before the events: a trigger that they start may change the level again, and that must last.
    if (hasChanges()) SetLevel(currentLevel);
    if (!noEvent && IsInBattle()) Peers().events->Broadcast(Events::BuffLevelChange, this, currentLevel - lastLevel);
    if (!hasChanges()) return;
    ChangeAttributes(currentLevel, keptLevel, noEvent);
    if (!noEvent) SpecialEffectAdjustAttribute();
}

void BuffSustain::ChangeAttributes(std::int32_t currentLevel, std::int32_t lastLevel, bool noEvent) {
    if (ca().isSameAttribute) {
        ChangeSameAttribute(currentLevel - lastLevel, noEvent);
    } else {
        ChangeAttributesByLevel(currentLevel, lastLevel, noEvent);
    }
}

// Undoes changes that were made with the rates from before an `OverlayUseNew`. Returns false if there are none.
bool BuffSustain::TakeBackOutdatedChanges(std::int32_t level) {
    if (_outdatedRateValues.empty()) return false;
    std::swap(_skillRateValues, _outdatedRateValues);
    ChangeAttributes(0, level, true);
    _skillRateValues = std::exchange(_outdatedRateValues, {});
    return true;
}

// The record's first entry counts once for each level.
void BuffSustain::ChangeSameAttribute(std::int32_t levelChange, bool noEvent) {
    const BuffDotAttributeChangeFVO& entry = ca().attributeChangeList[0];
    std::int64_t change_SN = levelChange * _skillRateValues[0];
    if (IsFactor(entry)) {
        ChangeFactor(entry, _skillRateValues[0], levelChange);
    } else {
        if (levelChange > 0) {
            StoreOverflow(entry, change_SN);
        } else {
            change_SN = SpendOverflow(entry, change_SN);
        }
        ChangeAttribute(entry, change_SN);
    }
    if (!noEvent) AnnounceAttributeChange();
    CountTransfer(change_SN, entry.attributeType);
}

// Each entry is the whole change at its level, so the old level's entries are taken back.
void BuffSustain::ChangeAttributesByLevel(std::int32_t currentLevel, std::int32_t lastLevel, bool noEvent) {
    for (std::size_t i = 0; i < _skillRateValues.size(); ++i) {
        const BuffDotAttributeChangeFVO& entry = ca().attributeChangeList[i];
        const std::int32_t level = std::max(entry.level, 1);
        if (level != currentLevel && level != lastLevel) continue;
        const std::int64_t change_SN = level == currentLevel ? _skillRateValues[i] : -_skillRateValues[i];
        if (IsFactor(entry)) {
            ChangeFactor(entry, _skillRateValues[i], level == currentLevel ? 1 : -1);
        } else {
            if (level == currentLevel) StoreOverflow(entry, change_SN);
            ChangeAttribute(entry, level == currentLevel ? change_SN : SpendOverflow(entry, change_SN));
        }
        CountTransfer(change_SN, entry.attributeType);
        if (!noEvent) AnnounceAttributeChange();
    }
}

// The configured attribute limits hold for the player's side only.
bool BuffSustain::IsCapped() const {
    const Unit* unit = targetUnit();
    return unit != nullptr && unit->Side() == Enum_Unit::Side::Team1;
}

void BuffSustain::ChangeAttribute(const BuffDotAttributeChangeFVO& entry, std::int64_t change_SN) {
    if (target() == nullptr) return;
    target()->property().AddAttributeBase(change_SN, entry.attributeType, entry.numberType, IsCapped());
}

// Multiplies once for each level, or divides if they are taken back.
void BuffSustain::ChangeFactor(const BuffDotAttributeChangeFVO& entry, std::int64_t factor_SN, std::int32_t levels) {
    if (levels < 0) factor_SN = Property::InverseSN(factor_SN, entry.attributeType, entry.numberType);
    for (std::int32_t left = std::abs(levels); left > 0; --left) ChangeAttribute(entry, factor_SN);
}

// Remembers what the limit will cut off, so that taking the change back doesn't take more than it gave.
void BuffSustain::StoreOverflow(const BuffDotAttributeChangeFVO& entry, std::int64_t change_SN) {
    if (entry.numberType != NumType::Percent || !IsCapped()) return;
    const AttributeName attribute = entry.attributeType;
    const BattleConfigAttCtrlFVO* limit = Property::FindAttCtrl(*Peers().config, attribute);
    if (limit == nullptr || limit->type != NumType::Percent || !limit->isUseMax) return;

    Property& property = target()->property();
    property.handleSnapshot();
    const PropertyUnit* current = property.snapshot().propertyDic.Find(attribute);
    const std::int64_t excess_SN = change_SN + (current == nullptr ? 0 : current->basePercent_SN()) - limit->numMax;
    auto kept = std::ranges::find(_overflows, attribute, &decltype(_overflows)::value_type::first);
    if (kept == _overflows.end()) kept = _overflows.emplace(kept, attribute, 0);
    kept->second += std::max<std::int64_t>(excess_SN, 0);
}

// Returns the part of a fall that the stored overflow doesn't cover.
std::int64_t BuffSustain::SpendOverflow(const BuffDotAttributeChangeFVO& entry, std::int64_t change_SN) {
    if (_overflows.empty() || entry.numberType != NumType::Percent || !IsCapped()) return change_SN;
    const AttributeName attribute = entry.attributeType;
    const auto kept = std::ranges::find(_overflows, attribute, &decltype(_overflows)::value_type::first);
    if (kept == _overflows.end()) return change_SN;
    const std::int64_t rest_SN = change_SN + kept->second;
    kept->second = std::max<std::int64_t>(rest_SN, 0);
    return std::min<std::int64_t>(rest_SN, 0);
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
    if ((Level > 0 || _appliedLevel > 0) && !_skillRateValues.empty()) {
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
