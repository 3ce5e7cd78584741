// The widgets here bind to nodes that they make themselves, so they log errors.

#include "battle/events.h"
#include "battle/teams/team_data.h"
#include "battle/view/info/counters.h"
#include "battle/view/info/level_displays.h"
#include "battle/view/info/player_buff.h"
#include "battle/view/info/weather_widgets.h"
#include "core/events/event_manager.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text/label.h"
#include "tests/battle/view/staged_test.h"

namespace rail::battle {
namespace {

// The node exists before the constructor body runs, because default member initializers come
// first, so the body can already add a RectTransform to it.
class BattleWidgets : public StagedTest {
protected:
    BattleWidgets() { node.AddComponent<engine::RectTransform>(); }

    std::string TextAt(std::string_view path) const {
        return Part<engine::Label>(node.GetTransform(), path).Text().Str();
    }
    // The widgets passed here are local objects, so the test has to call their Update itself, once
    // before each turn of Frames.
    template <class Widget>
    void Run(Widget& widget, int frames) {
        for (int i = 0; i < frames; ++i) {
            widget.Update();
            Frames();
        }
    }

    engine::GameObject& node = engine::GameObject::Create("Widget");
};

// Each hit is followed by 20 updates against a duration of 30, so a count outlasts one quiet spell
// but not two. Card 1 shows 7, then 7 + 5 = 12 as sprites 1 and 2, and card 2 starts afresh at 3.
TEST_F(BattleWidgets, TheDamageCountAddsUpOneUseOfACardAndGoesWhenItIsQuiet) {
    Config("damageCountDurarion=30");
    DamageCount count(node);
    const auto hit = [&](std::int32_t points, std::int32_t cardId, const char* use, bool isDot) {
        Peers().events->Broadcast(Events::Record_CutIn_Damage, points, cardId, String(use), isDot);
        Run(count, 20);
        // The text is read only while the node is active, so text left over from an earlier count
        // can't pass for a live one.
        return node.IsActiveSelf() ? TextAt("Group/NumBox/Nums") : "hidden";
    };
    EXPECT_EQ(hit(9, -1, "a", false), "hidden") << "a normal attack";
    EXPECT_EQ(hit(7, 1, "a", false), "<sprite=7>");
    EXPECT_EQ(hit(5, 1, "a", true), "<sprite=1><sprite=2>");
    EXPECT_EQ(hit(3, 2, "b", false), "<sprite=3>");
    // By the end of this hit 20 + 20 = 40 updates have passed since card 2's hit, more than the 30
    // that a count lasts.
    EXPECT_EQ(hit(5, 1, "a", true), "hidden") << "an older card's burning neither counts nor keeps it up";
    // The same hit counts now that nothing is on show: it begins a new count at 5 and adds nothing
    // to the 3 that went before.
    EXPECT_EQ(hit(5, 1, "a", true), "<sprite=5>");
    count.Destroy();
}

TEST_F(BattleWidgets, BuffCountsTakeTheFirstFreeSlotAndReuseTheirBanners) {
    Ids buffs;
    std::string list;
    for (const char* name : {"Burn", "Frost", "Shock"}) {
        buffs.push_back(Row("BuffMarkTarget", "bForever=true"));
        list += Format("buffId={0} tagId={1};", buffs.back(), Row("标签", "tagName={0}", name));
    }
    Config("buffCountDuration=30 buffCountYInterval=50 buffCountList=[{0}]", list);
    // This part is made before the widget adds banners, so it is child 0 and the banners are
    // children 1 and 2.
    RequirePart<engine::RectTransform>(node.GetTransform(), "BuffComboCount");
    BuffCountMain counts(node);
    // Reads a banner as one string of name, number and height. Adding 0.0f turns a negative zero
    // into 0, which would otherwise print with a minus sign.
    const auto banner = [&](int child) {
        const engine::Transform& at = node.GetTransform().GetChild(child);
        return Format("{0}{1} at {2}", Part<engine::Label>(at, "Img_Back/Group/LeftBox/Txt/Txt_BuffName").Text(),
                      Part<engine::Label>(at, "Img_Back/Group/RightBox/Nums").Text(),
                      at.GetComponent<engine::RectTransform>()->AnchoredPosition().y + 0.0f);
    };
    Cast(buffs[0], *hero, *foe);
    // This cast has the foe first and must not count: Frost still gets the second slot below, and
    // Shock later starts at 1, not 2.
    Cast(buffs[2], *foe, *hero);
    Run(counts, 25);
    Cast(buffs[1], *hero, *foe);
    Cast(buffs[1], *hero, *hero);
    Run(counts, 15);
    // Burn has now gone 25 + 15 = 40 updates without a cast, past its 30, while Frost has both of
    // its casts and stays one interval of 50 below the top.
    EXPECT_EQ(banner(2), "Frost x<sprite=2> at -50");
    Cast(buffs[2], *hero, *foe);
    Run(counts, 12);
    // Shock moves into the slot that Burn left at height 0 instead of a third one at -100, and it
    // reuses Burn's object, so the child count stays at 3.
    EXPECT_EQ(banner(1), "Shock x<sprite=1> at 0");
    EXPECT_EQ(node.GetTransform().ChildCount(), 3);
    counts.Destroy();
}

TEST_F(BattleWidgets, TheClockCountsUpOrDownAndTheWaveStopsAtItsMaximum) {
    TimerAndWave display;
    display.Init(node.GetTransform());
    const auto show = [&](std::int32_t frames, std::int32_t wave) {
        display.SetTime(frames);
        display.SetWave(wave);
        return TextAt("Countdown") + ' ' + TextAt("Img_Wave/Txt_Wave");
    };
    // At 60 frames a second this is 65.5 seconds, and the half second is dropped.
    EXPECT_EQ(show(65 * 60 + 30, 4), "01:05 4");
    display.SetTimeMax(90 * 60);
    display.SetWaveMax(3);
    // With a maximum the clock shows what is left: 5400 - 3930 = 1470 frames, or 24.5 seconds.
    // Wave 4 is held at the maximum of 3.
    EXPECT_EQ(show(65 * 60 + 30, 4), "00:24 3/3");
    // A time beyond the maximum stops at zero and does not turn negative.
    EXPECT_EQ(show(100 * 60, 2), "00:00 2/3");
}

TEST_F(BattleWidgets, AnEnvironmentsIconStaysUntilTheLastOfItsKindEnds) {
    BattleUIEnvironment display;
    display.Init(node.GetTransform());
    const std::int32_t fire = Row("EnvironmentBase", "isTipTrigger=true environName=Fire");
    const std::int32_t smoke = Row("EnvironmentBase", "isTipTrigger=true environName=Smoke");
    const engine::Transform& icons = Part(node.GetTransform(), "Group_Icon/IconList");
    // Counts the icons that are really visible, since an icon that has ended stays in the list as
    // a hidden child.
    const auto iconsAfter = [&](std::int32_t id, bool isAdded) {
        Peers().events->Broadcast(Events::OnEnvTrigger, id, isAdded);
        int count = 0;
        for (int i = 0; i < icons.ChildCount(); ++i) count += icons.GetChild(i).Owner().IsActiveInHierarchy();
        return count;
    };
    EXPECT_EQ(iconsAfter(Row("EnvironmentBase", "isTipTrigger=false"), true), 0);
    // An end without a start leaves no debt behind: the single start of smoke further down still
    // shows its icon.
    EXPECT_EQ(iconsAfter(smoke, false), 0);
    EXPECT_EQ(iconsAfter(fire, true), 1);
    EXPECT_EQ(iconsAfter(fire, true), 1);
    // Fire started twice, so the first end only lowers its count from 2 to 1 and the icon stays.
    EXPECT_EQ(iconsAfter(fire, false), 1);
    EXPECT_EQ(iconsAfter(fire, false), 0);
    EXPECT_EQ(iconsAfter(smoke, true), 1);
    EXPECT_EQ(icons.ChildCount(), 1) << "it took over the first one's icon";
    display.Destroy();
}

TEST_F(BattleWidgets, TheTeamsColoursLightUpWithTheLevelsOfTheirBuffs) {
    const std::int32_t red = Row("BuffSustain", "bForever=true level=3 levelMax=9");
    Config("playerBuffRedID={0}", red);
    auto& colours = node.AddComponent<PlayerBuff>();
    colours.Init();
    Cast(red, *hero, team());
    // The cast alone is not relied on to refresh the display, so the test asks for it. The number
    // is the buff's level of 3, not its levelMax of 9.
    colours.HandleBuffStatus();
    EXPECT_EQ(TextAt("Red/Num"), "3");
    EXPECT_TRUE(Part(colours, "Red/On").Owner().IsActiveSelf());
    EXPECT_FALSE(Part(colours, "Blue/On").Owner().IsActiveSelf());
}

}  // namespace
}  // namespace rail::battle
