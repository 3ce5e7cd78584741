#include "tests/battle/units/stand_in_buffs.h"

#include <algorithm>
#include <map>
#include <utility>

#include "base/registry/class_builder.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "records/buff_additional_attack_ca.h"
#include "records/buff_immune_damage_ca.h"
#include "records/buff_immune_lethal_damage_ca.h"
#include "records/buff_polymorph_ca.h"
#include "records/buff_record_get_hit_damage_ca.h"

namespace rail::battle {

namespace {

using enum Enum_Buff::SpecialEffect;

// Global because the buffs are created through the class registry and have no way to the duel. It
// is shared by the duels of the process, so two at once would mix their calls.
std::string standInCalls;

template <SpecialEffect key, class Record = BuffSustainCA>
struct SilentStandIn final : LastingBuff<Record, key> {};

template <SpecialEffect key>
struct TriggerStandIn final : LastingBuff<BuffSustainCA, key> {
    void AddBuff() override {
        standInCalls += Format("{0} ", key);
        // The list meant for the end of the buff serves as the effects to run when it is
        // triggered, so a test can choose them by a column. `this->` is needed because the base
        // class depends on the template parameter.
        this->HandleBuff(this->ca().timeUpEffectList, nullptr, false);
    }
};

struct ImmunityStandIn final : LastingBuff<BuffImmuneDamageCA, ImmuneDamage> {
    bool TryImmuneDamage(BuffDamage&) override {
        standInCalls += "ImmuneDamage ";
        // The column serves as a switch: with `isFromSelf` set, the buff is asked and noted but
        // declines.
        return !ca().isFromSelf;
    }
};

struct LethalStandIn final : LastingBuff<BuffImmuneLethalDamageCA, ImmuneLethalDamage> {
    void AddBuff() override { standInCalls += "ImmuneLethalDamage "; }
};

struct ImprisonStandIn final : LastingBuff<BuffSustainCA, Imprison> {
    ImprisonStandIn() { costSN = 10000; }
    // Here `isBindAction` is the switch for whether a card matches.
    bool Compare(Card&) override { return !ca().isBindAction; }
};

struct PolymorphStandIn final : LastingBuff<BuffPolymorphCA, SpecialEffect::Polymorph> {
    // The carrier has to be a unit, since the result of `AsUnit` is used without a check. The base
    // class starts the buff before the unit learns of its new shape.
    std::int32_t OnStart(BuffCarrier& carrier) override {
        BuffSustain::OnStart(carrier);
        carrier.AsUnit()->Polymorph(*this);
        return 0;
    }
    void OnEnd() override {
        // Asked before the base class ends the buff, so that a buff which has already ended
        // doesn't dispel a second time.
        if (!IsEnd()) targetUnit()->DispelPolymorph(*this);
        BuffSustain::OnEnd();
    }
    void PlayDispelPolymorphEffect(Unit&) override { standInCalls += "Polymorph "; }
};

// Ties a key to the class that stands in for it and to the existing kind it borrows from. That
// kind's records must be of the type that the class reads through `ca()`.
struct StandInKind {
    SpecialEffect key;
    const char* kind;  // whose records it borrows
    void (*describe)(ClassRegistry& classes, const std::string& name);
};

// Each instance is an ordinary function, so the table can hold a pointer to it in place of the
// type.
template <class T>
void DescribeStandIn(ClassRegistry& classes, const std::string& name) {
    classes.Add<T, BuffSustain>(name);
}

constexpr const char* plainKind = "无视免疫的昏迷";

constexpr StandInKind standInKinds[] = {
    {Evasion, plainKind, DescribeStandIn<SilentStandIn<Evasion>>},
    {MoveCommand, plainKind, DescribeStandIn<SilentStandIn<MoveCommand>>},
    {GetDamage, plainKind, DescribeStandIn<TriggerStandIn<GetDamage>>},
    {GetHealed, plainKind, DescribeStandIn<TriggerStandIn<GetHealed>>},
    {GetOverHeal, plainKind, DescribeStandIn<TriggerStandIn<GetOverHeal>>},
    {DeadlyDamage, plainKind, DescribeStandIn<TriggerStandIn<DeadlyDamage>>},
    {NormalAttack, plainKind, DescribeStandIn<TriggerStandIn<NormalAttack>>},
    {UseSkillTrigger, plainKind, DescribeStandIn<TriggerStandIn<UseSkillTrigger>>},
    {Imprison, plainKind, DescribeStandIn<ImprisonStandIn>},
    {ImmuneDamage, "免疫伤害", DescribeStandIn<ImmunityStandIn>},
    {ImmuneLethalDamage, "免疫致命伤害", DescribeStandIn<LethalStandIn>},
    {SpecialEffect::Polymorph, "变形术", DescribeStandIn<PolymorphStandIn>},
    {RecordGetDamage, "记录受击伤害", DescribeStandIn<SilentStandIn<RecordGetDamage, BuffRecordGetHitDamageCA>>},
    {ExtraAttack, "附加攻击", DescribeStandIn<SilentStandIn<ExtraAttack, BuffAdditionalAttackCA>>},
};

// Kinds that are simple enough themselves.
const std::map<SpecialEffect, const char*> realKinds = {
    {Stun, "BuffSpecialStun"},
    {Freeze, "BuffFreeze"},
    {BanSkill, "BuffCantSkill"},
    {BanTurn, "BuffCantTurn"},
    {BanCharge, "BuffBanCharge"},
    {ExchangeAction, "BuffExchangeTargetAction"},
    {NormalAttackAddHitBuff, "BuffNormalAttackAddHitBuff"},
};

// Serves as the name of the class and of the kind, so that the factory finds the one through the
// other: `Evasion` gives "EvasionStandIn".
std::string StandInName(SpecialEffect key) { return Format("{0}StandIn", key); }

}  // namespace

UnitDuel::UnitDuel(const std::string& heroColumns) : Duel(heroColumns) {
    ClassRegistry::Get().Include([](ClassRegistry& classes) {
        for (const StandInKind& standIn : standInKinds) standIn.describe(classes, StandInName(standIn.key));
    });
    // Drops what an earlier test has left behind.
    standInCalls.clear();
}

// A key with a real kind gets a row of that. Any other key must be in `standInKinds`, because the
// search below is dereferenced without a check.
std::int32_t UnitDuel::StandIn(SpecialEffect key, const std::string& columns) {
    if (realKinds.contains(key)) return Row(realKinds.at(key), "bForever=true {0}", columns);
    FactoryBase& buffs = *Peers().buffFactory;
    const String name = StandInName(key);
    // The kind is registered once; later calls for the same key just add rows.
    if (buffs.GetMod(name.View()) == nullptr) {
        const ModVO& model = *buffs.GetMod(std::ranges::find(standInKinds, key, &StandInKind::key)->kind);
        buffs.RegMod(name, name, *model.caType);
        // Without the borrowed columns the row could not set the fields of its record type.
        for (ModPropertyVO* column : model.propertyList) buffs.RegPropertyToMod(name.View(), *column);
    }
    return Row(name.View(), "bForever=true {0}", columns);
}

BuffSustain& UnitDuel::Give(Unit& unit, SpecialEffect key, const std::string& columns) {
    return Give(unit, StandIn(key, columns));
}

BuffSustain& UnitDuel::Give(Unit& unit, std::int32_t buffId) {
    // The unit is both caster and target.
    Cast(buffId, unit, unit);
    BuffSustain* buff = unit.buffSystem().GetSpecifiedBuff(buffId);
    // Happens when the buff was refused or has already ended. The errors collected by the duel
    // tell why.
    if (buff == nullptr) throw InvalidOperationException("The buff didn't last\n" + errors);
    return *buff;
}

std::string UnitDuel::TakeCalls() { return std::exchange(standInCalls, {}); }

void UnitDuel::Put(Unit& unit, AttributeName name, std::int64_t valueSN) {
    unit.property().SetAttributeBase(valueSN, name, NumType::Number);
    // Brings the standing snapshot up to date at once; otherwise attacks would still see the old
    // value until a later step.
    unit.property().handleSnapshot();
}

}  // namespace rail::battle
