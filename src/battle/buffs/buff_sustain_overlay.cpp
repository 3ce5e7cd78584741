// How a lasting buff absorbs a newcomer of its own record.

#include <algorithm>
#include <utility>

#include "battle/buffs/buff_sustain.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_dot_attribute_change_fvo.h"
#include "records/buff_sustain_source_fvo.h"

namespace rail::battle {

void BuffSustain::Overlay(BuffSustain& buff) {
    HOT_PATCH_UPPER(BuffSustain, Overlay, buff);
    using Enum_Buff::OverlayType;
    const OverlayType rule = ca().overlayType;
    if (rule == OverlayType::UseNew) return OverlayUseNew(buff);
    if (rule == OverlayType::AddSource) OverlayAddSource(buff);
    if (rule == OverlayType::UseHigher) OverlayUseHigher(buff);
    AddLevel(buff.Level);
    OverlayTime(buff, ca().overlayTimeType);
    if (target() != nullptr) CreateAppearEffect(*target());
    TryAddBuffTags();
}

// The old level's attribute changes stay applied until the level changes or the buff ends.
void BuffSustain::OverlayUseNew(BuffSustain& buff) {
    HOT_PATCH_UPPER(BuffSustain, OverlayUseNew, buff);
    std::vector<std::int64_t> given = _outdatedRateValues.empty() ? _skillRateValues : _outdatedRateValues;
    SetSnapshot(&buff.snapshot());
    _outdatedRateValues.clear();
    if (_isLevelApplied && given != _skillRateValues) _outdatedRateValues = std::move(given);
    SetOwner(buff.owner());
}

void BuffSustain::OverlayAddSource(BuffSustain& buff) {
    HOT_PATCH_UPPER(BuffSustain, OverlayAddSource, buff);
    for (const BuffSustainSourceFVO& entry : ca().sourceList) {
        const bool isCustom = entry.sourceType == Enum_Buff::DamageSource::CustomData;
        const AttributeName name = isCustom ? AttributeName(entry.customSourceTag) : AttributeName(entry.sourceType);
        std::int64_t added_SN = buff.snapshot().GetValueSN(name, isCustom);
        if (levelMax < buff.Level + Level) {
            // Only as many of the held levels keep their share as still fit beside the new ones.
            const std::int64_t held_SN = snapshot().GetValueSN(name, isCustom);
            const std::int64_t perLevel_SN = SafeMath::Division(held_SN, SafeMath::IntToSafeNumber(Level));
            added_SN +=
                SafeMath::Multiplication(perLevel_SN, SafeMath::IntToSafeNumber(levelMax - buff.Level)) - held_SN;
        }
        snapshot().AddAttributeBase(added_SN, name, NumType::Number, isCustom);
    }
}

void BuffSustain::OverlayUseHigher(BuffSustain& buff) {
    HOT_PATCH_UPPER(BuffSustain, OverlayUseHigher, buff);
    if (Level != buff.Level) return;
    // The entry of the highest level reached; there is only one rate when all levels are alike.
    const auto& entries = ca().attributeChangeList;
    std::size_t count = std::min(_skillRateValues.size(), buff._skillRateValues.size());
    while (count > 0 && !ca().isSameAttribute && entries[count - 1].level > Level) --count;
    if (count == 0) return;
    const std::size_t index = count - 1;
    const std::int64_t higher_SN = buff._skillRateValues[index];
    const std::int64_t held_SN = _skillRateValues[index];
    const std::int32_t times = ca().isSameAttribute ? Level : 1;
    const std::int64_t gain_SN = (higher_SN - held_SN) * times;
    if (gain_SN < 1) return;

    const BuffDotAttributeChangeFVO& entry = entries[index];
    _skillRateValues[index] = higher_SN;
    snapshot().AddAttributeBase(gain_SN, entry.attributeType, NumType::Number);
    // How often the carrier has the entry's change. An entry below the level has been taken back when the level rose,
    // and while a level is announced, its changes are still to come.
    const std::int32_t applied = ca().isSameAttribute ? _appliedLevel : std::max(entry.level, 1) == _appliedLevel;
    if (applied > 0) {
        // Taking back the old rate first could cost the last hit points, which wouldn't come back.
        const bool isFactor = Property::IsFactor(entry.attributeType, entry.numberType);
        ChangeAttribute(entry, isFactor ? higher_SN : higher_SN - held_SN, applied);
        if (isFactor) ChangeAttribute(entry, held_SN, -applied);
        AnnounceAttributeChange();
        CountTransfer((higher_SN - held_SN) * applied, entry.attributeType);
    }
    if (!isRecycled) SetOwner(buff.owner());
}

void BuffSustain::OverlayTime(BuffSustain& buff, Enum_Buff::OverlayTimeType overlayType) {
    HOT_PATCH_UPPER(BuffSustain, OverlayTime, buff, overlayType);
    if (overlayType == Enum_Buff::OverlayTimeType::Add) {
        // Under a stacking policy this buff may be the newcomer; then only the other one has a carrier.
        CurrentFrame = lastingFrame = CurrentFrame + AdjustFrame(buff.CurrentFrame, buff.target());
    } else if (overlayType == Enum_Buff::OverlayTimeType::Reset) {
        CurrentFrame = lastingFrame;
    }
}

// Sums of custom data are not taken back: the entry is looked up under "CustomData" itself. Replays rely on that.
void BuffSustain::DispelValue(std::int32_t level) {
    HOT_PATCH_UPPER(BuffSustain, DispelValue, level);
    if (ca().overlayType != Enum_Buff::OverlayType::AddSource || Level == 0) return;
    for (const BuffSustainSourceFVO& entry : ca().sourceList) {
        const std::int64_t perLevel_SN = SafeMath::DivisionByCount(snapshot().GetValueSN(entry.sourceType), Level);
        snapshot().AddAttributeBase(-perLevel_SN * level, entry.sourceType, NumType::Number);
    }
}

}  // namespace rail::battle
