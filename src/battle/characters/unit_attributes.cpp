/*
 * Adds up a character's attributes from table records in one reused Property. Level growth,
 * awakening, talents and extra skills go into the Property, where percentages scale them, while
 * equipment stats and the plain Atk, Def and HpMax of equipment skills gather in a Flat outside
 * it. The last step reads the scaled values, adds the Flat and clears the percentages, so it must
 * follow all other sources. The text form runs the same computation and prints selected values for
 * scripts.
 */
#include "battle/characters/unit_attributes.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "battle/units/record_attributes.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "data/manager/battle_config.h"
#include "data/manager/data_manager.h"
#include "records/breakthrough_attribute_fvo.h"
#include "records/breakthrough_ca.h"
#include "records/equipment_ca.h"
#include "records/equipment_set_base_ca.h"
#include "records/growth_ca.h"
#include "records/player_break_through_fvo.h"
#include "records/player_ca.h"
#include "records/player_talent_fvo.h"
#include "records/skill_random_attribute_ca.h"
#include "records/skill_unit_attribute_fvo.h"
#include "records/talent_attribute_fvo.h"
#include "records/talent_ca.h"

namespace rail {

namespace {

using enum Enum_Unit::AttributeType;
using NumType = Property::NumType;

// The attributes that scripts read, in their order. Slots marked `none` are always 0.
constexpr Enum_Unit::AttributeType none = static_cast<Enum_Unit::AttributeType>(-1);
// A value is known only by its position: counted from 0, SummonAtkUp is entry 18 and
// SummonFinalDamageUp entry 20. Removing a placeholder would shift everything after it.
constexpr Enum_Unit::AttributeType sentToScripts[] = {
    HpMax, Def,  Atk,  Cri,  CriDamage, Accelerate,  Block, BlockRate,           Luck, none, none, none, none,
    none,  none, none, none, none,      SummonAtkUp, none,  SummonFinalDamageUp,
};

}  // namespace

UnitAttributes::Flat& UnitAttributes::Flat::operator+=(const Flat& other) {
    atkSN += other.atkSN;
    defSN += other.defSN;
    hpSN += other.hpSN;
    return *this;
}

Property& UnitAttributes::GetUnitBaseAttribute(const UnitBuild& build) {
    const auto& player = _cbus.GetFactory("UnitFactory")->GetCA<PlayerCA>(build.id);
    // The Property still holds the previous build, and most steps below add to it, so it has to be
    // reset first.
    _rtUnitBaseAttribute.InitParams();
    InitRtUnitAttribute(player);
    // Two trust levels count as one more level, rounded down: level 50 with trust 5 is computed as
    // level 52.
    SetUnitLv(player, build.lv + build.trustLv / 2);

    Flat flat;
    OrderedMap<std::int32_t, std::int32_t> sets;  // set id to number of pieces worn
    for (const UnitBuild::Equipment& worn : build.equipments) {
        if (worn.id <= 0) continue;
        const auto& equipment = _cbus.GetFactory("EquipmentFactory")->GetCA<EquipmentCA>(worn.id);
        // Pieces are counted, not distinct items, so two copies of the same equipment count as
        // two.
        if (equipment.SetId.id > 0) ++sets[equipment.SetId.id];
        flat += SetEquipLv(equipment, worn.lv);
    }
    HandleAwakening(player, build);
    HandleExtraSkills(build.extraSkills.View());
    for (const UnitBuild::Equipment& worn : build.equipments) {
        if (worn.id <= 0) continue;
        for (const UnitBuild::Slot& slot : worn.slots) flat += HandleEquipSkill(slot.skillId, slot.num_SN);
    }
    for (const auto& [id, count] : sets) {
        const auto& set = _cbus.GetFactory("EquipmentSetFactory")->GetCA<EquipmentSetBaseCA>(id);
        // Three pieces earn both bonuses, and a fourth adds nothing more.
        if (count >= 2) flat += HandleEquipSkill(set.set2SkillId.id, 0);
        if (count >= 3) flat += HandleEquipSkill(set.set3SkillId.id, 0);
    }

    const std::pair<Enum_Unit::AttributeType, std::int64_t> folded[] = {
        {Atk, flat.atkSN}, {Def, flat.defSN}, {HpMax, flat.hpSN}};
    // Folds the percentages into plain numbers. With 1000 Atk, 10 % and 50 flat, the value read is
    // 1100 and the stored one 1150; adding the flat part before the percentage would give 1155.
    for (const auto& [attribute, added] : folded) {
        const std::int64_t value = _rtUnitBaseAttribute.GetValueSN(attribute) + added;
        _rtUnitBaseAttribute.SetAttributeBase(value, attribute, NumType::Number);
        // The percentage is already inside the new number. If it stayed, the next read would apply
        // it again, to the flat part too.
        _rtUnitBaseAttribute.SetAttributeBase(0, attribute, NumType::Percent);
    }
    return _rtUnitBaseAttribute;
}

void UnitAttributes::InitRtUnitAttribute(const PlayerCA& player) {
    const BattleConfig* config = _cbus.Get<DataManager>().battleConfig.Get();
    if (config == nullptr) {
        throw InvalidOperationException("a character's attributes need the battle settings: call CreateDefaultConfig");
    }
    SetRecordAttributes(_rtUnitBaseAttribute, player, config->ca());
    _rtUnitBaseAttribute.SetAttributeBase(0, SummonAtkUp, NumType::Number);
    _rtUnitBaseAttribute.SetAttributeBase(0, SummonFinalDamageUp, NumType::Number);
}

void UnitAttributes::SetUnitLv(const PlayerCA& player, std::int32_t lv) {
    if (player.growthId.id <= 0) return;
    const auto& growth = player.growthId.RequireCA<GrowthCA>();
    // The record holds the values of level 1, so level 52 adds 51 growth steps. Levels below 1 are
    // treated as level 1.
    const std::int64_t steps = std::max(lv - 1, 0);
    _rtUnitBaseAttribute.AddAttributeBase(growth.gHp_SN * steps, HpMax, NumType::Number);
    _rtUnitBaseAttribute.AddAttributeBase(growth.gDef_SN * steps, Def, NumType::Number);
    _rtUnitBaseAttribute.AddAttributeBase(growth.gAtk_SN * steps, Atk, NumType::Number);
}

UnitAttributes::Flat UnitAttributes::SetEquipLv(const EquipmentCA& equipment, std::int32_t lv) {
    Flat flat{.atkSN = equipment.attack_SN, .defSN = equipment.defence_SN, .hpSN = equipment.healthPoint_SN};
    if (equipment.growthId.id > 0) {
        const auto& growth = equipment.growthId.RequireCA<GrowthCA>();
        // The equipment's own stats are those of level 1, so level 10 adds nine steps.
        const std::int64_t steps = lv - 1;
        flat += {.atkSN = growth.gAtk_SN * steps, .defSN = growth.gDef_SN * steps, .hpSN = growth.gHp_SN * steps};
    }
    return flat;
}

void UnitAttributes::HandleAwakening(const PlayerCA& player, const UnitBuild& build) {
    const auto add = [this](const auto& attributes) {
        for (const auto& gain : attributes) {
            _rtUnitBaseAttribute.AddAttributeBase(gain.num_SN, gain.attributeType, gain.numType);
        }
    };
    // A level past the last stage adds nothing at all.
    if (build.awakeLv < std::ssize(player.breakthroughList)) {
        // Stage 0 counts even without awakening: awakeLv 2 applies entries 0, 1 and 2.
        for (std::int32_t i = 0; i <= build.awakeLv; ++i) {
            add(player.breakthroughList[i].breakthroughId.RequireCA<BreakthroughCA>().attributeList);
        }
    }
    // Talents have no such entry for level 0: vorantineLv 2 applies entries 0 and 1, and a level
    // past the end applies the whole list.
    for (std::int32_t i = 0; i < build.vorantineLv && i < std::ssize(player.talentList); ++i) {
        add(player.talentList[i].talentId.RequireCA<TalentCA>().attributeList);
    }
}

void UnitAttributes::HandleExtraSkills(std::string_view extraSkills) {
    if (extraSkills.empty()) return;
    FactoryBase& skills = *_cbus.GetFactory("SkillFactory");
    for (const std::string_view part : Split(extraSkills, "|")) {
        // The id ends at the first comma, if there is one: "12,5|34" yields 12 and 34. Parts that
        // don't start with a number are skipped.
        const std::optional<std::int32_t> id = TryParse<std::int32_t>(part.substr(0, part.find(',')));
        // The id comes from text rather than a record reference, so it is looked up before GetCA,
        // and an unknown one is ignored.
        if (!id || skills.GetFactoryData()->dataDic.Find(*id) == nullptr) continue;
        const auto* skill = dynamic_cast<const SkillBaseCA*>(skills.GetCA(*id));
        if (skill == nullptr || skill->attributeList.empty()) continue;
        const SkillUnitAttributeFVO& gain = skill->attributeList[0];
        // Plain numbers go into the Property here, so percentages scale them, unlike those of
        // equipment skills.
        _rtUnitBaseAttribute.AddAttributeBase(gain.value_SN, gain.attributeType, gain.numberType);
        _rtUnitBaseAttribute.AddAttributeBase(gain.value2_SN, gain.attributeType2, gain.numberType2);
        _rtUnitBaseAttribute.AddAttributeBase(gain.value3_SN, gain.attributeType3, gain.numberType3);
    }
}

// Plain Atk, Def and HpMax are returned for the caller to add to its Flat. Other gains go straight
// into the Property and the result is zero, so no gain is counted twice.
UnitAttributes::Flat UnitAttributes::HandleEquipSkill(std::int32_t skillId, std::int64_t num_SN) {
    if (skillId <= 0) return {};
    const auto& skill = _cbus.GetFactory("SkillFactory")->GetCA<SkillBaseCA>(skillId);
    if (skill.attributeList.empty()) return {};
    const SkillUnitAttributeFVO& gain = skill.attributeList[0];
    const auto* random = dynamic_cast<const SkillRandomAttributeCA*>(&skill);
    // The record's value wins only for a SkillRandomAttributeCA whose isBaseAttr is false. With
    // 200 in the record and 300 from the slot, such a skill gives 200 and other skills give 300.
    const std::int64_t value = random != nullptr && !random->isBaseAttr ? gain.value_SN : num_SN;
    if (gain.numberType == NumType::Number) {
        if (gain.attributeType == Atk) return {.atkSN = value};
        if (gain.attributeType == Def) return {.defSN = value};
        if (gain.attributeType == HpMax) return {.hpSN = value};
    }
    _rtUnitBaseAttribute.AddAttributeBase(value, gain.attributeType, gain.numberType);
    return {};
}

std::string UnitAttributes::GetUnitBaseAttributeLua(const UnitBuild& build) {
    const Property& property = GetUnitBaseAttribute(build);
    std::string line;
    for (const Enum_Unit::AttributeType attribute : sentToScripts) {
        if (!line.empty()) line += '#';
        // A placeholder has no attribute behind it, so the Property isn't asked for one.
        line += std::to_string(attribute == none ? 0 : property.GetValueSN(attribute));
    }
    return line;
}

}  // namespace rail
