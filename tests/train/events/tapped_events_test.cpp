/*
 * Checks the pickups and tappable objects that a journey places beside its line: when their models
 * load, which taps reach Lua and how they go away. A test starts a journey, moves the head with
 * PutHeadAt, runs frames for loading or Steps for the journey's logic, then compares the recorded
 * Lua calls and the view names. An event's distance counts back from the end of a Seg, so 260 on a
 * length of 300 stands at x = 40.
 */
#include <gmock/gmock.h>

#include "tests/train/journey_game.h"
#include "tests/ui/media_game.h"
#include "train/touch/touch_handler.h"

namespace rail::train {
namespace {

using testing::HasSubstr;

// Runs the handler's stored action directly, so no input or screen position is involved.
void TapOn(const TrainBaseEvent& object) {
    const TouchHandler& touch = *Ref(object.View->GetComponentInChildren<TouchHandler>());
    touch.ClickLevel(touch.clickDownAction);
}

std::string BoxNames() {
    std::string names;
    for (const Ref<TrainBoxEvent>& box : JourneyGame::events().BoxCtrl.Boxes()) names += box->View->name.Str() + ' ';
    return names;
}

TEST(Boxes, LoadNearTheCameraAndReportTapsWithinReach) {
    JourneyGame game;
    game.ShowMap();
    // The head starts at 300 - 280 = 20. The first box stands at x = 40 and the second, 30 before
    // the end, at x = 270.
    game.Begin("Seg(300, {box_events = {At(E.box, 260), At(E.box, 30)}})", 280);
    const TrainBoxEvent &near = *game.events().BoxCtrl.Boxes()[0], &far = *game.events().BoxCtrl.Boxes()[1];
    game.app.Frames(50);
    EXPECT_EQ(near.ObjState, ObjState::ReadyLoad) << "until the next pass";
    game.app.Frames(15);
    EXPECT_EQ(far.ObjState, ObjState::UnLoad);
    EXPECT_FLOAT_EQ(near.GetChild().Position().x, 40);
    EXPECT_FLOAT_EQ(near.GetChild().LocalPosition().x, -3);

    // Four taps give two calls: from 20 the box is out of its reach of 5 and only a tip opens,
    // from 35 it is exactly 5 away, the mask swallows the third tap, and the removed box ignores
    // the last.
    TapOn(near);
    game.PutHeadAt(35);
    TapOn(near);
    game.Run("train:MaskAllEvent(true)");
    TapOn(near);
    game.Run("train:MaskAllEvent(false) train:DeleteBoxByIndex(0)");
    TapOn(near);
    EXPECT_EQ(game.Calls(), "OpenTips(80601224,false) Box(7,82800009,0,false) ");
    EXPECT_EQ(BoxNames(), "0:30 ");

    game.PutHeadAt(260);
    game.app.Frames(65);
    EXPECT_EQ(far.ObjState, ObjState::Loaded);
    game.PutHeadAt(900);
    game.app.Frames(65);
    EXPECT_EQ(far.ObjState, ObjState::UnLoad);
}

TEST(Boxes, OneThatIsPickedBeforeItsModelLoadsNeverAppears) {
    JourneyGame game;
    game.ShowMap();
    game.Begin("Seg(300, {box_events = {At(E.box, 260)}})", 280);
    const TrainBoxEvent& box = *game.events().BoxCtrl.Boxes()[0];
    game.app.Frames(10);
    EXPECT_EQ(box.ObjState, ObjState::ReadyLoad);
    // The removal falls between the request and the pass that would load the model. The 130 frames
    // leave time for two passes, and neither may attach a child.
    game.Run("train:DeleteBoxByIndex(0)");
    game.app.Frames(130);
    EXPECT_EQ(box.GetTran().ChildCount(), 0);
}

TEST(Boxes, APickRemovesThatBoxsOwnRecordWhateverFailedBeforeIt) {
    JourneyGame game;
    game.Begin("Seg(100, {box_events = {At(5, 90), At(E.plain, 85), At(E.box, 80), At(E.box, 50), At(E.box, 20)}})",
               95);
    EXPECT_THAT(game.TakeErrors(), HasSubstr("BoxCtrl::5描述的资源未能成功加载"));
    EXPECT_EQ(BoxNames(), "1:80:7 2:50:7 3:20:7 ");
    // Index 2 is the box named 2, at 50, although it is second in the list. The rebuild below
    // starts from the route again, so 50 staying away proves that its own record was erased.
    game.Run("train:DeleteBoxByIndex(2)");
    EXPECT_EQ(BoxNames(), "0:80 1:20 ");
    game.Run("train:InitAllSkin()");
    game.TakeErrors();
    EXPECT_EQ(BoxNames(), "1:80:7 2:20:7 ");
}

TEST(Boxes, ArePickedUpAutomaticallyByTheirDistanceAlongTheRoute) {
    JourneyGame game;
    game.Run("on.GetIsAutoPickGoods = function() return true end");
    // On a Back segment the position equals the remaining distance. From 36.5 the box at 31 is 5.5
    // away and out of reach; from 36 it is exactly 5 away and counts, while the box at 30 is still
    // 6 away.
    game.Begin("Back(100, {box_events = {At(E.box, 31), At(E.box, 30), At(E.box, 2)}}), Seg(40)", 36.5f);
    game.Steps(1);
    game.PutHeadAt(36);
    game.Steps(2);
    EXPECT_EQ(game.Calls(), "Box(7,82800009,0,true) Box(7,82800009,0,true) ") << "until a script picks it";

    game.Run("on.Box = function(_, _, index) train:DeleteBoxByIndex(index) end");
    // Both new calls carry index 0, because removing the box at 31 moves the one at 30 to the
    // front.
    game.PutHeadAt(30);
    game.Steps(2);
    EXPECT_EQ(game.Calls(), "Box(7,82800009,0,true) Box(7,82800009,0,true) ");
    EXPECT_EQ(BoxNames(), "0:2 ");

    game.Run("train:ChangeBasicState(State.None, 1, 2, 0, 0)");
    game.Steps(1);
    EXPECT_EQ(game.Calls(), "") << "the same remaining distance, on another segment";
    // Being 3 into the second segment, plus the 2 left on the first, makes 5 along the route, just
    // within reach.
    game.PutHeadAt(3);
    game.Steps(1);
    EXPECT_EQ(BoxNames(), "");
    EXPECT_TRUE(game.journey().GetRoute().Get(0).box_events.empty());
}

TEST(Boxes, OneWithoutModelsIsLoggedOnce) {
    JourneyGame game;
    game.ShowMap();
    game.Begin("Seg(100, {box_events = {At(E.emptyBox, 80)}})", 90);
    game.app.Frames(70);
    EXPECT_THAT(game.TakeErrors(), HasSubstr("has no model in boxPathList"));
    // Further passes must stay silent, since an error left over fails the test in the fixture's
    // destructor.
    game.app.Frames(130);
}

TEST(Residents, StandWhereTheirListSaysAndAnswerTapsNearby) {
    JourneyGame game;
    auto lists = Make<FactoryBase>();
    lists->RegModOutside("places");
    ui::MediaGame::AddTable("ListFactory", std::move(lists), ui::MediaGame::Row(3, "places", ""));
    game.Run("places = {{pos_x = 500}, {pos_x = 70, pos_z = 1}}");
    CBus::Instance()
        .GetFactory("ListFactory")
        ->GetCA(3)
        ->SetValue("clickEventList", CBus::Instance().luaEnv().Global()->Get("places"));
    game.ShowMap();
    game.Begin("Seg(300)", 270);
    // The key 3:1 is list 3, entry 1 counted from zero, so the resident stands at x = 70, which is
    // 40 from the head and within its 50. The malformed key is logged and skipped.
    game.Run("train:SetResidentData({{areaId = 8, click = {['3:1'] = tostring(E.resident), bad = '1'}}})");
    EXPECT_THAT(game.TakeErrors(), HasSubstr("ClickLevelCtrl==>id:1,索引:bad"));
    const Ref<TrainClickLevelEvent> resident = game.events().ResidentClickLevelCtrl.Objects().at(0);
    EXPECT_EQ(resident->View->name, "3:1:82800011");
    game.app.Frames(65);
    resident->ShowUI(true);
    TapOn(*resident);
    EXPECT_EQ(game.Calls(), "ClickLevelEvent(82800011,1,8,3:1,Engine.GameObject) ");

    // From 15 the resident is 55 away. The handler closes the UI from inside the call that reports
    // it, and two passes may report it just once.
    game.Run("on.CloseLevelEventIndexUI = function() train:CloseEventIndexUI('3:1') end");
    game.PutHeadAt(15);
    TapOn(*resident);
    game.app.Frames(130);
    EXPECT_EQ(game.Calls(), "OpenTips(80602088,false) CloseLevelEventIndexUI() ");
    game.Run("train:DeleteClickEventByIndex(1)");
    EXPECT_EQ(game.events().ResidentClickLevelCtrl.Go->GetTransform().ChildCount(), 0);
}

TEST(Spots, LoadAtOnceAndATapStopsTheTrain) {
    JourneyGame game;
    game.ShowMap();
    game.Begin("Seg(300)", 270);
    // Keys count from zero: pollution 1 lands at x = 40, while 2 is past the end of its list and
    // causes the error expected below.
    game.Run(R"(
        records.AreaFactory = {ClickEventPosList = {{}, {pos_x = 40}}, ClickDungeonEventPosList = {{pos_x = 50}, {}}}
        train:SetPolluteData({{areaId = 7, click = {["1"] = tostring(E.pollution), ["2"] = tostring(E.pollution)}}})
        train:SetDungeonData({{areaId = 7, click = {["0"] = {id = E.dungeon, num = 5}, ["1"] = {id = E.dungeon}}}})
        train:Drive(10))");
    EXPECT_THAT(game.TakeErrors(), HasSubstr("PolluteClickEventCtrl::AfkEventFactory::82800012描述的资源Monster未能"));
    const auto &pollution = game.events().PolluteClickEventCtrl.Objects(),
               &dungeons = game.events().DungeonClickEventCtrl.Objects();
    ASSERT_EQ(pollution.size(), 1u);
    EXPECT_EQ(pollution[0]->View->name, "1:82800012:7");
    // A count of 5 has passed the levels at 1 and 3 but not the one at 10.
    EXPECT_EQ(dungeons.at(0)->resPath, "Monster") << "the last level that its count has reached";
    EXPECT_EQ(dungeons.at(1)->resPath, "Cave") << "the first, if it has reached none";

    TapOn(*pollution[0]);
    TapOn(*dungeons[0]);
    EXPECT_EQ(game.Calls(), "PolluteClickEvent(82800012,1,7) DungeonClickEvent(82800013,0,7) ");
    EXPECT_EQ(game.State(), TrainState::Stopping);
    game.Steps(1);
    EXPECT_TRUE(pollution[0]->UI()->Owner().IsActiveSelf());

    game.Run("train:TravelReset()");
    EXPECT_EQ(pollution.size(), 1u);
    game.Run("train:InitAllSkin()");
    EXPECT_TRUE(pollution.empty() && dungeons.empty());
}

}  // namespace
}  // namespace rail::train
