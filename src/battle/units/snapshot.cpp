/*
 * Gives an attack its own copy of the attacker's attributes, so that later changes to the attacker
 * don't reach it until the next copy. Reads and writes take one of two routes: names that
 * IsSnapshotAttribute accepts use propertyDic, while other names and custom data go to the action
 * data. Without action data, such writes are dropped and such reads give 0, except for the number
 * of targets. SetParams or Clone fills the table, and InitParams and RecyclePrivate empty it
 * between uses.
 */
#include "battle/units/snapshot.h"

#include <algorithm>
#include <utility>

#include "battle/actions/action_data.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/safe_math.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "records/skill_base_ca.h"
#include "records/snapshot_ca.h"

namespace rail::battle {

namespace {

// Belongs to the unique_ptr that CreateStanding returns, so Recycle has nothing to do.
class StandingSnapshot final : public Snapshot {
public:
    void Recycle() override {}
    String GetDebugInfo() const override { return "standing snapshot"; }
};

}  // namespace

std::unique_ptr<Snapshot> Snapshot::CreateStanding() {
    // Shared by all standing snapshots and static, so it outlives them even if SetUp keeps a
    // reference to it.
    static SnapshotCA record;
    auto snapshot = std::make_unique<StandingSnapshot>();
    snapshot->SetUp(record);
    return snapshot;
}

bool Snapshot::IsSnapshotAttribute(AttributeName type) {
    using enum Enum_Buff::DamageSource;
    // This is a range check, so the numbering of attribute names decides what is copied:
    // everything up to and including GetHitDmgRecord is.
    if (type.Number() <= AttributeName(Attribute::GetHitDmgRecord).Number()) return true;
    constexpr Enum_Buff::DamageSource others[] = {
        FixedValue,        MakeDamage,  MakeSingleDamage, MakeDamagePhysical, MakeDamageMagical,
        ExtraAttackActive, OriginalAtk, Energy,           ExMaxEnergy};
    return std::ranges::find(others, type.AsSource()) != std::end(others);
}

void Snapshot::InitParams() {
    HOT_PATCH(Snapshot, InitParams);
    Product::InitParams();
    // Resets the fields of the base part in one go; the members below need their own resets.
    static_cast<SnapshotFields&>(*this) = {};
    SetActionData(nullptr);
    propertyDic.Clear();
    targetList.clear();
    additionalBuffIDs.clear();
    _targetCard = nullptr;
    _targetCardSetFrame = -1;
    _skillId = -1;
    _skillLv = 1;
}

// Lets go of units, action data and the card at once. Plain fields such as the skill level wait
// for InitParams.
void Snapshot::RecyclePrivate() {
    HOT_PATCH(Snapshot, RecyclePrivate);
    targetList.clear();
    SetActionData(nullptr);
    propertyDic.Clear();
    _targetCard = nullptr;
    additionalBuffIDs.clear();
    Product::RecyclePrivate();
}

void Snapshot::SetParams(const PropertyTable& dic, bool isPropertyChanged) {
    // Without a change the earlier copy stays in use, so a caller must pass true whenever the
    // table differs from it.
    if (isPropertyChanged) ClonePropertyDic(dic);
    isCrit = false;
    direction = Direction::right;
}

void Snapshot::ClonePropertyDic(const PropertyTable& dic) {
    // Clearing would empty the source as well if both were the same table.
    if (&dic == &propertyDic) return;
    propertyDic.Clear();
    for (const PropertyUnit& unit : dic) {
        // Other attributes are left out because GetValueSN would never look for them in this
        // table.
        if (IsSnapshotAttribute(unit.type)) propertyDic.Set(unit);
    }
}

void Snapshot::CloneFrom(const Snapshot& from) { propertyDic = from.propertyDic; }

void Snapshot::Clone(const Snapshot& snapshot, bool isCopyActionAttribute) {
    HOT_PATCH(Snapshot, Clone, snapshot, isCopyActionAttribute);
    action = snapshot.action;
    SetActionData(snapshot._actionData);
    isRecordDamageAsCard = snapshot.isRecordDamageAsCard;
    isAdditionalAttack = snapshot.isAdditionalAttack;
    isNotSaveValue = snapshot.isNotSaveValue;
    isLeaderCard = snapshot.isLeaderCard;
    isUseActionHitEffect = snapshot.isUseActionHitEffect;
    _skillId = snapshot._skillId;
    _skillLv = snapshot._skillLv;
    // Goes through targetCard, so a card set in an earlier step is replaced by the action's card.
    _targetCard = snapshot.targetCard();
    _targetCardSetFrame = snapshot._targetCardSetFrame;
    damageType = snapshot.damageType;
    CloneFrom(snapshot);
    // In this case the target, direction, critical hit and combo keep the values this snapshot
    // already had.
    if (!isCopyActionAttribute) {
        additionalBuffIDs.clear();
        return;
    }
    additionalBuffIDs = snapshot.additionalBuffIDs;
    SetTarget(snapshot.targetX_SN, snapshot.targetY_SN, snapshot.targetZ_SN, snapshot.target, snapshot.targetList,
              snapshot.targetMask);
    direction = snapshot.direction;
    isCrit = snapshot.isCrit;
    comboId = snapshot.comboId;
}

std::int64_t Snapshot::GetValueSN(AttributeName type, bool isCustomData) const {
    if (!isCustomData && IsSnapshotAttribute(type)) {
        const PropertyUnit* unit = propertyDic.Find(type);
        return unit == nullptr ? 0 : unit->ReadValueSN();
    }
    // The count is returned as a safe number: three targets give 30000.
    if (type == Enum_Buff::DamageSource::TargetNum) return std::ssize(targetList) * SafeMath::safeNumberTime;
    return _actionData == nullptr ? 0 : _actionData->GetValueSN(type, isCustomData);
}

std::int64_t Snapshot::GetSkillParamSN(const String& tag) const {
    // The -1 is a raw value, not -1 in safe numbers, which would be -10000.
    return tag.IsNullOrEmpty() ? -1 : CustomValueSN(tag);
}

void Snapshot::AddAttributeBase(std::int64_t numSN, AttributeName type, NumType numType, bool isCustomData) {
    // Rewrites numType in place, so the action data below also receives the corrected layer.
    SetNumType(type, numType);
    if (isCustomData || !IsSnapshotAttribute(type)) {
        if (_actionData != nullptr) _actionData->AddValueSN(numSN, type, numType, isCustomData);
        return;
    }
    PropertyUnit& unit = FindOrAdd(type);
    if (!Property::IsMultiplier(type)) {
        unit.AddValue(numSN, numType);
    } else if (numSN != SafeMath::safeNumberTime) {
        // Adding to a multiplier multiplies its current value: 15000 in the Number layer and an
        // added 20000 store 30000. A factor of 1 is skipped, since it changes nothing.
        unit.SetValue(SafeMath::Multiplication(numSN, unit.GetValueSN()), numType);
    }
}

void Snapshot::SetAttributeBase(std::int64_t numSN, AttributeName type, NumType numType, bool isCustomData) {
    SetNumType(type, numType);
    if (!isCustomData && IsSnapshotAttribute(type)) {
        FindOrAdd(type).SetValue(numSN, numType);
    } else if (_actionData != nullptr) {
        _actionData->SetValueSN(numSN, type, numType, isCustomData);
    }
}

void Snapshot::SetNumType(AttributeName type, NumType& numType) {
    const bool isPercentage = numType == NumType::Percent || numType == NumType::PercentDown;
    if (isPercentage && !Property::IsBaseAttribute(type)) numType = NumType::Number;
}

// The reference points into the table's vector, so adding another attribute may invalidate it.
PropertyUnit& Snapshot::FindOrAdd(AttributeName type) {
    PropertyUnit* found = propertyDic.Find(type);
    return found != nullptr ? *found : propertyDic.Set(PropertyUnit(type));
}

// A snapshot holds one quote on its action data. Assigning _actionData directly would leave the
// quotes unbalanced.
void Snapshot::SetActionData(ActionData* data) {
    // In this order, so that setting the same data again doesn't recycle it.
    if (data != nullptr) data->AddQuote(*this);
    if (ActionData* old = std::exchange(_actionData, data)) old->RemoveQuote(*this);
}

// With a null record only the level changes and the earlier skill id stays.
void Snapshot::SetSkillRateSN(const SkillBaseCA* ca, std::int32_t level) {
    _skillLv = level;
    if (ca != nullptr) _skillId = ca->id;
}

void Snapshot::AddAdditionalBuffID(std::int32_t id, std::int32_t skillId, std::int32_t skillLv) {
    additionalBuffIDs.push_back({.id = id, .skillId = skillId, .skillLv = skillLv});
}

void Snapshot::RemoveAdditionalBuffID(std::int32_t id, std::int32_t skillId, std::int32_t skillLv) {
    // All three numbers must match, and only the first match goes, so a buff that was added twice
    // needs two removals.
    const auto found =
        std::ranges::find(additionalBuffIDs, BuffWithSkillVO{.id = id, .skillId = skillId, .skillLv = skillLv});
    if (found != additionalBuffIDs.end()) additionalBuffIDs.erase(found);
}

void Snapshot::SetTarget(std::int64_t x_SN, std::int64_t y_SN, std::int64_t z_SN, ProductUse<Unit> unit,
                         std::span<const ProductUse<Unit>> list, std::int32_t mask) {
    targetX_SN = x_SN;
    targetY_SN = y_SN;
    targetZ_SN = z_SN;
    target = unit;
    // The list may be this snapshot's own, and a vector can't be assigned from a range within
    // itself.
    if (list.data() != targetList.data()) targetList.assign(list.begin(), list.end());
    targetMask = mask;
    // An index into the previous list means nothing for the new one, so bullets start from the
    // first target again.
    createBulletIndex = 0;
}

void Snapshot::RemoveDeadTarget() {
    // Survivors keep their order. createBulletIndex may now lie past the end, which
    // GetCreateBulletIndex corrects.
    std::erase_if(targetList,
                  [](const ProductUse<Unit>& unit) { return unit.Get() == nullptr || !unit.Get()->isAlive; });
}

void Snapshot::CopyTargetList(UnitList& units) const {
    units.clear();
    for (const ProductUse<Unit>& unit : targetList) units.push_back(unit.Readable());
}

std::int32_t Snapshot::GetCreateBulletIndex() {
    // Wraps the index around the list: 5 with three targets becomes 2. An empty list is skipped,
    // as it would mean dividing by zero.
    if (!targetList.empty()) createBulletIndex %= static_cast<std::int32_t>(targetList.size());
    return createBulletIndex;
}

void Snapshot::SetTargetCard(Card* card, std::int32_t currentFrame) {
    _targetCard = card;
    // A negative frame stands for the current step.
    _targetCardSetFrame = currentFrame < 0 ? LogicalStep() : currentFrame;
}

Card* Snapshot::targetCard() const {
    // A card that was set counts only during the step it was set for, even if it is null. In other
    // steps the action's card applies.
    if (_targetCardSetFrame == LogicalStep()) return _targetCard;
    return _actionData == nullptr ? nullptr : _actionData->card;
}

bool Snapshot::IsSourceCard(const CardProperty* card) const {
    const Card* aimed = card == nullptr ? nullptr : targetCard();
    // Compares unique ids and not pointers, so separate property objects with the same id match. A
    // missing card or property gives false.
    return aimed != nullptr && aimed->cardProperty != nullptr &&
           aimed->cardProperty->cardUniqueId == card->cardUniqueId;
}

}  // namespace rail::battle
