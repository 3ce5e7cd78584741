// The buffs that change cards where they lie, and those that hand out buffs to cards.

#include <gmock/gmock.h>

#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/events.h"
#include "core/events/event_manager.h"
#include "records/card_view_buff_dispel_buff_by_id_ca.h"
#include "tests/battle/buffs/cards/team_buff_table.h"

namespace rail::battle {
namespace {

// Both helpers return strings so that one comparison checks the order of the cards or tags
// together with their state. They are static, and cards() stands in a default argument of one of
// them, so it has to be callable without a fixture object.
class CardChangeTest : public PileTest {
protected:
    static std::string TagsOf(const CardProperty& card, std::int32_t fireId) {
        std::string tags;
        // One letter is added per tag in list order: f for the given id and i for whatever else is
        // there, so i alone does not prove that the tag is ice. A card without tags gives an empty
        // string, and a tag held twice shows twice.
        for (const CardTag& tag : card.card()->TagList()) tags += tag.tagId.id == fireId ? 'f' : 'i';
        return tags;
    }
    // The buff's level on each hand card.
    static std::string LevelsOf(std::int32_t buffId, const CardPile& pile = cards().hand) {
        std::string levels;
        // The levels are joined without separators, so position n stands for card n just as long
        // as levels stay below ten. The default pile is looked up at the call, which lets a test
        // read the hand again after cards have moved.
        for (CardProperty* card : pile) levels += std::to_string(card->buffSystem().GetBuffLevel(buffId));
        return levels;
    }
};

// By current skill, a matches the plain a and the f that plays a, so the hand a, e, a becomes
// "beb". By original skill it matches the first two cards instead and gives "bba". The last two
// rows leave the hand alone and reach the deck, or the graveyard together with the leader's card.
TEST(ExchangeBuffs, MatchTheCurrentOrTheOriginalSkillInTheNamedPiles) {
    const struct {
        const char* kind;
        const char* columns;  // {0} is the skill b
        const char* piles;
        const char* restored;  // after all cards that began as a have been changed back
    } cases[] = {
        // The hand holds a plain a, an a that plays e and an f that plays a. The last card is the leader's.
        {"BuffExchangeCard", "destinationCardID={0} bHand=true", "beb|a|a a", "aab|a|a a"},
        {"BuffExchangeCard", "destinationCardID={0} bHand=true isFindOriginalCard=true", "bba|a|a a", "aaa|a|a a"},
        {"BuffExchangeCard", "destinationCardID={0} bLibrary=true isChangeOrigin=true", "aea|b|a a", "aaa|b|a a"},
        {"BuffExchangeCard", "destinationCardID={0} bGraveyard=true isChangeLeaderCard=true", "aea|a|b b", "aaa|a|a a"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.columns);
        using enum Enum_Cards::CardPositionType;
        // The exchange and its undoing both change the piles for good, so a row needs a table of
        // its own. It starts with empty piles, and the strings above therefore hold nothing but
        // the cards put in below.
        PileTable table("", "", "");
        const std::int32_t a = table.NamedSkill("a");
        table.Put(Hand, a);
        // The card is changed after it has been put down, which leaves a as its original skill
        // while it plays e. The next line does the reverse with f. These two cards tell a search
        // by current skill from one by original skill.
        table.CastOn(table.Put(Hand, a),
                     table.Row("BuffExchangeCardById", "destinationCardID={0}", table.NamedSkill("e")));
        table.CastOn(table.Put(Hand, "f"), table.Row("BuffExchangeCardById", "destinationCardID={0}", a));
        table.Put(Deck, a);
        table.Put(Grave, a);
        table.cards().SetLeaderCard(table.New(a));
        // The leader's card lies in none of the three piles, so its name is added after a space.
        // The ending "a a" means an a in the graveyard and an a as leader.
        const auto piles = [&] { return Format("{0} {1}", table.Piles(), table.cards().leaderCard->GetCardName()); };

        table.CastNew(row.kind, Format("originalCardID={0} ", a) + row.columns, table.NamedSkill("b"));
        EXPECT_EQ(piles(), row.piles);
        // Cards are picked here by their original skill. In the first row the third card began as
        // f, so it stays b and the hand reads "aab". In the isChangeOrigin row the deck card now
        // has b as its original, so it is not found either and stays b.
        table.CastNew("BuffChangeCardToOriginal",
                      "originalCardID={0} bHand=true bLibrary=true bGraveyard=true isChangeLeaderCard=true", a);
        EXPECT_EQ(piles(), row.restored);
    }
}

TEST_F(CardChangeTest, AShadowCardOrAMissingSkillExchangesNothing) {
    const std::int32_t a = Named("A").originalSkillID, k = Named("K").originalSkillID;
    // The destination 1 names no skill. The change lasts on the hero, so it is still there when K
    // is drawn at the end, and K must then appear under its own name.
    CastOn(*hero, Lasting("BuffChangeCardLasting", Format("originalCardID={0} destinationCardID=1", k)));
    CastNew("BuffExchangeCard", "originalCardID={0} bHand=true", a);
    CastOn(Named("B"), Row("BuffExchangeCardById"));
    // One error line is expected from the lasting change and one from each of the two casts
    // without a destination. The exchange empties the log in the same step, so these lines do not
    // mix with later ones.
    EXPECT_EQ(std::ranges::count(std::exchange(errors, {}), '\n'), 3);
    Named("W").card()->isShadowCard = true;
    // From here on W, now a shadow card, is the card behind the casts. The row below names two
    // existing skills and would turn A into K, so the unchanged A in the final hand is due to W.
    StartedBy(Named("W"));
    CastNew("BuffExchangeCard", "originalCardID={0} destinationCardID={1} bHand=true", a, k);
    cards().DrawCard(1, false, false);
    EXPECT_EQ(Names(cards().hand), "ABCDK");
}

// The card starts at 1, and the counts 0, 1, 9 and 9 leave it at 1, 2, 4 and 4. Listeners hear the
// steps really taken, hence 2 and not 9 for the third cast. The fourth finds a card at the end of
// the chain and raises no event, so "012" has three digits.
TEST_F(CardChangeTest, ChargingFollowsTheChainAsFarAsItGoes) {
    struct Meter : Object {
        void Hear(CardProperty*, std::int32_t count) { steps += std::to_string(count); }
        std::string steps;
    } meter;
    Peers().events->AddListener(Events::CardCharge, meter, &Meter::Hear);
    std::int32_t next = NamedSkill("4");
    // The chain is built from its end, because a row needs the id of the skill that follows it.
    // Skill 4 has no charge row, which is what stops the chain, and after the loop next holds
    // skill 1.
    for (const char* name : {"3", "2", "1"}) {
        next = NamedSkill(name, Format("chargeSkillId={0} actionId={1}", next, Skill("totalFrame=5")), "CardCharge");
    }
    CardProperty& card = Put(Where::Hand, next);
    std::string names;
    for (int count : {0, 1, 9, 9}) {
        CastOn(card, Row("CardBuffCharge", "source=FixedValue rateFactorSN={0}", count));
        names += card.GetCardName().View();
    }
    EXPECT_EQ(names, "1244");
    EXPECT_EQ(meter.steps, "012");
}

// B costs 3, and the lasting change of 2 makes that 5. Fixing the cost at 1 has to start from this
// 5 and not from the locked 9, or the sum would miss 1. Using the card drops the temporary part,
// and 5 shows again. Costs are held in ten-thousandths, so 1'0000 is 1.
TEST_F(CardChangeTest, AFixedCostIsReachedFromTheUnlockedOne) {
    CardProperty& card = Named("B");
    CastOn(card, Lasting("CardBuffLockCost", "lockCost_SN=9"));
    CastOn(card, Row("CardBuffSetCost", "cost_SN=2 isTempCost=false"));
    CastOn(card, Row("CardBuffSetCost", "cost_SN=1 isFixCost=true"));
    CastNew("CardBuffSetCost", "cost_SN=1");
    EXPECT_EQ(card.GetCostSN(false, true), 1'0000);
    Use(card);
    EXPECT_EQ(card.GetCostSN(false, true), 5'0000);
}

// C gains fire for a while. D already has it and carries it twice, and the end of the buff takes
// away one of the two, so its own tag survives. B loses fire and gets it back. A had none to lose,
// so the end of the buff must not give it one.
TEST_F(CardChangeTest, TagsComeAndGoWithTheirBuff) {
    const struct {
        const char* card;
        const char* isAdd;
        const char *during, *after;
    } cases[] = {
        {"C", "true", "if", "i"},
        {"D", "true", "ff", "f"},
        {"B", "false", "i", "if"},
        {"A", "false", "", ""},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.card);
        CardProperty& card = Named(row.card);
        CastOn(card, Row("CardBuffSetTag", "durationFrame=2 tagList=[{0}] isAdd={1}", fire, row.isAdd));
        EXPECT_EQ(TagsOf(card, fire), row.during);
        // Five steps outlast the duration of two frames, so the second reading is taken after the
        // buff has ended.
        Step(5);
        EXPECT_EQ(TagsOf(card, fire), row.after);
    }
}

// The expected draws are part of the contract, since the picks share one random stream with the
// battle. With four hand cards, picking two takes two draws and picking three takes one, for the
// card left out. Taking all four needs none. Index -1 counts from the end and gives D, while index
// 4 is past the last card and reaches nothing.
TEST(DistributionBuffs, ReachTheCardsThatTheirRowsName) {
    const struct {
        const char* kind;
        const char* columns;  // {0} is the buff, {1} fire
        const char* visited;  // with the battle stream's first draws at seed 1
        int draws = 0;
    } cases[] = {
        {"CardBuffAddBuffByTag", "buffId={0} from=Hand tagList=[{1}] cardNum=3", "BD", 2},
        {"CardBuffAddBuffByTag", "buffId={0} from=AllCard tagList=[{1}] cardNum=3", "SDZ", 3},
        {"CardBuffAddBuffByTag", "buffId={0} from=LeaderCard cardNum=3 isRepeatable=true", "LLL", 3},
        {"CardBuffAddBuffByTag", "buffId={0} from=Deck cardNum=3 targetType=ExceptSelf", "Q", 1},
        {"CardBuffAddBuffByTag", "buffId={0} from=DeckTop cardNum=3", ""},
        {"CardBuffAddBuffByIndex", "buffId={0} handIndex=-1", "D"},
        {"CardBuffAddBuffByIndex", "buffId={0} handIndex=4", ""},
        {"CardBuffAddBuffByRandom", "buffId={0} count=2", "AB", 2},
        {"CardBuffAddBuffByRandom", "buffId={0} count=3", "BCD", 1},
        {"CardBuffAddBuffByRandom", "buffId={0} count=4", "ABCD"},
        {"CardBuffAddBuffByRandom", "buffId={0} count=0", ""},
        {"CardBuffAddBuffByCost", "buffId={0} source=Grave condition=Max", "X"},
        {"CardBuffAddBuffByCost", "buffId={0} source=AllCard condition=Greater cost_SN=1 isOnlyOne=false", "BCD"},
        {"CardBuffAddBuffByCost", "buffId={0} source=Deck condition=Odd cost_SN=1", ""},
        {"CardBuffAddBuffToLocation", "buff={0} isIncludeGrave=false", "PRSABCD"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(Format("{0} {1}", row.kind, row.columns));
        PileTable table("ABCD", "PQRS");
        // Giving Q another owner separates the rows that look at ownership. ExceptSelf then finds
        // Q as its single candidate, and the row that goes by location visits P, R and S but
        // leaves Q out.
        table.Named("Q").card()->SetOwner(*table.team().sysUnit());
        table.Lead({});
        const std::int32_t buff = table.Row(row.kind, row.columns, table.Visitor(), table.fire);
        // The seed is set after the table has been built and right before the cast, so draws made
        // during the setup cannot shift the picks.
        SRandom::Init(1);
        EXPECT_EQ(table.DrawsIn([&] { table.CastOn(*table.hero, buff); }), row.draws);
        EXPECT_EQ(table.visited, row.visited);
    }
}

// B and C are the hand cards with ice, and the buff handed out takes that tag away. Once a card is
// hit it is no longer a candidate, so two draws use up the pool although nine picks are allowed.
// Candidates kept from the start would allow the same card again.
TEST_F(CardChangeTest, ARepeatablePickStopsWhenTheCardNoLongerMatches) {
    const std::int32_t thaw = Lasting("CardBuffSetTag", Format("tagList=[{0}] isAdd=false", ice));
    const std::int32_t buff =
        Row("CardBuffAddBuffByTag", "from=Hand tagList=[{0}] cardNum=9 isRepeatable=true buffId={1}", ice, thaw);
    EXPECT_EQ(DrawsIn([&] { CastOn(team(), buff); }), 2);
}

// The row takes the id of the card's own record and not that of its skill. M leaves the third
// place for the top, while K, L and N keep their order. The effect number is stored on the moved
// card.
TEST_F(CardChangeTest, ACardIsBroughtToTheTopOfTheDeck) {
    CastNew("CardBuffTopById", "cardId={0} appearEffect=7", Named("M").card()->ca().id);
    EXPECT_EQ(Names(cards().deck), "MKLN");
    EXPECT_EQ(cards().deck.first()->appearEffectID, 7);
}

TEST_F(CardChangeTest, ACombinationGivesTheFinalCountToItsTargetsAndToLaterCards) {
    // The maximum has to be above the expected count of 3, or a capped level would hide a wrong
    // count.
    const std::int32_t bonus = Lasting("BuffSustain", "levelMax=9");
    Put(Where::Deck, "i", Format("tagList=[{0}]", ice));
    CastOn(*hero,
           Lasting("BuffCombineCard", Format("tagList=[{0}] targetTagList=[{1}] targetBuffId={2}", ice, fire, bonus)));
    // The count is taken at this event, when L, M and the added i are the ice cards in the deck.
    // That makes 3, and it goes to the fire cards L and N. L has both tags, so it is counted and
    // also receives the bonus.
    Peers().events->Broadcast(Events::CombineCard_InitCardsOver);
    EXPECT_EQ(LevelsOf(bonus, cards().deck), "03030");
    // A fire card that arrives after the count gets the same level 3 at once, and x gets nothing
    // without the tag. B and D have fire too but were in the hand before the count, and they stay
    // at 0.
    Put(Where::Hand, "f", Format("tagList=[{0}]", fire));
    Put(Where::Hand, "x");
    EXPECT_EQ(LevelsOf(bonus), "000030");
}

class FusionTest : public PileTest {
protected:
    std::int32_t Recipe(const std::string& results) {
        // Both material entries name the same card, so a set needs two separate copies, and a lone
        // one must not satisfy both. The caller's text completes the result entry with its number
        // and, where needed, a destination and a buff.
        return Lasting("BuffMixCard",
                       Format("materialList=[{0} cardSource=Hand; {0} cardSource=Hand] ResultList=[{1} {2}]",
                              CardOf(ore), NamedSkill("r"), results));
    }

    // Base classes are set up before members, so the table is ready when this skill is made.
    // Recipe relies on the id.
    const std::int32_t ore = NamedSkill("o");
};

// One ore is not a set and remains usable. The second completes the set and blocks the first at
// once, before the step that fuses them, so a player cannot spend a reserved card in between.
// Removing both ores leaves four cards, and of the three results two fit into the hand of six. The
// recipe sits on the foe, and the results belong to the system unit.
TEST_F(FusionTest, ACompleteSetIsReservedAtOnceAndFusedInTheNextStep) {
    CastOn(*foe, Recipe(Format("num=3 destination=Hand buffId={0}", Visitor())));
    CardProperty& first = Put(Where::Hand, ore);
    EXPECT_TRUE(first.card()->IsCanBeUsed());
    Put(Where::Hand, ore);
    EXPECT_FALSE(first.card()->IsCanBeUsed());
    Step();
    EXPECT_EQ(Names(cards().hand), "ABCDrr");
    EXPECT_EQ(visited, "rr");
    EXPECT_EQ(Named("r").card()->owner, team().sysUnit());
}

TEST_F(FusionTest, MaterialsAreFreeAgainWhenTheRecipeEnds) {
    CastOn(*hero, Recipe("num=1"));
    for (int i = 0; i < 2; ++i) Put(Where::Hand, ore);
    // The recipe has to end between the reservation and the step. Both ores must then survive that
    // step and become usable again, or they would stay blocked with nothing left to fuse them.
    hero->Dispel();
    Step();
    EXPECT_EQ(Names(cards().hand), "ABCDoo");
    EXPECT_TRUE(Named("o").card()->IsCanBeUsed());
}

TEST_F(CardChangeTest, AHandWatchKeepsItsBuffsOnMatchingCardsWhileTheyAreHeld) {
    const std::int32_t glow = Lasting("BuffSustain", "cantBeDispelled=true");
    const std::int32_t watch =
        Lasting("BuffAddBuffAtTeamCard", Format("judgeTagList=[{0}] list=[{1}; -1]", fire, glow));
    CardProperty& leader = Lead({});
    // The leader's card gets D's tags, fire among them, so that it matches the watch as B, D and L
    // do.
    leader.card()->CloneCardTag(Named("D").card()->TagList());
    CastOn(*hero, watch);
    cards().DrawCard(2, false, false);
    Step();
    EXPECT_EQ(LevelsOf(glow), "010101");
    EXPECT_EQ(leader.buffSystem().GetBuffLevel(glow), 1);

    // Four ways of leaving or joining follow. B is used and D discarded, so both lose the buff on
    // the way out. A takes on N's skill and begins to match, while L takes on M's and stops. The
    // hand A, C, K, L then reads "1000".
    Use(Named("B"));
    Named("D").card()->Discard({});
    Named("A").ChangeCard(Named("N").originalSkillID, *hero, false, false);
    Named("L").ChangeCard(Named("M").originalSkillID, *hero, false, false);
    Step();
    EXPECT_EQ(LevelsOf(glow), "1000");
    EXPECT_EQ(LevelsOf(glow, cards().graveyard), "000000");

    // The end of the watch takes back what it gave, although the buff is marked as not
    // dispellable. N has fire and is drawn afterwards, and it gets nothing.
    hero->Dispel(watch, 1, false);
    cards().DrawCard(2, false, false);
    Step();
    EXPECT_EQ(LevelsOf(glow), "000000");
    EXPECT_EQ(leader.buffSystem().GetBuffLevel(glow), 0);
}

TEST_F(CardChangeTest, ATemporaryEffectEndsWithTheLastCountedCardWhichKeepsIt) {
    const std::int32_t glow = Lasting("BuffSustain", "cantBeDispelled=true");
    const auto watch = [&](const char* columns) {
        return Lasting("BuffNextCardAddTempEffect", Format("condition=Greater cost_SN=1 buff={0} {1}", glow, columns));
    };
    CastOn(team(), watch("isOnlyMine=true"));
    EXPECT_EQ(LevelsOf(glow), "0000") << "a team has no cards of its own";

    // B, C, D and the drawn L cost more than 1 and show the buff, whereas A and K do not. With
    // times=2 the second counted use ends the effect.
    CastOn(*hero, watch("isOnlyMine=true times=2"));
    cards().DrawCard(2, false, false);
    EXPECT_EQ(LevelsOf(glow), "011101");
    // B loses the buff before it is played, so its use does not count. A never matched. After
    // three uses the count is therefore 1, and D and L still hold the buff.
    Named("B").Dispel(glow, 1, false);
    Named("B").DispelAll();
    Step();
    for (const char* name : {"A", "B", "C"}) Use(Named(name));
    EXPECT_EQ(LevelsOf(glow), "101") << "only C has counted";
    Use(Named("D"));
    Step();
    EXPECT_EQ(LevelsOf(glow), "00");
    // D and C lie on top because they were used last. They keep the buff they were played with,
    // while L in the hand has lost it.
    EXPECT_EQ(LevelsOf(glow, cards().graveyard), "11000000");
}

class CardViewBuffTest : public PileTest {
protected:
    CardViewBuffTest() {
        // What the view is asked for is written down in order: + and - for effects, add and dispel
        // for buffs. An entry ends with a space, so expected strings must do so as well.
        // TakeRequests empties the text, and a check then covers the requests made since the last
        // one.
        onViewRequest = [this](const CardViewRequest& request) {
            using enum CardViewAction;
            if (request.action == AddCardViewEffect) _shown += Format("+{0} ", request.buffId);
            if (request.action == RemoveCardEffect) _shown += Format("-{0} ", request.buffId);
            if (request.action == AddCardViewBuff) _shown += Format("add {0} ", request.buff->ca().id);
            if (request.action == DispelCardViewBuff) {
                // Casting to a reference throws if the request carries another kind of row, so a
                // mismatch cannot pass unnoticed.
                const auto& order = dynamic_cast<const CardViewBuffDispelBuffByIdCA&>(request.buff->ca());
                _shown += Format("dispel {0}x{1} ", order.buff.id, order.dispelTime);
            }
        };
    }
    std::string TakeRequests() { return std::exchange(_shown, {}); }

private:
    std::string _shown;
};

TEST_F(CardViewBuffTest, TheModelFollowsTheViewOnlyWhenAskedTo) {
    const std::int32_t ban = Lasting("CardViewBuffBanDragCard", "level=3 levelMax=3");
    CardProperty& card = Named("A");
    // The hero is no card, so this cast asks the view for nothing even with isSyncLogic=true. The
    // single add below comes from the cast on A, which leaves the card itself usable.
    CastOn(*hero, Row("CardViewBuffAddBuffById", "buff={0} isSyncLogic=true", ban));
    CastOn(card, Row("CardViewBuffAddBuffById", "buff={0}", ban));
    EXPECT_EQ(TakeRequests(), Format("add {0} ", ban));
    EXPECT_TRUE(card.card()->IsCanBeUsed());

    // The synchronised add brings the card to level 3. The first dispel reaches the view alone,
    // and the second takes 2 from the card as well, which leaves 1. The snapshot keeps those 2
    // levels as 2'0000.
    CastOn(card, Row("CardViewBuffAddBuffById", "buff={0} isSyncLogic=true", ban));
    CastOn(card, Row("CardViewBuffDispelBuffById", "buff={0}", ban));
    CastOn(card, Row("CardViewBuffDispelBuffById", "buff={0} dispelTime=2 isSyncLogic=true", ban));
    EXPECT_EQ(TakeRequests(), Format("add {0} dispel {0}x1 dispel {0}x2 ", ban));
    EXPECT_EQ(card.buffSystem().GetBuffLevel(ban), 1);
    EXPECT_EQ(snapshot.GetValueSN(Enum_Buff::DamageSource::DispelLevel), 2'0000);
}

TEST_F(CardViewBuffTest, AnEffectFollowsTheLevelTheViewAndTheOwnersLife) {
    const std::int32_t glow = Lasting("CardViewBuffEffect",
                                      "levelMax=3 overlayType=NotChange cantBeDispelled=true "
                                      "effectList=[level=1 effectId=11 leaderEffectId=12; level=2 effectId=21]");
    // Levels 1 and 2 show effects 11 and 21, and a change of level removes the old effect before
    // the new one is added. Level 3 has no entry, so 21 goes and nothing replaces it.
    for (int i = 0; i < 3; ++i) CastOn(Named("A"), glow);
    EXPECT_EQ(TakeRequests(), "+11 -11 +21 -21 ");

    // K asks for its effect twice, since it gets the buff in the deck and is then drawn. The
    // leader's card uses the separate leaderEffectId, 12.
    CastOn(Named("K"), glow);
    cards().DrawCard(1, false, false);
    CastOn(Lead({}), glow);
    EXPECT_EQ(TakeRequests(), "+11 +11 +12 ");
    AddUnit(1, -3);  // so that the battle goes on
    // The hero's death removes the effects of K and of the leader's card. A already shows none at
    // level 3, so no third removal is expected.
    Kill(*hero);
    Step();
    EXPECT_EQ(TakeRequests(), "-11 -12 ");
}

}  // namespace
}  // namespace rail::battle
