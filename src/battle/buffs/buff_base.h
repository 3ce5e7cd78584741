#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "battle/buffs/buff_carrier.h"
#include "battle/buffs/buff_origin.h"
#include "battle/units/attribute_name.h"
#include "data/framework/factory_order.h"
#include "data/framework/named.h"
#include "data/framework/product.h"
#include "data/framework/product_use.h"
#include "records/buff_base_ca.h"

namespace rail::ui {
class Sound;
}

namespace rail::battle {

class BuffDamage;
class Player;

// The place of a skill in a character's list. Any other name means the first.
constexpr std::size_t SkillIndexOf(Enum_Buff::SkillSelect skill) {
    return skill == Enum_Buff::SkillSelect::Skill2 ? 1 : skill == Enum_Buff::SkillSelect::Skill3 ? 2 : 0;
}

// The root of all buffs. A kind that derives directly from it is instant: it does its work in `OnStart`, and the
// container then ends and recycles it. Lasting kinds derive from `BuffSustain`. See buff_kind.h for writing one.
class BuffBase : public ProductOf<BuffBaseCA> {
public:
    void InitParams() override;
    void RecyclePrivate() override;

    // Keeps a reference; without a snapshot the buff computes with an empty one of its own.
    virtual void SetSnapshot(Snapshot* snapshot);
    virtual void CountSkillParam() {}  // reads the kind's numbers from the snapshot that was just set
    virtual bool CheckCanAddBuff(Unit&) { return true; }
    // Returns the branch code. Overrides call this first.
    virtual std::int32_t OnStart(BuffCarrier& target);
    virtual void Update() {}
    virtual void OnEnd();

    void SetOwner(Unit* unit);  // the unit is not reused while a buff names it
    void TryAddBuffTags();
    void ReportMistake(std::string_view what) const;  // in this buff's record; logged once a battle

    // Produces a buff with this buff's origin, adds it to `to` and returns its branch code. An unset reference does
    // nothing and gives `branch::all`; a null carrier or a missing record gives `branch::stop`.
    std::int32_t Apply(const FactoryOrder& buff, BuffCarrier* to) const { return Apply(buff.id, to); }
    std::int32_t Apply(std::int32_t buffId, BuffCarrier* to) const;
    BuffOrigin Origin() const;  // to change a part of it for `BuffFactory::Apply` or `Produce`

    // The snapshot's skill parameter `tag` if that is above 0, else the record's own value.
    std::int64_t ParamOr(const String& tag, std::int64_t fallback_SN) const;
    std::int32_t WholeParamOr(const String& tag, std::int32_t fallback) const;  // cut to a whole number first
    // Like `ParamOr`, but a compound rate is the parameter times the record's factor.
    std::int64_t RateSN(const String& tag, std::int64_t factor_SN, bool isCompound) const;
    // The value that a record's source column names, or with "CustomData" the custom value `customTag`.
    std::int64_t SourceValueSN(const Named<Enum_Buff::DamageSource>& source, const String& customTag,
                               std::int64_t rate_SN, BuffCarrier* target) const;
    // Stores a value in the snapshot, for the buffs that use it next. Does nothing if the snapshot is `isNotSaveValue`.
    void AddSnapshotValueSN(std::int64_t valueSN, AttributeName type,
                            Enum_Unit::AttributeNumType numType = Enum_Unit::AttributeNumType::Number);

    Unit* owner() const { return _owner; }           // the caster; may be null
    BuffCarrier* target() const { return _target; }  // the carrier; null before the start and after recycling
    bool IsInBattle() const;                         // false on the screen's copy of a card
    Unit* targetUnit() const { return _target == nullptr ? nullptr : _target->AsUnit(); }
    // The caster for "Owner", else the carrier.
    BuffCarrier* Receiver(Enum_Buff::Target targetType) const;
    // Never null once the factory has handed the buff out; it stays readable after recycling.
    Snapshot& snapshot() const { return *_snapshot; }
    Snapshot* GetSnapshot() const { return _snapshot; }
    bool OwnsSnapshot() const { return isCloneSnapshot || _snapshot == _ownSnapshot; }  // it is emptied with the buff
    bool isStart() const { return _isStart; }
    bool IsEnd() const { return _isEnd; }

    virtual BuffSustain* AsSustain() { return nullptr; }
    virtual BuffDamage* AsDamage() { return nullptr; }

    ProductUse<UnitAction> action;  // the one that cast it; a lasting buff may outlive it
    PointSN positionSN;
    std::int32_t from = 0;
    std::int32_t fromUnitSID = -1;
    bool isSkill = false;
    bool isCloneSnapshot = false;  // the producer hands the snapshot over, to be recycled with the buff

protected:
    // The parameter `tag` of the selected skill of the casting character, or of the caster's summoner, plus the one
    // that all its skills share. Nothing when no such character or skill exists.
    std::optional<std::int64_t> SelectedSkillParamSN(Enum_Buff::SkillSelect skill, const String& tag) const;
    Player* CastingPlayer() const;

    void StartQuietly(BuffCarrier& target);  // `OnStart` without the battle tags, the sound and the event
    void TakeOwnSnapshot();                  // an empty one, which is recycled with the buff
    // The caster's appearance may replace the sound or the effect by another one.
    ui::Sound* PlaySound(std::int32_t soundId) const;  // null if none plays
    std::int32_t OwnersEffectId(std::int32_t effectId) const;

private:
    Unit* _owner = nullptr;
    BuffCarrier* _target = nullptr;
    Snapshot* _snapshot = nullptr;
    Snapshot* _ownSnapshot = nullptr;
    bool _isStart = false;
    bool _isEnd = false;
};

}  // namespace rail::battle
