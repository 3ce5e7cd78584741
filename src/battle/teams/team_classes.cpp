/*
 * Publishes TeamData to the class registry, so that scripts reach a team through names given as
 * strings. DescribeTeams opens one builder for the class, lets the shared buff-carrier code add to
 * it, and then chains the team's own fields, getters and methods onto the same builder. Overloaded
 * members are picked by casts to exact signatures. One method goes through a small adapter
 * instead, because its argument is a struct while scripts pass loose values.
 */
#include "battle/teams/team_classes.h"

#include "battle/buffs/carrier_members.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/control/controller_base.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/player_input.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "records/skill_base_ca.h"

namespace rail::battle {

namespace {

// Takes the place of `TeamData::ExcuteOperation` in the registry: it gathers six plain arguments
// into the one PlayerInput which that method expects. The call runs at once and bypasses the
// operation queue, so no battle frame is compared and no card is looked up again by its unique id.
void ExcuteOperationForScripts(TeamData& team, std::int32_t cardIndex, std::int64_t targetX_SN, std::int64_t targetZ_SN,
                               const String& targetUniqueId, bool isRefreshCard, std::int32_t getTeamCardIndex) {
    // The braces fill the struct by position. The two coordinates have the same type, so swapping
    // them would still compile and send the card to the wrong place.
    team.ExcuteOperation({cardIndex, targetX_SN, targetZ_SN, targetUniqueId, isRefreshCard, getTeamCardIndex});
}

}  // namespace

// The strings are what scripts look up, so renaming a C++ member is harmless while changing its
// string breaks callers. The three aliases below spell out one overload each. Without such a cast,
// the address of an overloaded member is ambiguous and doesn't compile.
void DescribeTeams(ClassRegistry& classes) {
    using ByIndex = void (TeamData::*)(std::int32_t, Unit*, std::int64_t, std::int64_t, const String&);
    using ByCard =
        void (TeamData::*)(CardProperty&, Unit*, std::int64_t, std::int64_t, const String&, bool, bool, bool);
    using ByPosition = void (TeamData::*)(std::int32_t, std::int64_t, std::int64_t, const String&, bool, std::int32_t);
    // The builder has a name because two statements add to it: the call for carrier members and
    // the long chain.
    ClassBuilder<TeamData> team = classes.Add<TeamData>("TeamData");
    AddCarrierMembers(team);
    // `Field` takes pointers to data members, `Property` takes pointers to getters. `cardSystem`
    // needs a cast because it has a const and a non-const getter. `UseCard` is entered twice under
    // one name, with five parameters and with eight; the variant that takes a UseWay stays
    // internal to C++. A member pointer carries no default arguments, which is why `AddCost` is
    // given a value of its own.
    team.Field("team", &TeamData::team)
        .Field("isUpdateCardSystem", &TeamData::isUpdateCardSystem)
        .Field("isUseCardAI", &TeamData::isUseCardAI)
        .Property("roleList", &TeamData::roleList)
        .Property("sysUnit", &TeamData::sysUnit)
        .Property("cardAICore", &TeamData::cardAICore)
        .Property("battleData", &TeamData::battleData)
        .Property("cardSystem", static_cast<const CardSystem& (TeamData::*)() const>(&TeamData::cardSystem))
        .Property("Cost_SN", &TeamData::Cost_SN)
        .Property("CostMax_SN", &TeamData::CostMax_SN)
        .Method("InitCardAICore", &TeamData::InitCardAICore)
        .Method("Update", &TeamData::Update)
        .Method("UpdateCardCore", &TeamData::UpdateCardCore)
        .Method("AddOperation", static_cast<ByPosition>(&TeamData::AddOperation))
        .Method("ExcuteOperation", ExcuteOperationForScripts)
        .Method("ChoseTeamCard", &TeamData::ChoseTeamCard)
        .Method("UseCard", static_cast<ByIndex>(&TeamData::UseCard))
        .Method("UseCard", static_cast<ByCard>(&TeamData::UseCard))
        .Method("DiscardAllCards", &TeamData::DiscardAllCards)
        .Method("BtnDiscardClickCallBack", &TeamData::BtnDiscardClickCallBack)
        .Method("SetDiscardCardsIntervalIndex", &TeamData::SetDiscardCardsIntervalIndex)
        .Method("AddDiscardInterval", &TeamData::AddDiscardInterval)
        .Method("BeFullOfDiscardInterval", &TeamData::BeFullOfDiscardInterval)
        .Method("IsDiscardBtnReady", &TeamData::IsDiscardBtnReady)
        .Method("GetDiscardCardPercent", &TeamData::GetDiscardCardPercent)
        .Method("AddCost", &TeamData::AddCost, {false})
        .Method("AddStartCost", &TeamData::AddStartCost)
        .Method("MaxCost", &TeamData::MaxCost)
        .Method("SetCostMax", &TeamData::SetCostMax)
        .Method("GetCurAllCostSN", &TeamData::GetCurAllCostSN)
        .Method("AddAdjustCostDic", &TeamData::AddAdjustCostDic)
        .Method("RemoveAdjustCostDic", &TeamData::RemoveAdjustCostDic)
        .Method("ClearAdjustCostDic", &TeamData::ClearAdjustCostDic)
        .Method("GetAdjustCost", &TeamData::GetAdjustCost)
        .Method("GetAdjustHandCost", &TeamData::GetAdjustHandCost)
        .Method("AddRole", &TeamData::AddRole)
        .Method("RemoveRoleCards", &TeamData::RemoveRoleCards)
        .Method("Revive", &TeamData::Revive)
        .Method("SetTeamOrder", &TeamData::SetTeamOrder)
        .Method("GetTeamRoleCostRestore", &TeamData::GetTeamRoleCostRestore)
        .Method("GetTeamAtk", &TeamData::GetTeamAtk)
        .Method("GetTeamAtkAvg", &TeamData::GetTeamAtkAvg)
        .Method("CountSurvivor", &TeamData::CountSurvivor)
        .Method("GetSurvivorRole", &TeamData::GetSurvivorRole)
        .Method("CheckJob", &TeamData::CheckJob)
        .Method("GetRoleIndex", &TeamData::GetRoleIndex)
        .Method("GetRoleByIndex", &TeamData::GetRoleByIndex)
        .Method("CheckArriveDest", &TeamData::CheckArriveDest)
        .Method("MoveCheck", &TeamData::MoveCheck)
        .Method("LineUpCheck", &TeamData::LineUpCheck)
        .Method("InitUnitSkill", &TeamData::InitUnitSkill)
        .Method("SortRole", &TeamData::SortRole)
        .Method("SetTeamPosition", &TeamData::SetTeamPosition)
        .Method("CountAtk", &TeamData::CountAtk)
        .Method("CountLv", &TeamData::CountLv)
        .Method("AddPassiveSkillCA", &TeamData::AddPassiveSkillCA)
        .Method("GetCardTag", &TeamData::GetCardTag);
}

}  // namespace rail::battle
