/*
 * Checks how a unit's record, level, equipment, talents and extra skills turn into attributes,
 * passive buffs and skill parameters. Each test writes the table rows it needs through `duel`,
 * describes a character in a UnitInfo and hands it to Create, then reads the finished player.
 * Passive skills are followed by letter: Passive ties a letter to a buff in `buffs`, and
 * PassivesOf and Param look the buff up on the unit. Rows must therefore exist before Create is
 * called.
 */
#include "battle/units/player.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/flow/battle_data.h"
#include "battle/progression/character_factories.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit_manager.h"
#include "records/player_ca.h"
#include "records/tables.h"
#include "tests/battle/duel.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

using testing::AllOf;
using testing::HasSubstr;

class Progression : public testing::Test {
protected:
    // A passive skill whose lasting buff is known by a letter.
    int Passive(char letter, const std::string& columns = "", const char* kind = "SkillPassive") {
        // A buff that lasts forever is still on the unit when the test looks, so its level tells
        // whether the skill was applied.
        const int buff = duel.Row("BuffSustain", "bForever=true");
        buffs[letter] = buff;
        return duel.Row(kind, "buffId={0} {1}", buff, columns);
    }
    std::string PassivesOf(Unit& unit) {
        std::string letters;
        // The bool serves as a repeat count, adding the letter once or not at all. The map is
        // sorted, so "abc" comes out in that order however the skills were given.
        for (const auto& [letter, id] : buffs) letters.append(unit.buffSystem().GetBuffLevel(id) > 0, letter);
        return letters;
    }
    std::int64_t Param(Unit& unit, char letter, const char* tag) {
        // The letter must have been registered by Passive and its buff must be on the unit, as the
        // result is dereferenced unchecked.
        return unit.buffSystem().GetSpecifiedBuff(buffs.at(letter))->snapshot().GetSkillParamSN(tag);
    }
    static Player& Create(const UnitInfo& info, const PowerRates& rates = {}) {
        return *Peers().units->CreatePlayer(info, {.side = Enum_Unit::Side::Team2}, rates, false).AsPlayer();
    }
    // Attributes are stored in ten-thousandths; the division drops any fraction of a point.
    static std::int64_t Points(Unit& unit, Attribute name) { return unit.property().GetValueSN(name) / 10000; }

    Duel duel;
    std::map<char, int> buffs;
};

TEST_F(Progression, LevelEquipmentAndPowerRatesMakeTheAttributes) {
    const int growth = duel.Row("Growth", "gHp_SN=100 gDef_SN=2 gAtk_SN=15");
    const int talent = duel.Row("Talent", "attributeList=[attributeType=GetDamageUpSonic numType=Number num_SN=3]");
    // vorantineLv 1 is what unlocks the first talent, the source of the 3 points of
    // GetDamageUpSonic below.
    UnitInfo info{.id = duel.Enemy("growthId={0} talentList=[{1}]", growth, talent), .lv = 10, .vorantineLv = 1};
    info.equipments[1] = {.id = duel.Row("Equipment", "attack_SN=5 growthId={0}", growth), .lv = 2};
    // Rates are in ten-thousandths as well: attack and defence are doubled, hp is halved.
    Player& player = Create(info, {.atkRateSN = 20000, .defRateSN = 20000, .hpRateSN = 5000});

    using enum Enum_Unit::AttributeType;
    // Def is 10 levels * 2 = 20, doubled to 40, while OriginalDef stays at 20. In the same way
    // OriginalHp 2000 gives HpMax 1000. OriginalAtk differs: it equals the final Atk.
    const std::pair<Attribute, int> expected[] = {{Atk, 330},         {OriginalAtk, 330},   {Def, 40},
                                                  {OriginalDef, 20},  {HpMax, 1000},        {CurrentHp, 1000},
                                                  {OriginalHp, 2000}, {GetDamageUpSonic, 3}};
    for (const auto& [name, points] : expected) EXPECT_EQ(Points(player, name), points) << AttributeName(name).Text();

    player.property().SetAttributeBase(5000000, CurrentHp, NumType::Number);
    // Two levels at 15 lift Atk from 330 to 360, and Def is left alone. Hp was just set to 500 and
    // rises to 600, so growing doesn't heal the unit fully.
    player.SetAttrGrowth(12, 10, true, false, true);
    EXPECT_EQ(Points(player, Atk), 360);
    EXPECT_EQ(Points(player, Def), 40);
    EXPECT_EQ(Points(player, CurrentHp), 600);
}

TEST_F(Progression, BreakthroughsCountFromZeroAndTalentsFromOne) {
    const auto stage = [&](const char* kind, char letter) {
        return duel.Row(kind, "skillList=[{0}]", Passive(letter));
    };
    // The active skill in the passive list has no letter; it stands there to show that it does no
    // harm.
    const int id = duel.Enemy("passiveSkillList=[{0}; {1}] breakthroughList=[{2}; {3}] talentList=[{4}; {5}]",
                              Passive('a'), duel.Row("SkillActive"), stage("Breakthrough", 'b'),
                              stage("Breakthrough", 'c'), stage("Talent", 'x'), stage("Talent", 'y'));
    // awakeLv -1 gives no breakthrough and 0 already gives the first, whereas vorantineLv 0 gives
    // no talent. Levels of 9 stop at the end of both lists.
    const std::tuple<int, int, const char*> cases[] = {{-1, 0, "a"}, {0, 0, "ab"}, {1, 1, "abcx"}, {9, 9, "abcxy"}};
    for (const auto& [awakeLv, vorantineLv, passives] : cases) {
        EXPECT_EQ(PassivesOf(Create({.id = id, .awakeLv = awakeLv, .vorantineLv = vorantineLv})), passives);
    }
}

TEST_F(Progression, ExtraSkillsAndRolledStatsSetTheirParameters) {
    const std::string rates = "skillParamList=[skillRateA_SN=2 skillRateB_SN=3]";
    const int growth = duel.Row("GrowthTag", "tag=B growthTagList=[1]");  // adds to every skill's B
    // Entries are separated by '|' and hold a skill id, optionally followed by a tag and a value.
    // The word, the unknown id and the empty entry are skipped, and 'c' is still granted although
    // its value "x" is no number.
    UnitInfo info{.id = duel.Enemy("growthTagList=[{0}]", growth),
                  .extraSkills = Format("{0}|junk|12399999||{1},A,0.5|{2},B,x", Passive('a', rates),
                                        Passive('b', rates), Passive('c'))};
    info.equipments[0].id = duel.Row("Equipment");
    // The two rolled stats differ in isBaseAttr alone, which decides whether the 700 goes into the
    // skill's parameter.
    info.equipments[0].subStats[0] = {Passive('r', rates + " tagName=A isBaseAttr=false", "SkillRandomAttribute"), 700};
    info.equipments[0].subStats[5] = {Passive('s', rates + " tagName=A isBaseAttr=true", "SkillRandomAttribute"), 700};
    Player& player = Create(info);
    EXPECT_EQ(PassivesOf(player), "abcrs");
    // 'a' keeps its own A of 2, and its B is 3 + 1 from the growth tag. For 'b' the 0.5 replaces
    // A, giving 5000. For 'r' the roll replaces A with 700, while 's' keeps 20000.
    EXPECT_EQ(Param(player, 'a', "A"), 20000);
    EXPECT_EQ(Param(player, 'a', "B"), 40000);
    EXPECT_EQ(Param(player, 'b', "A"), 5000);
    EXPECT_EQ(Param(player, 'r', "A"), 700);
    EXPECT_EQ(Param(player, 'r', "B"), 40000);
    EXPECT_EQ(Param(player, 's', "A"), 20000);
}

TEST_F(Progression, SetsGiveABonusForTwoAndForThreePieces) {
    const int piece =
        duel.Row("Equipment", "SetId={0}",
                 duel.Row("EquipmentSetBase", "set2SkillId={0} set3SkillId={1}", Passive('2'), Passive('3')));
    const int other = duel.Row("Equipment", "SetId={0}", duel.Row("EquipmentSetBase"));
    // The pieces needn't sit side by side, three of them give both bonuses, and 0 is an empty
    // slot. Three pieces of the other set give nothing because its row names no skills.
    const std::pair<std::array<int, 3>, const char*> cases[] = {{{piece, other, 0}, ""},
                                                                {{piece, other, piece}, "2"},
                                                                {{piece, piece, piece}, "23"},
                                                                {{other, other, other}, ""}};
    for (const auto& [worn, passives] : cases) {
        UnitInfo info{.id = duel.Enemy()};
        for (std::size_t i = 0; i < 3; ++i) info.equipments[i].id = worn[i];
        EXPECT_EQ(PassivesOf(Create(info)), passives);
    }
}

TEST_F(Progression, EachGrowthTagStopsAtItsOwnLastRow) {
    // The level is an index into each list. At level 7, B reads 7 and A, with three entries, stops
    // at its last, 20. The id -1 and the tag without a list are passed over.
    const int id = duel.Enemy(
        "growthTagList=[{0}; {1}; {2}; -1]", duel.Row("GrowthTag", "tag=A growthTagList=[5; 10; 20]"),
        duel.Row("GrowthTag", "tag=B growthTagList=[9; 1; 2; 3; 4; 5; 6; 7; 8]"), duel.Row("GrowthTag", "tag=C"));
    Player& player = Create({.id = id, .lv = 7});
    const auto tags = [&] {
        return std::pair(player.property().GetSkillParam(-1, "A"), player.property().GetSkillParam(-1, "B"));
    };
    EXPECT_EQ(tags(), std::pair(200000L, 70000L));
    // A level below 1 counts as 1, both as the new and as the old level. B goes 7 - 7 + 1 = 1 here
    // and 1 - 1 + 2 = 2 below; taking index 0 as the old level would subtract 9 instead.
    player.SetTagGrowth(0, 7);
    EXPECT_EQ(tags(), std::pair(100000L, 10000L));
    player.SetTagGrowth(2, 0);
    EXPECT_EQ(tags(), std::pair(200000L, 20000L));
}

TEST_F(Progression, ParameterChangesFollowAReplacedSkillAndAreNotInheritedFromThePool) {
    const int old = duel.Row("SkillActive"), first = duel.Row("SkillActive"), second = duel.Row("SkillActive");
    const char* replaces = "skillChangeList=[oldSkillId={0} newSkillId={1}] {2}";
    // Both the breakthrough and the talent replace the same skill, but the offset is written for
    // the old id, so it has to move to whichever replacement wins.
    const int id = duel.Enemy(
        "breakthroughList=[{0}] talentList=[{1}]",
        duel.Row("Breakthrough", replaces, old, first, Format("skillParamOffsetList=[{0} tag=A value_SN=2]", old)),
        duel.Row("Talent", replaces, old, second, ""));
    Player& talented = Create({.id = id, .vorantineLv = 1});
    talented.HandleTalentParamChange();
    EXPECT_EQ(talented.property().GetSkillParam(second, "A"), 20000);
    talented.Recycle();
    duel.Step();

    Player& plain = Create({.id = id});
    // The rest proves something only if the pool hands out the same object again.
    ASSERT_EQ(&plain, &talented);
    plain.HandleTalentParamChange();
    EXPECT_EQ(plain.property().GetSkillParam(first, "A"), 20000);
    // A leftover of the first life would show here, since this character has no talent that leads
    // to `second`.
    EXPECT_EQ(plain.property().GetSkillParam(second, "A"), 0);
}

TEST_F(Progression, AMissingRecordIsNamedWithItsCharacter) {
    const std::pair<const char*, const char*> cases[] = {{"growthId=12099999", "12099999"},
                                                         {"growthTagList=[12099998]", "12099998"},
                                                         {"breakthroughList=[12199999]", "12199999"},
                                                         {"talentList=[-1]", "TalentCA"}};
    // The message must hold the character's id besides the culprit; for the talent id -1 the
    // table's name stands in.
    for (const auto& [columns, culprit] : cases) {
        const int id = duel.Enemy(columns);
        EXPECT_THAT(Thrown([&] { Create({.id = id, .vorantineLv = 1}); }),
                    AllOf(HasSubstr(Format("{0}", id)), HasSubstr(culprit)));
    }
}

TEST_F(Progression, TheWaveInWhichAHeroFellIsRecordedOnce) {
    duel.hero->Dead();
    duel.hero->Dead();
    // The second Dead call must leave the entry as the first one made it.
    EXPECT_EQ(duel.team().battleData().result().roleInfoList.Get(duel.hero->ca().id).dieacts, 1);
}

TEST_F(Progression, TheTableEditorDerivesColumnsAndCaptions) {
    const auto units = Make<UnitFactory>(&tables::UnitFactory);
    const auto growth = Make<GrowthFactory>(&tables::GrowthFactory);
    units->InitRegProperty();
    growth->InitRegProperty();
    const auto column = [](FactoryBase& factory, const char* kind, const char* name) {
        const auto& columns = factory.GetMod(kind)->propertyList;
        // The name must be in the list, as the iterator is dereferenced without a check.
        return *std::ranges::find(columns, String(name), &ModPropertyVO::name);
    };
    const XmlDocument row("<item><costRestore_SN>600000</costRestore_SN><gHp_SN>100000</gHp_SN></item>", "row");
    column(*units, "玩家角色", "costRestore_SN")->onEdit(row.Root());
    column(*growth, "基础成长", "gHp_SN")->onEdit(row.Root());
    // A sixtieth of the edited value: 600000 / 60 = 10000.
    EXPECT_EQ(row.Root().Child("costRestorePerFrame_SN").InnerText(), "10000");
    // The caption reads "hp growth: 990", which is 10 points per level * 99. The talent caption
    // below means "not configured", as the row has no such element.
    EXPECT_EQ(column(*growth, "基础成长", "showHp")->des, "血量成长：990");
    EXPECT_EQ(column(*units, "玩家角色", "talentList")->showArrayCallBack(row.Root()), "未配置");
}

}  // namespace
}  // namespace rail::battle
