#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "battle/buffs/buff_base.h"
#include "data/framework/product_use.h"
#include "records/buff_sustain_ca.h"

namespace rail::battle {

class BuffSustainWithValue;
class BuffTypeBase;
class EffectBase;

// Where on a unit an effect is shown; the offsets are in metres.
struct EffectPlace {
    Enum_Buff::EffectPoint point = Enum_Buff::EffectPoint::Effect;
    double offsetX = 0;
    double offsetY = 0;
};

// A buff that stays in its container: it has a duration in battle frames, a stack level with attribute changes, its
// own copy of the snapshot, and effects that show while it lasts.
class BuffSustain : public ProductOf<BuffSustainCA, BuffBase> {
public:
    void InitParams() override;
    void RecyclePrivate() override;  // ends the buff if it has not ended

    void SetSnapshot(Snapshot* snapshot) override;  // copies it
    void CountSkillParam() override;
    std::int32_t OnStart(BuffCarrier& target) override;
    void Update() override;  // a buff of duration D times out in its update D + 1
    void OnEnd() override;
    void OnTimeUp();
    // Applies the buffs of a list until one returns `branch::stop`. A null snapshot means the buff's own.
    void HandleBuff(const RecordList<BuffDotEffectFVO>& list, Snapshot* snapshot = nullptr, bool isDotUpdate = false);
    // `frame` after the duration adjusters of the carrier, or of `carrier` while the buff has not started.
    std::int32_t AdjustFrame(std::int32_t frame, BuffCarrier* carrier = nullptr);

    // Levels and their attribute changes, see buff_sustain_levels.cpp.
    virtual void AddLevel(std::int32_t levelNum);
    void SetLevel(std::int32_t level) { SetLevel(level, false, false); }             // the attributes don't follow
    void ChangeLevel(std::int32_t levels) { SetLevel(levels, true, false); }         // they follow
    void ChangeLevelSilently(std::int32_t levels) { SetLevel(levels, true, true); }  // the same without events
    // For scripts and patches. With `isChangeAtt`, `lv` is added to the level; without, it becomes the level.
    void SetLevel(std::int32_t lv, bool isChangeAtt, bool noEvent);
    virtual void OnLevelChangeAtt(std::int32_t currentLevel, std::int32_t lastLevel, bool noEvent);
    std::int32_t Dispel(std::int32_t lv, bool isTriggerDispelEffect = true);  // returns the levels removed
    void OnDispel(bool isTriggerDispelEffect);
    void CountTransfer(std::int64_t sourceSN, AttributeName sourceType);
    void SpecialEffectAdjustAttribute();
    void SetSelectSkillRate();
    std::int64_t GetSkillRateSN(const BuffDotAttributeChangeFVO& entry);

    // Absorbing a buff of the same record that has not started, see buff_sustain_overlay.cpp.
    virtual void Overlay(BuffSustain& buff);
    virtual void OverlayUseNew(BuffSustain& buff);
    virtual void OverlayAddSource(BuffSustain& buff);
    virtual void OverlayUseHigher(BuffSustain& buff);
    virtual void OverlayTime(BuffSustain& buff, Enum_Buff::OverlayTimeType overlayType);
    void DispelValue(std::int32_t level);

    // What the buff shows on a unit, see buff_sustain_effects.cpp.
    void CreateAppearEffect(BuffCarrier& target);
    void OnLevelChangeEffect();
    void ChangeSustainEffect() { OnLevelChangeEffect(); }
    void UpgradeEffect(std::int32_t effectId, const EffectPlace& place);  // adds a lasting effect
    static void SetEffect(EffectBase& effect, Unit& unit, float offsetZ, const EffectPlace& place);  // and starts it
    void ClearLastingEffects();
    bool IsExistLastingEffect() const;
    void ShowLevelInfo();

    SpecialEffect effectType() const { return _effectType; }  // the container indexes the buff under it
    BuffTypeBase* buffType() const { return _buffType; }      // the stacking policy; null for none
    // Timed out, but kept in the container for the record's recycle delay.
    bool IsAwaitingRecycle() const { return _delay != RecycleDelay::None; }

    BuffSustain* AsSustain() final { return this; }
    virtual BuffSustainWithValue* AsValueSustain() { return nullptr; }

    std::int32_t Level = 0;
    std::int32_t levelMax = 0;
    std::int32_t CurrentFrame = 0;  // frames left
    std::int32_t lastingFrame = 0;  // the full duration

protected:
    void EndEarly();  // when its kind decides so; takes back the attribute changes of its levels
    bool IsBeingDispelled() const { return _isBeingDispelled; }  // its dispel list is running

private:
    // Only this template sets the key, so that the buffs under a key are sure to play that key's role.
    template <class Record, SpecialEffect key, class Base>
    friend class LastingBuff;

    // `TimingOut` while its last effects run; then it has no level any more and only waits.
    enum class RecycleDelay : std::uint8_t { None, TimingOut, Waiting };

    std::int64_t BaseRateSN() const;
    void ChangeAttribute(const BuffDotAttributeChangeFVO& entry, std::int64_t rate_SN, std::int32_t times);
    void AnnounceAttributeChange();
    void ChangeAttributes(std::int32_t currentLevel, std::int32_t lastLevel, bool noEvent);
    void ApplyWantedLevel(bool noEvent);
    void ChangeSameAttribute(std::int32_t levelChange, bool noEvent);
    void ChangeAttributesByLevel(std::int32_t currentLevel, std::int32_t lastLevel, bool noEvent);
    bool IsOver() const { return IsEnd() || _delay == RecycleDelay::Waiting; }
    void CreateDisappearEffect();
    bool ShowReplacedLastingEffects();
    void PlayEffect(std::int32_t effectId, Unit& unit, const EffectPlace& place);

    SpecialEffect _effectType = SpecialEffect::Null;
    BuffTypeBase* _buffType = nullptr;
    RecycleDelay _delay = RecycleDelay::None;
    bool _isBeingDispelled = false;
    // Its start has announced the level and applied its attribute changes. Until then the level may change silently,
    // as a listener of the start may already raise or dispel the buff.
    bool _isLevelApplied = false;
    std::int32_t _shownLevel = -1;  // of the level effects that are shown
    std::vector<ProductUse<EffectBase>> _lastingEffects;
    std::int32_t _appliedLevel = 0;                 // whose attribute changes the carrier has
    std::int32_t _wantedLevel = 0;                  // whose changes it gets once the level's events are over
    std::vector<std::int64_t> _skillRateValues;     // what one level adds, for each attribute change of the record
    std::vector<std::int64_t> _outdatedRateValues;  // those the carrier's changes were made with, if replaced since
};

}  // namespace rail::battle
