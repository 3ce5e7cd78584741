/*
 * Tests what happens when cards are played, discarded, banished or aimed. A use normally announces
 * the card, moves it to its next pile or recycles it, and then queues a unit action or starts the
 * card's own buff. Cost, level, target point and source card travel along in the action data or
 * the snapshot, where the tests read them. Notes are compared in order, so a changed sequence of
 * events fails a test even if the piles end up the same.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "battle/actions/action_data.h"
#include "battle/cards/card_kinds.h"
#include "battle/flow/battle_data.h"
#include "battle/units/snapshot.h"
#include "records/card_tag_fvo.h"
#include "records/skill_active_ca.h"
#include "records/unit_action_ca.h"
#include "tests/battle/card_table.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

using enum Enum_Cards::CardPositionType;
using testing::AllOf;
using testing::HasSubstr;

TEST(CardMoves, EachMoveOfEachTypeShowsAnnouncesAndRunsItsBuffsInOrder) {
    using Action = void (*)(Card&);
    const Action use = [](Card& card) { card.Use(nullptr, 0, 0, "", true); };
    const Action useFromDeck = [](Card& card) { card.Use(nullptr, 0, 0, "", false); };
    const Action discard = [](Card& card) { card.Discard({}); };
    // Returns the card to the deck and counts as a discard by a skill, which runs
    // discardBySkillBuffId after discardBuffId.
    const Action putBack = [](Card& card) { card.Discard({.isToGraveyard = false, .isSkill = true}); };
    const Action mill = [](Card& card) { card.DeckToGrave(true); };
    const Action banishHeld = [](Card& card) { card.Banished(true, false); };
    const Action banish = [](Card& card) { card.Banished(false, false); };
    // One move of one card: the columns that set its type, the pile it starts in and what must
    // hold afterwards. The source is its CardSourceName after the move, the notes are the events
    // in order.
    struct Case {
        const char* columns;
        CardTable::Where from;
        Action action;
        std::optional<CardTable::Where> to;  // none: recycled
        const char *source, *notes;
    };
    // UseOnce ends a card that is used but not one that is discarded; for SelfDestruction it is
    // the other way round. A Derive card is destroyed even when it is to be put back into the
    // deck. With isNotDiscard, or for a card in the deck, a discard does nothing.
    const Case cases[] = {
        {"", Hand, use, Grave, "InHand", "BeforeUse:X [HandToGrave X] LeftHand:X InGrave:X AfterUse:X start"},
        {"cardType=SelfDestruction", Hand, use, Grave, "InHand",
         "BeforeUse:X [HandToGrave X] LeftHand:X InGrave:X AfterUse:X start"},
        {"cardType=UseOnce", Hand, use, {}, "CreateToHand", "BeforeUse:X [HandDestroy X] LeftHand:X AfterUse:X start"},
        {"", Deck, useFromDeck, Grave, "DeckToGrave",
         "BeforeUse:X [DeckSearchToGrave X] LeftDeck:X InGrave:X AfterUse:X start"},
        {"cardType=UseOnce",
         Deck,
         useFromDeck,
         {},
         "DeckToGrave",
         "BeforeUse:X [DeckDestroy X] LeftDeck:X InGrave:X AfterUse:X start"},
        {"", Deck, mill, Grave, "DeckToGrave", "[DeckSearchToGrave X] Discarded LeftDeck:X InGrave:X"},
        {"cardType=UseOnce", Hand, discard, Grave, "InHand", "[HandToGrave X] Discarded LeftHand:X InGrave:X discard"},
        {"cardType=SelfDestruction",
         Hand,
         discard,
         {},
         "state",
         "[HandDestroy X] Discarded LeftHand:X discard Exiled:X"},
        {"cardType=Derive",
         Hand,
         putBack,
         {},
         "state",
         "[HandDestroy X] Discarded LeftHand:X discard bySkill Exiled:X"},
        {"", Hand, putBack, Deck, "InHand", "[HandToDeck X] InDeck:X Discarded LeftHand:X discard bySkill"},
        {"isNotDiscard=true", Hand, discard, Hand, "CreateToHand", ""},
        {"", Deck, discard, Deck, "CreateToDeckBottom", ""},
        {"", Hand, banishHeld, {}, "CreateToHand", "[HandDestroy X] banish Exiled:X LeftHand:X"},
        {"", Deck, banish, {}, "CreateToDeckBottom", "[DeckDestroy X] banish Exiled:X LeftDeck:X"},
        {"", Grave, banish, {}, "CreateToGrave", "[GraveDestroy X] banish Exiled:X"},
    };
    CardTable table;
    const std::string hooks =
        Format("startBuffId={0} discardBuffId={1} discardBySkillBuffId={2} banishBuffId={3} ", table.Notes("start"),
               table.Notes("discard"), table.Notes("bySkill"), table.Notes("banish"));
    for (const Case& c : cases) {
        SCOPED_TRACE(c.notes);
        // The cases share one table, so the piles are emptied before the next card is put down.
        table.cards().Clear();
        CardProperty& card = table.Put(c.from, "X", hooks + c.columns);
        c.action(*card.card());
        EXPECT_EQ(table.TakeNotes(), c.notes);
        EXPECT_EQ(card.isRecycled, !c.to);
        EXPECT_EQ(card.pile(), c.to ? table.cards().FindPile(*c.to) : nullptr);
        EXPECT_EQ(card.CardSourceName(), c.source);
    }
}

TEST(CardUse, ShadowCopyAndDeadOwnerSkipTheirShareOfIt) {
    CardTable table;
    table.AddUnit(1, -3);
    const std::int32_t skill = table.NamedSkill("X", Format("startBuffId={0}", table.Notes("start")));
    CardProperty& shadow = table.New(skill);
    // A shadow copy lies in no pile, so nothing is shown or moved. Leaving the hand and entering
    // the graveyard are announced all the same and its start buff runs, but BeforeUse and AfterUse
    // are left out.
    shadow.card()->isShadowCard = true;
    shadow.Use(nullptr, 0, 0, "", true);
    EXPECT_EQ(table.TakeNotes(), "LeftHand:X InGrave:X start");
    EXPECT_EQ(shadow.pile(), nullptr);

    CardProperty& card = table.Put(Hand, skill);
    // With its owner dead, the card still goes to the graveyard, but BeforeUse and the start buff
    // are skipped.
    table.Kill(*table.hero);
    EXPECT_FALSE(card.card()->IsReady());
    table.Use(card);
    EXPECT_EQ(table.TakeNotes(), "[HandToGrave X] LeftHand:X InGrave:X AfterUse:X");
}

TEST(CardUse, QueuesItsActionWithTheOffsetTheCostAndTheCardsStartBuffs) {
    struct Case {
        const char* area;
        std::int64_t xSN, targetXSN;
        Direction facing;
    };
    CardTable table;
    table.team().MaxCost();
    // The hero stands at 2, facing left. Direction takes x as an offset from the owner, 20000 -
    // 10000 = 10000, and FixedArea with 0 stays on the owner. VariableArea takes 70000 as the
    // place itself, which lies to the right and so turns the action that way.
    for (const Case& c :
         {Case{"Direction", -10000, 10000, Direction::left}, Case{"FixedArea", 0, 20000, Direction::left},
          Case{"VariableArea", 70000, 70000, Direction::right}}) {
        SCOPED_TRACE(c.area);
        table.Place(*table.hero, 2, Direction::left);
        const std::int32_t action = table.Skill("totalFrame=5");
        CardProperty& card = table.Put(
            Hand, table.NamedSkill("X", Format("actionId={0} atkAreaType={1} cost_SN=2", action, c.area), "Card"));
        card.SetCardLv(1);
        table.Cast(table.Lasting("CardBuffSetStartAction", Format("buffId={0}", table.Notes("begun"))), *table.hero,
                   card);
        table.Use(card, c.xSN);
        // A use queues the action, which may take up to three steps to become the current one.
        table.RunUntil([&] { return table.hero->currentAction->ca().id == action; }, 3);

        const UnitAction& playing = *table.hero->currentAction;
        EXPECT_EQ(playing.TargetX_SN(), c.targetXSN);
        EXPECT_EQ(playing.GetDirection(table.hero->x_SN, Direction::left), c.facing);
        EXPECT_EQ(playing.actionData->GetValueSN("SpendCost", false), 20000);
        EXPECT_EQ(playing.actionData->sourceCard()->ca().name, "X");
        EXPECT_THAT(table.TakeNotes(), HasSubstr("begun"));
        // Lets the action of 5 frames end before the next case places the hero again.
        table.Step(10);
    }
}

TEST(CardUse, ItsActionKnowsItFromTheCardThatThePoolMakesOfItLater) {
    CardTable table;
    const std::int32_t skill = table.NamedSkill("X");
    CardProperty& used = table.New(skill);
    Card* const card = used.card();
    UnitAction& action = table.hero->GetAction(table.Skill("totalFrame=9"));
    action.SetCard(card);
    used.Recycle();
    card->Recycle();
    table.Step();
    // Unless the pool returns the very same Card, the test proves nothing, hence the assertion.
    // The action starts only after its card has begun a new life, and its snapshot and its action
    // data must then agree on the card.
    ASSERT_EQ(table.New(skill).card(), card);
    table.hero->ChangeAction(action, true);
    EXPECT_EQ(action.snapshot->targetCard(), action.actionData->sourceCard());
}

TEST(CardUse, ChainBreakerEmptiesTheChainBeforeAddingItsOwnPoint) {
    CardTable table;
    const std::int32_t skill = table.NamedSkill("X", Format("actionId={0}", table.Skill("totalFrame=5")), "Card");
    // Cards of this skill read the same record, so flags set on it here also hold for those put
    // into the hand later.
    CardCA& record = table.Put(Hand, skill).card()->ca();
    record.isChain = true;
    table.Use(*table.cards().hand.first());
    table.Use(table.Put(Hand, skill));
    EXPECT_EQ(table.control().ChainPointCount(), 2u);
    // The two points are cleared and then the card's own is added, which leaves 1; the other order
    // would leave 0.
    record.isChainBreaker = true;
    record.chainBreakNum = 3;
    table.Use(table.Put(Hand, skill));
    EXPECT_EQ(table.control().ChainPointCount(), 1u);
}

TEST(CardUse, ResultListsEachPlayedCardWithThePictureThatTheScreenShows) {
    CardTable table;
    const std::int32_t plain = table.NamedSkill("P");
    const std::int32_t drawn = table.NamedSkill("D", "roleImgPath=own");
    const std::int32_t skinned = table.NamedSkill("S", "roleImgPath=own");
    // The skin's entry for a card id beats the card's own roleImgPath, and that beats the
    // portrait, which is left for a card without a path.
    table.hero->SetSkin(table.Row("UnitViewSpine",
                                  "roleListResUrl=portrait exchangeRolePathList=[{0} changeRolePath=skin]",
                                  CardTable::CardOf(skinned)));
    for (const std::int32_t skill : {plain, drawn, skinned}) table.Use(table.Put(Hand, skill));

    const auto shows = [](const char* path) { return testing::Field(&RecordCardInfo::roleResPath, String(path)); };
    EXPECT_THAT(CardTable::team().battleData().result().cardOrder,
                testing::ElementsAre(shows("portrait"), shows("own"), shows("skin")));
}

TEST(CardUse, StartBuffOfACardWithoutActionGetsItsAttributesCostAndLevel) {
    CardTable table;
    table.team().MaxCost();
    std::string seen;
    const std::int32_t buff = table.Calls([&](BuffBase& started) {
        const Snapshot& snapshot = started.snapshot();
        seen = Format("atk {0} cost {1} level {2} A {3} x {4}", snapshot.GetValueSN(Attribute::Atk),
                      snapshot.GetValueSN("SpendCost"), snapshot.skillLv(), snapshot.GetSkillParamSN("A"),
                      snapshot.targetX_SN);
    });
    CardProperty& card = table.Put(Hand, "X", Format("cost_SN=3 atkAreaType=VariableArea startBuffId={0}", buff));
    card.SetCardLv(4);
    // Added to the card's property, not to the hero's. The snapshot must include it: 50000 of the
    // expected 150000 comes from here.
    card.property().AddAttributeBase(50000, Attribute::Atk, NumType::Number, false);
    table.Use(card, 12345);
    EXPECT_EQ(seen, "atk 150000 cost 30000 level 4 A 10000 x 12345");
}

TEST(CardUse, TellsItsBuffsWhereItLayInTheHand) {
    CardTable table;
    std::vector<float> places;
    const std::int32_t buff =
        table.Calls([&](BuffBase& started) { places.push_back(started.snapshot().actionData()->cardViewPos.x); });
    for (int i = 0; i < 3; ++i) table.Put(Hand, "X", Format("startBuffId={0}", buff));
    // Plays the middle of three, the second of two and the last one left. The hand is centred on
    // 0, so of two cards each lies half a gap off, here about -1.1. The place must be the one from
    // before the remaining cards close up.
    for (const std::int32_t index : {1, 1, 0}) table.Use(*table.cards().hand.At(index));
    EXPECT_THAT(places, testing::ElementsAre(0, testing::FloatNear(-1.1f, 0.1f), 0));
}

TEST(CardUse, CardsWithTheUseOnceTagAreStoredWithTheirTagsAndAtMostAHundred) {
    using Enum_Cards::CardType;
    CardTable table;
    CardSystem& cards = table.cards();
    const std::int32_t once = table.Row("Tag"), rare = table.Row("Tag");
    table.Config("tagUseOnceId={0}", once);
    const auto pick = [&](std::int32_t tag) {
        const auto tags = ItemsOf<CardTagFVO>(1, [&](CardTagFVO& item, int) { item.tagId.id = tag; });
        return cards.GetStorageCard(CardType::UseOnce, tags, Enum_Buff::CheckTagType::And).skillId;
    };
    const std::int32_t first = table.NamedSkill("a", Format("cardType=UseOnce tagList=[{0}; {1}]", once, rare));
    const std::int32_t other = table.NamedSkill("b", Format("cardType=UseOnce tagList=[{0}]", once));
    // Storing depends on the configured tag, not on the card type alone, so this card can't be
    // picked. With no match the answer is -1 and no random number is spent.
    table.Use(table.Put(Hand, "plain", "cardType=UseOnce"));
    EXPECT_EQ(table.DrawsIn([&] { EXPECT_EQ(pick(once), -1); }), 0);

    table.Use(table.Put(Hand, first));
    // Together with the first card this makes exactly a hundred. Finding the only rare one still
    // costs a draw.
    for (int i = 0; i < 99; ++i) table.Use(table.Put(Hand, other));
    EXPECT_EQ(table.DrawsIn([&] { EXPECT_EQ(pick(rare), first); }), 1);
    SRandom::Init(1);
    EXPECT_EQ(pick(once), other);
    // The 101st card pushes out the oldest, the only one tagged rare.
    table.Use(table.Put(Hand, other));
    EXPECT_EQ(pick(rare), -1);
}

TEST(CardKinds, RandomActionIsDrawnByWeightOncePerUseAndNeverByAiming) {
    CardTable table;
    const std::int32_t light = table.Skill("totalFrame=5", "radius_SN=2"), heavy = table.Skill("totalFrame=5");
    const std::int32_t skill = table.NamedSkill(
        "R", Format("randomActionList=[{0} weight_SN=1; {1} weight_SN=3]", light, heavy), "CardRandomAction");
    Card& card = *table.Put(Hand, skill).card();
    // The area is twice the radius of light, 2 x 20000, and is known before an action has been
    // drawn.
    EXPECT_EQ(card.attackArea_SN(), 40000);
    SRandom::Init(1);  // 2422, then 5287
    // Aiming must leave the random sequence alone, or moving the aim would change which action
    // comes.
    EXPECT_EQ(table.DrawsIn([&] { card.GetTargetPositionSN(3, 0); }), 0);
    EXPECT_EQ(table.DrawsIn([&] {
        EXPECT_EQ(card.GetAction()->ca().id, light);
        card.GetAction()->Recycle();  // as when the owner refuses it
        // The choice outlives the recycled action, so asking again gives light without a second
        // draw. InHand below clears it, and the next request draws anew.
        EXPECT_EQ(card.GetAction()->ca().id, light);
    }),
              1);
    card.InHand();
    EXPECT_EQ(card.GetAction()->ca().id, heavy);
}

TEST(CardKinds, ChargeCardIsChargeableWhileItHasANextSkill) {
    CardTable table;
    const std::int32_t full = table.NamedSkill("full", "chargeTotal=1 currentCharge=1", "CardCharge");
    const std::int32_t empty = table.NamedSkill("empty", Format("chargeSkillId={0}", full), "CardCharge");
    // A next skill in chargeSkillId makes the card chargeable. AsCharge is null for other kinds of
    // card, so its result needs a check where the kind isn't known.
    EXPECT_TRUE(table.New(empty).card()->AsCharge()->IsChargeable());
    EXPECT_FALSE(table.New(full).card()->AsCharge()->IsChargeable());
    EXPECT_EQ(table.Put(Hand, "plain").card()->AsCharge(), nullptr);
}

TEST(CardKinds, BrokenRowsThrowWithTheirRecordAndColumnAndTheBattleGoesOn) {
    CardTable table;
    // Making these rows raises no error; they fail when a card is to be built from them.
    const std::pair<std::int32_t, const char*> cases[] = {
        {table.NamedSkill("a", "", "CardRandomAction"), "randomActionList is empty"},
        {table.NamedSkill("b", "actionId=10299999", "Card"), "actionId"},
        {table.Row("SkillActive", "cardID=10699999"), "cardID"},
        {table.Row("SkillActive"), "cardID"},
        {table.Row("SkillPassive"), "not an active skill"},
        {table.NamedSkill("c", "cardAIActionList=[actionId=96399999]"), "96399999"},
    };
    CardProperty& held = table.Put(Hand, "held");
    for (const auto& [skill, message] : cases) {
        const auto change = [&, id = skill] { held.ChangeCard(id, *table.hero, false, false); };
        // The exception must leave the held card as it was, so that it can still be played at the
        // end.
        EXPECT_THAT(Thrown(change), HasSubstr(message));
        EXPECT_EQ(held.GetCardName(), "held");
    }
    EXPECT_THAT(Thrown([&] { table.cards().AddCardToLibrary(held.originalSkillID, 1, *table.hero, 2000000000); }),
                AllOf(HasSubstr("cardNum"), HasSubstr(std::to_string(held.originalSkillID))));
    table.Use(held);
    table.Step();
    EXPECT_EQ(table.Names(table.cards().graveyard), "held");
}

TEST(CardTargeting, EachAreaTypeFindsItsPointAndItsUnits) {
    CardTable table;  // the hero is at 0, the foe at 5
    // One letter per unit, so the targets read as a word in the order they were found. The
    // invisible i is listed, yet no case may find it.
    std::map<const Unit*, char> letters = {{table.hero, 'h'}, {table.foe, 'f'}};
    letters[&table.AddUnit(1, -2)] = 'a';
    letters[&table.AddUnit(2, -4)] = 'b';
    letters[&table.AddUnit(2, 5, "hp_SN=10")] = 'w';
    Unit& hidden = table.AddUnit(2, 9);
    hidden.isInvisible = true;
    letters[&hidden] = 'i';
    table.Step();

    struct Case {
        const char* columns;
        float x;
        std::int64_t x_SN;
        const char* units;
        Direction direction = Direction::right;
    };
    // Direction covers 6 units on the side that x points to, 0 counting as right, and aims at the
    // middle, 3. Single takes the nearest enemy: from 8 that is f at 5, as i at 9 is closer but
    // invisible. VariableArea cuts 30 to its distance of 4, and a radius of 1 still reaches the
    // units at 5. TargetArea moves the point onto the unit it finds, from 3 to 5.
    const Case cases[] = {
        {"atkAreaType=Direction distance_SN=6", 0, 30000, "fw"},
        {"atkAreaType=Direction distance_SN=6", -0.1f, -30000, "b", Direction::left},
        {"atkAreaType=FixedArea radius_SN=4", 8, 0, "b"},
        {"atkAreaType=FixedArea radius_SN=4 targetType=ExceptSelf", 8, 0, "ab"},
        {"atkAreaType=FixedArea radius_SN=4 targetType=AllyExceptSelf", 8, 0, "a"},
        {"atkAreaType=FixedArea radius_SN=4 targetType=Self", 8, 0, "h"},
        {"atkAreaType=Self", 8, 80000, "h"},
        {"atkAreaType=Single", 8, 80000, "f"},
        {"atkAreaType=Single", -1, -10000, "b"},
        {"atkAreaType=Single", 40, 400000, ""},
        {"atkAreaType=Single isUseTargetFilter=true condition=Min targetCount=1", -1, -10000, "w"},
        {"atkAreaType=VariableArea distance_SN=4 radius_SN=1", 30, 40000, "fw"},
        {"atkAreaType=VariableArea distance_SN=4 radius_SN=1", -2, -20000, ""},
        {"atkAreaType=AllAlly targetType=Ally", 20, 200000, "ha"},
        {"atkAreaType=TargetArea radius_SN=1", 3, 50000, "fw"},
        {"atkAreaType=TargetArea radius_SN=1", 40, 400000, ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} at {1}", c.columns, c.x));
        // The case's columns come last, so a targetType among them replaces Enemy.
        Card& card = *table.New(table.NamedSkill("X", Format("targetType=Enemy {0}", c.columns))).card();
        const Card::TargetPosition aimed = card.GetTargetPositionSN(c.x, 99);
        std::string units;
        for (const Unit* unit : card.targetList()) units += letters.at(unit);
        EXPECT_EQ(units, c.units);
        EXPECT_EQ(aimed.x_SN, c.x_SN);
        // The depth of 99 passed in is limited to -4, whatever the area type.
        EXPECT_EQ(aimed.z_SN, -40000);
        EXPECT_EQ(aimed.direction, c.direction);
    }
}

TEST(CardTargeting, DepthBreaksTiesTheLastTargetCanBeLeftOutAndTheRadiusMayBeASkillParameter) {
    CardTable table;
    Unit& deep = table.AddUnit(2, 5);
    deep.z_SN = -60000;
    table.Step();
    const std::int32_t action =
        table.Skill("", "targetType=EnemyExceptSelf radius_SN=9 isCustomRadius=true radiusTag=A");
    Card& card = *table.New(table.NamedSkill("X", Format("atkAreaType=Single actionId={0}", action), "Card")).card();
    // The radius comes from skill parameter A, which is 1 here, so the area is 2 x 10000 and the 9
    // in radius_SN goes unused.
    EXPECT_EQ(card.attackArea_SN(), 20000);
    EXPECT_EQ(card.GetTargetMask(), table.hero->hitMask);

    // Both enemies stand at x 5, so depth alone decides between them.
    card.GetTargetPositionSN(5, -50);
    EXPECT_EQ(card.targetList(), std::vector{&deep});
    card.GetTargetPositionSN(5, 50);
    EXPECT_EQ(card.targetList(), std::vector{table.foe});
    // EnemyExceptSelf passes over the card's present target, so the deeper enemy is found although
    // the aim is nearer to the foe.
    card.target = table.foe;
    card.GetTargetPositionSN(5, 50);
    EXPECT_EQ(card.targetList(), std::vector{&deep});
}

}  // namespace
}  // namespace rail::battle
