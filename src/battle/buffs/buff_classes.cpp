#include "battle/buffs/buff_classes.h"

#include "base/registry/class_builder.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_types.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/control/adjusters.h"
#include "battle/buffs/control/buff_gs.h"
#include "battle/buffs/control/buff_tree.h"
#include "battle/buffs/control/dispels.h"
#include "battle/buffs/control/judges.h"
#include "battle/buffs/control/self_triggers.h"
#include "battle/buffs/control/timers.h"
#include "battle/buffs/control/triggers.h"
#include "battle/buffs/control/unit_search.h"
#include "battle/buffs/control/value_records.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"

namespace rail::battle {

namespace {

// Carriers are objects of several classes; scripts see them as those.
Object* CarrierForScripts(IBuffSystem* carrier) { return dynamic_cast<Object*>(carrier); }

BuffBase* ProduceForScripts(BuffFactory& factory, std::int32_t buffId, Unit* owner, Snapshot* snapshot,
                            UnitAction* action, Object* target, PointSN positionSN, bool isSkill, std::int32_t from,
                            std::int32_t fromUnitSID) {
    return factory.Produce(buffId, {owner, snapshot, action, positionSN, isSkill, from, fromUnitSID},
                           dynamic_cast<IBuffSystem*>(target));
}

std::vector<BuffSustain*> ListForScripts(BuffList<> list) {
    std::vector<BuffSustain*> buffs;
    for (BuffSustain& buff : list) buffs.push_back(&buff);
    return buffs;
}

void DescribeBuffContainer(ClassRegistry& classes) {
    using All = std::int32_t (BuffSystem::*)();
    using ById = std::int32_t (BuffSystem::*)(std::int32_t, std::int32_t, bool);
    classes.Add<BuffSystem>("BuffSystem")
        .Property(
            "owner", +[](const BuffSystem& buffs) { return CarrierForScripts(&buffs.owner()); })
        .Method(
            "AddBuff", +[](BuffSystem& buffs, BuffBase* buff) { return buffs.owner().AddBuff(buff); })
        .Method("Dispel", static_cast<All>(&BuffSystem::Dispel))
        .Method("Dispel", static_cast<ById>(&BuffSystem::Dispel))
        .Method(
            "Dispel", +[](BuffSystem& buffs, Named<SpecialEffect> effect, std::int32_t levels,
                          bool isIncludeCantDispel) { return buffs.Dispel(effect, levels, isIncludeCantDispel); })
        .Method("DispelAll", &BuffSystem::DispelAll)
        .Method(
            "DispelByBaseEffect",
            +[](BuffSystem& buffs, Named<Enum_Buff::BaseEffect> effect, bool isIncludeCantDispel, bool isTriggered) {
                return buffs.DispelByBaseEffect(effect, isIncludeCantDispel, isTriggered);
            })
        .Method(
            "GetSpecialLink", +[](BuffSystem& buffs,
                                  Named<SpecialEffect> effect) { return ListForScripts(buffs.GetSpecialLink(effect)); })
        .Method(
            "GetBuffLink", +[](BuffSystem& buffs) { return ListForScripts(buffs.GetBuffLink()); })
        .Method(
            "GetCannotBeDispelledBuffLink",
            +[](BuffSystem& buffs) { return ListForScripts(buffs.GetCannotBeDispelledBuffLink()); })
        .Method("GetBuffByBuffType", &BuffSystem::GetBuffByBuffType)
        .Method("GetSpecifiedBuff", &BuffSystem::GetSpecifiedBuff)
        .Method("GetBuffLevel", &BuffSystem::GetBuffLevel);
}

void DescribeBuffBases(ClassRegistry& classes) {
    classes.Add<BuffBase, Product>("BuffBase")
        .Property("owner", &BuffBase::owner)
        .Property(
            "target", +[](const BuffBase& buff) { return CarrierForScripts(buff.target()); })
        .Property("snapshot", &BuffBase::GetSnapshot)
        .Property("isStart", &BuffBase::isStart)
        .Property("IsEnd", &BuffBase::IsEnd)
        .ReadOnlyField("action", &BuffBase::action)
        .Field("positionSN", &BuffBase::positionSN)
        .Field("from", &BuffBase::from)
        .Field("fromUnitSID", &BuffBase::fromUnitSID)
        .Field("isSkill", &BuffBase::isSkill)
        .Method("GetSnapshot", &BuffBase::GetSnapshot)
        .Method("OnEnd", &BuffBase::OnEnd);
    classes.Add<BuffSustain, BuffBase>("BuffSustain")
        .Property(
            "effectType", +[](const BuffSustain& buff) { return Named(buff.effectType()); })
        .ReadOnlyField("Level", &BuffSustain::Level)
        .ReadOnlyField("levelMax", &BuffSustain::levelMax)
        .Field("CurrentFrame", &BuffSustain::CurrentFrame)
        .Field("lastingFrame", &BuffSustain::lastingFrame)
        .Method("AddLevel", &BuffSustain::AddLevel)
        .Method("SetLevel", &BuffSustain::SetLevel)
        .Method("Dispel", &BuffSustain::Dispel);
    AddProducts<BuffImmunityRole, DependentAttributeRole, DurationAdjusterRole, AttributeTransferRole, AmendmentRole,
                DamageAdjusterRole, NormalAttackOffsetRole, DamageCorrectionRole, DamageCapRole, DamageImmunityRole,
                LethalImmunityRole, SelfTriggerRole, ActionExchangeRole, ImprisonRole, PolymorphRole,
                BulletAdjusterRole, HandCostRole, DiscardButtonRole, CardCountRole, CardEffectRole>(classes);
}

}  // namespace

void DescribeBattleBuffs(ClassRegistry& classes) {
    classes.Include(DescribeData);
    classes.Add<BuffFactory, FactoryBase>("BuffFactory").Method("Produce", ProduceForScripts);
    DescribeBuffContainer(classes);
    DescribeBuffBases(classes);
    AddProducts<BuffTypeBase, BuffTypeNeutralize, BuffTypeOverlay, BuffTypeCoexist>(classes);
    AddProducts<BuffTree, BuffGS>(classes);

    // The families of kinds
    DescribeUnitBuffs(classes);
    DescribeBuffAdjusters(classes);
    DescribeSelfTriggers(classes);
    DescribeTriggers(classes);
    DescribeCardTriggers(classes);
    DescribeUnitTriggers(classes);
    DescribeDamageTrigger(classes);
    DescribeBuffTimers(classes);
    DescribeSearchAndRouting(classes);
    DescribeUnitJudges(classes);
    DescribeCardJudges(classes);
    DescribeValueRecords(classes);
    DescribeCustomValues(classes);
    DescribeCardBuffs(classes);
    DescribeDispels(classes);
}

}  // namespace rail::battle
