#include <gmock/gmock.h>

#include <random>

#include "battle/cards/card_system.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit_manager.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "data/manager/factory_data.h"
#include "tests/battle/determinism/battle_digest.h"
#include "tests/battle/sample_battle.h"
#include "tests/damage.h"

namespace rail::battle {
namespace {

// A random team, and a player who taps at random: at any time, on any card, aiming anywhere.
class RandomBattleFuzz : public testing::Test, public SampleBattle {
protected:
    static constexpr std::size_t longest = 4000;  // steps; a battle that lasts longer is compared so far

    void StartRandomBattle() {
        const std::vector<UnitInfo> crew = Crew();
        std::vector<UnitInfo> team;
        for (int count = Between(1, 5); count > 0; --count) {
            UnitInfo& role = team.emplace_back(AnyOf(crew));
            role.lv = Between(1, 60);
            for (std::int32_t* level : {&role.skill1Lv, &role.skill2Lv, &role.skill3Lv}) *level = Between(1, 3);
            for (std::int32_t* copies : {&role.card1Num, &role.card2Num}) *copies = Between(-1, 4);
        }
        setup.randomSeed = static_cast<std::int32_t>(_random());
        beforeLoading = [&] {
            replays().SetExtraCards(RandomExtraCards(team));
            live.Start();
        };
        Start(setup, team);
    }

    void PlayAtRandom() {
        while (!IsOver() && live.StepCount() < longest) {
            GameSetting::Instance().processSpeed = Between(1, 4);
            Step(Between(0, 6));
            if (!IsOver()) Tap();
        }
    }

    // With `isPoolless` every product is a new one, so what a pooled one has kept from its last use shows.
    void PlayBack(const std::string& replayInfo, bool isPoolless) {
        GameSetting::Instance().processSpeed = 1;
        beforeLoading = [&] { playback.Start(); };
        StartPlayback(replayInfo);
        while (!IsOver() && playback.StepCount() < live.StepCount()) {
            if (isPoolless) EmptyPools();
            Step();
        }
    }

    BattleDigest live, playback;

private:
    int Between(int least, int most) {
        return least + static_cast<int>(_random() % static_cast<unsigned>(most - least + 1));
    }
    template <class T>
    T AnyOf(const std::vector<T>& items) {
        return items[_random() % items.size()];
    }

    std::string RandomExtraCards(const std::vector<UnitInfo>& team) {
        Ids skills;
        for (const auto& [id, row] : CBus::Instance().GetFactory("SkillFactory")->GetFactoryData()->dataDic)
            skills.push_back(id);
        std::string cards;
        for (int count = Between(0, 4); count > 0; --count) {
            const std::int32_t skill = AnyOf(skills);
            const std::int32_t owner = Between(0, 3) == 0 ? -1 : AnyOf(team).id;
            cards += Format("{0},{1},{2}|", skill, Between(1, 3), owner);
        }
        return cards;
    }

    void Tap() {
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
        const std::int64_t x_SN = Between(-30000, 30000) + near.x_SN * Between(0, 1);
        team().AddOperation(index, x_SN, near.z_SN, Between(0, 1) == 0 ? String("") : near.uniqueId(), false, -1);
    }

    std::mt19937 _random{rail::Damage::Seed()};
};

TEST_F(RandomBattleFuzz, PlaybackRepeatsTheLiveBattle) {
    for (int battle = 0; battle < 10; ++battle) {
        StartRandomBattle();
        PlayAtRandom();
        const std::string replayInfo = replays().replay.Serialize();
        SCOPED_TRACE(replayInfo);
        PlayBack(replayInfo, battle % 2 == 1);
        ASSERT_EQ(live.Difference(playback), "");
        ASSERT_EQ(errors, "");
    }
}

}  // namespace
}  // namespace rail::battle
