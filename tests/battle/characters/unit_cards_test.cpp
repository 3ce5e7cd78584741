/*
 * Checks how a character's table rows, awakening stage and equipment turn into card texts and
 * attribute totals. The fixture registers small XML tables first and only then creates the
 * character sheets, and DataManager answers the queries from them. Numbers in columns ending in
 * _SN are ten-thousandths, so 12000 is 1.2 or 120%. The DataManager comes from the shared CBus
 * instance, and a card query can depend on the character query before it.
 */
#include <gtest/gtest.h>

#include "battle/characters/character_sheets.h"
#include "battle/characters/unit_attributes.h"
#include "battle/skills/skill_factory.h"
#include "data/manager/battle_config.h"
#include "tests/data/sample_tables.h"

namespace rail {
namespace {

// An empty string still produces an item, which is how the EmptyStage character gets a stage
// without an id.
std::string Items(const std::string& list, std::initializer_list<std::string> items) {
    std::string xml = "<" + list + ">";
    for (const std::string& item : items) xml += "<_item>" + item + "</_item>";
    return xml + "</" + list + ">";
}

// Kind and value are written under two pairs of names, so the same helper serves the breakthrough
// rows and the skill rows.
std::string Gain(const char* attribute, const char* kind, const char* value) {
    return std::string("<attributeType>") + attribute + "</attributeType><numType>" + kind + "</numType><num_SN>" +
           value + "</num_SN><numberType>" + kind + "</numberType><value_SN>" + value + "</value_SN>";
}

std::string Skill(int id, const char* kind, const std::string& columns) {
    return "<a id='" + std::to_string(12300000 + id) + "' idCN='s" + std::to_string(id) + "'><mod>" + kind + "</mod>" +
           columns + "</a>";
}

// A character with cards 1, 2 and 3, two awakening stages and some equipment.
class UnitCardsTest : public testing::Test, protected SampleTables {
protected:
    UnitCardsTest() {
        Register("UnitFactory", tables::UnitFactory,
                 "<a id='10000001' "
                 "idCN='Ann'><mod>玩家角色</mod><hp_SN>1000000</hp_SN><def_SN>100000</def_SN><atk_SN>200000</atk_SN>"
                 "<growthId>12000001</growthId>" +
                     Items("skillList", {"<skillId>12300001</skillId>", "<skillId>12300002</skillId>",
                                         "<skillId>12300003</skillId>"}) +
                     Items("breakthroughList",
                           {"<breakthroughId>12100001</breakthroughId>", "<breakthroughId>12100002</breakthroughId>"}) +
                     "</a><a id='10000002' idCN='NoCards'><mod>玩家角色</mod></a>"
                     "<a id='10000003' idCN='EmptyStage'><mod>玩家角色</mod>" +
                     Items("breakthroughList", {""}) + "</a>");
        Register(
            "GrowthFactory", tables::GrowthFactory,
            "<a id='12000001' "
            "idCN='g'><mod>基础成长</mod><gHp_SN>50000</gHp_SN><gDef_SN>10000</gDef_SN><gAtk_SN>20000</gAtk_SN></a>");
        // Stage b1 swaps card 2 for card 4, adds 0.5 to parameter A of card 2 and raises Atk by
        // half. Stage b2 adds 7 Luck.
        Register(
            "BreakthroughFactory", tables::BreakthroughFactory,
            "<a id='12100001' idCN='b1'><mod>基础突破</mod>" +
                Items("skillChangeList", {"<oldSkillId>12300002</oldSkillId><newSkillId>12300004</newSkillId>"}) +
                Items("skillParamOffsetList", {"<skillId>12300002</skillId><tag>A</tag><value_SN>5000</value_SN>"}) +
                Items("attributeList", {Gain("Atk", "Percent", "5000")}) +
                "</a><a id='12100002' idCN='b2'><mod>基础突破</mod>" +
                Items("attributeList", {Gain("Luck", "Number", "70000")}) + "</a>");
        // The quotes and the line break are there to be escaped in the output, and #r is replaced
        // by parameter A as a percentage.
        const std::string text = "<description>\"hits\" #r\nhard</description>" +
                                 Items("desParamList", {"<param>A</param><isPercent>True</isPercent>"}) +
                                 Items("skillParamList", {"<skillRateA_SN>12000</skillRateA_SN>"});
        Register<SkillFactory>(
            "SkillFactory", tables::SkillFactory,
            Skill(1, "主动技能", text) + Skill(2, "主动技能", text) + Skill(3, "主动技能", text) +
                Skill(4, "主动技能", text) +
                Skill(5, "随机属性技能", Items("attributeList", {Gain("Atk", "Number", "10000000")})) +
                Skill(6, "被动技能", Items("attributeList", {Gain("Luck", "Number", "30000")})));
        // Each hat gives 4 Atk, and two of its set bring in skill 5 with 1000 Atk.
        Register("EquipmentFactory", tables::EquipmentFactory,
                 "<a id='11800001' idCN='hat'><mod>基础装备</mod><attack_SN>40000</attack_SN><SetId>12400001</SetId>"
                 "<growthId>12000001</growthId></a>");
        Register("EquipmentSetFactory", tables::EquipmentSetFactory,
                 "<a id='12400001' idCN='set'><mod>基础套装效果</mod><set2SkillId>12300005</set2SkillId></a>");
        data.characters = battle::CreateCharacterSheets(CBus::Instance());
        data.battleConfig = config.Produce<BattleConfig>(99900008);
    }

    std::string Attributes(const UnitBuild& build) {
        // A cast to a reference throws std::bad_cast if the object isn't a Property, so a wrong
        // type can't pass unnoticed.
        const auto& property = dynamic_cast<Property&>(data.GetUnitBaseAttribute(build));
        std::string text;
        for (const char* name : {"HpMax", "Def", "Atk", "Luck"}) {
            text += std::to_string(property.GetValueSN(name) / 10000) + " ";
        }
        return text;
    }

    DataManager& data = CBus::Instance().Get<DataManager>();
    // Member initialisers run before the constructor's body, so the config factory already exists
    // when the body asks it for row 99900008.
    FactoryBase& config =
        Register("ConfigFactory", tables::ConfigFactory, "<a id='99900008' idCN='battle'><mod>战斗配置</mod></a>");
};

TEST_F(UnitCardsTest, AwakeningChangesCardsAndTheirNumbers) {
    const auto card = [](const char* id, const char* rate) {
        return std::string("{\n\"id\":\"") + id + "\",\n\"des\":\"\\\"hits\\\" " + rate + "\\nhard\",\n}";
    };
    // Awakening -1 means no stage reached; 0 is the first stage.
    EXPECT_EQ(data.GetUnitCard(10000001, -1, 0), "{\n\"cards\":[\n" + card("12300001", "120%") + ",\n" +
                                                     card("12300002", "120%") + ",\n" + card("12300003", "120%") +
                                                     "\n]\n}");
    // The offset is recorded for card 2, but the card shown is its replacement 4: 12000 + 5000 =
    // 17000, so 170%.
    EXPECT_NE(data.GetUnitCard(10000001, 0, 0).find(card("12300004", "170%")), std::string::npos)
        << "what is added to the old card is added to the new one";
    // Asking for the old card gives the new one, because the query above left the character at its
    // first stage.
    EXPECT_EQ(data.GetCardDes(12300002), card("12300004", "170%"));
    // An unknown character gives an empty list and no exception, unlike the incomplete ones in the
    // next test.
    EXPECT_EQ(data.GetUnitCard(10000009, 0, 0), "{\n\"cards\":[\n\n]\n}");
}

TEST_F(UnitCardsTest, IncompleteRecordsThrow) {
    // NoCards has no skillList, and the one stage of EmptyStage names no breakthrough.
    EXPECT_THROW(data.GetUnitCard(10000002, 0, 0), Exception);
    EXPECT_THROW(data.GetUnitCard(10000003, 0, 0), Exception);
    EXPECT_THROW(data.GetUnitBaseAttributeLua({.id = 10000003, .lv = 1, .awakeLv = 0}), Exception);
}

TEST_F(UnitCardsTest, BaseAttributesIncludeAllBonuses) {
    const UnitBuild::Equipment hat{.id = 11800001, .lv = 1};
    const UnitBuild ann{.id = 10000001, .lv = 1, .awakeLv = -1};
    struct Case {
        const char* name;
        std::function<void(UnitBuild&)> change;
        const char* attributes;  // HpMax, Def, Atk, Luck
    };
    // Trust 3 adds one level of growth: 5, 1 and 2. Awakening 1 includes stage 0, so Atk is 20 *
    // 1.5 = 30 and Luck 7, but a stage past the end adds nothing at all. In the extra skills,
    // 12300006 counts both times, 3 + 3 = 6; the 9 after the comma has no effect, and "no" and the
    // unknown id are skipped.
    const Case cases[] = {
        {"at first", [](UnitBuild&) {}, "100 10 20 0 "},
        {"trust counts half a level", [](UnitBuild& build) { build.trustLv = 3; }, "105 11 22 0 "},
        {"awakening", [](UnitBuild& build) { build.awakeLv = 1; }, "100 10 30 7 "},
        {"beyond the last awakening", [](UnitBuild& build) { build.awakeLv = 2; }, "100 10 20 0 "},
        {"percentages don't raise what is worn",
         [&](UnitBuild& build) {
             // The half is taken of the base alone: 20 * 1.5 + 4 = 34, where (20 + 4) * 1.5 would
             // be 36.
             build.awakeLv = 0;
             build.equipments[0] = hat;
         },
         "100 10 34 0 "},
        {"two of a set",
         [&](UnitBuild& build) {
             // The two pieces needn't be in neighbouring places: 20 + 4 + 4 + 1000 = 1028.
             build.equipments[0] = hat;
             build.equipments[2] = hat;
         },
         "100 10 1028 0 "},
        {"a rolled skill",
         [&](UnitBuild& build) {
             build.equipments[1] = hat;
             // The rolled 20000 is used in place of the 30000 in the skill's row, so Luck is 2.
             build.equipments[1].slots[5] = {.skillId = 12300006, .num_SN = 20000};
         },
         "100 10 24 2 "},
        {"extra skills", [](UnitBuild& build) { build.extraSkills = "12300006,9|no|12300006|12399999"; },
         "100 10 20 6 "},
    };
    for (const Case& row : cases) {
        // Each row changes its own copy, so no bonus carries over to the next.
        UnitBuild build = ann;
        row.change(build);
        EXPECT_EQ(Attributes(build), row.attributes) << row.name;
    }
    // The script form joins the unscaled values with #. The three numbers and two separators are
    // 21 characters; what follows isn't compared.
    EXPECT_EQ(data.GetUnitBaseAttributeLua(ann).substr(0, 21), "1000000#100000#200000");
}

}  // namespace
}  // namespace rail
