/*
 * Adds up a team's battle statistics by role and by card, and picks the best role of each side.
 * `AddRole` has to come first: the other calls that take a role id look the role up and drop the
 * data if it isn't there. Safe numbers are turned into whole units one by one before they are
 * added, so a total is the sum of converted amounts. The per-card statistics need no such
 * preparation, since their entries appear on first use.
 */
#include "battle/flow/battle_result.h"

#include "battle/cards/card.h"
#include "battle/flow/safe_math.h"
#include "records/card_ca.h"
#include "records/mvp_type.h"
#include "records/player_ca.h"

namespace rail::battle {

namespace {

// The first role with the highest score; `otherwise` when no score is above -1.
template <class Score>
std::int32_t BestRole(const BattleResult::Roles& roles, const Score& scoreOf, std::int32_t otherwise) {
    std::int32_t bestId = otherwise;
    std::int64_t bestScore = -1;
    for (const auto& [id, role] : roles) {
        const std::int64_t score = scoreOf(role);
        // Skipping equal scores is what lets the first role win a tie: 300, 500 and 500 give the
        // second role. A score of 0 still beats the initial -1, so a role that did nothing can be
        // chosen if no other did better.
        if (score <= bestScore) continue;
        bestScore = score;
        bestId = id;
    }
    return bestId;
}

std::int64_t DamageDealt(const RoleInfo& role) { return role.damage; }

// Counts triggers of all buffs alike: 3 of one buff and 2 of another score 5.
std::int64_t CoreBuffsTriggered(const RoleInfo& role) {
    std::int64_t sum = 0;
    for (const auto& [buffId, count] : role.coreBuffCount) sum += count;
    return sum;
}

}  // namespace

// The name has to survive, since `AddRole` sets it only for an id that isn't in the map yet.
void RoleInfo::Clear() {
    damage = getHit = heal = getHeal = 0;
    energyCost = 0;
    cardOrder.clear();
}

// Drops the roles and cards as well, so the roles have to be added again before data for them is
// accepted.
void BattleResult::Init() { *this = {}; }

void BattleResult::Clear() {
    // The roles are cleared in place, so their ids stay known and `AddData` goes on accepting
    // them.
    for (auto& [id, role] : roleInfoList) role.Clear();
    for (auto& [id, role] : roleInfoListTeam2) role.Clear();
    for (auto& [id, skill] : battleSkillInfoDic) skill.Clear();
    duration = 0;
    damageTotal = getHitTotal = healTotal = 0;
    cardOrder.clear();
    cores = enemy_ids = "";
}

void BattleResult::AddRole(const PlayerCA& ca, std::int32_t iPlayerSide) {
    Roles& roles = RolesOf(iPlayerSide);
    // Adding a role twice is harmless: the second call leaves its name and statistics alone.
    if (!roles.Contains(ca.id)) roles[ca.id].name = ca.name;
}

// Side 2 goes to the second team's roles and any other value to the first list. The totals for
// damage, hits and healing don't distinguish sides.
void BattleResult::AddData(std::int32_t id, DataType dataType, std::int64_t numSN, std::int32_t iPlayerSide) {
    RoleInfo* role = RolesOf(iPlayerSide).Find(id);
    if (role == nullptr) return;
    const std::int32_t amount = SafeMath::SafeNumberToInt(numSN);
    switch (dataType) {
        case DataType::Damage:
            role->damage += amount;
            damageTotal += amount;
            break;
        case DataType::GetHit:
            role->getHit += amount;
            getHitTotal += amount;
            break;
        case DataType::Heal:
            role->heal += amount;
            healTotal += amount;
            break;
        // Received healing has no total of its own; `healTotal` grows only with `Heal`.
        case DataType::GetHeal: role->getHeal += amount; break;
        // Replaces the value instead of adding to it: reports of 2 and then 3 leave 3, not 5.
        case DataType::Dieacts: role->dieacts = amount; break;
        case DataType::EnergyCost: role->energyCost += amount; break;
    }
}

void BattleResult::AddCardOrder(std::int32_t roleID, const RecordCardInfo& cardInfo, std::int32_t iPlayerSide) {
    if (RoleInfo* role = RolesOf(iPlayerSide).Find(roleID)) role->cardOrder.push_back(cardInfo);
}

void BattleResult::AddCoreBuffCount(std::int32_t roleID, std::int32_t buffId, std::int32_t iPlayerSide) {
    if (RoleInfo* role = RolesOf(iPlayerSide).Find(roleID)) ++role->coreBuffCount[buffId];
}

void BattleResult::RecordSkillInfo(const Card* card, SkillFlow skillFlow, std::int64_t numSN, bool isSafeNumber) {
    if (card == nullptr) return;
    // Creates the entry if the card has none, whatever the flow. A call with `SkillFlow::name`
    // thus registers the card and its name without counting anything.
    BattleSkillInfo& info = battleSkillInfoDic[card->ca().id];
    if (info.name.IsNull()) info.name = card->ca().name;
    // Callers must set the flag for safe numbers. Without it the value is taken as a plain count
    // and merely narrowed to 32 bits.
    const std::int32_t value = isSafeNumber ? SafeMath::SafeNumberToInt(numSN) : static_cast<std::int32_t>(numSN);
    switch (skillFlow) {
        case SkillFlow::name: break;
        case SkillFlow::dmg: info.dmg += value; break;
        case SkillFlow::heal: info.heal += value; break;
        case SkillFlow::findtimes: info.findtimes += value; break;
        case SkillFlow::findtargets: info.findtargets += value; break;
        case SkillFlow::take: info.take += value; break;
        case SkillFlow::use: info.use += value; break;
        // A level is a state and not a count, so the latest one replaces the former.
        case SkillFlow::level: info.level = value; break;
        case SkillFlow::passivetimes: info.passivetimes += value; break;
        case SkillFlow::card_abandon: info.card_abandon += value; break;
    }
}

// The type selects the measure for the first list only, and a type other than these two leaves
// `mvpId` as it was. The second team is always judged by damage. A side without roles keeps its
// former id.
void BattleResult::CountMVP(MVPType mvpType) {
    if (mvpType == MVPType::TotalDamage) mvpId = BestRole(roleInfoList, DamageDealt, mvpId);
    if (mvpType == MVPType::CoreCount) mvpId = BestRole(roleInfoList, CoreBuffsTriggered, mvpId);
    mvpIdTeam2 = BestRole(roleInfoListTeam2, DamageDealt, mvpIdTeam2);
}

// Returns copies in the order of the map, so changes to them don't reach the result.
std::vector<RoleInfo> BattleResult::GetRoleInfos() const {
    std::vector<RoleInfo> roles;
    for (const auto& [id, role] : roleInfoList) roles.push_back(role);
    return roles;
}

}  // namespace rail::battle
