#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "battle/units/property_table.h"
#include "battle/units/unit_enums.h"
#include "data/framework/product.h"
#include "data/framework/product_use.h"

namespace rail {
class SkillBaseCA;
}

namespace rail::battle {

class ActionData;
class Card;
class CardProperty;
class Unit;
class UnitAction;

// A buff that its owner's attacks add to their targets, with the skill that granted it.
struct BuffWithSkillVO {
    std::int32_t id = 0;
    std::int32_t skillId = 0;
    std::int32_t skillLv = 0;

    friend bool operator==(const BuffWithSkillVO&, const BuffWithSkillVO&) = default;
};

// The plain values of a snapshot, as each use of a pooled one starts.
struct SnapshotFields {
    ProductUse<UnitAction> action;  // that it was taken for
    Direction direction = Direction::right;
    String comboId = "";
    std::optional<DamageType> damageType;  // of the hit that a get-damage trigger reacts to

    std::int64_t targetX_SN = 0;
    std::int64_t targetY_SN = 0;
    std::int64_t targetZ_SN = 0;
    ProductUse<Unit> target;
    std::int32_t targetMask = 0;
    std::int32_t createBulletIndex = 0;  // into `targetList`

    bool isCrit = false;
    bool isLeaderCard = false;
    bool isAdditionalAttack = false;
    bool isDot = false;           // belongs to a lasting buff
    bool isNotSaveValue = false;  // buffs don't store their results in it
    bool isRecordDamageAsCard = true;
    bool isAdjustOnlyOne = true;
    bool isUseActionHitEffect = true;
};

// An attacker as it was when an attack began: attributes, skill and targets. Bullets and buffs carry copies, so a hit
// is as strong as it was when launched. All copies of one use share one `ActionData`, which holds the custom values
// and every name that is not a snapshot attribute.
class Snapshot : public Product, public SnapshotFields {
public:
    // The one that follows an attribute table. It belongs to no factory, and `Recycle` does nothing to it.
    static std::unique_ptr<Snapshot> CreateStanding();
    static bool IsSnapshotAttribute(AttributeName type);

    void InitParams() override;
    void RecyclePrivate() override;

    // Copying
    void SetParams(const PropertyTable& dic, bool isPropertyChanged);
    void ClonePropertyDic(const PropertyTable& dic);  // only the snapshot attributes
    void CloneFrom(const Snapshot& from);             // only the attributes
    // `isCopyActionAttribute` adds the additional buffs, the targets, direction, `isCrit` and `comboId`.
    void Clone(const Snapshot& snapshot, bool isCopyActionAttribute = true);

    // Values
    std::int64_t GetValueSN(AttributeName type, bool isCustomData = false) const;  // 0 for one that was never set
    std::int64_t GetSkillParamSN(const String& tag) const;                         // -1 for an empty tag
    void AddAttributeBase(std::int64_t numSN, AttributeName type, NumType numType, bool isCustomData = false);
    void SetAttributeBase(std::int64_t numSN, AttributeName type, NumType numType, bool isCustomData = false);
    // Custom values may have any name, also that of an attribute.
    std::int64_t CustomValueSN(AttributeName tag) const { return GetValueSN(tag, true); }
    void AddCustomValueSN(std::int64_t valueSN, AttributeName tag) {
        AddAttributeBase(valueSN, tag, NumType::Number, true);
    }
    void SetCustomValueSN(std::int64_t valueSN, AttributeName tag) {
        SetAttributeBase(valueSN, tag, NumType::Number, true);
    }
    static void SetNumType(AttributeName type, NumType& numType);  // only base attributes have percentages

    ActionData* actionData() const { return _actionData; }
    void SetActionData(ActionData* data);  // holds the new one and releases the old one

    // Skill
    void SetSkillRateSN(const SkillBaseCA* ca, std::int32_t level);  // null keeps the skill id
    std::int32_t skillId() const { return _skillId; }
    std::int32_t skillLv() const { return _skillLv; }
    void AddAdditionalBuffID(std::int32_t id, std::int32_t skillId, std::int32_t skillLv);
    void RemoveAdditionalBuffID(std::int32_t id, std::int32_t skillId, std::int32_t skillLv);

    // Targets
    void SetTarget(std::int64_t x_SN, std::int64_t y_SN, std::int64_t z_SN, ProductUse<Unit> unit,
                   std::span<const ProductUse<Unit>> list, std::int32_t mask);
    void CopyTargetList(std::vector<Unit*>& units) const;  // null for a unit that has become another one
    void RemoveDeadTarget();
    std::int32_t GetCreateBulletIndex();
    // The card holds for the step in which it was set; after that the action data's card is the target.
    void SetTargetCard(Card* card, std::int32_t currentFrame = -1);
    Card* targetCard() const;
    std::int32_t targetCardSetFrame() const { return _targetCardSetFrame; }
    bool IsSourceCard(const CardProperty* card) const;  // whether it is the target card

    PropertyTable propertyDic;
    std::vector<ProductUse<Unit>> targetList;
    std::vector<BuffWithSkillVO> additionalBuffIDs;

private:
    PropertyUnit& FindOrAdd(AttributeName type);

    ActionData* _actionData = nullptr;
    Card* _targetCard = nullptr;
    std::int32_t _targetCardSetFrame = -1;
    std::int32_t _skillId = -1;
    std::int32_t _skillLv = 1;
};

}  // namespace rail::battle
