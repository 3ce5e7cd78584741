/*
 * Tests the state that a single card instance carries: price, disguise, tags, changes of skill,
 * buffs and its return to the pool. The CardProperty is what lies in a pile, and the Card inside
 * it can change while the instance stays. Many checks compare the text of TakeNotes, which lists
 * shown effects in brackets among the events, in order, and starts afresh after each call.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "battle/buffs/buff_system.h"
#include "battle/card_ai/card_ai_actions.h"
#include "battle/cards/card_factory.h"
#include "battle/events.h"
#include "core/events/event_manager.h"
#include "tests/battle/card_table.h"

namespace rail::battle {
namespace {

using enum Enum_Cards::CardPositionType;

// SN amounts are in ten-thousandths, so 50000 is a cost of 5. The first card has the tag and is in
// the hand, the second has it but lies in the deck, the third is held without it. The hand's
// adjustment therefore reaches the first alone.
TEST(CardCost, AddsOffsetsOfCardTeamAndHandWithinZeroAndNinetyNine) {
    CardTable table;
    const std::int32_t cheapened = table.Row("Tag");
    const std::int32_t skill = table.NamedSkill("X", Format("cost_SN=5 tagList=[{0}]", cheapened));
    CardProperty &held = table.Put(Hand, skill), &lying = table.Put(Deck, skill);
    CardProperty& exempt = table.Put(Hand, "exempt", "cost_SN=5");
    const auto costs = [&] {
        return Format("{0} {1} {2}", held.PriceSN() / 10000, lying.PriceSN() / 10000, exempt.PriceSN() / 10000);
    };
    const auto adjustHand = [&](const char* columns) {
        table.Cast(table.Lasting("BuffAdjustHandCostByTag", Format("tagList=[{0}] {1}", cheapened, columns)),
                   *table.hero, table.team());
    };
    // 5 - 9 is cut to 0, and then the held card's own 2 + 1 give 3. Summed in one go, the price
    // would have been 0.
    table.team().AddAdjustCostDic(table.CardOf(skill), -90000);
    held.AddCostSN(20000, false);
    held.AddCostSN(10000, true);
    EXPECT_EQ(costs(), "3 0 5") << "the team's offset stops at 0 before the card's own are added";
    table.team().RemoveAdjustCostDic(table.CardOf(skill));
    adjustHand("cost_SN=-1");
    EXPECT_EQ(costs(), "7 5 5");
    // The fixed 3, both the lower and the later one, replaces 5 + 2 + 1, and the offset of -1 from
    // before still applies: 2.
    adjustHand("isFixCost=true cost_SN=9");
    adjustHand("isFixCost=true cost_SN=3");
    EXPECT_EQ(costs(), "2 5 5");

    // 5 + 3 - 20 is negative, so the fixed 3 is passed over and the price ends at 0, while 5 + 200
    // is cut to 99.
    held.AddCostSN(-200000, false);
    lying.AddCostSN(2000000, false);
    EXPECT_EQ(costs(), "0 99 5") << "a fixed cost doesn't apply to a negative one";
}

TEST(CardCost, LocksReplaceItOnlyWhenAskedForAndTheLeaderCardIsAlwaysFree) {
    CardTable table;
    CardProperty& card = table.Put(Hand, "X", "cost_SN=5");
    for (const char* columns : {"lockCost_SN=1", "lockCost_SN=2"}) {
        table.Cast(table.Lasting("CardBuffLockCost", columns), *table.hero, card);
    }
    // The second lock, both later and higher, sets the price. The flags of the next call leave
    // locks out and give the 5 from the record.
    EXPECT_EQ(card.PriceSN(), 20000);
    EXPECT_EQ(card.GetCostSN(false, true), 50000);
    card.lockCostSN = 1500000;
    EXPECT_EQ(card.PriceSN(), 990000);
    card.lockCostSN = 0;
    EXPECT_TRUE(card.IsEnoughCost());

    CardProperty& leader = table.Lead({});
    leader.lockCostSN = 30000;
    EXPECT_EQ(leader.PriceSN(), 0);
}

TEST(CardInstance, DisguiseLendsItsPriceTagsAndTypeAndIsClonedWithTheCard) {
    CardTable table;
    CardFactory& factory = *Peers().cardFactory;
    CardProperty& card = table.Put(Hand, "real");
    card.SetFakeCard(factory.ProduceCard(
        table.NamedSkill("fake", Format("cost_SN=4 cardType=UseOnce tagList=[{0}]", table.Row("Tag"))), nullptr));
    EXPECT_EQ(table.TakeNotes(), "[SyncCardTag real]");
    EXPECT_EQ(card.ShownCostSN(), 40000);
    EXPECT_TRUE(card.IsEnoughCost());
    EXPECT_TRUE(card.card()->isDestroyAfterUse());

    card.appearEffectID = 7;
    CardProperty& clone = factory.CloneCardProperty(card);
    // The clone gets a disguise of its own but keeps the unique id. The pending appear effect
    // moves over to it, which puts the source back to -1.
    EXPECT_NE(clone.fakeCard(), card.fakeCard());
    EXPECT_EQ(clone.fakeCard()->owner, table.hero);
    EXPECT_EQ(clone.card()->TagList().size(), 1u);
    EXPECT_EQ(clone.cardUniqueId, card.cardUniqueId);
    EXPECT_EQ(std::pair(card.appearEffectID, clone.appearEffectID), std::pair(-1, 7));
    EXPECT_EQ(table.TakeNotes(), "") << "a clone that showed itself would be cloned again";
}

TEST(CardInstance, TagsAreToldApartByTheEntryThatGaveThem) {
    CardTable table;
    const std::int32_t tag = table.Row("Tag", "isShowDetail=true tagNameRichText=Swift detail=fast");
    const std::string columns = Format("tagList=[{0}]", tag);
    Card &card = *table.Put(Hand, "X", columns).card(), &other = *table.Put(Hand, "Y", columns).card();
    // Both records name the same tag, but in separate entries. Adding the card's own entry again
    // does nothing, and neither does removing the other record's entry, which this card never
    // received.
    card.SetTagList(card.ca().tagList, true);
    card.SetTagList(other.ca().tagList, false);
    EXPECT_EQ(table.TakeNotes(), "");
    card.SetTagList(other.ca().tagList, true);
    EXPECT_EQ(table.TakeNotes(), "[SyncCardTag X]");
    // Two entries count as two tags, but details are keyed by the shown name, so Swift appears
    // once.
    EXPECT_EQ(card.TagList().size(), 2u);
    EXPECT_EQ(card.GetTagDetail().Size(), 1u);
    EXPECT_EQ(card.GetTagDetail().Get("Swift"), "fast");
}

TEST(CardInstance, ChangeIsAnnouncedByPlaceAndUndoneByAUseUnlessItChangesTheOrigin) {
    CardTable table;
    const std::int32_t next = table.NamedSkill("B", Format("discardBuffId={0}", table.Notes("discard")));
    CardProperty& card = table.Put(Hand, "A");
    card.AddCostSN(10000, true);
    // The last argument says whether the origin changes. With false, the discard below turns the
    // card back into A; B's discard buff still runs after that.
    card.ChangeCard(next, *table.hero, true, false);
    EXPECT_EQ(table.TakeNotes(), "[ChangeCardHand B] InHand:B LeftHand:A Changed:B");
    card.card()->Discard({});
    EXPECT_EQ(table.TakeNotes(), "[HandToGrave B] Discarded LeftHand:B InGrave:B Copied:B Changed:A discard");
    EXPECT_EQ(card.PriceSN(), 0);

    CardProperty& leader = table.Lead({});
    // Changed with true, the leader stays B after a use.
    leader.ChangeCard(next, *table.hero, false, true);
    EXPECT_EQ(table.TakeNotes(), "[ChangeLeaderCard B] Changed:B");
    table.Use(leader);
    EXPECT_EQ(leader.GetCardName(), "B");
}

TEST(CardInstance, DescriptionShowsItsLevelWithoutChangingTheOwner) {
    CardTable table;
    const std::int32_t skill = table.NamedSkill("X");
    // There is one skillParamList entry per level: A is 1 at level 1 and 2.5 at level 2. The text
    // must use the card's level without storing it on the owner, whose A stays at 10000.
    table.Set(skill,
              "description='deals #r' desParamList=[param=A] skillParamList=[skillRateA_SN=1; skillRateA_SN=2.5]");
    CardProperty& card = table.Put(Hand, skill);
    card.SetCardLv(2);
    EXPECT_THAT(card.GetCardDes(), testing::HasSubstr("2.5"));
    EXPECT_EQ(table.hero->property().GetSkillParam(skill, "A"), 10000) << "as in a replay, where no one reads it";
}

// Marks the first card that enters the hand at index 0 for destruction. The index is tested first,
// so a card entering elsewhere doesn't use up the single shot.
struct DoomOnEntry final : Object {
    void Hear(CardProperty* card) { card->card()->isDestroyAfterInHand = card->handIndexLogical == 0 && isArmed--; }
    int isArmed = 1;
};

TEST(CardInstance, ExchangeGoesOnAfterAChangedCardIsBanishedOnEntry) {
    CardTable table;
    const std::int32_t from = table.NamedSkill("A"), to = table.NamedSkill("B");
    table.Put(Hand, from);
    table.Put(Hand, "C");
    table.Put(Hand, from);
    table.Put(Deck, from);
    DoomOnEntry doom;
    Peers().events->AddListener(Events::GetCardInHand_AnyWay, doom, &DoomOnEntry::Hear);

    // The hand is A C A. The first A becomes B at index 0 and is banished during its own entry
    // event, which shortens the hand in the middle of the exchange. The other A must still be
    // changed. The A in the deck stays, as only the hand was asked for.
    table.cards().ExchangeCard(from, to, Hand, false, false, false, false);
    EXPECT_EQ(table.TakeNotes(),
              "[ChangeCardHand B] InHand:B [HandDestroy B] Exiled:B LeftHand:B LeftHand:A "
              "[ChangeCardHand B] InHand:B LeftHand:A Changed:B");
    EXPECT_EQ(table.Names(table.cards().hand) + table.Names(table.cards().deck), "CBA");

    CardProperty* changed = table.cards().hand.last();
    const std::int32_t third = table.NamedSkill("D");
    // The card is B by its current skill, so a search for A misses it unless the flag asks for the
    // original skill, which the exchange above left alone.
    EXPECT_FALSE(CardSystem::ExchangeCard(changed, from, third, false, false, false));
    EXPECT_TRUE(CardSystem::ExchangeCard(changed, from, third, false, true, false)) << "by its original skill";
}

TEST(CardInstance, ItsBuffsRunOutByThemselvesAndAUseDispelsThem) {
    CardTable table;
    CardProperty& card = table.Put(Hand, "X");
    table.Cast(table.Lasting("CardViewBuffBanDragCard", "bForever=false durationFrame=5"), *table.hero, card);
    EXPECT_THAT(table.RunUntil([&] { return card.card()->IsCanBeUsed(); }), testing::AnyOf(6, 7));

    table.Cast(table.Lasting("CardViewBuffBanDragCard"), *table.hero, card);
    // Fifty steps show that this ban, unlike the first, doesn't end by itself; the use takes it
    // off.
    table.Step(50);
    EXPECT_FALSE(card.card()->IsCanBeUsed());
    table.Use(card);
    table.Step();
    EXPECT_TRUE(card.card()->IsCanBeUsed());
    table.Cast(table.Lasting("CardViewBuffBanDragCard"), *table.hero, *table.hero);
    EXPECT_FALSE(card.card()->IsCanBeUsed());
}

// Writes the state of an instance and its card as one text, so that two states compare in one
// check. Buffs that ended but are still listed count too. The card needs at least one AI action,
// as the first one's weight is read.
std::string StateOf(CardProperty& instance) {
    Card& card = *instance.card();
    std::string state;
    const auto add = [&](const auto&... values) { ((state += Format("{0} ", values)), ...); };
    add(instance.cardUniqueId, instance.handIndexLogical, instance.state, instance.CardSourceName(),
        instance.isLeaderCard, instance.isBeenDispeled, instance.appearEffectID, instance.resortWeight,
        instance.GetCardLv(), instance.ShownCostSN(), instance.property().propertyDic().Size(),
        instance.pile() == nullptr, instance.buffSystem().GetBuffLink().WithEnded().size(),
        instance.buffSystem().GetCannotBeDispelledBuffLink().WithEnded().size());
    add(card.cardType(), card.TagList().size(), card.GetDestroyEffectId(), card.isLeaderCard, card.isShadowCard,
        card.IsCanBeUsed(), card.isDestroyAfterInHand, card.isTemporyDestroyAfterInHand, card.temporaryViewDestroyDelay,
        card.temporaryViewHideDelay, card.RoleResPath, card.target.Get() == nullptr, card.targetXSN, card.targetZSN,
        card.targetUniqueId, card.targetList().size(), card.aiActionList.size(), card.aiActionList[0].action->weight);
    return state;
}

TEST(CardInstance, ReusedCardIsLikeAFreshOne) {
    CardTable table;
    const std::int32_t skill =
        table.NamedSkill("X", Format("cost_SN=1 cardAIActionList=[actionId={0}]", table.Row("CardAIActionUseCard")));
    CardProperty& instance = table.New(skill);
    Card& card = *instance.card();
    const std::string fresh = StateOf(instance);

    // From here to the recycling, values are moved away from their fresh state, so that one that
    // survives shows up in the comparison. A new stateful field belongs both here and in StateOf.
    table.cards().DealNewCard(instance, Hand, true, false);
    instance.SetFakeCard(Peers().cardFactory->ProduceCard(
        table.NamedSkill("F", Format("cost_SN=4 cardType=SelfDestruction tagList=[{0}]", table.Row("Tag"))), nullptr));
    instance.Use(table.foe, 1, 2, "id", true);
    instance.SetCardLv(3);
    instance.AddCostSN(10000, false);
    instance.lockCostSN = instance.appearEffectID = instance.resortWeight = 5;
    instance.isBeenDispeled = true;
    const std::int32_t lock = table.Lasting("CardBuffLockCost", "lockCost_SN=9 cantBeDispelled=true");
    table.Cast(lock, *table.hero, instance);
    card.isLeaderCard = card.isShadowCard = card.isMixMaterial = true;
    card.isDestroyAfterInHand = card.isTemporyDestroyAfterInHand = true;
    card.temporaryViewDestroyDelay = card.temporaryViewHideDelay = card.aiActionList[0].action->weight = 5;
    card.RoleResPath = "other";
    card.SetDestroyEffectId(5);
    card.SetTargetList(table.foe);
    table.cards().SetLeaderCard(instance);
    instance.Recycle();
    EXPECT_EQ(table.cards().leaderCard, nullptr);
    EXPECT_EQ(instance.GetTeamNO(), -1);
    // A recycled instance must refuse buffs, or they could turn up on the next card made from it.
    EXPECT_EQ(table.Cast(lock, *table.hero, instance), branch::stop);
    table.Step();

    CardProperty* reused = &table.New(skill);
    // The Card and its CardProperty are reused separately, so the old Card may now sit in another
    // instance. The loop below makes cards until the old instance is back as well.
    ASSERT_EQ(reused->card(), &card);
    EXPECT_EQ(StateOf(*reused), fresh);
    while (instance.isRecycled) reused = &table.New(skill);
    EXPECT_EQ(StateOf(instance), fresh);
}

}  // namespace
}  // namespace rail::battle
