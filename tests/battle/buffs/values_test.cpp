// Custom values, value records and dispels.

#include <gtest/gtest.h>

#include <set>

#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "records/buff_change_snapshot_ca.h"
#include "tests/battle/buffs/buff_duel.h"
#include "tests/battle/card_table.h"

namespace rail::battle {
namespace {

// Every value is stored through a fresh snapshot, so one case cannot influence the next.
class BuffValues : public BuffDuel {
protected:
    // The value under the tag "R" after the buff has run on the foe, with A = 2 and R = 7 before.
    std::int64_t Stored(std::string_view kind, const std::string& columns) {
        // Values are whole numbers in ten-thousandths, so 2'0000 is 2.
        Snapshot& snapshot = NewSnapshot("A", 2'0000);
        // The 7 serves as a marker: a kind that stores nothing leaves it, one that overwrites
        // replaces it, and one that adds gives 7 plus its result.
        snapshot.SetAttributeBase(7'0000, "R", NumType::Number, true);
        // Both units are targets, which matters to kinds that go through all of them, such as the
        // sum of buff levels.
        snapshot.targetList = {hero, foe};
        Give(Row(kind, "tag=R {0}", columns), snapshot);
        return snapshot.GetValueSN("R", true);
    }
};

TEST_F(BuffValues, FormulasReadTheSnapshotAndTheTarget) {
    SetValue(*hero, Attribute::Atk, 30'0000);
    SetValue(*foe, Attribute::Def, 8'0000);
    foe->property().SetSkillParamSN(-1, "Heat", -5000);
    // The prefix tar sends a name to the target: (30 - 8) / 2 = 11, and with Heat at -0.5 on the
    // foe, 2 - -0.5 = 2.5. A name nobody has set counts as 0. The # is neither a name nor a
    // number, and its formula gives 1.
    const std::pair<const char*, std::int64_t> cases[] = {
        {"A*1.5", 3'0000},     {"Atk+A", 32'0000},  {"(Atk-tarDef)/A", 11'0000},
        {"A-tarHeat", 2'5000}, {"Unset+1", 1'0000}, {"A+#", 1'0000},
    };
    for (const auto& [formula, result_SN] : cases) {
        EXPECT_EQ(Stored("BuffCalculateCustormValue",
                         Format("formulaStr='{0}' targetPrefix=tar customDataList=[A; Heat]", formula)),
                  result_SN)
            << formula;
    }
}

TEST_F(BuffValues, AChangedSnapshotChangesOnlyTheHitsThatShareIt) {
    // The table has no such kind; a script may add it.
    Peers().buffFactory->RegMod("BuffChangeSnapshot", "BuffChangeSnapshot", BuffChangeSnapshotCA::recordClass);
    // The reference matters: the loop edits the record itself, and the buff reads the new columns
    // the next time it is given.
    auto& record = Peers().buffFactory->GetCA<BuffChangeSnapshotCA>(Row("BuffChangeSnapshot"));
    Snapshot& snapshot = NewSnapshot();
    record.attributeType = "Atk";
    for (const auto& [numType, value_SN] : {std::pair{"Number", 10'0000}, {"Percent", 5000}}) {
        record.numType = numType;
        record.offsetValue_SN = value_SN;
        Give(record.id, snapshot);
    }
    // The hit normally costs 10. Its snapshot now has 10 more attack and then half as much again,
    // (10 + 10) * 1.5 = 30. The second hit has a snapshot of its own and stays at 10.
    EXPECT_EQ(Lost([&] { Give(damage, snapshot); }), 30);
    EXPECT_EQ(Lost(damage), 10);
}

TEST_F(BuffValues, TheDamageOfATickIsEstimatedWithoutDealingIt) {
    // The list is a tree written from the root down, each end closing a branch.
    const std::int32_t tree =
        Row("BuffTree", "treeRoot=[{0} targetType=Target; {1} targetType=Target; {1} targetType=Owner; end; end; end]",
            Points(20), Points(300));
    const std::int32_t poison =
        Lasting("BuffDot", "intervalFrame=50 dotEffectList=[{0}; {0} targetType=Owner; {1}]", Points(1), tree);
    // The foe does not carry the poison yet, so there is nothing to estimate and the marker stays.
    EXPECT_EQ(Stored("BuffRecordDotDamage", Format("buff={0}", poison)), 7'0000);
    Give(poison);
    // What a tick does to the foe is summed through the tree: 1 + 20 + 300 = 321. The entries
    // aimed at the owner are left out, and the result is added to the 7. Lost shows that the
    // estimate itself hurts nobody.
    EXPECT_EQ(Lost([&] { EXPECT_EQ(Stored("BuffRecordDotDamage", Format("buff={0}", poison)), 7'0000 + 321'0000); }),
              0);
}

TEST_F(BuffValues, RandomKindsTakeOneDrawEach) {
    std::set<std::int64_t> values, damages;
    const std::int32_t pick = Row("BuffRandomBuff", "buffList=[{0}; {1}]", Points(1), Points(2));
    EXPECT_EQ(DrawsIn([&] {
                  for (int i = 0; i < 40; ++i)
                      values.insert(Stored("BuffRandomCustomValue", "minSN=1 maxSN=3 stepSN=1"));
              }),
              40);
    // Both bounds can be drawn, and the step of 1 allows no value in between.
    EXPECT_EQ(values, (std::set<std::int64_t>{1'0000, 2'0000, 3'0000}));
    for (int i = 0; i < 20; ++i) damages.insert(Lost(pick));
    EXPECT_EQ(damages.size(), 2u);
    // An empty list has nothing to choose, so it must not use up a draw.
    EXPECT_EQ(DrawsIn([&] { Give(Row("BuffRandomBuff")); }), 0);
}

TEST_F(BuffValues, CopyingRefreshesTheSnapshotFromItsOwner) {
    // The snapshot is taken before the hero changes and so still holds the old values.
    Snapshot& snapshot = NewSnapshot();
    SetValue(*hero, Attribute::Atk, 123'0000);
    hero->property().SetSkillParamSN(-1, "B", 4'0000);
    // With isCopyAttribute=false the skill parameters are refreshed and the attributes keep their
    // old values; the second copy brings both.
    Give(Row("BuffCopyTargetSnapshot", "isCopyAttribute=false"), snapshot);
    EXPECT_EQ(snapshot.GetSkillParamSN("B"), 4'0000);
    EXPECT_NE(snapshot.GetValueSN(Attribute::Atk), 123'0000);
    Give(Row("BuffCopyTargetSnapshot"), snapshot);
    EXPECT_EQ(snapshot.GetValueSN(Attribute::Atk), 123'0000);
}

TEST_F(BuffValues, RecordsStoreWhatTheyMeasure) {
    const std::int32_t stack = Lasting("BuffSustain", "level=3 levelMax=9"), absent = Lasting("BuffSustain");
    SetValue(*foe, Attribute::Def, 8'0000);
    Give(stack);
    Take(stack);
    // The shield has to be in place before the table is built, because one expected value is read
    // from the foe there.
    Give(Lasting("BuffShield", "source=FixedValue skillRateFactorSN=50"));
    // Adding gives 7 + 8 = 15, and the level sum is 3 on each of two targets. Where there is
    // nothing to measure, as with an absent buff, no card or a buff that deals no damage over
    // time, the marker 7 stays. Counts are different: finding nothing stores 0.
    const struct {
        const char* kind;
        std::string columns;
        std::int64_t stored_SN;
    } cases[] = {
        {"BuffRecordDataDamageSource", "source=TargetDef", 8'0000},
        {"BuffRecordDataDamageSource", "source=TargetDef isAdditive=true", 15'0000},
        {"BuffRecordDataDamageSource", "source=TargetDef tag=''", 7'0000},
        {"BuffRecordDataTargetShield", "", foe->CountShield()},
        {"BuffRecordDataTargetShield", Format("buffShieldList=[{0}]", absent), 0},
        {"BuffRecordDataAllTargetBuffLevelSum", Format("buffFO={0}", stack), 6'0000},
        {"BuffRecordDataUnitCountByTag", "targetType=Every condition=All radius_SN=100", 2'0000},
        {"BuffRecordDataUnitCountByTag", "targetType=Leader condition=All radius_SN=100", 0},
        {"BuffRecordBuffLevel", Format("targetType=Owner buffId={0}", stack), 3'0000},
        {"BuffRecordBuffLevel", Format("buffId={0}", absent), 7'0000},
        {"BuffRecordCardCost", "", 7'0000},
        {"BuffRecordDotDamage", Format("buff={0}", stack), 7'0000},
        {"BuffRecordEnvCountByID", "", 0},
    };
    for (const auto& c : cases) EXPECT_EQ(Stored(c.kind, c.columns), c.stored_SN) << c.kind << " " << c.columns;
}

TEST_F(BuffValues, TakenDamageIsSummedUntilItIsReset) {
    const auto recorded = [&](const char* tag) { return foe->property().GetSkillParam(-1, tag); };
    Give(Lasting("BuffRecordGetHitDamage", "tag=X"));
    Give(Points(3));
    // The second record starts after the first hit, so it knows only the later 2 points while X
    // has 3 + 2.
    Give(Lasting("BuffRecordGetHitDamage", "tag=Y"));
    Give(Points(2));
    // This cleans the caster's side, so the foe's records must survive it.
    Give(Row("BuffResetGetHitDamageRecord", "isCleanOwner=true"));
    EXPECT_EQ(recorded("X"), 5'0000);
    Give(Row("BuffResetGetHitDamageRecord", "isCleanOwner=false resetAll=false tag=X"));
    // Neither part can be negative here, so a sum of 0 means that both the tag and the attribute
    // were cleared.
    EXPECT_EQ(recorded("X") + ValueOf(*foe, Attribute::GetHitDmgRecord), 0);
    EXPECT_EQ(recorded("Y"), 2'0000);
    Give(Row("BuffResetGetHitDamageRecord", "isCleanOwner=false resetAll=true"));
    EXPECT_EQ(recorded("Y"), 0);
}

TEST_F(BuffValues, DispelsRemoveLevelsAndCountThem) {
    const std::int32_t tag = Row("Tag"), other = Row("Tag"), type = Row("BuffTypeOverlay");
    const std::string three = "level=3 levelMax=9 ";
    // The three differ in just what the dispels look at: the first is positive and has a buff
    // type, the second is negative and tagged, the third is like the second but of another kind
    // and marked as not dispellable.
    const std::int32_t held[] = {
        Lasting("BuffEvasion", three + "baseEffect=PositiveEffect buffTypeFO={0}", type),
        Lasting("BuffEvasion", three + "baseEffect=NegativeEffect typeTagList=[{0}]", tag),
        Lasting("BuffSustain", three + "baseEffect=NegativeEffect typeTagList=[{0}] cantBeDispelled=true", tag),
    };
    // By type, the 4 levels are shared out in order, 3 from the first and 1 from the second,
    // whereas by tag each match loses 2. A dispelTime above the level just ends the buff. The mark
    // against dispelling is ignored by id and by tag unless the record says otherwise. Wrong turns
    // the tag test round but leaves the untagged buff alone, and a record without tags does
    // nothing.
    const struct {
        const char* kind;
        std::string columns;
        std::vector<int> levelsLeft;
    } cases[] = {
        {"BuffDispelAllBuff", "", {0, 0, 3}},
        {"BuffDispelByType", "targetSpecialType=Evasion dispelTime=4", {0, 2, 3}},
        {"BuffDispelById", Format("targetBuffId={0} dispelTime=2", held[2]), {3, 3, 1}},
        {"BuffDispelByBuffType", Format("targetBuffTypeId={0} dispelTime=5", type), {0, 3, 3}},
        {"BuffDispelByBaseEffect", "targetEffect=NegativeEffect isIncludeCantDispel=true", {3, 0, 0}},
        {"BuffDispelByTag", Format("targetTagIds=[{0}] dispelTime=2", tag), {3, 1, 1}},
        {"BuffDispelByTag", Format("targetTagIds=[{0}] judgeType=Wrong isDispelCantDispel=false", other), {3, 2, 3}},
        {"BuffDispelByTag", "", {3, 3, 3}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.kind + (" " + c.columns));
        // Each case starts again from three buffs at level 3.
        buffs().Clear();
        for (const std::int32_t id : held) Give(id);
        Snapshot& snapshot = NewSnapshot();
        Give(Row(c.kind, "{0}", c.columns), snapshot);
        std::vector<int> levels;
        for (const std::int32_t id : held) levels.push_back(buffs().GetBuffLevel(id));
        EXPECT_EQ(levels, c.levelsLeft);
        // Three buffs of 3 levels make 9, and the count must equal what is gone: with 0, 2 and 3
        // left it is 4.
        EXPECT_EQ(snapshot.GetValueSN("DispelLevel"), (9 - levels[0] - levels[1] - levels[2]) * 1'0000);
    }
}

TEST(CardValues, RecordsReadCostsAndPiles) {
    CardTable table;
    CardProperty& card = table.Put(CardTable::Where::Hand, "A", "cost_SN=3");
    table.Put(CardTable::Where::Deck, "B");
    const auto stored = [&](std::string_view kind, std::string_view columns) {
        // Same marker as in the fixture above, but here the buff gets a card, both through the
        // snapshot and as an argument to Apply.
        Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(table.hero->property().snapshot());
        snapshot.SetAttributeBase(7'0000, "R", NumType::Number, true);
        snapshot.SetTargetCard(card.card());
        Peers().buffFactory->Apply(table.Row(kind, "tag=R {0}", columns), {.owner = table.hero, .snapshot = &snapshot},
                                   &card);
        return snapshot.GetValueSN("R", true);
    };
    EXPECT_EQ(stored("BuffRecordCardCost", ""), 3'0000);
    // The cost has not been adjusted, so the adjustment is 0, which replaces the marker.
    EXPECT_EQ(stored("BuffRecordAdjustCardCost", ""), 0);
    EXPECT_EQ(stored("BuffRecordDataCardNumByTag", "isIncludeHand=true isIncludeDeck=true"), 2'0000);
}

}  // namespace
}  // namespace rail::battle
