/*
 * Plays battles with random teams, extra cards and taps, then plays their replays back and demands
 * the same digest in each step. StartRandomBattle and PlayAtRandom fill `live`, the replay is
 * serialized, and PlayBack fills `playback` from it. The second test also writes random rows for
 * the buffs and starts them through `withEachStart`, which runs in both battles. There Leftovers
 * takes the live battle apart and lists products that nobody gave back, so the replay has to be
 * serialized before it. The random choices derive from the seed of the test run.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <random>

#include "battle/actions/action_data.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/cards/card_system.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit_manager.h"
#include "battle/weather/weather_manager.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "data/manager/factory_data.h"
#include "records/card_ca.h"
#include "tests/battle/determinism/battle_digest.h"
#include "tests/battle/determinism/random_buffs.h"
#include "tests/battle/sample_battle.h"
#include "tests/damage.h"

namespace rail::battle {
namespace {

// A random team, and a player who taps at random: at any time, on any card, aiming anywhere.
class RandomBattleFuzz : public testing::Test, public SampleBattle {
protected:
    // The team gets a few extra cards of those skills.
    void StartRandomBattle(const Ids& skills) {
        const std::vector<UnitInfo> crew = Crew();
        std::vector<UnitInfo> team;
        for (int count = Between(1, 5); count > 0; --count) {
            // Drawn with replacement, so the same role may join the team more than once.
            UnitInfo& role = team.emplace_back(AnyOf(crew));
            role.lv = Between(1, 60);
            for (std::int32_t* level : {&role.skill1Lv, &role.skill2Lv, &role.skill3Lv}) *level = Between(1, 3);
            for (std::int32_t* copies : {&role.card1Num, &role.card2Num}) *copies = Between(-1, 4);
        }
        // The upper half of the generator's range turns into negative seeds.
        setup.randomSeed = static_cast<std::int32_t>(_random());
        // It refers to the local `team` and to `skills`, so it may run only during the Start
        // below. PlayBack puts its own function in its place before the next battle begins.
        beforeLoading = [&] {
            replays().SetExtraCards(RandomExtraCards(team, skills));
            live.Start();
            if (withEachStart) withEachStart();
        };
        Start(setup, team);
    }

    // A battle that takes more steps, or whose buffs keep multiplying, is compared so far.
    void PlayAtRandom(std::size_t longest) {
        for (int turn = 0; turn < 4000 && !IsOver() && live.StepCount() < longest; ++turn) {
            if (Peers().buffFactory->productList().count > 1000) return;
            // The live battle changes its speed all the time and the playback runs at 1, so the
            // comparison also shows that speed has no influence on the steps.
            GameSetting::Instance().processSpeed = Between(1, 4);
            Step(Between(0, 6));
            ASSERT_EQ(MisplacedCards(), "");
            // The step may have ended the battle, and a tap needs a running one.
            if (!IsOver()) Tap();
        }
    }

    // Names the cards of the player whose state, place or owner contradicts the pile that they lie in.
    static std::string MisplacedCards() {
        using enum Enum_Cards::CardViewState;
        if (IsOver()) return "";
        std::string names;
        const auto check = [&](const CardPile& pile, std::initializer_list<Enum_Cards::CardViewState> states) {
            std::int32_t index = 0;
            for (const CardProperty* card = pile.first(); card != nullptr; card = card->next()) {
                // The pile is walked along its links and also asked by index, so a card whose link
                // and index disagree is reported too. The index in the hand is checked only for
                // cards in the state InHand.
                const bool isInPlace = pile.At(index) == card && card->card()->cardProperty == card &&
                                       card->teamData() == &team() && std::ranges::count(states, card->state) > 0 &&
                                       (card->state != InHand || card->handIndexLogical == index);
                if (!isInPlace)
                    names += Format("{0} at {1} in the state {2}\n", card->GetCardName(), index, card->state);
                ++index;
            }
        };
        check(team().cardSystem().hand, {InHand});
        check(team().cardSystem().deck, {InDeck});
        check(team().cardSystem().graveyard, {InGrave, WaitToGrave});
        return names;
    }

    // With `isPoolless` every product is a new one, so what a pooled one has kept from its last use shows.
    void PlayBack(const std::string& replayInfo, bool isPoolless) {
        GameSetting::Instance().processSpeed = 1;
        beforeLoading = [&] {
            playback.Start();
            if (withEachStart) withEachStart();
        };
        StartPlayback(replayInfo);
        RunUntil([&] {
            if (isPoolless) EmptyPools();
            // The live battle may have been cut off at its limit, so the playback stops after as
            // many steps and doesn't run on beyond the record.
            return IsOver() || playback.StepCount() >= live.StepCount();
        });
    }

    // Ends the battle through those who own products, and names the products that had no owner.
    static std::string Leftovers() {
        CBus& bus = CBus::Instance();
        // Products already due to be recycled go first, or they would be listed as leftovers.
        OEF::Instance().RecycleProducts();
        std::string names;
        // Checked while the battle still stands, because IsCarried searches the buff lists of the
        // living targets.
        for (Product* product : Peers().buffFactory->productList()) {
            if (!product->isRecycled && !IsCarried(static_cast<BuffBase&>(*product)))
                names += product->ca().DebugName().Str();
        }
        // Collected before the clearing below, while the action data still lead to their cards.
        // The set holds addresses for comparison and owns nothing.
        std::set<const Product*> clones;  // which an action leaves to the pools when the battle ends
        for (const Product* product : Peers().snapshotFactory->productList()) {
            const auto* data = product->isRecycled ? nullptr : dynamic_cast<const ActionData*>(product);
            if (data == nullptr) continue;
            for (const Card* card : {data->card, data->sourceCard()}) {
                if (card != nullptr) clones.insert({card, card->cardProperty, card->cardProperty->fakeCard()});
            }
        }
        bus.IsClearing = true;
        Peers().buffFactory->ClearProducts();
        Peers().weather->Clear();
        control().Clear();
        for (FactoryBase* owners :
             {Peers().weatherFactory, Peers().bulletFactory, Peers().unitFactory, Peers().actionFactory})
            owners->ClearProducts();
        bus.IsClearing = false;
        // The owners have let go of their products by now, so whatever is still in use here and is
        // no known clone had no owner.
        for (const char* factory : {"CardFactory", "SnapshotFactory"}) {
            for (const Product* product : bus.GetFactory(factory)->productList()) {
                if (!product->isRecycled && !clones.contains(product)) names += product->ca().DebugName().Str();
            }
        }
        return names;
    }
    static bool IsCarried(BuffBase& buff) {
        if (buff.target() == nullptr) return false;
        const BuffSystem& carried = buff.target()->buffSystem();
        for (const BuffLink<> link : {carried.GetBuffLink(), carried.GetCannotBeDispelledBuffLink()}) {
            // Ended buffs count as carried as long as they are listed, since the list still gives
            // them back.
            for (const BuffSustain& listed : link.WithEnded()) {
                if (&listed == &buff) return true;
            }
        }
        return false;
    }

    BattleDigest live, playback;
    std::function<void()> withEachStart;

private:
    int Between(int least, int most) {
        // Both ends are included: for -1 and 4 the remainder of 6 is 0 to 5, which gives -1 to 4.
        // Unlike std::uniform_int_distribution, a remainder yields the same number from a seed
        // with every standard library.
        return least + static_cast<int>(_random() % static_cast<unsigned>(most - least + 1));
    }
    template <class T>
    T AnyOf(const std::vector<T>& items) {
        // The list must not be empty, as the remainder would then divide by zero.
        return items[_random() % items.size()];
    }

    std::string RandomExtraCards(const std::vector<UnitInfo>& team, const Ids& skills) {
        std::string cards;
        for (int count = Between(0, 4); count > 0; --count) {
            const std::int32_t skill = AnyOf(skills);
            // One card in four gets -1 in place of a role of the team.
            const std::int32_t owner = Between(0, 3) == 0 ? -1 : AnyOf(team).id;
            cards += Format("{0},{1},{2}|", skill, Between(1, 3), owner);
        }
        return cards;
    }

    void Tap() {
        // An open panel is answered before anything else. The exchange clears the flag in the same
        // go, so each opening is answered once, and the found panel is closed even if its list is
        // empty.
        if (std::exchange(control().isOpenCardChoosePanel, false))
            team().AddOperation(-1, 0, 0, "", false, Between(0, 2));
        const CardProperty* found = team().cardSystem().cardFoundList.first();
        if (std::exchange(control().isOpenCardFoundPanel, false) && found != nullptr) {
            team().AddOperation(-1, 0, 0, "", false, found->card()->ca().id);
        }
        // Seven of the 40 numbers have a case of their own. The other 33 drop a card one time in
        // four, which makes about a fifth of all taps.
        switch (Between(0, 39)) {
            case 0: return control().SetCardAIActive(!control().isUseCardAI());
            case 1: return control().CardMouseDown();
            case 2:
            case 3: return control().SetBulletTimeActive(false);
            case 4: return team().DiscardAllCards();
            case 5: return DropCard(CardSystem::leaderCardLogicalIndex);
            case 6:
                control().Pause(true);
                Step(2);
                return control().Pause(false);
            default:
                if (Between(0, 3) == 0) DropCard(Between(0, 7));
        }
    }

    void DropCard(std::int32_t index) {
        const UnitList& units = Peers().units->GetUnitList(Between(1, 2));
        if (units.empty()) return;
        const Unit& near = *AnyOf(units);
        // Half of the drops land within 3 units of the chosen unit and the other half within 3
        // units of the middle, wherever that unit stands.
        const std::int64_t x_SN = Between(-30000, 30000) + near.x_SN * Between(0, 1);
        team().AddOperation(index, x_SN, near.z_SN, Between(0, 1) == 0 ? String("") : near.uniqueId(), false, -1);
    }

    std::mt19937 _random{rail::Damage::Seed()};
};

TEST_F(RandomBattleFuzz, PlaybackRepeatsTheLiveBattle) {
    Ids skills;
    for (const auto& [id, row] : CBus::Instance().GetFactory("SkillFactory")->GetFactoryData()->dataDic)
        skills.push_back(id);
    for (int battle = 0; battle < 10; ++battle) {
        StartRandomBattle(skills);
        PlayAtRandom(4000);
        const std::string replayInfo = replays().replay.Serialize();
        SCOPED_TRACE(replayInfo);
        // Every second playback runs without pools, so both ways are covered.
        PlayBack(replayInfo, battle % 2 == 1);
        ASSERT_EQ(live.Difference(playback), "");
        ASSERT_EQ(errors, "");
    }
}

// Such tables are full of mistakes, which must be reported alike in both battles. Nothing may throw.
TEST_F(RandomBattleFuzz, EveryKindOfBuffStartsAndPlaysBackAndIsGivenBack) {
    constexpr std::size_t kindsPerBattle = 30;
    std::mt19937 seeds(rail::Damage::Seed());
    const auto names = CBus::Instance().GetFactory("BuffFactory")->ModNames();
    std::vector<std::string> kinds;
    for (const String& name : names) kinds.push_back(name.Str());
    RandomRows rows(*this, static_cast<std::uint32_t>(seeds()));
    BuffRain rain;
    CBus::Instance().GetFactory("SnapshotFactory")->isUseProductList = true;  // for `Leftovers`

    for (int battle = 0; rain.startedKinds.size() < kinds.size(); ++battle) {
        std::ranges::shuffle(kinds, seeds);
        // Kinds that have not started yet move to the front, and Write takes the first 30. With 5
        // missing, the battle gets those 5 and 25 others. It also makes kinds[0] in the message
        // below one that is still missing.
        std::stable_partition(kinds.begin(), kinds.end(),
                              [&](const std::string& kind) { return !rain.startedKinds.contains(kind); });
        ASSERT_LT(battle, 50) << kinds[0] << " never starts";
        End();
        rows.Write({kinds.begin(), kinds.begin() + kindsPerBattle});
        // The seed is drawn once, when the lambda is made, so the live battle and its playback get
        // the same rain of buffs.
        withEachStart = [&, seed = static_cast<std::uint32_t>(seeds())] {
            rain.Start(rows.Written("BuffFactory"), seed);
        };
        SCOPED_TRACE(Format("battle {0}", battle));

        StartRandomBattle(rows.Written("SkillFactory"));
        PlayAtRandom(500);
        const std::string replayInfo = replays().replay.Serialize();
        EXPECT_EQ(Leftovers(), "");
        // Taken out and cleared, so that the playback gathers its own list, which must match word
        // for word.
        const std::string mistakes = std::exchange(errors, {});
        PlayBack(replayInfo, battle % 2 == 1);
        ASSERT_EQ(live.Difference(playback), "");
        ASSERT_EQ(std::exchange(errors, {}), mistakes);
    }
}

}  // namespace
}  // namespace rail::battle
