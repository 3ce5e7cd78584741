#pragma once

// What the container, the damage pipeline, units, bullets and cards ask of the buffs under a special-effect key,
// without knowing their kinds:
//
//     for (ImprisonRole& buff : buffSystem().GetSpecialLink<SpecialEffect::Imprison>().WithEnded()) sum += buff.costSN;
//
// `LastingBuff` makes every kind of a key derive from that key's role, so no cast is checked at run time. Include the
// record's header where you call `ca()`.

#include <cstdint>

#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"

namespace rail {
class BuffAdditionalAttackCA;
class BuffAdjustDamageAttributeBaseCA;
class BuffAdjustHandCostCA;
class BuffAdjustSustainBaseCA;
class BuffAntiInjureCA;
class BuffChangeBuffCA;
class BuffChangeCardLastingCA;
class BuffChangeSustainEffectCA;
class BuffDamageCorrectionCA;
class BuffDestroyCardInHandCA;
class BuffEffectAmendmentCA;
class BuffExchangeActionVO;
class BuffExchangeInvalidBuffCA;
class BuffImmuneDamageCA;
class BuffImmuneLethalDamageCA;
class BuffNAOffsetCA;
class BuffNormalAttackAddHitBuffCA;
class BuffPolymorphCA;
class BuffRecordGetHitDamageCA;
class BuffTakeDamageCA;
class CardBuffLockCostCA;
class CardBuffSetStartActionCA;
}  // namespace rail

namespace rail::battle {

class BuffShield;
class BuffStrongShield;
class Card;

// The role of buffs of which only the record is read.
template <class Record>
using RecordRole = ProductOf<Record, BuffSustain>;

// Asked by the container and by other lasting buffs

class BuffImmunityRole : public BuffSustain {
public:
    virtual bool Refuses(BuffBase& incoming) = 0;  // rolls its chance first, whatever the buff is
};

class DependentAttributeRole : public BuffSustain {
public:
    virtual void AddAttribute(bool isAddAttribute) = 0;  // a lasting buff of the carrier has started or ended
};

class DurationAdjusterRole : public RecordRole<BuffAdjustSustainBaseCA> {
public:
    virtual bool Compare(const BuffSustain& buff) const = 0;
};

class AttributeTransferRole : public BuffSustain {
public:
    virtual void Transfer(std::int64_t sourceSN, AttributeName sourceType) = 0;
};

class AmendmentRole : public RecordRole<BuffEffectAmendmentCA> {
public:
    virtual void AmendmetAttribute(std::int32_t currentLevel) = 0;
};

// Asked while a hit is calculated and taken

class DamageAdjusterRole : public RecordRole<BuffAdjustDamageAttributeBaseCA> {
public:
    virtual void AdjustAttribute(BuffDamage& hit) = 0;
};

class NormalAttackOffsetRole : public RecordRole<BuffNAOffsetCA> {
public:
    std::int64_t naOffsetSN = 0;
};

class DamageCorrectionRole : public RecordRole<BuffDamageCorrectionCA> {
public:
    virtual std::int64_t GetCorrectionValueSN() = 0;
};

class DamageCapRole : public BuffSustain {
public:
    virtual std::int64_t GetValueSN() = 0;
};

class DamageImmunityRole : public RecordRole<BuffImmuneDamageCA> {
public:
    virtual bool TryImmuneDamage(BuffDamage& hit) = 0;
};

class LethalImmunityRole : public RecordRole<BuffImmuneLethalDamageCA> {
public:
    virtual void AddBuff() = 0;
};

// The self triggers that are called directly. Each key has its own call; the kinds apply their records' filters.
class SelfTriggerRole : public BuffSustain {
public:
    virtual void AddBuff() = 0;  // fires it: NormalAttack, UseSkillTrigger, DeadlyDamage, ParryTrigger
    virtual void OnGetDamage(BuffDamage& /*hit*/, Enum_Buff::DamageType, bool /*isSkillHit*/) { AddBuff(); }
    virtual void OnGetHealed(Enum_Buff::DamageType) { AddBuff(); }
    virtual void OnGetOverHeal(Enum_Buff::DamageType, std::int64_t /*excess_SN*/) { AddBuff(); }
    virtual void Add2Buff(Unit& /*damageTarget*/, std::int64_t /*finalDamageSN*/, Snapshot& /*ofHit*/) { AddBuff(); }
};

// Asked by units and bullets

class ActionExchangeRole : public BuffSustain {
public:
    virtual const BuffExchangeActionVO* Judge(std::int32_t actionId) const = 0;  // null keeps the action
};

class ImprisonRole : public BuffSustain {
public:
    virtual bool Compare(Card& card) = 0;

    std::int64_t costSN = 0;
};

class PolymorphRole : public RecordRole<BuffPolymorphCA> {
public:
    virtual void PlayDispelPolymorphEffect(Unit& unit) = 0;
};

class BulletAdjusterRole : public BuffSustain {
public:
    virtual bool Compare(std::int32_t bulletId) const = 0;

    std::int64_t adjustSpeedSN = 0;
    std::int64_t adjustDuration_SN = 0;  // in battle frames
};

// Asked by teams and cards

class HandCostRole : public RecordRole<BuffAdjustHandCostCA> {
public:
    virtual bool Compare(CardProperty& card) = 0;
};

class DiscardButtonRole : public BuffSustain {
public:
    virtual bool Excute(std::int32_t time) = 0;  // returns whether the usual draw is cancelled
};

class CardCountRole : public BuffSustain {
public:
    std::int32_t skill1NumOffset = 0;
    std::int32_t skill2NumOffset = 0;
    std::int32_t skill3NumOffset = 0;
};

class CardEffectRole : public BuffSustain {
public:
    virtual void AddEffect(BuffCarrier& target) = 0;
};

// Keys that are not listed below have no role: callers only ask whether the carrier has such a buff.
template <SpecialEffect key>
struct RoleOf {
    using Type = BuffSustain;
};

// clang-format off
#define RAIL_BUFF_ROLE(KEY, ...) template <> struct RoleOf<SpecialEffect::KEY> { using Type = __VA_ARGS__; }
RAIL_BUFF_ROLE(ImmuneEffect,           BuffImmunityRole);
RAIL_BUFF_ROLE(ImmuneSpecialEffect,    BuffImmunityRole);
RAIL_BUFF_ROLE(ImmuneBuff,             BuffImmunityRole);
RAIL_BUFF_ROLE(ExchangeBuff,           RecordRole<BuffChangeBuffCA>);
RAIL_BUFF_ROLE(AddAttributeByBuffId,   DependentAttributeRole);
RAIL_BUFF_ROLE(ChangeSustainEffect,    RecordRole<BuffChangeSustainEffectCA>);
RAIL_BUFF_ROLE(AdjustSustain,          DurationAdjusterRole);
RAIL_BUFF_ROLE(AttributeTransfer,      AttributeTransferRole);
RAIL_BUFF_ROLE(BuffFixer,              AmendmentRole);

RAIL_BUFF_ROLE(AdjustAttribute,        DamageAdjusterRole);
RAIL_BUFF_ROLE(NAOffset,               NormalAttackOffsetRole);
RAIL_BUFF_ROLE(DamageCorrection,       DamageCorrectionRole);
RAIL_BUFF_ROLE(SetMaxDamage,           DamageCapRole);
RAIL_BUFF_ROLE(TakeDamage,             RecordRole<BuffTakeDamageCA>);
RAIL_BUFF_ROLE(AntiInjure,             RecordRole<BuffAntiInjureCA>);
RAIL_BUFF_ROLE(ImmuneDamage,           DamageImmunityRole);
RAIL_BUFF_ROLE(ImmuneLethalDamage,     LethalImmunityRole);
RAIL_BUFF_ROLE(RecordGetDamage,        RecordRole<BuffRecordGetHitDamageCA>);
RAIL_BUFF_ROLE(Shield,                 BuffShield);            // these three: units/shields.h
RAIL_BUFF_ROLE(StaggerBar,             BuffSustainWithValue);
RAIL_BUFF_ROLE(StrongShield,           BuffStrongShield);

RAIL_BUFF_ROLE(NormalAttack,           SelfTriggerRole);
RAIL_BUFF_ROLE(UseSkillTrigger,        SelfTriggerRole);
RAIL_BUFF_ROLE(DeadlyDamage,           SelfTriggerRole);
RAIL_BUFF_ROLE(ParryTrigger,           SelfTriggerRole);
RAIL_BUFF_ROLE(GetDamage,              SelfTriggerRole);
RAIL_BUFF_ROLE(GetHealed,              SelfTriggerRole);
RAIL_BUFF_ROLE(GetOverHeal,            SelfTriggerRole);
RAIL_BUFF_ROLE(SetDamage,              SelfTriggerRole);

RAIL_BUFF_ROLE(ExtraAttack,            RecordRole<BuffAdditionalAttackCA>);
RAIL_BUFF_ROLE(NormalAttackAddHitBuff, RecordRole<BuffNormalAttackAddHitBuffCA>);
RAIL_BUFF_ROLE(ExchangeInvalidBuff,    RecordRole<BuffExchangeInvalidBuffCA>);
RAIL_BUFF_ROLE(ExchangeAction,         ActionExchangeRole);
RAIL_BUFF_ROLE(Imprison,               ImprisonRole);
RAIL_BUFF_ROLE(Polymorph,              PolymorphRole);
RAIL_BUFF_ROLE(AdjustBullet,           BulletAdjusterRole);

RAIL_BUFF_ROLE(AdjustHandCost,         HandCostRole);
RAIL_BUFF_ROLE(DiscardBtnExtra,        DiscardButtonRole);
RAIL_BUFF_ROLE(ExchangeCardNum,        CardCountRole);
RAIL_BUFF_ROLE(CardEffect,             CardEffectRole);
RAIL_BUFF_ROLE(ExchangeCard,           RecordRole<BuffChangeCardLastingCA>);
RAIL_BUFF_ROLE(DestroyCardInHand,      RecordRole<BuffDestroyCardInHandCA>);
RAIL_BUFF_ROLE(LockCardCost,           RecordRole<CardBuffLockCostCA>);
RAIL_BUFF_ROLE(ActionStartBuff,        RecordRole<CardBuffSetStartActionCA>);
#undef RAIL_BUFF_ROLE
// clang-format on

}  // namespace rail::battle
