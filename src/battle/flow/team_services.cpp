// What the control manager does for cards, buffs, levels and the screen that name a team by its number.

#include <algorithm>

#include "battle/cards/card_property.h"
#include "battle/cards/card_system.h"
#include "battle/cards/use_way.h"
#include "battle/control/chain_point.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/home_team.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "battle/view/battle_screen.h"
#include "core/hotpatch/hot_patch.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

namespace {

// Loops over this array handle team 1 before team 2 and skip a number that has no team yet, so the
// calls built on it also work with one side missing.
constexpr std::int32_t fightingTeams[] = {1, 2};
// SortRole gives team 1 the negative of this and team 2 the positive, which puts the two starting
// points 300000 apart.
constexpr std::int64_t teamStartX_SN = 150000;  // from the middle
constexpr std::size_t chainPointMax = 10;

}  // namespace

// Searches the list by each team's own number and lends out a pointer that _teams keeps owning.
// The result is null once the manager is cleared or when no team has the number, so callers test
// it and then do nothing or return a neutral value.
TeamData* BattleControlManager::GetTeamData(std::int32_t teamNO) const {
    if (_isCleared) return nullptr;
    const auto found = std::ranges::find(_teams, teamNO, [](const auto& team) { return team->GetTeamNO(); });
    return found == _teams.end() ? nullptr : found->get();
}

// Here -1 stands for the player's team, whose number is read from the replay manager on each call.
// The result can still be null, exactly as with GetTeamData.
TeamData* BattleControlManager::TeamOrPlayers(std::int32_t teamNO) const {
    return GetTeamData(teamNO == -1 ? Peers().replays->playerTeamNO : teamNO);
}

// Doesn't look for a team that already has this number. GetTeamData returns the first match, so a
// second team under the same number would never be found; AddRole therefore searches before it
// calls this. The returned reference survives later growth of _teams, because the team itself
// lives on the heap.
TeamData& BattleControlManager::CreateTeam(std::int32_t teamNO) {
    // Team 1 alone is constructed with this flag set.
    const bool isUpdateCardSystem = teamNO == 1;
    return *_teams.emplace_back(std::make_unique<TeamData>(static_cast<Enum_Unit::Side>(teamNO), isUpdateCardSystem));
}

// A team comes into being with its first role, so no separate call has to create it beforehand.
// The role's own CostRestore is then added to the base value of the team, which means that calling
// this twice for one role would add it twice.
void BattleControlManager::AddRole(Player& role, std::int32_t iTeam) {
    HOT_PATCH(BattleControlManager, AddRole, role, iTeam);
    TeamData* found = GetTeamData(iTeam);
    TeamData& team = found != nullptr ? *found : CreateTeam(iTeam);
    team.AddRole(role);
    team.property().AddAttributeBase(role.property().GetValueSN(Attribute::CostRestore), Attribute::CostRestore,
                                     NumType::Number);
}

void BattleControlManager::SortRole() {
    HOT_PATCH(BattleControlManager, SortRole);
    for (const std::int32_t teamNO : fightingTeams) {
        TeamData* team = GetTeamData(teamNO);
        if (team == nullptr) continue;
        team->SortRole();
        team->SetTeamPosition(teamNO == 1 ? -teamStartX_SN : teamStartX_SN);
    }
}

void BattleControlManager::InitUnitSkill() {
    HOT_PATCH(BattleControlManager, InitUnitSkill);
    for (const std::int32_t teamNO : fightingTeams) {
        if (TeamData* team = GetTeamData(teamNO)) team->InitUnitSkill();
    }
}

// Covers whatever teams exist, not just the two in fightingTeams. It walks _teams directly instead
// of going through GetTeamData, so it has to test _isCleared itself.
void BattleControlManager::InitTeamAttribute() {
    HOT_PATCH(BattleControlManager, InitTeamAttribute);
    if (_isCleared) return;
    for (const auto& team : _teams) {
        team->CountAtk();
        team->CountLv();
    }
}

void BattleControlManager::SetTeamOrder(std::int32_t teamNO, ControllerOrder order, std::int64_t param1_SN,
                                        std::int64_t param2_SN) {
    HOT_PATCH(BattleControlManager, SetTeamOrder, teamNO, order, param1_SN, param2_SN);
    if (TeamData* team = GetTeamData(teamNO)) team->SetTeamOrder(order, param1_SN, param2_SN);
}

// The side of the role, cast to a number, is its team number; CreateTeam relies on the same
// equality in the other direction.
std::int32_t BattleControlManager::GetRoleIndex(const Unit& role) const {
    const TeamData* team = GetTeamData(static_cast<std::int32_t>(role.Side()));
    return team == nullptr ? 0 : team->GetRoleIndex(&role);
}

Unit* BattleControlManager::GetRoleByIndex(std::int32_t roleIndex, std::int32_t team) const {
    const TeamData* data = GetTeamData(team);
    return data == nullptr ? nullptr : data->GetRoleByIndex(roleIndex);
}

bool BattleControlManager::CheckJob(std::int32_t jobId, bool isIncludeFall, std::int32_t teamNO) const {
    const TeamData* team = GetTeamData(teamNO);
    return team != nullptr && team->CheckJob(jobId, isIncludeFall);
}

void BattleControlManager::AddCost(std::int64_t costSN, bool canMore, std::int32_t teamNO, bool isSkill) {
    HOT_PATCH(BattleControlManager, AddCost, costSN, canMore, teamNO, isSkill);
    if (TeamData* team = GetTeamData(teamNO)) team->AddCost(costSN, canMore, isSkill);
}

// The short form pays the player's team, with canMore and isSkill both false. It goes through the
// overload above, so the patch hook there covers both forms.
void BattleControlManager::AddCost(std::int64_t costSN) {
    AddCost(costSN, false, Peers().replays->playerTeamNO, false);
}

void BattleControlManager::AddStartCost() {
    HOT_PATCH(BattleControlManager, AddStartCost);
    for (const std::int32_t teamNO : fightingTeams) {
        if (TeamData* team = GetTeamData(teamNO)) team->AddStartCost();
    }
}

// Accepts -1 for the player's team, which the AddCost overloads don't translate.
void BattleControlManager::MaxCost(std::int32_t teamNO) {
    HOT_PATCH(BattleControlManager, MaxCost, teamNO);
    if (TeamData* team = TeamOrPlayers(teamNO)) team->MaxCost();
}

// The adjustment is stored in the team, so it is dropped when the team doesn't exist, and
// GetAdjustCost then answers 0 for that key.
void BattleControlManager::AddAdjustCostDic(std::int32_t key, std::int64_t value, std::int32_t teamNO) {
    HOT_PATCH(BattleControlManager, AddAdjustCostDic, key, value, teamNO);
    if (TeamData* team = GetTeamData(teamNO)) team->AddAdjustCostDic(key, value);
}

void BattleControlManager::ClearAdjustCostDic(std::int32_t teamNO) {
    HOT_PATCH(BattleControlManager, ClearAdjustCostDic, teamNO);
    if (TeamData* team = GetTeamData(teamNO)) team->ClearAdjustCostDic();
}

std::int64_t BattleControlManager::GetAdjustCost(std::int32_t key, std::int32_t teamNO) const {
    const TeamData* team = GetTeamData(teamNO);
    return team == nullptr ? 0 : team->GetAdjustCost(key);
}

std::int64_t BattleControlManager::GetCurAllCostSN(std::int32_t teamNO) const {
    const TeamData* team = GetTeamData(teamNO);
    return team == nullptr ? 0 : team->GetCurAllCostSN();
}

std::int64_t BattleControlManager::GetMaxCostSN(std::int32_t teamNO) const {
    const TeamData* team = GetTeamData(teamNO);
    return team == nullptr ? 0 : team->CostMax_SN();
}

// Only queues the input in the team; nothing is carried out here. Empty input is filtered out
// first, so it never takes a place in the queue.
void BattleControlManager::FeedInput(std::int32_t teamNO, const PlayerInput& input) {
    TeamData* team = GetTeamData(teamNO);
    if (team == nullptr || input.IsEmpty()) return;
    team->QueueOperation(input);
}

// Unpacks the way of use into its three flags. The hook and the team lookup sit in the overload
// below, so a change to how cards are used belongs there.
void BattleControlManager::UseCard(CardProperty& cardProperty, std::int32_t teamNO, Unit* target,
                                   std::int64_t targetXSN, std::int64_t targetZSN, const String& targetUniqueId,
                                   const UseWay& way) {
    UseCard(cardProperty, teamNO, target, targetXSN, targetZSN, targetUniqueId, way.isAutoUse, way.isCost, way.isHand);
}

void BattleControlManager::UseCard(CardProperty& cardProperty, std::int32_t teamNO, Unit* target,
                                   std::int64_t targetXSN, std::int64_t targetZSN, const String& targetUniqueId,
                                   bool isAutoUse, bool isCost, bool isHand) {
    HOT_PATCH(BattleControlManager, UseCard, cardProperty, teamNO, target, targetXSN, targetZSN, targetUniqueId,
              isAutoUse, isCost, isHand);
    if (TeamData* team = GetTeamData(teamNO)) {
        team->UseCard(cardProperty, target, targetXSN, targetZSN, targetUniqueId, isAutoUse, isCost, isHand);
    }
}

void BattleControlManager::RemoveRoleCards(Unit& unit) {
    HOT_PATCH(BattleControlManager, RemoveRoleCards, unit);
    if (TeamData* team = GetTeamData(unit.GetTeamNO())) team->RemoveRoleCards(unit);
}

void BattleControlManager::DrawCardToStartNum() {
    HOT_PATCH(BattleControlManager, DrawCardToStartNum);
    for (const std::int32_t teamNO : fightingTeams) {
        if (TeamData* team = GetTeamData(teamNO)) team->cardSystem().DrawCardToStartNum();
    }
}

void BattleControlManager::DrawCardAfterBattle() {
    HOT_PATCH(BattleControlManager, DrawCardAfterBattle);
    for (const std::int32_t teamNO : fightingTeams) {
        if (TeamData* team = GetTeamData(teamNO)) team->cardSystem().DrawCardAfterBattle();
    }
}

// Addresses the home team by homeTeamNO, whereas the cost and card view calls go by the replay
// manager's playerTeamNO. The ban is a plain flag that stays as set until the next call changes
// it.
void BattleControlManager::ControlDrawCard(bool isBan) {
    HOT_PATCH(BattleControlManager, ControlDrawCard, isBan);
    if (TeamData* team = GetTeamData(homeTeamNO)) team->cardSystem().isBanDrawCard = isBan;
}

void BattleControlManager::OrderFullLeaderProgress() {
    HOT_PATCH(BattleControlManager, OrderFullLeaderProgress);
    if (TeamData* team = GetTeamData(homeTeamNO)) team->cardSystem().OrderFullLeaderProgress();
}

void BattleControlManager::ResetCardsInterverl(std::int32_t teamNO, std::int32_t frame) {
    HOT_PATCH(BattleControlManager, ResetCardsInterverl, teamNO, frame);
    if (TeamData* team = TeamOrPlayers(teamNO)) team->SetDiscardCardsIntervalIndex(frame);
}

// Requests for any other team are dropped, because the screen shows the cards of the player's
// team. The number is compared as it is, so -1 isn't taken for the player here.
void BattleControlManager::AddCardViewOperation(std::int32_t teamNO, const CardViewRequest& request) {
    HOT_PATCH(BattleControlManager, AddCardViewOperation, teamNO, request);
    if (teamNO == Peers().replays->playerTeamNO) Peers().screen->AddCardViewOperation(request);
}

// The find is booked under the buff that curFoundCardBuffId holds at this moment, so that member
// has to be set before the call. Indexing creates a missing card or buff entry.
void BattleControlManager::AddFoundCardNum(std::int32_t cardId) {
    HOT_PATCH(BattleControlManager, AddFoundCardNum, cardId);
    ++_foundCardDic[cardId][curFoundCardBuffId];
}

float BattleControlManager::GetDiscardCardPercent(std::int32_t teamNO) const {
    const TeamData* team = GetTeamData(teamNO);
    return team == nullptr ? 0 : team->GetDiscardCardPercent();
}

// If a card was found twice under buff 7 and three times under buff 9, asking for buff 7 gives 2
// and asking for 0 gives the sum, 5. A positive id without an entry for this card falls through to
// the sum as well. A card that was never found gives 0.
std::int32_t BattleControlManager::GetFoundCardNum(std::int32_t cardId, std::int32_t foundCardBuffId) const {
    const auto* byBuff = _foundCardDic.Find(cardId);
    if (byBuff == nullptr) return 0;
    if (const std::int32_t* times = foundCardBuffId > 0 ? byBuff->Find(foundCardBuffId) : nullptr) return *times;
    std::int32_t sum = 0;
    for (const auto& [buffId, times] : *byBuff) sum += times;
    return sum;
}

// Passing -1 selects the player's team; without one the script receives an empty string.
std::string BattleControlManager::SendGraveYardDataToLua() const {
    TeamData* team = TeamOrPlayers(-1);
    return team == nullptr ? "" : team->cardSystem().GetGraveYard();
}

std::string BattleControlManager::SendDeckDataToLua() const {
    TeamData* team = TeamOrPlayers(-1);
    return team == nullptr ? "" : team->cardSystem().GetDeck();
}

void BattleControlManager::AddChainPoint(const SkillActiveCA* skillCA, std::int32_t skillLv, std::int32_t actionId,
                                         Unit& owner) {
    HOT_PATCH(BattleControlManager, AddChainPoint, skillCA, skillLv, actionId, owner);
    // Makes room before adding, so the list never holds more than chainPointMax points. With ten
    // waiting, the eleventh pushes out the oldest, which is removed without being executed.
    if (_chainPoints.size() >= chainPointMax) RemoveChainPoint();
    _chainPoints.push_back({.skillCA = skillCA, .skillLv = skillLv, .actionId = actionId, .owner = &owner});
}

// Executes up to num points, oldest first. BreakChain(3) with two points waiting executes both and
// stops, and a num of zero or less does nothing.
void BattleControlManager::BreakChain(std::int32_t num) {
    HOT_PATCH(BattleControlManager, BreakChain, num);
    for (std::int32_t left = num; left > 0 && !_chainPoints.empty(); --left) {
        // The point is copied and taken off the list before it is executed. A reference would
        // dangle after the erase, and executing first would let a call that changes the chain make
        // the later removal hit the wrong point.
        const ChainPoint point = _chainPoints.front();
        RemoveChainPoint();
        point.Excute();
    }
}

// The front is the oldest point, since AddChainPoint appends at the back. An empty chain is left
// as it is.
void BattleControlManager::RemoveChainPoint() {
    HOT_PATCH(BattleControlManager, RemoveChainPoint);
    if (!_chainPoints.empty()) _chainPoints.erase(_chainPoints.begin());
}

// Drops the points whose owner is this very unit, compared by address, and keeps the rest in
// order. None of the dropped points is executed.
void BattleControlManager::RemoveChainByOwner(const Unit& unit) {
    HOT_PATCH(BattleControlManager, RemoveChainByOwner, unit);
    std::erase_if(_chainPoints, [&](const ChainPoint& point) { return point.owner.Product() == &unit; });
}

void BattleControlManager::ClearChain() {
    HOT_PATCH(BattleControlManager, ClearChain);
    _chainPoints.clear();
}

std::size_t BattleControlManager::ChainPointCount() const { return _chainPoints.size(); }

}  // namespace rail::battle
