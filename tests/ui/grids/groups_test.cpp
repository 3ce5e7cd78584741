/*
 * Runs the small group components on one object in a game that has a single short sound. The sound
 * tests let frames pass and count the busy audio sources, so they depend on the length of the
 * chime. The line and cost tests need no frames, since their setters act at once on the renderer
 * or label beside them.
 */
#include "ui/grids/groups.h"

#include <gtest/gtest.h>

#include "engine/media/audio.h"
#include "engine/render/line_renderer.h"
#include "engine/ui/text/label.h"
#include "tests/ui/media_game.h"
#include "ui/audio/sound.h"
#include "ui/grids/ui_card_cost.h"

namespace rail::ui {
namespace {

class Groups : public testing::Test {
protected:
    static constexpr int chime = 30000001;
    static PackedGame::Sources Chime() {
        PackedGame::Sources sources;
        MediaGame::AddSound(sources, "Chime", 0.5f);
        return sources;
    }

    MediaGame game{Chime(),
                   MediaGame::Row(chime, "基础音效", "<resUrl>Chime</resUrl><intervalFrame>0</intervalFrame>")};
    // Members are initialised in order of declaration, so the object is created once the game
    // exists.
    engine::GameObject& object = engine::GameObject::Create("Group");
};

TEST_F(Groups, PlaysItsSoundAfterTheDelayAndClosesAtItsEnd) {
    auto& group = object.AddComponent<UIGroup>();
    group.soundID = chime;
    group.delayFrame = 3;
    group.IsStopAndCloseNode = true;
    game.app.Frames(2);
    EXPECT_EQ(game.sounds().BusySourceCount(), 0u);
    game.app.Frames(20);
    EXPECT_EQ(game.sounds().BusySourceCount(), 1u);
    EXPECT_TRUE(object.IsActiveSelf());
    game.app.Frames(20);
    EXPECT_FALSE(object.IsActiveSelf());
}

TEST_F(Groups, HidingStopsItsOwnSoundButNotALaterUseOfIt) {
    auto& group = object.AddComponent<UIGroup>();
    group.soundID = chime;
    group.stopSound = true;
    game.app.Frames(2);
    object.SetActive(false);
    EXPECT_EQ(game.sounds().BusySourceCount(), 0u);

    object.SetActive(true);
    // By now the group's own sound has ended. The one played next has the same id but belongs to
    // someone else, so hiding the group must leave it alone.
    game.app.Frames(40);
    game.sounds().CreateSound(chime)->Play();
    object.SetActive(false);
    EXPECT_EQ(game.sounds().BusySourceCount(), 1u);
}

TEST_F(Groups, BendsAndTilesItsLines) {
    auto& line = engine::GameObject::Create("Line", object.GetTransform()).AddComponent<engine::LineRenderer>();
    auto& lines = object.AddComponent<UIGroup2Line>();
    lines.SetlinePosition(0, 1, 10, 0, 0);
    lines.SetlinePosition(1, 1, 99, 0, 0);  // no such line
    // The line is 10 long, so a tiling of 0.5 repeats the texture 5 times.
    lines.SetMaterialTiling(0, 0.5f);
    EXPECT_EQ(line.GetPropertyBlock().GetVector("_MainTex_ST"), (engine::Vector4{5, 1, 0, 0}));
    lines.SetBezierCtrlPoint(1, 5, 10, 0);
    // Point 5 of 11 lies at t = 0.5 between the ends 0 and 10: 0.5 * (5, 10) + 0.25 * (10, 0) =
    // (5, 5).
    lines.SetPostionByCurve(0, 11, 2);
    EXPECT_EQ(line.GetPosition(5), (engine::Vector3{5, 5, 0}));
    lines.SetPostionByCurve(0, 1, 3);
    EXPECT_EQ(line.positions, std::vector{engine::Vector3()});
}

TEST_F(Groups, ACardCostShowsItsLastThreeDigitsWhenTheyChange) {
    auto& label = object.AddComponent<engine::RichLabel>();
    auto& cost = object.AddComponent<UICardCost>();
    cost.SetNum(305, false);
    EXPECT_EQ(label.Text(), "<sprite=3><sprite=0><sprite=5>");
    cost.SetNum(1000, false);
    EXPECT_EQ(label.Text(), "<sprite=0>");
    // The emptied label shows whether SetNum writes: the same number is skipped unless the second
    // argument is true.
    label.SetText("");
    cost.SetNum(1000, false);
    EXPECT_EQ(label.Text(), "");
    cost.SetNum(1000, true);
    EXPECT_EQ(label.Text(), "<sprite=0>");
}

}  // namespace
}  // namespace rail::ui
