/*
 * Puts yes-or-no questions to judge buffs and compares the value that applying them returns with
 * the expected branch. ExpectAnswers turns a case into a row and applies it with the hero as
 * owner, to the foe unless the case names another carrier. The tests first prepare units, cards
 * and a snapshot, then list cases against that state. One fixture works on a plain duel, the other
 * on a card table, where the snapshot can carry the card in question.
 */
#include <gtest/gtest.h>

#include "base/registry/convert.h"
#include "battle/actions/unit_action.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/skills/skill_factory.h"
#include "battle/units/player.h"
#include "records/player_ca.h"
#include "records/skill_active_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_card_fvo.h"
#include "tests/battle/buffs/buff_duel.h"
#include "tests/battle/card_table.h"

namespace rail::battle {
namespace {

struct JudgeCase {
    const char* kind;  // without "BuffJudge"
    std::string columns;
    bool holds;
    BuffCarrier* carrier = nullptr;  // else the foe
};

// Takes the Duel base so that both fixtures can pass themselves. The cases share one snapshot, and
// the kind and columns are streamed because a failure in the loop would not show which case it
// was.
void ExpectAnswers(Duel& duel, Snapshot& snapshot, std::initializer_list<JudgeCase> cases) {
    for (const JudgeCase& c : cases) {
        const std::int32_t judge = duel.Row(std::string("BuffJudge") + c.kind, "{0}", c.columns);
        const BuffOrigin origin{.owner = duel.hero, .snapshot = &snapshot};
        EXPECT_EQ(Peers().buffFactory->Apply(judge, origin, c.carrier != nullptr ? c.carrier : duel.foe),
                  branch::Of(c.holds))
            << c.kind << " " << c.columns;
    }
}

using Judges = BuffDuel;

TEST_F(Judges, CompareAttributesAndTheSnapshot) {
    // Values carry four decimals, so 50'0000 is what a column writes as 50.
    SetValue(*foe, Attribute::Atk, 50'0000);
    SetValue(*hero, Attribute::Def, 70'0000);
    SetValue(*foe, Attribute::CurrentHp, ValueOf(*foe, Attribute::HpMax) / 4);
    Snapshot& snapshot = NewSnapshot("A", 60'0000);
    snapshot.isCrit = true;
    snapshot.damageType = DamageType::Fire;
    // The foe's attack of 50 is Less only once valueTag=A brings in the snapshot's 60; the tag
    // Unset leaves the column's 50 to compare with. The team as carrier fails even LessAndEqual.
    // judgeType=All fails between two attributes but holds for a damage source.
    ExpectAnswers(
        *this, snapshot,
        {
            {"Attribute", "attributeType=Atk judgeType=GreaterAndEqual value_SN=50", true},
            {"Attribute", "attributeType=Atk judgeType=Greater value_SN=50", false},
            {"Attribute", "attributeType=Atk judgeType=Less value_SN=50 valueTag=A", true},
            {"Attribute", "attributeType=Atk judgeType=Equal value_SN=50 valueTag=Unset", true},
            {"Attribute", "attributeType=Atk judgeType=LessAndEqual value_SN=50", false, &team()},
            {"AttributeSelfAndTarget", "ownerAttributeType=Def targetAttributeType=Atk judgeType=Greater", true},
            {"AttributeSelfAndTarget", "ownerAttributeType=Def targetAttributeType=Atk judgeType=All", false},
            {"HpPrecent", "judgeType=Equal value_SN=0.25", true},
            {"HpPrecent", "judgeType=Greater value_SN=0.1 tag=A", false},
            {"Crit", "", true},
            {"Skill", "", false},
            {"DamageType", "damageType=Fire", true},
            {"DamageType", "damageType=Real", false},
            {"DamageSource", "damageSource=CustomData customDataTag=A judgeType=Equal compareValue_SN=60", true},
            {"DamageSource", "damageSource=FixedValue judgeType=All compareValue_SN=0.5", true},
        });
}

TEST_F(Judges, LookAtBuffsTagsAndSides) {
    const std::int32_t type = Row("BuffTypeOverlay"), tag = Row("Tag", "tagName=A"), absent = Lasting("BuffSustain");
    const std::int32_t curse = Lasting("BuffSustain", "baseEffect=NegativeEffect buffTypeFO={0}", type);
    const std::int32_t banner = Lasting("BuffSustain");
    Give(curse);
    Cast(banner, *hero, team());
    // The foe gets the same tag twice, yet the judge below counts it as one.
    const auto tags = ItemsOf<UnitTagFVO>(2, [&](UnitTagFVO& item, int) { item.tagId = FactoryOrder(tag); });
    foe->SetExtraTagList(tags, true);
    Snapshot& snapshot = NewSnapshot();
    // With the team as carrier, the tag judge reads this value by the tag's name A and drops the
    // fraction, so 3.9 equals 3.
    snapshot.SetAttributeBase(3'9000, "A", NumType::Number, false);
    // BuffList counts entries, not distinct buffs: the curse named twice and one buff that was not
    // given make 2. The banner lies on the hero's team, so TeamBuffLevel finds it from the hero
    // and not from the foe, while BuffLevel does not find it even with the team as carrier. A
    // CurrentAction judge without an actionId answers no.
    ExpectAnswers(*this, snapshot,
                  {
                      {"BuffLevel", Format("judgeBuffId={0} judgeType=Equal judgeLevel=1", curse), true},
                      {"BuffLevel", Format("judgeBuffId={0} judgeType=Equal judgeLevel=1", banner), false, &team()},
                      {"BuffType", Format("buffTypeFO={0}", type), true},
                      {"BuffType", Format("buffTypeFO={0}", type), false, hero},
                      {"BuffList", Format("buffList=[{0}; {0}; {1}] compareType=Equal num=2", curse, absent), true},
                      {"TargetHasDebuff", "", true},
                      {"TargetHasDebuff", "", false, &team()},
                      {"TeamBuffLevel", Format("buff={0} judgeType=Greater level=0", banner), true, hero},
                      {"TeamBuffLevel", Format("buff={0} judgeType=Greater level=0", banner), false},
                      {"Tag", Format("judgeTagId={0} judgeType=Equal judgeTagNum=1", tag), true},
                      {"Tag", Format("judgeTagId={0} judgeType=Equal judgeTagNum=3", tag), true, &team()},
                      {"Team", "teamType=Enemy", true},
                      {"Team", "teamType=Ally", false},
                      {"Team", "teamType=OnlyTeam1", true, &team()},
                      {"Survival", "", false},
                      {"DeadByUnitId", Format("team=Team2 isDead=false unit={0}", foe->ca().id), true},
                      {"DeadByUnitId", Format("team=Team2 isDead=true unit={0}", foe->ca().id), false},
                      {"DeadByUnitId", Format("team=Team2 isDead=false targetTagList=[{0}]", tag), true},
                      {"DeadByUnitId", Format("team=Team1 isDead=false targetTagList=[{0}]", tag), false},
                      {"CurrentAction", Format("actionId={0}", foe->currentAction->ca().id), true},
                      {"CurrentAction", "", false},
                      {"Job", Format("jobId={0}", tag), false, hero},
                      {"Weather", Format("weather={0}", tag), false},
                  });
    foe->SetExtraTagList(tags, false);
}

TEST_F(Judges, FindTheJobsOfTheTeamsCharacters) {
    const std::int32_t job = Row("职业"), other = Row("职业");
    const std::string judge = Format("jobId={0}", job);
    // The judge finds a job through the tags on the character's record, so the hero now holds this
    // one job.
    hero->ca().tagList = ItemsOf<UnitTagFVO>(1, [&](UnitTagFVO& item, int) { item.tagId = FactoryOrder(job); });
    ExpectAnswers(
        *this, NewSnapshot(),
        {{"Job", judge, true, hero}, {"Job", Format("jobId={0}", other), false, hero}, {"Job", judge, false}});
    hero->Dead();
    // Asked of the team, a fallen character counts only with isIncludeFall.
    ExpectAnswers(*this, NewSnapshot(),
                  {{"Job", judge, false, &team()}, {"Job", judge + " isIncludeFall=true", true, &team()}});
}

TEST_F(Judges, CountUnitsWithTheirOwnComparisons) {
    const std::string everyone = "targetType=Every radius_SN=100 condition=All ";
    // Two units are in reach. Greater is the usual test, but Equal 1 holds for two units as well,
    // and Less holds for 2 units against 1 while it fails for 2 against 2 and for 1 against 1. Do
    // not swap in the comparisons of the other judges. EnemyExceptSelf finds nobody, since the
    // only enemy is the carrier itself.
    ExpectAnswers(*this, NewSnapshot(),
                  {
                      {"UnitCount", everyone + "judgeCondition=Greater count=1", true},
                      {"UnitCount", everyone + "judgeCondition=Greater count=2", false},
                      {"UnitCount", everyone + "judgeCondition=Equal count=1", true},
                      {"UnitCount", everyone + "judgeCondition=Less count=1", true},
                      {"UnitCount", everyone + "judgeCondition=Less count=2", false},
                      {"UnitCount", everyone + "targetType=ExceptSelf judgeCondition=Less count=1", false},
                      {"UnitCount", everyone + "targetType=EnemyExceptSelf judgeCondition=Greater count=0", false},
                      {"UnitCount", everyone + "radius_SN=0 judgeCondition=Greater count=0", false},
                  });
}

TEST_F(Judges, AChanceTakesOneDrawAndFollowsLuck) {
    SetValue(*hero, Attribute::Luck, 5000);
    // The luck is 0.5: added to the rate of 0.5 it makes 1, and taken away it leaves 0. Four cases
    // must take four draws, so even the rate of 1 that comes from the tag A uses one up.
    EXPECT_EQ(DrawsIn([&] {
                  ExpectAnswers(*this, NewSnapshot("A", 1'0000),
                                {
                                    {"Probability", "judgeRate_SN=0.5 luckType=AddLuck", true},
                                    {"Probability", "judgeRate_SN=0.5 luckType=ReduceLuck", false},
                                    {"Probability", "judgeRate_SN=0.0099 luckType=IgnoreLuck", false},
                                    {"Probability", "judgeRate_SN=0 judgeRateTag=A luckType=IgnoreLuck", true},
                                });
              }),
              4);
}

class CardJudges : public testing::Test, public CardTable {
protected:
    // Derives a snapshot from the hero's own and points it at the card. With null no card is set,
    // which lets a test question the card judges without one.
    Snapshot& About(CardProperty* card) {
        Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(hero->property().snapshot());
        if (card != nullptr) snapshot.SetTargetCard(card->card());
        return snapshot;
    }

    const std::int32_t fire = Row("Tag"), ice = Row("Tag");
};

TEST_F(CardJudges, LookAtTheSnapshotsCard) {
    CardProperty& card = Put(Where::Hand, "A", Format("cost_SN=3.5 color=Red tagList=[{0}]", fire));
    CardProperty& blue = Put(Where::Hand, "B", "color=Blue");
    card.cardSource = Enum_Cards::CardViewState::SearchFromDeck;
    // Odd and Even look at the whole part of the cost, so 3.5 is odd, while Greater keeps the
    // fraction and finds 3.5 above 3. CardColor compares the carrier's card with the snapshot's:
    // blue differs from red, the card does not differ from itself, and the foe, which is no card,
    // gets a no even though a difference was asked for.
    ExpectAnswers(*this, About(&card),
                  {
                      {"CardTag", Format("judgeTagList=[{0}; {1}] judgeType=Or", fire, ice), true},
                      {"CardTag", Format("judgeTagList=[{0}; {1}] judgeType=And", fire, ice), false},
                      {"CardIsOwner", "", true, hero},
                      {"CardIsOwner", "", false, &card},
                      {"CardColor", "isSameColor=false", true, &blue},
                      {"CardColor", "isSameColor=false", false, &card},
                      {"CardColor", "isSameColor=false", false},
                      {"CardCost", "condition=Odd", true},
                      {"CardCost", "condition=Even", false},
                      {"CardCost", "condition=Greater target_Cost_SN=3", true},
                      {"CardCost", "condition=Equal isUseCardCurrentCost=true isUseCardOriginCostAsTarget=true", true},
                      {"CardCost", "condition=Max", true},
                      {"CardSource", "cardSourceList=[Draw; SearchFromDeck]", true},
                      {"CardSource", "", false},
                      {"CardChargeTotal", "compareType=Less chargeTotal=9", false},
                  });
    // Without a target card the answer is no, even for Max, which held for the card above.
    ExpectAnswers(*this, About(nullptr), {{"CardCost", "condition=Max", false}, {"CardTag", "", false}});
    // The charge judges need a card of the kind CardCharge: the same chargeTotal question got a no
    // for the ordinary card above.
    ExpectAnswers(*this, About(&Put(Where::Hand, NamedSkill("C", "", "CardCharge"))),
                  {
                      {"CardCurrentCharge", "compareType=Equal currentCharge=0", true},
                      {"CardChargeTotal", "compareType=Less chargeTotal=9", true},
                  });
}

TEST_F(CardJudges, CountPilesAndCosts) {
    const std::string tagged = Format("tagList=[{0}]", fire),
                      all = "isIncludeDeck=true isIncludeHand=true isIncludeGrave=true ";
    for (const Where place : {Where::Hand, Where::Deck, Where::Grave}) Put(place, "F", tagged);
    Put(Where::Hand, "plain");
    // AddCost takes a change and not a total, so the difference brings the cost to 2.7. The Cost
    // judge then calls it equal to 2, going by whole points.
    team().AddCost(2'7000 - team().Cost_SN(), false);
    // One tagged card lies in each of three piles and a plain one in the hand. The tagged cards
    // make 3, and so do two in the hand and one in the grave once the later isIncludeDeck=false
    // overrides the first. judgeType=All fails for CardNum but holds for CardNumByTag.
    ExpectAnswers(*this, About(nullptr),
                  {
                      {"CardNum", all + tagged + " judgeType=Equal cardNum=3", true, hero},
                      {"CardNum", all + "isIncludeDeck=false judgeType=Equal cardNum=3", true, hero},
                      {"CardNum", all + "judgeType=All cardNum=0", false, hero},
                      {"CardNumByTag", all + "judgeType=All cardNum=0", true, hero},
                      {"Cost", "judgeType=Equal compareValue_SN=2", true, hero},
                      {"CostRestore", "judgeType=All", true},
                      {"CostRestore", "judgeType=Greater compareValue_SN=1000", false},
                  });
}

TEST_F(CardJudges, SkillTagsFollowExtraSkillsThatNameEachOther) {
    const std::int32_t own = NamedSkill("A", Format("tagList=[{0}]", fire)),
                       extra = NamedSkill("B", Format("tagList=[{0}]", ice));
    // The two skills name each other, so a judge that follows ExSkillList must stop at a skill it
    // has already visited or it would never end. The links are set afterwards because the first
    // row is made before the second has an id.
    for (const auto& [from, to] : {std::pair(own, extra), std::pair(extra, own)}) {
        const auto item = MakeShared<ValueMap>();
        item->Set("ExSkillName", Convert<FactoryOrder>::Box(FactoryOrder(to)));
        Peers().skillFactory->GetCA(from)->SetValue("ExSkillList", MakeShared<ValueList>(std::vector<Value>{item}));
    }
    hero->AsPlayer()->ca().skillList =
        ItemsOf<UnitCardFVO>(1, [&](UnitCardFVO& item, int) { item.skillId = FactoryOrder(own); });
    const std::string both = Format("judgeTagList=[{0}; {1}] judgeType=", fire, ice);
    // The hero's list names only the skill tagged fire; And holds because ice comes in through the
    // extra skill. The unknown judgeType Wrong answers no.
    ExpectAnswers(*this, About(nullptr),
                  {
                      {"UnitSkillTag", both + "And", true, hero},
                      {"UnitSkillTag", both + "Wrong", false, hero},
                      {"UnitSkillTag", both + "Or", false, &team()},
                  });
}

}  // namespace
}  // namespace rail::battle
