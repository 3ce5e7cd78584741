// The characters of a team.

#include <algorithm>

#include "battle/cards/compare_tool.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "core/hotpatch/hot_patch.h"
#include "records/player_ca.h"
#include "records/unit_tag_fvo.h"

namespace rail::battle {

namespace {

// Fallen characters count too, as isAlive is not looked at here.
std::int64_t SumOverRoles(const std::vector<Player*>& roles, Attribute attribute) {
    std::int64_t sum_SN = 0;
    for (const Player* role : roles) sum_SN += role->property().GetValueSN(attribute);
    return sum_SN;
}

}  // namespace

// The list keeps a bare pointer, so the character has to outlive its place in the team.
void TeamData::AddRole(Player& role) {
    HOT_PATCH(TeamData, AddRole, role);
    role.teamData = this;
    _roleList.push_back(&role);
    _battleData->AddRole(role.ca());
}

// A unit of another team is ignored. The character itself stays in _roleList; only its cards go.
void TeamData::RemoveRoleCards(const Unit& unit) {
    HOT_PATCH(TeamData, RemoveRoleCards, unit);
    if (std::ranges::find(_roleList, &unit) != _roleList.end()) _cardSystem.RemoveCardsByOwner(unit);
}

// With a null target the first fallen character in list order is revived. With a target, the
// result is null if it still lives or is not in this team.
Unit* TeamData::Revive(const Unit* target) {
    HOT_PATCH(TeamData, Revive, target);
    for (Player* role : _roleList) {
        if (role->isAlive || (target != nullptr && role != target)) continue;
        role->Revive();
        return role;
    }
    return nullptr;
}

void TeamData::SetTeamOrder(ControllerOrder order, std::int64_t param1_SN, std::int64_t param2_SN) {
    HOT_PATCH(TeamData, SetTeamOrder, order, param1_SN, param2_SN);
    for (const Player* role : _roleList) {
        if (role->controller != nullptr) role->controller->SetOrder(order, param1_SN, param2_SN);
    }
}

std::int64_t TeamData::GetTeamRoleCostRestore() const { return SumOverRoles(_roleList, Attribute::CostRestore); }

std::int64_t TeamData::GetTeamAtk() const { return SumOverRoles(_roleList, Attribute::Atk); }

// Divides by the whole list and drops the remainder: attacks of 100, 101 and 101 sum to 302 and
// give 100.
std::int64_t TeamData::GetTeamAtkAvg() const { return _roleList.empty() ? 0 : GetTeamAtk() / std::ssize(_roleList); }

std::int32_t TeamData::CountSurvivor() const {
    return static_cast<std::int32_t>(std::ranges::count_if(_roleList, &Player::isAlive));
}

Unit* TeamData::GetSurvivorRole() const {
    const auto survivors = static_cast<std::size_t>(CountSurvivor());
    if (survivors == 0) return nullptr;
    std::size_t toSkip = SafeMath::RandomIndex(survivors);
    // toSkip goes down only at living characters, because && stops at the fallen ones. With
    // living, fallen, living and toSkip at 1, the first lowers it to 0 and the third is chosen.
    // The result is dereferenced unchecked, so toSkip has to start below the number of survivors.
    return *std::ranges::find_if(_roleList, [&](const Player* role) { return role->isAlive && toSkip-- == 0; });
}

bool TeamData::CheckJob(std::int32_t jobId, bool isIncludeFall) const {
    // `extraTagList` is empty after death, so the record's tags are searched as well.
    return std::ranges::any_of(_roleList, [&](const Player* role) {
        return (role->isAlive || isIncludeFall) &&
               (CompareTool::HasTag(role->ca().tagList, jobId) ||
                std::ranges::any_of(role->extraTagList, [&](const auto* tag) { return tag->tagId.id == jobId; }));
    });
}

// A unit outside the team gives 0, the same answer as for the first character.
std::int32_t TeamData::GetRoleIndex(const Unit* role) const {
    const auto found = std::ranges::find(_roleList, role);
    return found == _roleList.end() ? 0 : static_cast<std::int32_t>(found - _roleList.begin());
}

Unit* TeamData::GetRoleByIndex(std::int32_t roleIndex) const {
    if (_roleList.empty()) return nullptr;
    // With four characters, -2 gives the first and 9 the last. A negative index is raised to 0
    // before the cast, which would otherwise turn it into a huge unsigned number.
    return _roleList[std::min(static_cast<std::size_t>(std::max(roleIndex, 0)), _roleList.size() - 1)];
}

bool TeamData::CheckArriveDest() const {
    const BattleControlManager::State state = Peers().control->currentState;
    return (state == BattleControlManager::State::LineUp || state == BattleControlManager::State::Move) && MoveCheck();
}

// A character without a controller counts as arrived, and so does an empty team.
bool TeamData::MoveCheck() const {
    return std::ranges::all_of(_roleList, [](const Player* role) {
        return role->controller == nullptr || role->controller->isArriveOrderDest;
    });
}

}  // namespace rail::battle
