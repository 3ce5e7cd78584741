/*
 * Checks the triggers that react to cards being drawn, used, changed, discarded or exiled. A test
 * arms a trigger on the hero, moves cards through the real piles or broadcasts the event itself,
 * and counts how often the child buff starts. Sequences of moves are summed up as a string with
 * one digit for each move, so a failure shows which move fired wrongly. Cards stay in the piles
 * between moves, which makes the order of steps within a test matter.
 */
#include "battle/actions/action_data.h"
#include "tests/battle/buffs/control/trigger_table.h"

namespace rail::battle {
namespace {

class CardTriggers : public TriggerTable {
protected:
    // Uses a card of each skill, and returns a digit for each: how often the child started.
    std::string Uses(const Ids& skills) {
        std::string firings;
        // Each card is put in the hand and used before the next one is created, so the digits
        // follow the order of `skills`. The trigger isn't armed again in between, and its running
        // count carries over from card to card.
        for (std::int32_t skill : skills) firings += std::to_string(Fired([&] { Use(Put(Where::Hand, skill)); }));
        return firings;
    }
};

TEST_F(CardTriggers, EachMoveFiresItsKindsWithTheCard) {
    std::string heard;
    for (const char* kind : {"GetCard", "GetCardInHandByAnyWay", "LoseCardFromHandByAnyWay", "BeforeUseCard", "UseCard",
                             "ChangeCard", "DrawCard", "Exiled", "CardInDeck", "CardEnterGrave", "CardLeaveDeck"}) {
        // `kind` is captured by value because the loop variable changes before the buffs run,
        // while `heard` is shared by all the notes.
        const std::int32_t note = Calls([&heard, kind](BuffBase& buff) {
            heard += Format("{0}:{1} ", kind, buff.snapshot().targetCard()->cardProperty->GetCardName());
        });
        // Cast is used rather than Arm, since Arm would dispel the triggers added in earlier
        // rounds.
        Cast(Row(Format("BuffTrigger{0}", kind), "durationFrame=99 cooldownFrame=0 buffId={0}", note), *hero, *hero);
    }
    // Clearing first drops what the setup moves fired. The lambda returns a copy of `heard`, so
    // the next call can't change the result.
    const auto heardIn = [&](const std::function<void()>& move) { return heard.clear(), move(), heard; };
    CardProperty& card = Put(Where::Deck, "a");
    Put(Where::Deck, "z");
    EXPECT_EQ(heardIn([&] { cards().DrawCard(1, true, false); }), "CardLeaveDeck:a GetCard:a GetCardInHandByAnyWay:a ");
    // The new card is announced in the hand before the old one is announced as lost, and the
    // change itself comes last, under the new card's name.
    EXPECT_EQ(heardIn([&] { card.ChangeCard(NamedSkill("b"), *hero, false, true); }),
              "GetCardInHandByAnyWay:b LoseCardFromHandByAnyWay:a ChangeCard:b ");
    // The use is announced last, when the card has already left the hand and entered the grave.
    EXPECT_EQ(heardIn([&] { Use(card); }), "BeforeUseCard:b LoseCardFromHandByAnyWay:b CardEnterGrave:b UseCard:b ");
    CardProperty &banished = Put(Where::Hand, "c"), &returned = Put(Where::Hand, "d");
    EXPECT_EQ(heardIn([&] { banished.card()->Banished(true, false); }), "Exiled:c LoseCardFromHandByAnyWay:c ");
    EXPECT_EQ(heardIn([&] { cards().HandToDeck(returned, false); }), "CardInDeck:d ");
    // Dealing a new card into the deck fires the DrawCard kind, which the real draw above did not.
    EXPECT_EQ(heardIn([&] { cards().DealNewCard(New(NamedSkill("e")), Where::Deck, true, false); }),
              "CardInDeck:e DrawCard:e ");
}

TEST_F(CardTriggers, AUseIsFilteredAndLendsItsActionData) {
    const std::int32_t strike = CardSkill(damage);
    const ActionData* seen = nullptr;
    onChild = [&](BuffBase& buff) { seen = buff.snapshot().actionData(); };
    for (bool keepsOwn : {false, true}) {
        Arm("BuffTriggerUseCard", keepsOwn ? "isNotUseCardActionData=true" : "");
        CardProperty& card = Put(Where::Hand, strike);
        // Read before the use and only compared by address: by default the child's snapshot points
        // at the card's own action data, and with the flag set it points elsewhere.
        const ActionData* ofCard = card.card()->GetAction()->actionData;
        Use(card);
        EXPECT_EQ(fired, 1);
        EXPECT_EQ(seen != ofCard, keepsOwn);
        Step(40);
    }
    Arm("BuffTriggerUseCard", "isLeaderCard=true");
    EXPECT_EQ(Uses({NamedSkill("a")}), "0");
    // The card of skill "a" left the same trigger silent; the leader's card fires it.
    EXPECT_EQ(Fired([&] { Lead({}).Use(nullptr, 0, 0, "", false); }), 1);

    // The card that made the trigger doesn't fire it; another copy does.
    hero->DispelAll();
    CardProperty& maker = Put(Where::Hand, strike);
    // The snapshot names `maker` as the source card and is passed in through the origin, which is
    // why the trigger is applied through the factory instead of Arm.
    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshotOf(hero->property().snapshot());
    snapshot.actionData()->SetSourceCard(maker.card());
    Peers().buffFactory->Apply(Row("BuffTriggerUseCard", "durationFrame=99 cooldownFrame=0 buffId={0}", child),
                               {.owner = hero, .snapshot = &snapshot}, hero);
    EXPECT_EQ(Fired([&] { Peers().events->Broadcast(Events::AfterUseCard, &maker); }), 0);
    EXPECT_EQ(Uses({strike}), "1");
}

TEST_F(CardTriggers, CardsOfTheDeadCanBeIgnored) {
    Unit& dead = AddUnit(1, -2);
    CardProperty& card = New(NamedSkill("a"), &dead);
    Kill(dead);
    for (bool isIgnored : {false, true}) {
        Arm("BuffTriggerExiled", isIgnored ? "isIgnoreDeadCard=true" : "");
        // The event is broadcast directly with a card whose owner is already dead, so the flag
        // alone decides between one firing and none.
        EXPECT_EQ(Fired([&] { Peers().events->Broadcast(Events::ExiledCard, &card); }), !isIgnored);
    }
}

TEST_F(CardTriggers, RunsOfCardsRestartAfterFiring) {
    const std::int32_t a = NamedSkill("a"), b = NamedSkill("b"), tag = Row("Tag"),
                       tagged = NamedSkill("t", Format("tagList=[{0}]", tag));
    Arm("BuffTriggerUseSameCard", "count_SN=2");
    // The second a completes a run of 2 and resets the count, so the third a starts at 1. The b
    // that follows breaks that run, and the second b fires again.
    EXPECT_EQ(Uses({a, a, a, b, b, a, b}), "0100100");
    // A tag that this test gives no value keeps the trigger silent, even with a count of 1.
    Arm("BuffTriggerUseSameCard", "count_SN=1 tag=Unset");
    EXPECT_EQ(Uses({a, a}), "00");
    Arm("BuffTriggerUseSameCardByTag", Format("count_SN=2 tagType=Or tagList=[{0}]", tag));
    // The untagged card in second place breaks the run, so the count restarts at the third card
    // and fires on the fourth; the fifth starts a new run.
    EXPECT_EQ(Uses({tagged, a, tagged, tagged, tagged}), "00010");
}

TEST_F(CardTriggers, DiscardsAreFilteredByCauseAndPile) {
    // By a skill, by the button, by neither, and by a skill into the deck.
    const std::pair<const char*, const char*> cases[] = {{"", "1101"},
                                                         {"isIncludeDeck=false", "1100"},
                                                         {"isIncludeGraveyard=false", "0001"},
                                                         {"isIncludeDiscardBtn=false", "1011"}};
    for (const auto& [columns, expected] : cases) {
        // The case's columns come last, so that they override the flags set to true before them.
        Arm("BuffTriggerDiscard",
            Format("isIncludeSkill=true isIncludeDiscardBtn=true isIncludeGraveyard=true isIncludeDeck=true {0}",
                   columns));
        std::string firings;
        for (int way = 0; way < 4; ++way) {
            Card& card = *Put(Where::Hand, "a").card();
            // Ways 0 and 3 are by a skill, way 1 is by the button and way 2 is by neither; only
            // way 3 goes to the deck. Each way discards a fresh card.
            firings += std::to_string(Fired(
                [&] { card.Discard({.isToGraveyard = way != 3, .isSkill = way % 3 == 0, .isDiscardBtn = way == 1}); }));
        }
        EXPECT_EQ(firings, expected) << columns;
    }
}

TEST_F(CardTriggers, CopiesInTheHandAreCountedAndOnlyViewEffectsMarkThem) {
    const std::int32_t a = NamedSkill("a"), wrongKind = Row("BuffSustain", "durationFrame=9");
    for (std::int32_t skill : {a, NamedSkill("b"), a, a}) Put(Where::Deck, skill);
    Arm("BuffTriggerSameCardInHand", Format("judgeType=Equal handCount=2 cardEffect={0}", wrongKind));
    std::string firings;
    for (int i = 0; i < 4; ++i) firings += std::to_string(Fired([] { cards().DrawCard(1, true, false); }));
    // The draws are a, b, a, a. The third makes two copies of a and fires; the fourth makes three,
    // which is no longer equal to 2.
    EXPECT_EQ(firings, "0010");
    EXPECT_EQ(cards().hand.first()->buffSystem().GetSpecifiedBuff(wrongKind), nullptr);
    EXPECT_NE(std::exchange(errors, {}).find("cardEffect"), std::string::npos);

    // The copies are marked even while the trigger cools down.
    const std::int32_t glow = Lasting("CardViewBuffEffect");
    Arm("BuffTriggerSameCardInHand", Format("judgeType=Greater handCount=2 cooldownFrame=9 cardEffect={0}", glow));
    cards().DiscardAllHandCards({.isSkill = true});
    for (std::int32_t skill : {a, a, NamedSkill("b"), a, a}) Put(Where::Deck, skill);
    // The third copy of a exceeds 2 and fires. The fourth arrives within the 9-frame cooldown, so
    // it adds no firing but is marked all the same.
    EXPECT_EQ(Fired([] { cards().DrawCard(5, true, false); }), 1);
    std::string marks;
    for (CardProperty* card : cards().hand) marks += card->buffSystem().GetSpecifiedBuff(glow) == nullptr ? '-' : '*';
    EXPECT_EQ(marks, "**-**");
}

}  // namespace
}  // namespace rail::battle
