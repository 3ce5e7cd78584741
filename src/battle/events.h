/*
 * Ties each event of a battle or tutorial to the types of its arguments, so that what is passed is
 * fixed at compile time. Each constant pairs one Enum_Event value with an EventOf type and holds
 * no changing state. Battle objects travel as pointers, while ids, amounts and flags travel as
 * plain values. Where neighbouring arguments share a type, only their order tells them apart, so
 * the order noted at a constant is part of its contract.
 */
#pragma once

#include <cstdint>

#include "core/events/events.h"
#include "records/enum_buff.h"

namespace rail::engine {
// A declaration is enough to name the type in an event, but code that passes or receives the point
// by value needs the full definition.
struct Vector3;
}

namespace rail::battle {
// These appear below only as pointers, so their headers stay out of every user of the events. A
// listener that looks inside one must include its header itself.
class BuffBase;
class BuffDamage;
class BuffSustain;
class Card;
class CardProperty;
class Snapshot;
class Unit;
}  // namespace rail::battle

// The events of a battle and of its tutorials, with their argument types.
namespace rail::Events {

// The name of the constant and the enum value in its braces must match: a wrong value would still
// compile and tie these argument types to another event.
inline constexpr EventOf<battle::Unit*> GuildanceCondition_HP{Enum_Event::GuildanceCondition_HP};
inline constexpr EventOf<> GuildanceCondition_Guildance{Enum_Event::GuildanceCondition_Guildance};
inline constexpr EventOf<> GuildanceCondition_Time{Enum_Event::GuildanceCondition_Time};
inline constexpr EventOf<> GuildanceCondition_TimeCantPause{Enum_Event::GuildanceCondition_TimeCantPause};
inline constexpr EventOf<> GuildanceCondition_MouseDown{Enum_Event::GuildanceCondition_MouseDown};
inline constexpr EventOf<battle::CardProperty*> GuildanceCondition_UseCard{Enum_Event::GuildanceCondition_UseCard};
inline constexpr EventOf<battle::CardProperty*> GuildanceCondition_GetCardInHand{
    Enum_Event::GuildanceCondition_GetCardInHand};
inline constexpr EventOf<battle::CardProperty*> GuildanceCondition_ChangeCard{
    Enum_Event::GuildanceCondition_ChangeCard};
inline constexpr EventOf<battle::CardProperty*> GuildanceCondition_CreateCard{
    Enum_Event::GuildanceCondition_CreateCard};
// The ground point under the dragged card
inline constexpr EventOf<engine::Vector3> GuildanceCondition_CardArea{Enum_Event::GuildanceCondition_CardArea};
// Shares its argument type with GuildanceCondition_GetCardInHand but has its own enum value, so
// the two are separate events.
inline constexpr EventOf<battle::CardProperty*> GetCardInHand_AnyWay{Enum_Event::GetCardInHand_AnyWay};
inline constexpr EventOf<battle::CardProperty*> LoseCardFromHand_AnyWay{Enum_Event::LoseCardFromHand_AnyWay};
inline constexpr EventOf<> GuildanceCondition_PressDiscardCardBtn{Enum_Event::GuildanceCondition_PressDiscardCardBtn};
// Action record id
inline constexpr EventOf<std::int32_t> GuidanceCondition_SwitchActionById{
    Enum_Event::GuidanceCondition_SwitchActionById};
inline constexpr EventOf<> CombineCard_InitCardsOver{Enum_Event::CombineCard_InitCardsOver};
inline constexpr EventOf<battle::CardProperty*> CombineCard_CopyCard{Enum_Event::CombineCard_CopyCard};
inline constexpr EventOf<> BattleStatus_FirstBattleStart{Enum_Event::BattleStatus_FirstBattleStart};
inline constexpr EventOf<> BattleStatus_BattleStart{Enum_Event::BattleStatus_BattleStart};
inline constexpr EventOf<> BattleStatus_BattleEnd{Enum_Event::BattleStatus_BattleEnd};
inline constexpr EventOf<> BattleStatus_FirstAdjust{Enum_Event::BattleStatus_FirstAdjust};
inline constexpr EventOf<battle::CardProperty*> BeforeUseCard{Enum_Event::BeforeUseCard};
inline constexpr EventOf<battle::CardProperty*> AfterUseCard{Enum_Event::AfterUseCard};
inline constexpr EventOf<> BattleStatus_Pause{Enum_Event::BattleStatus_Pause};
inline constexpr EventOf<> PressDiscardCardBtn{Enum_Event::PressDiscardCardBtn};
// Whole points absorbed
inline constexpr EventOf<battle::Unit*, std::int32_t> ShieldAbsorb{Enum_Event::ShieldAbsorb};
// New level minus old level
inline constexpr EventOf<battle::BuffSustain*, std::int32_t> BuffLevelChange{Enum_Event::BuffLevelChange};
inline constexpr EventOf<> CardShuffle{Enum_Event::CardShuffle};
// isSkill, isDiscardBtn, isToGraveyard
inline constexpr EventOf<battle::Card*, bool, bool, bool> DiscardCard{Enum_Event::DiscardCard};
// Amount
inline constexpr EventOf<battle::CardProperty*, std::int32_t> CardCharge{Enum_Event::CardCharge};
// Killer, victim, isSkill
inline constexpr EventOf<battle::Unit*, battle::Unit*, bool, battle::Snapshot*> Kill{Enum_Event::Kill};
inline constexpr EventOf<battle::CardProperty*> ExiledCard{Enum_Event::ExiledCard};
inline constexpr EventOf<battle::Unit*> LoseShield{Enum_Event::LoseShield};
// Damage, card id, the action's unique id
inline constexpr EventOf<std::int32_t, std::int32_t, String> Record_Damage{Enum_Event::Record_Damage};
inline constexpr EventOf<std::int32_t> Record_CostUse{Enum_Event::Record_CostUse};  // cost used
// The action's unique id
inline constexpr EventOf<String> Record_CardDamageOver{Enum_Event::Record_CardDamageOver};
// Unlike the damage records, this hands over the buff object itself.
inline constexpr EventOf<battle::BuffBase*> Record_Buff{Enum_Event::Record_Buff};
// As Record_Damage, then isDotUpdate
inline constexpr EventOf<std::int32_t, std::int32_t, String, bool> Record_CutIn_Damage{Enum_Event::Record_CutIn_Damage};
// Carries nothing about the new weather, which a listener has to look up for itself.
inline constexpr EventOf<> WeatherChange{Enum_Event::WeatherChange};
// Effect type, isAdded
inline constexpr EventOf<Enum_Buff::SpecialEffect, bool> SetSpecialEffect{Enum_Event::SetSpecialEffect};
inline constexpr EventOf<std::int32_t> JobKilled{Enum_Event::JobKilled};  // job tag id
inline constexpr EventOf<battle::Unit*> UnitKilled{Enum_Event::UnitKilled};
inline constexpr EventOf<battle::Unit*> GetShield{Enum_Event::GetShield};
// The new cost_SN
inline constexpr EventOf<std::int64_t> AdjustBattleCost{Enum_Event::AdjustBattleCost};
inline constexpr EventOf<battle::Unit*> LeaderConditionAddStunTime{Enum_Event::LeaderConditionAddStunTime};
// Condition record id, progress
inline constexpr EventOf<std::int32_t, std::int32_t> LeaderAddProcessById{Enum_Event::LeaderAddProcessById};
// Cost
inline constexpr EventOf<std::int32_t> LeaderConditionAddCost{Enum_Event::LeaderConditionAddCost};
// isFromDeck
inline constexpr EventOf<battle::CardProperty*, bool> LeaderConditionDrawCard2HandCount{
    Enum_Event::LeaderConditionDrawCard2HandCount};
inline constexpr EventOf<> OnChangeUnitCount{Enum_Event::OnChangeUnitCount};
inline constexpr EventOf<battle::Unit*> UnregUnit{Enum_Event::UnregUnit};
// It is also able to report a charge that did not finish, so the event alone is no proof of
// success.
inline constexpr EventOf<bool> LeaderChargeOver{Enum_Event::LeaderChargeOver};  // isFinished
// Names a record, not one buff object, so a listener compares the id with that of its own buff.
inline constexpr EventOf<std::int32_t> ResetSustain{Enum_Event::ResetSustain};  // buff record id
inline constexpr EventOf<battle::BuffBase*> OnBuffTrigger{Enum_Event::OnBuffTrigger};
// Environment record id, isAdded
inline constexpr EventOf<std::int32_t, bool> OnEnvTrigger{Enum_Event::OnEnvTrigger};
inline constexpr EventOf<std::int32_t> OnChooseCard{Enum_Event::OnChooseCard};  // card record id
inline constexpr EventOf<battle::Unit*> OnHeal{Enum_Event::OnHeal};
inline constexpr EventOf<> OnDiscardCardActive{Enum_Event::OnDiscardCardActive};
inline constexpr EventOf<> OnCostRestoreChange{Enum_Event::OnCostRestoreChange};
// No amount is passed at this point; the two events after it carry the damage.
inline constexpr EventOf<battle::BuffDamage*> BeforeDamageCalculate{Enum_Event::BeforeDamageCalculate};
// damage_SN
inline constexpr EventOf<battle::BuffDamage*, std::int64_t> BeforeDamage{Enum_Event::BeforeDamage};
// damage_SN, overflow_SN
inline constexpr EventOf<battle::BuffDamage*, std::int64_t, std::int64_t> AfterDamage{Enum_Event::AfterDamage};
inline constexpr EventOf<battle::CardProperty*> CardLeaveDeck{Enum_Event::CardLeaveDeck};
inline constexpr EventOf<battle::CardProperty*> CardEnterGrave{Enum_Event::CardEnterGrave};
// Carries the total, not the gain: if the cost rises from 3 to 5, the argument stands for 5. A
// listener that needs the difference must remember the previous total.
inline constexpr EventOf<std::int64_t> AddBattleCost{Enum_Event::AddBattleCost};  // the new cost_SN
// The new cost_SN
inline constexpr EventOf<std::int64_t> ReduceBattleCost{Enum_Event::ReduceBattleCost};
inline constexpr EventOf<battle::CardProperty*> CardInDeck_AnyWay{Enum_Event::CardInDeck_AnyWay};
// A listener must test the pointer before it reads the unit.
inline constexpr EventOf<battle::Unit*> Attribute_Change{Enum_Event::Attribute_Change};  // may be null

}  // namespace rail::Events
