/*
 * Turns a character's build data into a unit with attributes, passive skills and skill parameters.
 * InitPlayer runs the steps in order: base attributes, level growth, breakthroughs and talents,
 * extra skills, equipment. Since later steps can still change parameters that earlier skills have
 * read, the lasting buffs are tracked on the way and counted again at the end. Skill replacements
 * and parameter offsets are only collected there; HandleTalentParamChange applies them later. When
 * the level changes, SetTagGrowth and SetAttrGrowth apply the difference between two levels.
 */
#include "battle/units/player.h"

#include <algorithm>

#include "base/text/number_text.h"
#include "base/text/split.h"
#include "battle/actions/action_data.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/characters/unit_attributes.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/skills/skill_factory.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "records/breakthrough_ca.h"
#include "records/breakthrough_skill_fvo.h"
#include "records/equipment_ca.h"
#include "records/equipment_set_base_ca.h"
#include "records/growth_ca.h"
#include "records/growth_tag_ca.h"
#include "records/growth_tag_fvo.h"
#include "records/player_break_through_fvo.h"
#include "records/player_ca.h"
#include "records/player_growth_tag_fvo.h"
#include "records/player_talent_fvo.h"
#include "records/skill_random_attribute_ca.h"
#include "records/talent_ca.h"
#include "records/talent_param_change_fvo.h"
#include "records/talent_skill_change_fvo.h"
#include "records/talent_skill_fvo.h"

namespace rail::battle {

namespace {

// Skill levels are not part of the build; CopyBaseAttributes writes them to the property directly.
// The transforms write into existing places and don't grow the target, so it needs at least as
// many equipment pieces and slots as the source.
UnitBuild BuildOf(const UnitInfo& info) {
    UnitBuild build{.id = info.id,
                    .lv = info.lv,
                    .awakeLv = info.awakeLv,
                    .vorantineLv = info.vorantineLv,
                    .trustLv = info.trustLv,
                    .extraSkills = info.extraSkills};
    std::ranges::transform(info.equipments, build.equipments.begin(), [](const UnitInfo::Equipment& worn) {
        UnitBuild::Equipment piece{.id = worn.id, .lv = worn.lv};
        std::ranges::transform(worn.subStats, piece.slots.begin(), [](const UnitInfo::SubStat& stat) {
            return UnitBuild::Slot{.skillId = stat.id, .num_SN = stat.numSN};
        });
        return piece;
    });
    return build;
}

// For ids that come from outside: null for one that names no passive skill.
const SkillPassiveCA* FindPassiveSkill(std::int32_t id) {
    return id < 1 ? nullptr : FindCA<SkillPassiveCA>(*Peers().skillFactory, id);
}

// Adds or removes what each growth table gives at a level. Levels beyond a table get its last row.
void ChangeTagGrowth(Property& property, const PlayerCA& player, std::int32_t level, int sign) {
    for (const PlayerGrowthTagFVO& item : player.growthTagList) {
        if (item.growthTagId.id < 1) continue;
        const auto& table = item.growthTagId.RequireCA<GrowthTagCA>();
        if (table.growthTagList.empty()) continue;
        // A row holds the whole amount for its level, so just one is applied. With 61 rows, level
        // 0 uses row 1, level 30 uses row 30 and level 80 uses row 60. Row 0 is used only if it is
        // the sole row.
        const auto row = std::min(static_cast<std::size_t>(std::max(level, 1)), table.growthTagList.size() - 1);
        property.AddSkillParamSN(Property::generalSkillId, table.tag, sign * table.growthTagList[row].numSN);
    }
}

}  // namespace

void Player::InitParams() {
    HOT_PATCH(Player, InitParams);
    card1Num = card2Num = card3Num = 0;
    ForgetProgression();
    Unit::InitParams();
}

// The tracked skills are bare pointers to buffs, so none may survive into the next use of this
// unit.
void Player::ForgetProgression() {
    cardSkillChangeDic.Clear();
    skillParamsChangeList.clear();
    _tempPassiveSkill.clear();
}

void Player::Dead() {
    HOT_PATCH(Player, Dead);
    // Read before the base class handles the death, so that a repeated call on a dead unit, or a
    // call that leaves the unit alive, records nothing.
    const bool wasAlive = isAlive;
    Unit::Dead();
    if (!wasAlive || isAlive || Side() != Enum_Unit::Side::Team1 || teamData == nullptr) return;
    const std::int64_t wave_SN = SafeMath::IntToSafeNumber(Peers().levels->currentEnemyWave());
    teamData->battleData().AddRoleData(ca().id, DataType::Dieacts, wave_SN);
}

void Player::InitPlayer(const UnitInfo& unitInfo) {
    HOT_PATCH(Player, InitPlayer, unitInfo);
    RequireBattle(ca());
    ForgetProgression();
    lv = unitInfo.lv;
    try {
        CopyBaseAttributes(unitInfo);
        AddTagGrowth(unitInfo.lv);
        ApplyStages(unitInfo);
        AddExtraSkills(unitInfo.extraSkills.View());
        AddEquipmentSkills(unitInfo);
    } catch (Exception& error) {
        // Names the character in the error, since a missing record alone wouldn't tell whose build
        // asked for it.
        error.AddPlace("character " + ca().DebugName().Str());
        throw;
    }
    // Must follow every step that adds skills or parameters, and it empties the list of tracked
    // buffs.
    RecountPassiveSkills();
    card1Num = unitInfo.card1Num;
    card2Num = unitInfo.card2Num;
    card3Num = unitInfo.card3Num;

    Property& own = property();
    // Taken last, so these values include what the passive skills have added by now.
    own.SetAttributeBase(own.GetValueSN(Attribute::Atk), Attribute::OriginalAtk, NumType::Number);
    own.SetAttributeBase(own.GetValueSN(Attribute::Def), Attribute::OriginalDef, NumType::Number);
    own.SetAttributeBase(own.GetValueSN(Attribute::HpMax), Attribute::OriginalHp, NumType::Number);
}

void Player::CopyBaseAttributes(const UnitInfo& unitInfo) {
    UnitAttributes attributes(CBus::Instance());
    const Property& base = attributes.GetUnitBaseAttribute(BuildOf(unitInfo));
    Property& own = property();
    own.SetSkillLv(unitInfo.skill1Lv, unitInfo.skill2Lv, unitInfo.skill3Lv);
    const auto copy = [&](Attribute from, Attribute to) {
        own.SetAttributeBase(base.GetValueSN(from), to, NumType::Number);
    };
    // A zero would overwrite the value an attribute starts with, such as that of the multipliers
    // which Property::InitParams creates.
    const auto copyUnlessZero = [&](Attribute attribute) {
        if (base.GetValueSN(attribute) != 0) copy(attribute, attribute);
    };
    copy(Attribute::HpMax, Attribute::HpMax);
    // The unit starts with full hit points. SetAttributeBase doesn't carry the percentage over
    // when the maximum is set, so the current value needs its own copy.
    copy(Attribute::HpMax, Attribute::CurrentHp);
    copy(Attribute::Def, Attribute::Def);
    copy(Attribute::Atk, Attribute::Atk);
    // Relies on the order of the enum: whatever is declared between these two is copied as well.
    for (int i = static_cast<int>(Attribute::Cri); i <= static_cast<int>(Attribute::SummonFinalDamageUp); ++i) {
        copyUnlessZero(static_cast<Attribute>(i));
    }
    copyUnlessZero(Attribute::CostRestore);
}

// Breakthroughs count from level 0, talents from level 1.
void Player::ApplyStages(const UnitInfo& unitInfo) {
    const auto apply = [this](const auto& stage) {
        for (const auto& item : stage.skillList) {
            if (const auto* skill = item.skillId.template GetCA<SkillPassiveCA>()) AddTrackedSkill(*skill);
        }
        for (const TalentSkillChangeFVO& change : stage.skillChangeList) {
            // Talents are applied after breakthroughs, so for the same old skill the talent's
            // replacement stands.
            cardSkillChangeDic.Set(change.oldSkillId.id, change.newSkillId.id);
        }
        // Keeps the address of the record's row, so the records must outlive this list.
        for (const TalentParamChangeFVO& change : stage.skillParamOffsetList) skillParamsChangeList.push_back(&change);
    };
    // With awakeLv 2 the entries 0, 1 and 2 apply; with vorantineLv 2 in the loop below, only 0
    // and 1. Levels beyond the list add nothing.
    for (std::int64_t i = 0; i <= unitInfo.awakeLv && i < std::ssize(ca().breakthroughList); ++i) {
        apply(ca().breakthroughList[static_cast<std::size_t>(i)].breakthroughId.RequireCA<BreakthroughCA>());
    }
    for (std::int64_t i = 0; i < unitInfo.vorantineLv && i < std::ssize(ca().talentList); ++i) {
        apply(ca().talentList[static_cast<std::size_t>(i)].talentId.RequireCA<TalentCA>());
    }
}

// "101|102,A,0.5": skill 101 as it is, and skill 102 with its parameter A at 0.5.
void Player::AddExtraSkills(std::string_view extraSkills) {
    if (extraSkills.empty()) return;
    for (const std::string_view item : Split(extraSkills, "|")) {
        const std::vector<std::string_view> parts = Split(item, ",");
        // An id that can't be read becomes -1, for which no skill is found, so the item is skipped
        // and the others still count.
        const SkillPassiveCA* skill = FindPassiveSkill(TryParse<std::int32_t>(parts[0]).value_or(-1));
        if (skill == nullptr) continue;
        // A tag without a readable number gets 0: "102,A" sets A to 0.
        const double value = parts.size() > 2 ? TryParse<double>(parts[2]).value_or(0) : 0;
        AddTrackedSkill(*skill, String(parts.size() > 1 ? parts[1] : ""), SafeMath::DoubleToSafeNumber(value));
    }
}

void Player::AddTrackedSkill(const SkillPassiveCA& skill, const String& tag, std::int64_t valueSN) {
    BuffBase* buff = AddPassiveSkill(skill, 1, tag, valueSN);
    // Only lasting buffs are kept, because RecountPassiveSkills has nothing to count again for
    // others.
    if (buff != nullptr && buff->AsSustain() != nullptr) _tempPassiveSkill.push_back({buff->AsSustain(), tag, valueSN});
}

void Player::AddEquipmentSkills(const UnitInfo& unitInfo) {
    OrderedMap<std::int32_t, std::int32_t> piecesBySet;
    for (const UnitInfo::Equipment& worn : unitInfo.equipments) {
        if (worn.id < 1) continue;
        const std::int32_t setId = FactoryOrder(worn.id).RequireCA<EquipmentCA>().SetId.id;
        if (setId > 0) ++piecesBySet[setId];
        for (const UnitInfo::SubStat& stat : worn.subStats) AddEquipmentSkill(FindPassiveSkill(stat.id), stat.numSN);
    }
    // Set bonuses wait until all pieces are counted. Two pieces give the first bonus, three give
    // both.
    for (const auto& [setId, pieces] : piecesBySet) {
        const auto& set = FactoryOrder(setId).RequireCA<EquipmentSetBaseCA>();
        if (pieces >= 2) AddEquipmentSkill(set.set2SkillId.GetCA<SkillPassiveCA>(), 0);
        if (pieces >= 3) AddEquipmentSkill(set.set3SkillId.GetCA<SkillPassiveCA>(), 0);
    }
}

void Player::AddEquipmentSkill(const SkillPassiveCA* skillCA, std::int64_t valueSN) {
    HOT_PATCH(Player, AddEquipmentSkill, skillCA, valueSN);
    // Empty slots, unknown ids and sets without a skill arrive here as null.
    if (skillCA == nullptr) return;
    // Any other rolled value is already part of the base attributes.
    const auto* rolled = dynamic_cast<const SkillRandomAttributeCA*>(skillCA);
    if (rolled != nullptr && !rolled->isBaseAttr) {
        AddPassiveSkill(*skillCA, 1, rolled->tagName, valueSN);
    } else {
        AddPassiveSkill(*skillCA, 1);
    }
}

void Player::RecountPassiveSkills() {
    // The list is emptied before the loop, so each buff is counted again once and no pointer is
    // kept afterwards.
    for (const auto& [buff, tag, valueSN] : std::exchange(_tempPassiveSkill, {})) {
        // A buff may have ended or been recycled while the remaining skills were added.
        ActionData* data = buff->IsEnd() || buff->isRecycled ? nullptr : buff->snapshot().actionData();
        if (data == nullptr) continue;
        data->ClearSkillParamSN();  // or the skill's own would count twice
        data->SetSkillParamSN(property().GetSkillParam(Property::generalSkillId));
        // The shared parameters come first and the skill's own are added on top, so a tag found in
        // both gets the sum.
        data->AddSkillParamSN(property().GetSkillParam(buff->snapshot().skillId()));
        if (!tag.IsNullOrEmpty()) {
            // Replaces the sum for this tag, leaving out the record's own value: with a shared 0.1
            // and a given 0.5 the result is 0.6.
            const std::int64_t general_SN = property().GetSkillParam(Property::generalSkillId, tag.View());
            data->SetCustomValueSN(general_SN + valueSN, tag);
        }
        buff->CountSkillParam();
    }
}

void Player::HandleTalentParamChange() {
    HOT_PATCH(Player, HandleTalentParamChange);
    for (const TalentParamChangeFVO* change : skillParamsChangeList) {
        // If skill 201 was replaced by 305, an offset for 201 goes to 305. The lookup takes one
        // step and doesn't follow a replacement of 305.
        const std::int32_t* replacement = cardSkillChangeDic.Find(change->skillId.id);
        // The offsets are added and the list stays, so a second call would count them twice unless
        // the parameters were cleared in between.
        property().AddSkillParamSN(replacement != nullptr ? *replacement : change->skillId.id, change->tag,
                                   change->value_SN);
    }
}

void Player::AddTagGrowth(std::int32_t level) {
    HOT_PATCH(Player, AddTagGrowth, level);
    ChangeTagGrowth(property(), ca(), level, 1);
}

void Player::SetTagGrowth(std::int32_t now_lv, std::int32_t before_lv) {
    HOT_PATCH(Player, SetTagGrowth, now_lv, before_lv);
    // Removes exactly what the old level gave, so `before_lv` must be the level that was applied
    // last.
    ChangeTagGrowth(property(), ca(), before_lv, -1);
    ChangeTagGrowth(property(), ca(), now_lv, 1);
}

void Player::SetAttrGrowth(std::int32_t now_lv, std::int32_t before_lv, bool changeHp, bool changeDef, bool changeAtk) {
    HOT_PATCH(Player, SetAttrGrowth, now_lv, before_lv, changeHp, changeDef, changeAtk);
    if (ca().growthId.id < 1) return;
    const auto& growth = ca().growthId.RequireCA<GrowthCA>();
    // Growth is linear: from level 3 to 5 each attribute gains twice its growth value, and a lower
    // new level takes some away. `before_lv` is used as it is, while the new level counts as at
    // least 1.
    const std::int64_t levels = std::max(now_lv, 1) - before_lv;
    // Goes through Property::Change, so the current hit points keep their percentage.
    if (changeHp) property().AddAttributeBase(growth.gHp_SN * levels, Attribute::HpMax, NumType::Number);
    if (changeDef) property().AddAttributeBase(growth.gDef_SN * levels, Attribute::Def, NumType::Number);
    if (changeAtk) property().AddAttributeBase(growth.gAtk_SN * levels, Attribute::Atk, NumType::Number);
}

}  // namespace rail::battle
