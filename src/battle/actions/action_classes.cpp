/*
 * Registers the battle's action classes in a ClassRegistry under fixed strings, so that they and
 * their members can be reached by name. DescribeBattleActions is the one function here with
 * external use; it passes the same registry through the helpers in the anonymous namespace. Each
 * helper adds a class and chains its fields, properties and methods onto the result. Where a C++
 * signature doesn't suit a call by name, a small adapter stands in between. The code holds no
 * state of its own and runs no battle logic, since it hands over only names, member pointers and
 * functions.
 */
#include "battle/actions/action_classes.h"

#include "base/registry/class_builder.h"
#include "battle/actions/action_data.h"
#include "battle/actions/frame_event_kinds.h"
#include "battle/actions/hit_rect.h"
#include "battle/actions/hit_test_manager.h"
#include "battle/actions/unit_action.h"
#include "battle/actions/unit_state.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "records/skill_base_ca.h"
#include "records/unit_action_hit_buff_vo.h"

namespace rail::battle {

namespace {

// CopyCardProperty is overloaded, so its bare address would be ambiguous. These two aliases pick
// one overload each in the casts further down: one copies from a CardProperty, the other from
// another UnitAction. Both are registered under the same name.
void DescribeUnitAction(ClassRegistry& classes) {
    using FromCard = void (UnitAction::*)(CardProperty&);
    using FromAction = void (UnitAction::*)(const UnitAction&);
    // Added without a base class and with a constructor of two 32-bit integers, unlike UnitAction
    // below, which names Product as its base and registers no constructor.
    classes.Add<ActionAddBuff>("ActionAddBuff")
        .Constructor<std::int32_t, std::int32_t>()
        .Field("buffId", &ActionAddBuff::buffId)
        .Field("level", &ActionAddBuff::level);
    // The strings are separate from the C++ identifiers. Renaming a member in C++ leaves its
    // registered name as it was, and changing a string, even just the spelling of "Excute" or the
    // capital in "Target", breaks whoever looks it up. State that the action keeps for itself,
    // such as currentState and currentFrame, is added as read-only. Of the properties just owner
    // and card have a setter, so assigning them by name runs SetOwner or SetCard instead of
    // overwriting a field.
    classes.Add<UnitAction, Product>("UnitAction")
        .ReadOnlyField("actionData", &UnitAction::actionData)
        .ReadOnlyField("snapshot", &UnitAction::snapshot)
        .ReadOnlyField("currentState", &UnitAction::currentState)
        .ReadOnlyField("currentFrame", &UnitAction::currentFrame)
        .ReadOnlyField("frameTotal", &UnitAction::frameTotal)
        .ReadOnlyField("curStatePlayTimes", &UnitAction::curStatePlayTimes)
        .ReadOnlyField("isNormalAttack", &UnitAction::isNormalAttack)
        .Field("playTimesValue", &UnitAction::playTimesValue)
        .Field("speedUpFrameRateSN", &UnitAction::speedUpFrameRateSN)
        .Field("startBuffs", &UnitAction::startBuffs)
        .Field("cardPropertyDic", &UnitAction::cardPropertyDic)
        .Field("isLeaderCard", &UnitAction::isLeaderCard)
        .Field("isClearEnergy", &UnitAction::isClearEnergy)
        .Field("isForceChange", &UnitAction::isForceChange)
        .Field("isShowUp", &UnitAction::isShowUp)
        .Field("isUseSingleTarget", &UnitAction::isUseSingleTarget)
        .Property("owner", &UnitAction::owner, &UnitAction::SetOwner)
        .Property("card", &UnitAction::card, &UnitAction::SetCard)
        .Property("Target", &UnitAction::Target)
        .Property("TargetX_SN", &UnitAction::TargetX_SN)
        .Property("TargetY_SN", &UnitAction::TargetY_SN)
        .Property("TargetZ_SN", &UnitAction::TargetZ_SN)
        .Property("TargetUniqueId", &UnitAction::TargetUniqueId)
        .Property("targetList", &UnitAction::targetList)
        .Property("targetMask", &UnitAction::targetMask)
        .Property("isUseFixedDirection", &UnitAction::isUseFixedDirection)
        .Property("direction", &UnitAction::direction)
        .Property("skillCA", &UnitAction::skillCA)
        .Property("skillLv", &UnitAction::skillLv)
        .Property("actionLevel", &UnitAction::actionLevel)
        .Property("excuteFrame", &UnitAction::excuteFrame)
        .Method("SyncHitMask", &UnitAction::SyncHitMask)
        .Method("SetTarget", &UnitAction::SetTarget, {""})
        .Method("SetDirection", &UnitAction::SetDirection)
        .Method("SetSkillLv", &UnitAction::SetSkillLv)
        .Method("SetIsSkill", &UnitAction::SetIsSkill)
        .Method("SetFrameMax", &UnitAction::SetFrameMax)
        .Method("AddHitBuffAfterDamage", &UnitAction::AddHitBuffAfterDamage)
        .Method("AddHitBuffAfterHeal", &UnitAction::AddHitBuffAfterHeal)
        .Method("CopyCardProperty", static_cast<FromCard>(&UnitAction::CopyCardProperty))
        .Method("CopyCardProperty", static_cast<FromAction>(&UnitAction::CopyCardProperty))
        .Method("AddCardProperty", &UnitAction::AddCardProperty)
        .Method("RemoveCardProperty", &UnitAction::RemoveCardProperty)
        .Method("HandleSnapShot", &UnitAction::HandleSnapShot)
        .Method("Excute", &UnitAction::Excute)
        .Method("Update", &UnitAction::Update)
        .Method("ChangeState", &UnitAction::ChangeState)
        .Method("Stop", &UnitAction::Stop)
        .Method("GetCreateBulletTargetIndex", &UnitAction::GetCreateBulletTargetIndex)
        .Method("GetDirection", &UnitAction::GetDirection)
        .Method("GetIsSkill", &UnitAction::GetIsSkill)
        .Method("GetFrameMax", &UnitAction::GetFrameMax)
        .Method("GetCurrentActionLevel", &UnitAction::GetCurrentActionLevel)
        .Method("IsCurrentStateFinish", &UnitAction::IsCurrentStateFinish)
        .Method("IsInBackShake", &UnitAction::IsInBackShake)
        .Method("IsReady", &UnitAction::IsReady)
        .Method("GetSpeedSN", &UnitAction::GetSpeedSN)
        .Method("GetOffsetXSN", &UnitAction::GetOffsetXSN)
        .Method("GetOffsetYSN", &UnitAction::GetOffsetYSN);
}

// States are reached through their action, so this description follows the one of UnitAction and
// repeats some of its names, such as GetSpeedSN and HandleSnapShot, for the member functions of
// UnitState.
void DescribeUnitState(ClassRegistry& classes) {
    // bPlayAni is the one member that can be assigned directly by name. The action is read-only
    // and owner has a getter alone, so neither can be swapped through this description.
    classes.Add<UnitState, Product>("UnitState")
        .ReadOnlyField("action", &UnitState::action)
        .Field("bPlayAni", &UnitState::bPlayAni)
        .Property("owner", &UnitState::owner)
        .Method("HandleSnapShot", &UnitState::HandleSnapShot)
        .Method("SetIsSkill", &UnitState::SetIsSkill)
        .Method("ClearFrameEventList", &UnitState::ClearFrameEventList)
        .Method("ExcuteFrameEvent", &UnitState::ExcuteFrameEvent)
        .Method("ExcuteSound", &UnitState::ExcuteSound)
        .Method("ExcuteEffect", &UnitState::ExcuteEffect)
        .Method("ExcuteFrameEventByIndex", &UnitState::ExcuteFrameEventByIndex)
        .Method("ExcuteAllFrameEvent", &UnitState::ExcuteAllFrameEvent)
        .Method("SetOffsetSN", &UnitState::SetOffsetSN)
        .Method("GetActionLevel", &UnitState::GetActionLevel)
        .Method("CheckActionId", &UnitState::CheckActionId)
        .Method("GetTotalFrame", &UnitState::GetTotalFrame)
        .Method("IsFinish", &UnitState::IsFinish)
        .Method("GetSpeedSN", &UnitState::GetSpeedSN)
        .Method("GetOffsetYSN", &UnitState::GetOffsetYSN)
        .Method("GetOffsetSN", &UnitState::GetOffsetSN)
        .Method("GetZeroXOffset", &UnitState::GetZeroXOffset)
        .Method("GetZeroYOffset", &UnitState::GetZeroYOffset);
    // Added by type alone, with no name or member list given here.
    AddProducts<UnitStateTransition>(classes);
}

// The lambdas adapt signatures. Attribute names arrive as String and are converted to
// AttributeName in the inner call. Skill parameters arrive by reference and are passed on as a
// pointer, so the null case that the C++ methods accept doesn't arise on this route. The unary
// plus turns each lambda into a plain function pointer whose first parameter is the object.
void DescribeActionData(ClassRegistry& classes) {
    using Params = Property::SkillParams;
    // The card is read-only here although it is a public field in C++: it has to be an owned
    // clone, which SetCard makes, and a directly assigned card would later be recycled as if it
    // were one. SetCustomValueSN and AddCustomValueSN have no entry, but the general calls cover
    // them: SetValueSN(5000, "A", Number, true) does the same as SetCustomValueSN(5000, "A").
    classes.Add<ActionData, Product>("ActionData")
        .ReadOnlyField("card", &ActionData::card)
        .Field("cardViewPos", &ActionData::cardViewPos)
        .Field("tempDamageHitBuffList", &ActionData::tempDamageHitBuffList)
        .Field("tempHealHitBuffList", &ActionData::tempHealHitBuffList)
        .Field("damageHitBuffList", &ActionData::damageHitBuffList)
        .Property("sourceCard", &ActionData::sourceCard)
        .Property("customPropertyDic", &ActionData::customPropertyDic)
        .Method("AddQuote", &ActionData::AddQuote)
        .Method("RemoveQuote", &ActionData::RemoveQuote)
        .Method("CloneCustomPropertyDic", &ActionData::CloneCustomPropertyDic)
        .Method(
            "SetValueSN", +[](ActionData& self, std::int64_t valueSN, const String& type, NumType numType,
                              bool isCustom) { self.SetValueSN(valueSN, type, numType, isCustom); })
        .Method(
            "AddValueSN", +[](ActionData& self, std::int64_t valueSN, const String& type, NumType numType,
                              bool isCustom) { self.AddValueSN(valueSN, type, numType, isCustom); })
        .Method(
            "GetValueSN",
            +[](ActionData& self, const String& type, bool isCustom) { return self.GetValueSN(type, isCustom); })
        .Method(
            "AddPropertyType",
            +[](ActionData& self, const String& type, bool isCustom) { self.AddPropertyType(type, isCustom); })
        .Method(
            "SetSkillParamSN", +[](ActionData& self, const Params& params) { self.SetSkillParamSN(&params); })
        .Method(
            "AddSkillParamSN", +[](ActionData& self, const Params& params) { self.AddSkillParamSN(&params); })
        .Method("ClearSkillParamSN", &ActionData::ClearSkillParamSN)
        .Method("SetSourceCard", &ActionData::SetSourceCard)
        .Method("SetCard", &ActionData::SetCard)
        .Method("SetCardViewPos", &ActionData::SetCardViewPos)
        .Method("SetBuffExchange", &ActionData::SetBuffExchange)
        .Method("GetExchangeBuffId", &ActionData::GetExchangeBuffId);
}

// Flattens the single struct argument of HitTestRectReturnAll into nine plain ones, which a call
// by name can supply one by one. The sizes are halves, so an area 200 wide is passed as 100.
UnitList HitTestForScripts(HitTestManager& self, std::int64_t x_SN, std::int64_t y_SN, std::int64_t halfWidth_SN,
                           std::int64_t halfHeight_SN, std::int32_t hitMask, Enum_Unit::Side fromSide,
                           const UnitList& ignoreList, bool isFindTarget, bool isForce) {
    // The values are matched to the struct's fields by position. The first four have the same
    // type, so a changed order here or in the struct would still compile and test the wrong area.
    return self.HitTestRectReturnAll(
        {x_SN, y_SN, halfWidth_SN, halfHeight_SN, hitMask, fromSide, ignoreList, isFindTarget, isForce});
}

// Puts the frame events next to the rectangle and the manager that hit tests use, because
// FrameEventAttack finds its units through HitTestManager.
void DescribeHits(ClassRegistry& classes) {
    // The three writable fields are those that the firing code fills in before Excute. The
    // snapshot is read-only, as Excute stores it from its own argument. The class is abstract
    // because Fire is pure virtual, so it is described for its shared members and not to be
    // created itself.
    classes.Add<FrameEventBase, Product>("FrameEventBase")
        .Field("owner", &FrameEventBase::owner)
        .Field("action", &FrameEventBase::action)
        .Field("isSkill", &FrameEventBase::isSkill)
        .ReadOnlyField("snapshot", &FrameEventBase::snapshot)
        .Method("SetParams", &FrameEventBase::SetParams)
        .Method("Excute", &FrameEventBase::Excute)
        .Method("RecordSkillFindTimesAndTargets", &FrameEventBase::RecordSkillFindTimesAndTargets);
    // The concrete kinds follow their base. They list no members, since what callers use, such as
    // SetParams and Excute, is declared in FrameEventBase and the kinds differ in how they
    // override Fire.
    AddProducts<FrameEventAttack, FrameEventAddBuffToSelf, FrameEventAddBuff, FrameEventCreateBullet,
                FrameEventPlayMovie>(classes);

    // A plain value with a constructor of four 64-bit integers and no base class. Width, height
    // and the two edges have getters only, so a rectangle is moved or resized through its position
    // and half sizes.
    classes.Add<HitRect>("HitRect")
        .Constructor<std::int64_t, std::int64_t, std::int64_t, std::int64_t>()
        .Field("x_SN", &HitRect::x_SN)
        .Field("y_SN", &HitRect::y_SN)
        .Field("halfWidth_SN", &HitRect::halfWidth_SN)
        .Field("halfHeight_SN", &HitRect::halfHeight_SN)
        .Property("width_SN", &HitRect::width_SN)
        .Property("height_SN", &HitRect::height_SN)
        .Property("left_SN", &HitRect::left_SN)
        .Property("right_SN", &HitRect::right_SN);
    // IsAlly is static in C++. The lambda takes a manager that it ignores, so that the function
    // can be called on the manager object like the other method.
    classes.Add<HitTestManager, ManagerBase>("HitTestManager")
        .Method("HitTestRectReturnAll", &HitTestForScripts)
        .Method(
            "IsAlly", +[](HitTestManager&, const Unit& a, const Unit& b) { return HitTestManager::IsAlly(a, b); });
}

}  // namespace

// The entry point for whoever fills the registry.
void DescribeBattleActions(ClassRegistry& classes) {
    // DescribeData is handed over as a function for the registry to include, while the helpers
    // below are called directly. It comes before the classes of this directory.
    classes.Include(DescribeData);
    DescribeUnitAction(classes);
    DescribeUnitState(classes);
    DescribeActionData(classes);
    DescribeHits(classes);
}

}  // namespace rail::battle
