// How a team's characters become a playing side at the start of a battle: their cards and their line-up.

#include <algorithm>
#include <array>
#include <span>
#include <tuple>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "battle/actions/record_reference.h"
#include "battle/buffs/buff_roles.h"
#include "battle/cards/card.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_property.h"
#include "battle/cards/compare_tool.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/card_tag_fvo.h"
#include "records/player_ca.h"
#include "records/skill_active_ca.h"
#include "records/skill_passive_ca.h"
#include "records/unit_card_fvo.h"
#include "records/unit_noupgrade_skill_fvo.h"

namespace rail::battle {

namespace {

// A character's first two skills fill the deck; the third is its leader skill.
constexpr std::size_t deckSkillCount = 2;

// Slots count from 0 but skill levels from 1, so slot 2 reads level number 3.
std::int32_t LevelOfSlot(const Player& role, std::size_t slot) {
    return role.property().GetSkillLv(static_cast<std::int32_t>(slot) + 1);
}

// The record lookup doubles as the type test: a skill that has no passive record is left alone.
void AddIfPassive(Player& role, const FactoryOrder& skill, std::size_t slot) {
    if (const auto* passive = skill.GetCA<SkillPassiveCA>()) role.AddPassiveSkill(*passive, LevelOfSlot(role, slot));
}

// The skill that the character plays in this slot, after talents have replaced it.
FactoryOrder SkillOfSlot(const Player& role, std::size_t slot) {
    const FactoryOrder& own = role.ca().skillList[slot].skillId;
    const std::int32_t* replacement = role.cardSkillChangeDic.Find(own.id);
    return replacement == nullptr ? own : FactoryOrder(*replacement);
}

// Loads the parameters of the character's own skill as well as those of its replacement, both at
// the level of the slot.
void LoadParamsOfSlot(Player& role, std::size_t slot) {
    for (const FactoryOrder& skill : {role.ca().skillList[slot].skillId, SkillOfSlot(role, slot)}) {
        if (const auto* record = skill.GetCA<SkillBaseCA>())
            role.property().AddSkillParamSN(*record, LevelOfSlot(role, slot));
    }
}

// Flying characters keep their height; the others are put on the ground at 0.
void PlaceRole(Player& role, std::int64_t x_SN, std::int64_t z_SN) {
    role.SetCoordinate(x_SN, role.ca().isFly ? role.y_SN : 0, z_SN, Direction::right);
}

// 0 for the front group, which lines 0 and 1 share, then 1 and 2.
std::int32_t LineUpGroup(const Player* role) { return std::clamp(role->ca().line - 1, 0, 2); }

}  // namespace

void TeamData::InitUnitSkill() {
    HOT_PATCH(TeamData, InitUnitSkill);
    if (_sysUnit == nullptr) return;  // a script has kept the team of a former battle
    for (Player* role : _roleList) {
        // Whoever is at the front of the list at this moment becomes the leader, so the list has
        // to be in its final order by now. Sorting it afterwards would not move the leader card.
        WithReference(role->ca(), "skillList", [&] { InitRoleSkills(*role, role == _roleList.front()); });
    }
    // The extra cards go in before the shuffle, so that they are mixed with the rest of the deck.
    AddExtraCards();
    _cardSystem.ShuffleNewDeck();
}

// Passive skills are added before the card counts are worked out, so that any count buffs they
// have put on by then are included. The deck cards follow, then the third skill, and the talent
// changes come last, when the parameters of these slots are loaded.
void TeamData::InitRoleSkills(Player& role, bool isFirst) {
    const PlayerCA& ca = role.ca();
    // A record may list fewer than two skills; the loops below then stop early instead of reading
    // past its end.
    const std::size_t deckSkills = std::min(ca.skillList.size(), deckSkillCount);
    for (std::size_t slot = 0; slot < ca.noUpgradeSkillList.size(); ++slot) {
        AddIfPassive(role, ca.noUpgradeSkillList[slot].skillId, slot);
    }
    // Passives are taken from the record's own skills, not from the replacements that SkillOfSlot
    // would give.
    for (std::size_t slot = 0; slot < deckSkills; ++slot) AddIfPassive(role, ca.skillList[slot].skillId, slot);

    std::array<std::int32_t, deckSkillCount> extraCopies{};
    // Buffs that have already ended still change the number of copies.
    for (const CardCountRole& buff : role.buffSystem().GetSpecialLink<SpecialEffect::ExchangeCardNum>().WithEnded()) {
        extraCopies[0] += buff.skill1NumOffset;
        extraCopies[1] += buff.skill2NumOffset;
    }
    for (std::size_t slot = 0; slot < deckSkills; ++slot) {
        const std::int32_t chosen = slot == 0 ? role.card1Num : role.card2Num;
        // A choice of -1 means that none was made, so the record's number applies, while a chosen
        // 0 is kept as 0. With 3 in the record, no choice and an offset of 1, the deck gets 4
        // copies; with 2 chosen and an offset of -1 it gets 1.
        const std::int32_t copies = (chosen == -1 ? ca.skillList[slot].num : chosen) + extraCopies[slot];
        _cardSystem.AddCardToLibrary(SkillOfSlot(role, slot).id, LevelOfSlot(role, slot), role, copies);
        LoadParamsOfSlot(role, slot);
    }
    if (ca.skillList.size() > deckSkillCount) AddLeaderSkillCard(role, isFirst);
    role.HandleTalentParamChange();
}

// Only the first character leads; the others' leader skills are ordinary deck cards.
void TeamData::AddLeaderSkillCard(Player& role, bool isFirst) {
    CardFactory& factory = *Peers().cardFactory;
    LoadParamsOfSlot(role, deckSkillCount);
    Card& card = factory.ProduceCard(SkillOfSlot(role, deckSkillCount).id, &role);
    // Third-slot cards are marked even when they end up in the deck, so this flag alone does not
    // tell who leads.
    card.isLeaderCard = true;
    CardProperty& instance = factory.ProduceCardProperty(&card);
    instance.SetCardLv(LevelOfSlot(role, deckSkillCount));
    if (isFirst) {
        // The leader card has to be in place before its condition is set.
        _cardSystem.SetLeaderCard(instance);
        _cardSystem.SetLeaderCardCondition();
    } else {
        _cardSystem.AddCardToLibrary(instance, false);
    }
}

// "skill id,level[,unit id]|…"
void TeamData::AddExtraCards() {
    // For example, "1001,5|1002,3,77" adds skill 1001 at level 5 for the system unit, and skill
    // 1002 at level 3 for the character with id 77.
    for (const std::string_view entry : Split(Peers().replays->replay.extraCards, "|")) {
        const std::vector<std::string_view> fields = Split(entry, ",");
        const auto field = [&](std::size_t at) {
            return at < fields.size() ? TryParse<std::int32_t>(fields[at]) : std::nullopt;
        };
        // An entry without a readable skill id and level is skipped, and the entries after it are
        // still read.
        if (!field(0) || !field(1)) continue;
        // An id never equals an empty optional, so an entry without a unit id matches nobody and
        // its card goes to _sysUnit. InitUnitSkill has made sure that _sysUnit is not null.
        const auto named =
            std::ranges::find_if(_roleList, [&](const Player* role) { return role->ca().id == field(2); });
        _cardSystem.AddCardToLibrary(*field(0), *field(1), named == _roleList.end() ? *_sysUnit : **named, 1);
    }
}

void TeamData::SortRole() {
    HOT_PATCH(TeamData, SortRole);
    // The binary searches below need the characters ordered by line. Sub-line and then id settle
    // the order within a line, which decides who gets which place.
    std::ranges::stable_sort(_roleList, {}, [](const Player* role) {
        return std::tuple(role->ca().line, role->ca().subLine, role->ca().id);
    });

    const GameSetting& setting = *Peers().setting;
    // After the sort, the front character has the lowest line, so looking at it alone is enough.
    const bool hasLineZero = !_roleList.empty() && _roleList.front()->ca().line == 0;
    for (std::int32_t group = 0; group < 3; ++group) {
        const std::span members(std::ranges::lower_bound(_roleList, group, {}, LineUpGroup),
                                std::ranges::upper_bound(_roleList, group, {}, LineUpGroup));
        const std::size_t size = members.size();
        // The table is indexed by the number of characters in the group, and that row needs a
        // place for each of them. This is checked for an empty group too, which reads row 0.
        if (size >= setting.roleDistanceSNList.size() || setting.roleDistanceSNList[size].size() < size) {
            throw OutOfRangeException(Format("roleDistanceSNList has no places for {0} characters in one line", size));
        }
        const RolePositionVO* place = setting.roleDistanceSNList[size].data();
        for (Player* role : members) {
            // With a line distance of 2000, a place at 500 in group 1 lies at 1 * 2000 + 500 =
            // 2500.
            const std::int64_t attackDistance_SN = group * setting.lineDistance_SN + place->disSN;
            const std::int64_t distance_SN =
                attackDistance_SN + (hasLineZero && role->ca().line == 1 ? setting.RoleDis0to1 : 0);
            if (role->controller != nullptr) {
                role->controller->SetNormalAttackDis(attackDistance_SN);
                role->controller->SetTeamDisSN(distance_SN);
            }
            PlaceRole(*role, distance_SN, place->zSN);
            ++place;
        }
    }
}

// Turns the distances that SortRole stored as x into field coordinates: with the first place at
// 10000, a distance of 2500 becomes 7500. It overwrites its own input, so a second call without a
// new SortRole would mirror the team back and add the z offset again.
void TeamData::SetTeamPosition(std::int64_t firstRoleXSN) {
    HOT_PATCH(TeamData, SetTeamPosition, firstRoleXSN);
    for (Player* role : _roleList)
        PlaceRole(*role, firstRoleXSN - role->x_SN, role->z_SN + Peers().setting->roleOffsetZ_SN);
}

// The system unit gets the team's average attack as its base value. The snapshot is handled after
// the change, so the order of the two calls matters.
void TeamData::CountAtk() {
    HOT_PATCH(TeamData, CountAtk);
    if (_sysUnit == nullptr) return;
    _sysUnit->property().SetAttributeBase(GetTeamAtkAvg(), Attribute::Atk, NumType::Number);
    _sysUnit->property().handleSnapshot();
}

void TeamData::CountLv() {
    HOT_PATCH(TeamData, CountLv);
    if (_sysUnit == nullptr || _roleList.empty()) return;
    std::int64_t sum = 0;
    for (const Player* role : _roleList) sum += role->lv;
    // The remainder is dropped: levels 60, 60 and 59 sum to 179 and give 59.
    _sysUnit->lv = static_cast<std::int32_t>(sum / std::ssize(_roleList));
}

void TeamData::AddPassiveSkillCA(const SkillBaseCA& skillBaseCA, const Unit& unit) {
    // Skills with a negative tag id are left out. The list stores the record's address, so the
    // record has to outlive this team.
    if (skillBaseCA.tagId.id >= 0) _rolePassiveSkillList.push_back({&skillBaseCA, unit.ca().id});
}

// Builds "role id|tag id" pairs joined by "#", such as "1001|5#1002|7", in the order in which the
// passives were added. The text is empty when no passive fits the card.
std::string TeamData::GetCardTag(const Card& card) const {
    const auto isRemoved = [&](std::int32_t tagId) {
        return std::ranges::any_of(_rolePassiveSkillList, [&](const RolePassiveSkill& passive) {
            return CompareTool::HasTag(passive.skillCA->tagRemoveList, tagId);
        });
    };
    std::string text;
    for (const auto& [skill, roleId] : _rolePassiveSkillList) {
        // One passive can cancel the tag of another, whichever character owns it and whether or
        // not the canceller fits this card.
        if (isRemoved(skill->tagId.id)) continue;
        if (!CompareTool::CardTagCompare(card, skill->tagFilterList, skill->tagFilterType)) continue;
        text += Format("{0}{1}|{2}", text.empty() ? "" : "#", roleId, skill->tagId.id);
    }
    return text;
}

}  // namespace rail::battle
