/*
 * Registers the card classes with a ClassRegistry, so that scripts can reach them by name.
 * DescribeCards is the entry point. It adds the factory, the card kinds, the comparison helpers,
 * the card instance and the leader conditions, handing the registry from part to part; the parts
 * that describe Card share one open builder. Methods that play, move or aim a card mostly go
 * through InPlay, which runs RequireInstance first and throws for a card without an instance.
 * Where a C++ signature doesn't suit scripts, as with out parameters, overloads or tag types, a
 * small adapter or a cast stands in between.
 */
#include "battle/cards/card_classes.h"

#include "base/text/format.h"
#include "battle/actions/action_data.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_base.h"
#include "battle/buffs/carrier_members.h"
#include "battle/card_ai/card_ai_actions.h"
#include "battle/card_ai/card_ai_condition.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_kinds.h"
#include "battle/cards/card_property.h"
#include "battle/cards/compare_tool.h"
#include "battle/cards/leader/leader_card_condition_base.h"
#include "battle/flow/checked_method.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "data/framework/product_rows.h"
#include "records/card_ca.h"
#include "records/card_tag_fvo.h"
#include "records/skill_active_ca.h"
#include "records/unit_tag_fvo.h"

namespace rail::battle {

namespace {

using std::int32_t;
using std::int64_t;

// Both links must hold: the card names an instance, and that instance has a card at the moment.
// Which card it has is not compared. A failure throws with the debug name of the record, so that a
// script gets an error it can trace instead of a null dereference deep inside a card method.
void RequireInstance(const Card& card) {
    if (card.cardProperty != nullptr && card.cardProperty->card() != nullptr) return;
    throw InvalidOperationException(Format("card {0} is in no card instance", card.ca().DebugName()));
}

// A method that plays, moves or aims a card. A script may hold a card that is bound to no instance, which can't.
template <auto method>
using InPlay = CheckedMethod<RequireInstance, method>;

// Gives scripts the record entries behind the tags, in the order of TagList. The vector is built
// anew on each read, so a script that changes it leaves the tags of the card as they are;
// SetTagList and CloneCardTag are there for changing them.
std::vector<const CardTagFVO*> TagsForScripts(const Card& card) {
    std::vector<const CardTagFVO*> tags;
    for (const CardTag& tag : card.TagList()) tags.push_back(tag.entry);
    return tags;
}

// Turns the out parameter of Card::GetTargetList into a return value. The call goes through InPlay
// here, which is why the registration of this function below needs no wrapper of its own.
std::vector<Unit*> UnitsOfArea(Card& card, Enum_Unit::TargetType targetType, int64_t x_SN, int64_t damageAreaSN) {
    std::vector<Unit*> units;
    InPlay<&Card::GetTargetList>::Call(card, units, targetType, x_SN, damageAreaSN);
    return units;
}

// Field lets a script write the value, ReadOnlyField and the getter properties don't. What
// identifies the card or records its last use is read-only; the flags and delays that a script may
// set before a move are fields. None of these reads goes through InPlay, so they also work on a
// card that is bound to no instance. The card type goes out as the text of its enum value, not as
// a number.
void DescribeCardState(ClassBuilder<Card>& card) {
    card.Property(
            "owner", +[](const Card& self) { return self.owner; })
        .Property(
            "skillCA", +[](const Card& self) { return self.skillCA; })
        .Property(
            "cardProperty", +[](const Card& self) { return self.cardProperty; })
        .ReadOnlyField("isLeaderCard", &Card::isLeaderCard)
        .ReadOnlyField("isShadowCard", &Card::isShadowCard)
        .Field("isMixMaterial", &Card::isMixMaterial)
        .Field("isDestroyAfterInHand", &Card::isDestroyAfterInHand)
        .Field("isTemporyDestroyAfterInHand", &Card::isTemporyDestroyAfterInHand)
        .Field("temporaryViewDestroyDelay", &Card::temporaryViewDestroyDelay)
        .Field("temporaryViewHideDelay", &Card::temporaryViewHideDelay)
        .ReadOnlyField("target", &Card::target)
        .ReadOnlyField("targetXSN", &Card::targetXSN)
        .ReadOnlyField("targetZSN", &Card::targetZSN)
        .ReadOnlyField("targetUniqueId", &Card::targetUniqueId)
        .Field("RoleResPath", &Card::RoleResPath)
        .Property("IconResPath", &Card::IconResPath)
        .Property("CardTypePath", &Card::CardTypePath)
        .Property("backPath", &Card::backPath)
        .Property("Cost_SN", &Card::Cost_SN)
        .Property("attackArea_SN", &Card::attackArea_SN)
        .Property(
            "cardType", +[](const Card& self) { return Named(self.cardType()).Text(); })
        .Property("isDestroyAfterUse", &Card::isDestroyAfterUse)
        .Property("isDestroyAfterDiscard", &Card::isDestroyAfterDiscard)
        .Property("isDestroyOutHand", &Card::isDestroyOutHand)
        .Property("TagList", TagsForScripts)
        .Property("temporaryDestroyEffectId", &Card::temporaryDestroyEffectId)
        .Property("targetList", &Card::targetList)
        .ReadOnlyField("aiActionList", &Card::aiActionList);
}

// Methods wrapped in InPlay need an instance. Those that only set or read the card's own data,
// such as the owner, type, tags and target list, are registered bare, so a script can prepare a
// card before it is put into an instance. A new method that reaches for cardProperty belongs in
// the first group.
void DescribeCardOperations(ClassBuilder<Card>& card) {
    using Mask = int32_t (Card::*)() const;
    using MaskOfType = int32_t (Card::*)(Enum_Unit::TargetType) const;
    // The casts below pick one overload where a C++ name has several. For Discard it is the one
    // with separate flags, in the order isToGraveyard, isSkill, isDiscardBtn. GetTargetMask and
    // SetTargetList are added twice under one name, and their arguments tell the two apart.
    card.Method("SetOwner", &Card::SetOwner)
        .Method("SetCardType", &Card::SetCardType)
        .Method("IsReady", &Card::IsReady)
        .Method("IsCanBeUsed", &Card::IsCanBeUsed)
        .Method("GetAction", InPlay<&Card::GetAction>::Call)
        .Method("Use", InPlay<&Card::Use>::Call)
        .Method("HandleBuff", InPlay<&Card::HandleBuff>::Call)
        .Method("SaveCardViewPos", InPlay<&Card::SaveCardViewPos>::Call)
        .Method("ShowCutIn", InPlay<&Card::ShowCutIn>::Call)
        .Static("AddSnapshotPropertyDic", &Card::AddSnapshotPropertyDic)

        .Method("InHand", InPlay<&Card::InHand>::Call)
        .Method("HandleBuffInHandOver", InPlay<&Card::HandleBuffInHandOver>::Call)
        .Method("MoveOutOfHand", InPlay<&Card::MoveOutOfHand>::Call)
        .Method("DeckToGrave", InPlay<&Card::DeckToGrave>::Call)
        .Method("Discard", InPlay<static_cast<void (Card::*)(bool, bool, bool, BuffBase*)>(&Card::Discard)>::Call)
        .Method("Banished", InPlay<&Card::Banished>::Call)
        .Method("CreateToDestroy", InPlay<&Card::CreateToDestroy>::Call)

        .Method("GetTargetMask", InPlay<static_cast<Mask>(&Card::GetTargetMask)>::Call)
        .Method("GetTargetMask", InPlay<static_cast<MaskOfType>(&Card::GetTargetMask)>::Call)
        .Method("GetTargetList", UnitsOfArea)
        .Method("GetTargetPositionSN", InPlay<&Card::GetTargetPositionSN>::Call)
        .Method("SetTargetList", static_cast<void (Card::*)(Unit*)>(&Card::SetTargetList))
        .Method(
            "SetTargetList", +[](Card& self, const std::vector<Unit*>& units) { self.SetTargetList(units); })

        .Method("SetTagList", static_cast<void (Card::*)(const RecordList<CardTagFVO>&, bool)>(&Card::SetTagList))
        .Method(
            "CloneCardTag",
            +[](Card& self, const RecordList<CardTagFVO>& tags) {
                // Builds a fresh CardTags from the record entries and replaces the whole list,
                // where SetTagList adds to it or takes from it. It is a plain assignment, so the
                // view is not told.
                self.CloneCardTag(CardTags(tags.begin(), tags.end()));
            })
        .Method("GetTagDetail", &Card::GetTagDetail)
        .Method("SetDestroyEffectId", &Card::SetDestroyEffectId)
        .Method("GetDestroyEffectId", &Card::GetDestroyEffectId);
}

// CardTagCompare stands for three C++ functions here: (list, id) is HasTag, (list, list, type,
// flag) compares two lists, and (card, list, type, flag) starts from a card. CardHandIndexCompare
// has two forms, with three and with four numbers.
void DescribeCompareTool(ClassRegistry& classes) {
    using T = CompareTool;
    using CardTagList = const RecordList<CardTagFVO>&;
    using UnitTagList = const RecordList<UnitTagFVO>&;
    classes.Add<T>("CompareTool")
        .Static("CardHandIndexCompare", static_cast<bool (*)(int, int, int)>(T::CardHandIndexCompare))
        .Static("CardHandIndexCompare", static_cast<bool (*)(int, int, int, int)>(T::CardHandIndexCompare))
        .Static(
            "CardTagCompare", +[](CardTagList tagList, int tagId) { return T::HasTag(tagList, tagId); })
        .Static(
            "CardTagCompare",
            +[](CardTagList sources, CardTagList targets, T::CheckTagType type, bool isReverse) {
                // Scripts pass a plain bool for the direction; Counted turns it into the argument
                // type that the C++ function takes.
                return T::CardTagCompare(sources, targets, type, T::Counted(isReverse));
            })
        .Static(
            "CardTagCompare",
            +[](const Card& card, CardTagList tagList, T::CheckTagType type, bool isReverse) {
                return T::CardTagCompare(card, tagList, type, T::Counted(isReverse));
            })
        .Static(
            "CheckUnitTag", +[](UnitTagList targets, UnitTagList tags,
                                T::CheckTagType type) { return T::CheckUnitTag(targets, tags, type); })
        .Static(
            "CardOwnerCompare",
            +[](const Card& card, const Unit& target) { return T::CardOwnerCompare(card, target); });
}

// Card is added before CardCharge, which names it as its base and so lists just what it adds. The
// builder of Card is passed to three functions, which all add to the same class; the one for
// pictures is defined elsewhere because it needs the view.
void DescribeCardKinds(ClassRegistry& classes) {
    using TargetPosition = Card::TargetPosition;
    // The script name Z_SN has a capital letter, unlike x_SN and unlike the C++ member. Scripts
    // look it up by this spelling, so changing it would break them.
    classes.Add<TargetPosition>("Card.TargetPosition")
        .Field("x_SN", &TargetPosition::x_SN)
        .Field("Z_SN", &TargetPosition::z_SN)
        .Field("direction", &TargetPosition::direction);
    using AIActionUnit = Card::AIActionUnit;
    classes.Add<AIActionUnit>("Card.AIActionUnit")
        .ReadOnlyField("weight", &AIActionUnit::weight)
        .ReadOnlyField("condition", &AIActionUnit::condition)
        .ReadOnlyField("action", &AIActionUnit::action);
    ClassBuilder<Card> card = classes.Add<Card, Product>("Card");
    DescribeCardState(card);
    DescribeCardPictures(card);
    DescribeCardOperations(card);
    classes.Add<CardCharge, Card>("CardCharge")
        .Property("chargeTotal", &CardCharge::chargeTotal)
        .Property("currentCharge", &CardCharge::currentCharge)
        .Method("IsChargeable", &CardCharge::IsChargeable);
    // These kinds are registered without members of their own.
    AddProducts<CardNoAction, CardRandomAction>(classes);
}

// Describes the instance, not the Card inside it, although the builder is called card too. The
// methods are registered without InPlay, as that check is made for a Card.
void DescribeCardProperty(ClassRegistry& classes) {
    ClassBuilder<CardProperty> card = classes.Add<CardProperty, Product>("CardProperty");
    // Adds the members that carriers have in common to the same builder; the ones below come on
    // top of them.
    AddCarrierMembers(card);
    // cardSource goes out through CardSourceName instead of the field itself, while state is
    // exposed directly. The fields that scripts may write are appearEffectID, resortWeight and
    // lockCostSN.
    card.Property("card", &CardProperty::card)
        .Property("fakeCard", &CardProperty::fakeCard)
        .Property("teamData", &CardProperty::teamData)
        .Property("cardSource", &CardProperty::CardSourceName)
        .ReadOnlyField("cardUniqueId", &CardProperty::cardUniqueId)
        .ReadOnlyField("originalSkillID", &CardProperty::originalSkillID)
        .ReadOnlyField("handIndexLogical", &CardProperty::handIndexLogical)
        .ReadOnlyField("state", &CardProperty::state)
        .ReadOnlyField("isLeaderCard", &CardProperty::isLeaderCard)
        .ReadOnlyField("isBeenDispeled", &CardProperty::isBeenDispeled)
        .Field("appearEffectID", &CardProperty::appearEffectID)
        .Field("resortWeight", &CardProperty::resortWeight)
        .Field("lockCostSN", &CardProperty::lockCostSN)
        .Method("SetCard", &CardProperty::SetCard)
        .Method("SetFakeCard", &CardProperty::SetFakeCard)
        .Method("ChangeCard", &CardProperty::ChangeCard)
        .Method("Clone", &CardProperty::Clone)
        .Method("GetCardUniqueId", &CardProperty::GetCardUniqueId)
        .Method("AddCostSN", &CardProperty::AddCostSN)
        .Method("GetCostSN", &CardProperty::GetCostSN)
        .Method("IsEnoughCost", &CardProperty::IsEnoughCost)
        .Method("Use", &CardProperty::Use)
        .Method("InHand", &CardProperty::InHand)
        .Method("AfterUsed", &CardProperty::AfterUsed)
        .Method("GetCardName", &CardProperty::GetCardName)
        .Method("GetCardLv", &CardProperty::GetCardLv)
        .Method("GetCardDes", &CardProperty::GetCardDes);
}

}  // namespace

// Adds base classes ahead of the classes built on them: LeaderCardConditionBase comes before
// DescribeLeaderCardConditions, which adds its kinds. FactoryBase and Product are not added in
// these functions, though they are named as bases.
void DescribeCards(ClassRegistry& classes) {
    // The cast picks the overload that takes a Card pointer and returns the new instance.
    classes.Add<CardFactory, FactoryBase>("CardFactory")
        .Method("ProduceCardProperty",
                static_cast<CardProperty& (CardFactory::*)(Card*)>(&CardFactory::ProduceCardProperty))
        .Method("CloneCard", &CardFactory::CloneCard)
        .Method("CloneCardProperty", &CardFactory::CloneCardProperty);
    DescribeCardKinds(classes);
    DescribeCompareTool(classes);
    DescribeCardProperty(classes);
    DescribeCardSystem(classes);
    classes.Add<LeaderCardConditionBase, Product>("LeaderCardConditionBase")
        .ReadOnlyField("teamData", &LeaderCardConditionBase::teamData)
        .ReadOnlyField("isFinished", &LeaderCardConditionBase::isFinished)
        .Method("Start", &LeaderCardConditionBase::Start)
        .Method("AddProgress", &LeaderCardConditionBase::AddProgress)
        .Method("SetProgress", &LeaderCardConditionBase::SetProgress)
        .Method("Finish", &LeaderCardConditionBase::Finish)
        .Method("GetProgressPercent", &LeaderCardConditionBase::GetProgressPercent)
        .Method("BuffAddProgress", &LeaderCardConditionBase::BuffAddProgress)
        .Method("OrderSetProgress", &LeaderCardConditionBase::OrderSetProgress)
        .Method("BuffBanProgressing", &LeaderCardConditionBase::BuffBanProgressing);
    DescribeLeaderCardConditions(classes);
}

}  // namespace rail::battle
