/*
 * Checks what the views of units show: place, animation, tint, health bar, boss display and
 * badges. Most tests dress a unit of the staged duel in a view from a table row, change the unit
 * through the battle, and read the result from the nodes and renderers. Frames moves battle and
 * engine together; Step leaves the engine still, which is how tests tell work done per step from
 * work done per frame. Views are pooled, so some tests look for traces of an earlier unit.
 */
#include "battle/view/info/battle_tag.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sprite_renderer.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/view/staged_test.h"

namespace rail::battle {
namespace {

class UnitViews : public StagedTest {
protected:
    static const engine::TrackEntry& TrackOf(const UnitView& view) {
        return *view.Figure()->GetComponent<engine::SkeletonAnimation>()->player.Tracks().Current(0);
    }
    static float FillOf(const UnitView& view, std::string_view path) {
        // A bar is filled by stretching it along x, so its scale is the share shown.
        return Part(*view.hpBar(), path).LocalScale().x;
    }

    // It binds to nodes that it makes itself, so it logs errors.
    BossStatus& AddBossDisplay() {
        engine::GameObject& object = engine::GameObject::Create("BossStatus");
        object.AddComponent<engine::RectTransform>();
        // Starts hidden, so a test that finds it shown knows that a boss did it.
        object.SetActive(false);
        return *Peers().screen->bossStatusList.emplace_back(&object.AddComponent<BossStatus>());
    }
};

TEST_F(UnitViews, StandWhereTheirUnitStandsAndFillInTheStepsOfBulletTime) {
    Set(foe->ca().id, "hitPointX_SN=0.5 hitPointY_SN=1");
    const UnitView& view = Dress(*foe, "hpBarOffsetY=2");
    Frames();
    EXPECT_THAT(view.GetTransform().Position(), IsAt(5, 0, -3)) << "it pivots on its hit point, but isn't moved by it";
    EXPECT_LT(view.GetTransform().LossyScale().x, 0);
    // The foe is mirrored, so the hit point's 0.5 counts to the left: 5 - 0.5 = 4.5. The height of
    // 2 is hpBarOffsetY.
    EXPECT_THAT(view.hpBar()->GetTransform().Position(), IsAt(4.5, 2, -3));

    const UnitView& runner = Dress(*hero);
    const std::int32_t walk = Row("UnitState", "actionLevel=Move isLoop=true totalFrame=30 speed_SN=0.06");
    const std::int32_t move = Row("UnitAction", "actionLevel=Move stateIdList=[{0}]", walk);
    hero->ChangeAction(*FindCA<UnitActionCA>(*Peers().actionFactory, move), nullptr, Metres(4, 0), true);
    control().SetBulletTimeActive(true);
    // Gets the walk and the slow motion under way before the measuring starts.
    Step(14);
    for (int step = 0; step < 8; ++step) {
        const float before = runner.GetPosition().x;
        Step();
        // The walk's 0.06 appears as 0.01 a step, a sixth of it. Equal shares over eight steps
        // mean that the view glides and doesn't wait and then jump.
        EXPECT_NEAR(runner.GetPosition().x - before, 0.01, 1e-4) << step;
    }
}

TEST_F(UnitViews, AnimateAtThePaceOfTheActionAndStandStillWhileFrozen) {
    const UnitView& view = Dress(*hero);
    Play(Skill("aniName=attack totalFrame=90 scaleRateSN=2"));
    Frames(6);
    EXPECT_EQ(TrackOf(view).motion->name, "attack");
    const float before = TrackOf(view).time;
    Step(3);
    EXPECT_EQ(TrackOf(view).time, before) << "the skeleton is posed once a frame, not once a step";
    Frames();
    // The frame makes up for all the steps since the last one: three from Step and one of its own,
    // each 2/60 of a second at double rate.
    EXPECT_NEAR(TrackOf(view).time - before, 4 * 2 / 60.0, 1e-3);

    Cast(Row("BuffFreeze", "bForever=true"), *foe, *hero);
    const float frozen = TrackOf(view).time;
    Frames(5);
    EXPECT_EQ(TrackOf(view).time, frozen);
}

TEST_F(UnitViews, ANewViewGoesOnWithTheActionUnderWay) {
    Dress(*hero);
    Play(Skill("aniName=attack totalFrame=90"));
    Frames(6);
    // Replaces a view in the middle of the attack. Nothing plays the action again, so the new view
    // has to take it from the unit.
    const UnitView& spine = Dress(*hero);
    Frames(2);
    EXPECT_EQ(TrackOf(spine).motion->name, "attack");
    const auto& model = dynamic_cast<UnitViewModel&>(*hero->ChangeView(Row("3D", "resUrl=Figures/Porter")));
    Frames(2);
    EXPECT_TRUE(model.animator()->CurrentState().IsName("attack"));
}

TEST_F(UnitViews, AModelMovesAndIsTintedAsItsUnitSays) {
    auto& view = dynamic_cast<UnitViewModel&>(
        *hero->ChangeView(Row("3D", "resUrl=Figures/Porter useSpecialBeHitColor=true r=0 g=255 b=0 a=255")));
    const auto secondsPlayed = [&view] {
        const engine::Animator::StateInfo playing = view.animator()->CurrentState();
        // normalizedTime counts in lengths of the clip, so the product is in seconds.
        return playing.normalizedTime * playing.Length();
    };
    Play(Skill("aniName=attack totalFrame=90 scaleRateSN=2"));
    Frames(6);
    EXPECT_TRUE(view.animator()->CurrentState().IsName("attack"));
    const float before = secondsPlayed();
    Frames(3);
    EXPECT_NEAR(secondsPlayed() - before, 3 * 2 / 60.0, 1e-3);
    control().Pause(true);
    Frames(5);
    // The same value as before the five frames, so the pause holds the animator too.
    EXPECT_NEAR(secondsPlayed() - before, 3 * 2 / 60.0, 1e-3);

    const auto* body = view.GetTransform().Owner().GetComponentsInChildren<engine::SkinnedMeshRenderer>().at(0);
    const auto tint = [&] {
        // The tint reaches the renderer during a frame, so one has to pass before it is read.
        Frames();
        return body->GetPropertyBlock().GetColor("_MainColor");
    };
    EXPECT_EQ(tint(), engine::Color::white);
    hero->ChangeViewStatus(ViewStatus::GetHit);
    // The row's channels run from 0 to 255, so g=255 becomes 1.
    EXPECT_EQ(tint(), engine::Color(0, 1, 0, 1));
    EXPECT_EQ(errors, "");
}

TEST_F(UnitViews, NameMissingAssetsOnceAndGoOn) {
    Dress(*foe, "resDir=Figures/Nobody");
    Dress(*hero);
    const std::int32_t dance = Skill("aniName=dance totalFrame=2");
    // Plays it twice, because the second try must not log the name again.
    for (int i = 0; i < 2; ++i) {
        Play(dance);
        Frames(5);
    }
    EXPECT_THAT(errors, testing::HasSubstr("resDir: \"Figures/Nobody\" was not found"));
    const std::size_t first = errors.find("aniName: \"dance\"");
    EXPECT_NE(first, std::string::npos);
    // The first and the last place are the same, so there is one mention.
    EXPECT_EQ(errors.rfind("aniName: \"dance\""), first);
}

TEST_F(UnitViews, TakeTheTintOfTheirStatusBeforeThatOfABuff) {
    const UnitView& view = Dress(*foe, "useSpecialBeHitColor=true r=0 g=255 b=0 a=255");
    const auto tint = [&] {
        Frames();
        return view.Figure()->GetComponent<engine::MeshRenderer>()->GetPropertyBlock().GetColor("_Black");
    };
    // Black with no alpha adds nothing, which is the state without a tint.
    EXPECT_EQ(tint(), engine::Color(0, 0, 0, 0));
    Cast(Row("BuffChangeUnitColor", "bForever=true r=255 g=0 b=0 aNormalize=1"), *hero, *foe);
    EXPECT_EQ(tint(), engine::Color(1, 0, 0, 1));
    foe->ChangeViewStatus(ViewStatus::GetHit);
    // The buff lasts forever and is still on the foe, so its red has to give way to the green of
    // the hit.
    EXPECT_EQ(tint().r, 0);
    EXPECT_GT(tint().g, 0);
}

TEST_F(UnitViews, TheHealthBarShowsWhileHurtWithATrailAndRoomForTheShield) {
    const UnitView& view = Dress(*hero);
    const engine::GameObject& bar = view.hpBar()->Owner();
    Frames();
    EXPECT_FALSE(bar.IsActiveSelf());

    // 600 points fill 0.6 of the bar, so full health is 1000.
    SetHp(*hero, 600);
    Frames(20);
    EXPECT_TRUE(bar.IsActiveSelf());
    EXPECT_EQ(Part<engine::SpriteRenderer>(*view.hpBar(), "Hp/Bar").color, GameSetting::Instance().hpBarColorAlly);
    EXPECT_FLOAT_EQ(FillOf(view, "Hp/Bar"), 0.6f);
    // The trail sets out from 1 and is on its way to 0.6 after 20 frames. The margins leave out
    // both ends, so neither a jump nor a standstill passes.
    EXPECT_THAT(FillOf(view, "Hp/Tween"), testing::AllOf(testing::Gt(0.61f), testing::Lt(0.99f)));
    Frames(45);
    EXPECT_FLOAT_EQ(FillOf(view, "Hp/Tween"), 0.6f);

    Cast(Row("BuffShield", "bForever=true source=Atk skillRateFactorSN=90"), *hero, *hero);
    ASSERT_FLOAT_EQ(hero->CountShieldPercent(), 0.9f);
    Frames();
    // Health of 0.6 and a shield of 0.9 make 1.5, more than a full bar, so both are divided by it:
    // 0.6 / 1.5 = 0.4 and 0.9 / 1.5 = 0.6. The shield begins at 0.4, where the health ends.
    EXPECT_FLOAT_EQ(FillOf(view, "Hp/Bar"), 0.4f);
    EXPECT_FLOAT_EQ(FillOf(view, "Shield/Bar"), 0.6f);
    EXPECT_THAT(Part(*view.hpBar(), "Shield").LocalPosition(), IsAt(0.4, 0, 0));

    Kill(*hero);
    Frames();
    EXPECT_FALSE(bar.IsActiveSelf());
}

TEST_F(UnitViews, APatchMayGiveTheHealthBarItsFullWidthBesideTheShareThatCantBeHealed) {
    const UnitView& view = Dress(*hero);
    const auto fillWithBan = [&] {
        view.hpBar()->SetBanHealPercent(0.2f, true, false);
        return FillOf(view, "Hp/Bar");
    };
    // The share that can't be healed takes 0.2 of the width and leaves 0.8.
    EXPECT_FLOAT_EQ(fillWithBan(), 0.8f);
    BDHUManager::Instance()->RegisterCSharpPatchs(
        "HpBar", "BeforeHpShieldHandler_CountBanHeal",
        [](Object*, const Value&) { BDHUManager::Instance()->SetBreakFlag(); });
    EXPECT_FLOAT_EQ(fillWithBan(), 1);
    // The patches belong to a global manager and would otherwise reach later tests.
    BDHUManager::Instance()->Clear();
    EXPECT_FLOAT_EQ(fillWithBan(), 0.8f);
}

TEST_F(UnitViews, AReusedViewKeepsNothingOfItsLastUnit) {
    const std::int32_t id = Row("Spine", "resDir=Figures/Fighters/Guard");
    auto& view = dynamic_cast<UnitView&>(*hero->ChangeView(id));
    SetHp(*hero, 300);
    // Health, scale and shaking are all left changed when the view is given back.
    view.SetScaleSN(30000, false);
    view.ShakeView(2);
    Frames(2);
    Dress(*hero);
    Frames(2);
    EXPECT_FALSE(view.GetTransform().Owner().IsActiveInHierarchy());

    // The rest proves something only if the pool hands out the very same view.
    ASSERT_EQ(foe->ChangeView(id), &view);
    Frames();
    EXPECT_THAT(view.GetTransform().Position(), IsAt(5, 0, -3));
    EXPECT_THAT(view.GetTransform().LocalScale(), IsAt(1, 1, 1));
    // A trail left over from the last unit would still stand below 1.
    EXPECT_EQ(FillOf(view, "Hp/Tween"), 1);
    EXPECT_EQ(Part<engine::SpriteRenderer>(*view.hpBar(), "Hp/Bar").color, GameSetting::Instance().hpBarColorEnemy);
}

TEST_F(UnitViews, BossesShareTheDisplaysAndTheRestShowTheSmallBar) {
    BossStatus& display = AddBossDisplay();
    // Two layers beside the template, which is why three children are counted later.
    const char* const twoLayers = "subHPList=[imgPath=UI/Battle/Hpbar/Bg; imgPath=UI/Battle/Hpbar/Bg]";
    Config("defaultBossHPTemp={0}", Row("BattleBossHPTempCA", "baseImgPath=UI/Battle/Hpbar/Bar_White {0}", twoLayers));
    const std::int32_t icy = Row("BattleBossHPTempCA", "baseMatPath=Shader/Spine/FrozenMat {0}", twoLayers);
    Unit& first = AddUnit(2, 7, Format("isBoss=true name=Boar bossHpTemp={0}", icy));
    Unit& second = AddUnit(2, 9, "isBoss=true name=Sow");
    // There is one display, and the boss that is dressed first takes it. The second falls back to
    // the small bar over its head.
    EXPECT_EQ(Dress(first).bossStatus(), &display);
    const UnitView& late = Dress(second);
    SetHp(first, 250);
    SetHp(second, 500);
    Frames(2);
    EXPECT_TRUE(display.Owner().IsActiveSelf());
    EXPECT_EQ(Part<engine::Label>(display, "Name/Text").Text(), "Boar");
    EXPECT_FLOAT_EQ(Part<engine::Image>(display, "Hp/Img_Bar").FillAmount(), 0.25f);
    const engine::Transform& layers = Part(display, "Hp/Img_Bar/Group_SubBar");
    ASSERT_EQ(layers.ChildCount(), 3) << "the template and its two copies";
    EXPECT_FLOAT_EQ(layers.GetChild(2).GetComponent<engine::Image>()->FillAmount(), 0.25f);
    EXPECT_FLOAT_EQ(FillOf(late, "Hp/Bar"), 0.5f);

    Kill(first);
    // Time for the display to leave the dead boss and hide.
    Frames(30);
    EXPECT_FALSE(display.Owner().IsActiveSelf());
    // The second boss kept its small bar when the display came free. It takes the display when it
    // is given a new view.
    EXPECT_EQ(Dress(second).bossStatus(), &display);
    EXPECT_FLOAT_EQ(Part<engine::Image>(display, "Hp/Tween").FillAmount(), 0.5f) << "no trail from the last boss";
    // The material of the first boss is still set right after the change and goes during the next
    // frame, so the two checks stand on either side of it.
    EXPECT_TRUE(Part<engine::Image>(display, "Hp/Img_Bar").GetMaterial());
    Frames();
    EXPECT_FALSE(Part<engine::Image>(display, "Hp/Img_Bar").GetMaterial()) << "nor its material";
}

TEST_F(UnitViews, AnAnimationReportsItsEndOnceAlsoIfALoopFollows) {
    UnitViewSpine& view = Dress(*hero);
    Frames();
    int ends = 0;
    // The loop either waits for the attack to end or cuts it short, and the end is reported once
    // in both cases.
    for (const bool isAtOnce : {false, true}) {
        view.PlayAnime("attack", false, true, [&] { ++ends; });
        view.PlayAnime("stand", true, isAtOnce, {});
        // Moves the skeleton by hand for six seconds, without the battle, so the loop comes round
        // again and again.
        for (int step = 0; step < 300; ++step)
            view.Figure()->GetComponent<engine::SkeletonAnimation>()->player.Update(0.02f);
        // Reading the count also resets it for the second round.
        EXPECT_EQ(std::exchange(ends, 0), 1);
    }
}

TEST_F(UnitViews, BadgesComeOneAtATimeAndTheLateOnesOfABurstNever) {
    // A badge lasts 4 + 20 + 4 = 28 frames. The next of a burst may follow after 10, and what is
    // still waiting after 15 is dropped.
    Config("battleTagCD=10 battleTagClearCD=15 battleTagCA={0}",
           Row("BattleTag", "fadeInFrame=4 keepFrame=20 fadeOutFrame=4"));
    Dress(*foe, "battleTagOffsetY=3");
    Ids tags;
    for (const char* name : {"Burning", "Wet", "Slow"}) tags.push_back(Row("标签", "tagNameRichText={0}", name));
    const auto shown = [] {
        std::string names;
        for (auto* label : Peers().screen->BattleTagArea().Owner().GetComponentsInChildren<engine::Label>()) {
            names += label->Text().Str() + ' ';
        }
        return names;
    };
    const std::int32_t tagged = Row("BuffMarkTarget", "bForever=true battleTagIdList={0}", List(tags));
    // All three tags arrive at once, as one burst.
    Cast(tagged, *hero, *foe);
    Frames(11);
    EXPECT_EQ(shown(), "Burning ");
    EXPECT_THAT(Peers().screen->BattleTagArea().GetChild(0).LocalPosition(), IsAt(5, 3.55, infoDepth));
    // Burning is still up and Wet has joined it at about frame 11. Slow would be due at about 20,
    // after the 15 have passed, so it doesn't come.
    Frames(14);
    EXPECT_EQ(shown(), "Burning Wet ");
    // By frame 45 Wet is over as well, since 11 + 28 is 39.
    Frames(20);
    EXPECT_EQ(shown(), "");

    // The same tag that was dropped comes at once now, because the burst is over.
    foe->view->AddBattleTagId(tags[2]);
    Frames(2);
    EXPECT_EQ(shown(), "Slow ");
    AddUnit(2, 9);
    Kill(*foe);
    // The badge would have lasted for more than 20 further frames, so it is the death that takes
    // it away.
    Frames();
    EXPECT_EQ(shown(), "");
}

}  // namespace
}  // namespace rail::battle
