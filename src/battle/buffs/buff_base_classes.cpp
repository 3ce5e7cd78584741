// What scripts see of the container, the factory and the bases of all buffs.

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/text/format.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_classes.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/buffs/buff_types.h"
#include "battle/buffs/carrier_members.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/view/effect_base.h"
#include "data/framework/product_rows.h"
#include "records/buff_dot_attribute_change_fvo.h"
#include "records/buff_dot_effect_fvo.h"

namespace rail::battle {

namespace {

using std::int32_t;

// Carriers are objects of several classes; scripts see them as those.
Object* CarrierForScripts(BuffCarrier* carrier) { return dynamic_cast<Object*>(carrier); }

BuffCarrier& CarrierFromScript(Object& object) {
    auto* carrier = dynamic_cast<BuffCarrier*>(&object);
    // Scripts can pass any object where a carrier is expected, so a wrong one is reported here
    // instead of being used as a null carrier.
    if (carrier == nullptr) throw InvalidCastException("only a unit, a card, a team or the weather carries buffs");
    return *carrier;
}

BuffBase* ProduceForScripts(BuffFactory& factory, int32_t buffId, Unit* owner, Snapshot* snapshot, UnitAction* action,
                            Object* target, PointSN positionSN, bool isSkill, int32_t from, int32_t fromUnitSID) {
    // The braces fill `BuffOrigin` by position, so this order must follow its fields; `from` and
    // `fromUnitSID` have the same type, and swapping them would still compile. In contrast to
    // `CarrierFromScript`, a target that is null or no carrier becomes a null carrier without an
    // exception.
    return factory.Produce(buffId, {owner, snapshot, action, positionSN, isSkill, from, fromUnitSID},
                           dynamic_cast<BuffCarrier*>(target));
}

std::vector<BuffSustain*> ListForScripts(BuffLink<> link) {
    std::vector<BuffSustain*> buffs;
    // Copies pointers into a list of its own, so a script's loop doesn't walk the container's
    // links while it adds or dispels buffs. Nothing is filtered by `IsEnd` here, and the list
    // doesn't own the buffs.
    for (BuffSustain& buff : link.WithEnded()) buffs.push_back(&buff);
    return buffs;
}

std::vector<BuffSustain*> GetAllSpecifiedBuff(BuffSystem& buffs, int32_t buffId) {
    std::vector<BuffSustain*> found;
    // The container fills a list given by the caller; scripts get it as a return value instead.
    buffs.GetAllSpecifiedBuff(buffId, found);
    return found;
}

void DescribeContainer(ClassRegistry& classes) {
    using All = int32_t (BuffSystem::*)();
    using ById = int32_t (BuffSystem::*)(int32_t, int32_t, bool);
    using ByEffect = int32_t (BuffSystem::*)(SpecialEffect, int32_t, bool);
    // The aliases pick one overload each, as the address of an overloaded method is ambiguous
    // without a target type; all three `Dispel` forms share one script name and differ in their
    // parameters. `AddBuff` goes through the owning carrier rather than straight to the container,
    // so a carrier's own handling applies to scripts too. The links are turned into lists by
    // `ListForScripts`, and `+` turns each lambda into a plain function pointer.
    classes.Add<BuffSystem>("BuffSystem")
        .Property(
            "owner", +[](const BuffSystem& buffs) { return CarrierForScripts(&buffs.owner()); })
        .Method(
            "AddBuff", +[](BuffSystem& buffs, BuffBase* buff) { return buffs.owner().AddBuff(buff); })
        .Method("UpdateBuff", UpdateBuffInBattle<BuffSystem>)
        .Method("Clear", &BuffSystem::Clear)
        .Method("Dispel", static_cast<All>(&BuffSystem::Dispel))
        .Method("Dispel", static_cast<ById>(&BuffSystem::Dispel))
        .Method("Dispel", static_cast<ByEffect>(&BuffSystem::Dispel))
        .Method("DispelAll", &BuffSystem::DispelAll)
        .Method("DispelByBaseEffect", &BuffSystem::DispelByBaseEffect)
        .Method(
            "GetSpecialLink",
            +[](BuffSystem& buffs, SpecialEffect effect) { return ListForScripts(buffs.GetSpecialLink(effect)); })
        .Method(
            "GetBuffLink", +[](BuffSystem& buffs) { return ListForScripts(buffs.GetBuffLink()); })
        .Method(
            "GetCannotBeDispelledBuffLink",
            +[](BuffSystem& buffs) { return ListForScripts(buffs.GetCannotBeDispelledBuffLink()); })
        .Method("GetBuffByBuffType", &BuffSystem::GetBuffByBuffType)
        .Method("GetSpecifiedBuff", &BuffSystem::GetSpecifiedBuff)
        .Method("GetAllSpecifiedBuff", GetAllSpecifiedBuff)
        .Method("GetBuffLevel", &BuffSystem::GetBuffLevel);
}

// Without `OnStart` and `Update`: a container starts each buff once and updates it once a step.
void DescribeBuffBase(ClassRegistry& classes) {
    // Writing `owner` runs `SetOwner`, which keeps the unit's references right; a plain field
    // would bypass them. `target`, `snapshot` and the two state flags have no setter: the carrier
    // comes from the start of the buff, and a snapshot has to go through `SetSnapshot`, so that
    // the kind's numbers are counted again. The last five fields except `action` are open to
    // direct writes. `SetSnapshot`, `CheckCanAddBuff` and `OnEnd` are virtual, so a call from a
    // script reaches the kind's override.
    classes.Add<BuffBase, Product>("BuffBase")
        .Property("owner", &BuffBase::owner, &BuffBase::SetOwner)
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
        .Method("GetOwner", &BuffBase::owner)
        .Method("SetOwner", &BuffBase::SetOwner)
        .Method("GetSnapshot", &BuffBase::GetSnapshot)
        .Method("SetSnapshot", &BuffBase::SetSnapshot)
        .Method("AddSnapshotValueSN", &BuffBase::AddSnapshotValueSN)
        .Method("CheckCanAddBuff", &BuffBase::CheckCanAddBuff)
        .Method("TryAddBuffTags", &BuffBase::TryAddBuffTags)
        .Method("OnEnd", &BuffBase::OnEnd);
}

void DescribeLevels(ClassBuilder<BuffSustain>& buff) {
    // `Level` can be read directly, but writing it calls `SetLevel`, so a script can't change the
    // number past that method. The `SetLevel` method itself is the form with two flags, chosen by
    // its signature; a script that needs the flags calls that one instead of assigning the
    // property.
    buff.Property(
            "Level", +[](const BuffSustain& self) { return self.Level; },
            +[](BuffSustain& self, int32_t level) { self.SetLevel(level); })
        .ReadOnlyField("levelMax", &BuffSustain::levelMax)
        .Method("AddLevel", &BuffSustain::AddLevel)
        .Method("SetLevel", static_cast<void (BuffSustain::*)(int32_t, bool, bool)>(&BuffSustain::SetLevel))
        .Method("OnLevelChangeAtt", &BuffSustain::OnLevelChangeAtt)
        .Method("Dispel", &BuffSustain::Dispel)
        .Method("DispelValue", &BuffSustain::DispelValue)
        .Method("OnDispel", &BuffSustain::OnDispel)
        .Method("CountTransfer", &BuffSustain::CountTransfer)
        .Method("SpecialEffectAdjustAttribute", &BuffSustain::SpecialEffectAdjustAttribute)
        .Method("SetSelectSkillRate", &BuffSustain::SetSelectSkillRate)
        .Method("GetSkillRateSN", &BuffSustain::GetSkillRateSN);
}

void DescribeTime(ClassBuilder<BuffSustain>& buff) {
    // The two frame counters are plain fields: a script's write takes effect without running any
    // method of the buff. `AdjustFrame` is wrapped so that scripts pass the frame alone.
    buff.Field("CurrentFrame", &BuffSustain::CurrentFrame)
        .Field("lastingFrame", &BuffSustain::lastingFrame)
        .Method(
            "AdjustFrame", +[](BuffSustain& self, int32_t frame) { return self.AdjustFrame(frame); })
        .Method("OnTimeUp", &BuffSustain::OnTimeUp)
        .Method("HandleBuff", &BuffSustain::HandleBuff);
}

void DescribeOverlay(ClassBuilder<BuffSustain>& buff) {
    // `buffType` has no setter here, so scripts can read it but not replace it. The overlay
    // variants are exposed one by one, which lets a patch call a particular one directly.
    buff.Property("buffType", &BuffSustain::buffType)
        .Method("Overlay", &BuffSustain::Overlay)
        .Method("OverlayUseNew", &BuffSustain::OverlayUseNew)
        .Method("OverlayAddSource", &BuffSustain::OverlayAddSource)
        .Method("OverlayUseHigher", &BuffSustain::OverlayUseHigher)
        .Method("OverlayTime", &BuffSustain::OverlayTime);
}

void DescribeEffects(ClassBuilder<BuffSustain>& buff) {
    using Point = Enum_Buff::EffectPoint;
    // Where the C++ methods take an effect's point and offsets as one braced value, scripts pass
    // them as separate numbers and the lambdas put them together. `CreateAppearEffect` takes an
    // object and converts it with `CarrierFromScript`, so an object that bears no buffs throws.
    buff.Method("IsExistLastingEffect", &BuffSustain::IsExistLastingEffect)
        .Method(
            "CreateAppearEffect",
            +[](BuffSustain& self, Object& target) { self.CreateAppearEffect(CarrierFromScript(target)); })
        .Method("OnLevelChangeEffect", &BuffSustain::OnLevelChangeEffect)
        .Method("ChangeSustainEffect", &BuffSustain::ChangeSustainEffect)
        .Method(
            "UpgradeEffect",
            +[](BuffSustain& self, int32_t effectId, Point point, double offsetX, double offsetY) {
                // The order inside the braces is point, x, y, the same as in `SetEffect` below;
                // exchanging the two offsets would compile without a warning.
                self.UpgradeEffect(effectId, {point, offsetX, offsetY});
            })
        .Method(
            "SetEffect",
            +[](BuffSustain&, EffectBase& effect, Unit& target, float offsetZ, Point point, double offsetX,
                double offsetY) {
                // `SetEffect` is static, but it is described as a method of a buff, so the lambda
                // takes the buff as its first parameter and ignores it.
                BuffSustain::SetEffect(effect, target, offsetZ, {point, offsetX, offsetY});
            })
        .Method("ClearLastingEffects", &BuffSustain::ClearLastingEffects)
        .Method("ShowLevelInfo", &BuffSustain::ShowLevelInfo);
}

void DescribeBuffSustain(ClassRegistry& classes) {
    // One builder is passed by reference to the four helpers, so all their members land in the
    // same class entry. Members of `BuffBase` aren't repeated, since it is named as the base.
    ClassBuilder<BuffSustain> buff = classes.Add<BuffSustain, BuffBase>("BuffSustain");
    // Scripts get the type wrapped in `Named` instead of the bare enum value.
    buff.Property(
        "effectType", +[](const BuffSustain& self) { return Named(self.effectType()); });
    DescribeLevels(buff);
    DescribeTime(buff);
    DescribeOverlay(buff);
    DescribeEffects(buff);
}

}  // namespace

void DescribeBuffBases(ClassRegistry& classes) {
    // The fields are described one by one under their C++ names, so a new field of the origin
    // stays unknown to scripts until it is added here and to `ProduceForScripts`.
    classes
        .Add<BuffOrigin>("BuffOrigin")  // for patches of `BuffFactory.Produce`
        .Field("owner", &BuffOrigin::owner)
        .Field("snapshot", &BuffOrigin::snapshot)
        .Field("action", &BuffOrigin::action)
        .Field("positionSN", &BuffOrigin::positionSN)
        .Field("isSkill", &BuffOrigin::isSkill)
        .Field("from", &BuffOrigin::from)
        .Field("fromUnitSID", &BuffOrigin::fromUnitSID);
    // Both forms share the name `Produce`. The long one takes the whole origin as separate
    // arguments; the short one takes only an id and produces with a default origin and no carrier.
    classes.Add<BuffFactory, FactoryBase>("BuffFactory")
        .Method("Produce", ProduceForScripts)
        .Method(
            "Produce", +[](BuffFactory& factory, int32_t id) { return factory.Produce(id, {}, nullptr); });
    DescribeContainer(classes);
    // Goes before `DescribeBuffSustain`, which names `BuffBase` as its base; the roles below in
    // turn name `BuffSustain`.
    DescribeBuffBase(classes);
    DescribeBuffSustain(classes);
    // The base carries the one method, `Overlay`, and the three types after it are added without
    // members of their own.
    classes.Add<BuffTypeBase, Product>("BuffTypeBase").Method("Overlay", &BuffTypeBase::Overlay);
    AddProducts<BuffTypeNeutralize, BuffTypeOverlay, BuffTypeCoexist>(classes);

    // The first three roles are written out because each has a method that scripts may call. These
    // `AddBuff` methods belong to the roles and are separate from the container's method of the
    // same name.
    classes.Add<SelfTriggerRole, BuffSustain>("SelfTriggerRole").Method("AddBuff", &SelfTriggerRole::AddBuff);
    classes.Add<LethalImmunityRole, BuffSustain>("LethalImmunityRole").Method("AddBuff", &LethalImmunityRole::AddBuff);
    classes.Add<DurationAdjusterRole, BuffSustain>("DurationAdjusterRole")
        .Method("Compare", &DurationAdjusterRole::Compare);
    // These roles are listed by type alone, as no members are described for them here. A role that
    // gets a method for scripts needs an entry of its own like the three above.
    AddProducts<BuffImmunityRole, DependentAttributeRole, AttributeTransferRole, AmendmentRole, DamageAdjusterRole,
                NormalAttackOffsetRole, DamageCorrectionRole, DamageCapRole, DamageImmunityRole, ActionExchangeRole,
                ImprisonRole, PolymorphRole, BulletAdjusterRole, HandCostRole, DiscardButtonRole, CardCountRole,
                CardEffectRole>(classes);
}

}  // namespace rail::battle
