/*
 * Places furniture in a one-coach home and checks what the room, the views and the scripts see
 * afterwards. `Put` creates a piece; the room, its tiles and the piece then show which cells are
 * taken, how high a stack stands and who may take a seat. Some tests save the room to JSON and
 * load it back, after which pieces are fetched again by ufid. Checks on models advance `app`
 * first, because models follow visibility over frames.
 */
#include <gtest/gtest.h>

#include "home/furniture/footprint.h"
#include "home/furniture/furniture_click_button.h"
#include "tests/home/fake_occupant.h"
#include "tests/home/home_game.h"

namespace rail::home {
namespace {

using namespace sample;

class Furniture : public testing::Test, public HomeGame {
protected:
    Furniture() { BuildRooms({plainCoach}); }

    static float LiftOf(const String& ufid) {
        return room().GetFurniture(ufid)->view->GetTransform().LocalPosition().y;
    }
    static bool ShowsBase(const String& ufid) { return room().GetFurniture(ufid)->viewPart.baseView->IsActiveSelf(); }
};

TEST_F(Furniture, ClaimsItsFootprintExceptForTheHolesOfItsCurrentSkin) {
    HomeFurniture& piece = Put(table, {10, 1});
    // The coach has 12 x 6 = 72 cells. The 3 x 2 table covers columns 10 to 12, but column 12
    // doesn't exist, so it takes 2 x 2 = 4 cells and leaves 68.
    EXPECT_EQ(room().GetEmptyTilesCount(), 68) << "one column is outside";
    // The position is the centre of the footprint: x = 10 + 3 / 2 = 11.5, and z = -(1 + 2 / 2) =
    // -2, since depth runs towards negative z.
    EXPECT_EQ(piece.GetTran().LocalPosition(), (engine::Vector3{11.5f, 0, -2}));
    piece.SetSkinId(holedTableSkin);
    // The hole is at (1, 0) within the table, hence at (10 + 1, 1 + 0) in the room.
    EXPECT_TRUE(tile(11, 1).isEmpty());
    // An unknown skin must throw before anything changes, so the holed skin is still current
    // afterwards.
    EXPECT_ANY_THROW(piece.SetSkinId(5));
    EXPECT_EQ(piece.SkinId(), holedTableSkin);

    piece.SetSkinId(0);
    EXPECT_FALSE(tile(11, 1).isEmpty());
    piece.Recycle();
    EXPECT_EQ(room().GetEmptyTilesCount(), 72);
    EXPECT_ANY_THROW(room().SetFurniture(0, 0, piece, false));
    EXPECT_EQ(room().floorFurniture.size(), 1u);
}

TEST_F(Furniture, AStackHasTheSameHeightsWhenBuiltWhenReloadedAndWhenOnePieceLeaves) {
    HomeFurniture& bottom = Put(tallCrate, {1, 1}, "1");
    HomeFurniture& middle = Put(crate, {3, 1}, "2");
    HomeFurniture& top = Put(tallCrate, {5, 1}, "3");
    app.Step();
    // The upper pair is joined first, so moving `middle` onto `bottom` has to carry `top` along.
    top.SetPileUpLayer(&middle);
    EXPECT_TRUE(top.CanPileUp(bottom));
    middle.SetPileUpLayer(&bottom);
    EXPECT_FALSE(Put(crate, {7, 1}).CanPileUp(bottom)) << "a fourth";
    EXPECT_EQ(&bottom.GetHighestFurniture(), &top);
    EXPECT_TRUE(tile(5, 1).isEmpty() && tile(3, 1).isEmpty());

    for (const char* moment : {"built", "reloaded"}) {
        // The base lifts the lowest crate by 0.25; the next stands at 0.25 + 2 = 2.25, and the
        // last at 2.25 + 1 = 3.25. Only the lowest shows its base.
        EXPECT_EQ((std::vector{LiftOf("1"), LiftOf("2"), LiftOf("3")}), (std::vector{0.25f, 2.25f, 3.25f})) << moment;
        EXPECT_TRUE(ShowsBase("1") && !ShowsBase("2") && !ShowsBase("3")) << moment;
        // Loading also runs after the last check, so the removal below works on a reloaded stack.
        // The pieces are looked up by ufid from here on, not through the references above.
        home().LoadJson(0, home().GetRoomJson(0));
        home().RefreshRoomPileUpData();
        app.Step();
    }

    room().RemoveFurniture(*room().GetFurniture("1"), false);
    EXPECT_EQ(room().GetFurniture("3")->PosZ, 1);
    // The 1-high crate is now the lowest, at 0.25, so the one above it stands at 0.25 + 1.
    EXPECT_EQ(LiftOf("3"), 1.25f);
    EXPECT_TRUE(ShowsBase("2"));
}

TEST_F(Furniture, AStackOnAPieceThatCantBeStackedItselfSurvivesAReload) {
    Put(rug, {1, 1}, "1");
    // The rug and the divider share cell (1, 1), so after loading the crate must find the divider,
    // not the rug, as the piece below it.
    HomeFurniture& bottom = Put(divider, {1, 1}, "2");
    Put(crate, {3, 1}, "3").SetPileUpLayer(&bottom);
    home().LoadJson(0, home().GetRoomJson(0));
    home().RefreshRoomPileUpData();
    EXPECT_EQ(&room().GetFurniture("3")->GetLowestFurniture(), room().GetFurniture("2"));
    EXPECT_FALSE(room().GetFurniture("1")->IsPileUp()) << "it only shares the cell";
}

TEST_F(Furniture, AdmitsUsersByKindCapacityAndOrder) {
    HomeFurniture& diner = Put(table, {0, 1});
    FakeOccupant first, second, third, waiter, captain(maleCaptainId);
    waiter.isCrew = true;
    EXPECT_TRUE(diner.AddUser(first) && !diner.AddUser(first) && diner.AddUser(second));
    // Both seats are taken. `second` already has one, `third` finds none, and the waiter counts as
    // crew, for whom the table has a separate position.
    EXPECT_TRUE(diner.CanAddUser(second) && !diner.CanAddUser(third) && diner.CanAddUser(waiter));
    EXPECT_EQ(diner.GetOpTileVoAry(), std::vector{&tile(3, 1)}) << "the other seat is outside";
    EXPECT_EQ(diner.GetCanReachToOpTile(waiter), &tile(1, 3));
    // A seat that is somebody's target is no longer offered, even though nobody stands on it.
    tile(3, 1).isTarget = true;
    EXPECT_EQ(diner.GetRangeEmptyTile(false), nullptr);

    const HomeFurniture& wheel = Put(helm, {6, 1});
    EXPECT_TRUE(wheel.CanAddUser(captain) && !wheel.CanAddUser(third));
    const HomeFurniture& bed = Put(bunk, {8, 1}, "9");
    // The bunk admits only an occupant whose ordered ufid is its own.
    third.orderedUfid = "9";
    EXPECT_TRUE(bed.CanAddUser(third) && !bed.CanAddUser(captain));
}

TEST_F(Furniture, HasModelsOnlyWhileInView) {
    struct Keeper final : CreatureKeeper {
        bool IsInCamera(const HomeFurniture&) const override { return sees; }
        void RemoveFurniture(HomeFurniture*) override {}
        void ClearInfo() override {}
        bool sees = false;
    };
    // `IsInCamera` of this keeper decides whether the piece is in view; the reference below lets
    // the loop switch it.
    CBus::Instance().RegManager(Make<Keeper>());
    bool& sees = CBus::Instance().Get<Keeper>().sees;
    HomeFurniture& piece = Put(table, {1, 1});
    for (const bool isInView : {false, true, false, true}) {
        sees = isInView;
        app.Frames(2);
        EXPECT_EQ(piece.view->GetTransform().ChildCount(), isInView ? 1 : 0);
    }
    EXPECT_EQ(piece.BoxBounds().Size(), (engine::Vector3{1, 1, 1}));
    piece.SetSkinId(holedTableSkin);
    EXPECT_EQ(piece.view->GetTransform().ChildCount(), 1);
    // The holed skin's row gives no height, so the 2 comes from its model, the `Tall` box.
    EXPECT_EQ(piece.GetSelfHeight(), 2);
}

TEST_F(Furniture, ATipButtonNamesTheWholeStackAndGoesWithItsPiece) {
    HomeFurniture& lower = Put(crate, {1, 1}, "1");
    HomeFurniture& loose = Put(crate, {5, 1}, "3");
    Put(crate, {3, 1}, "2").SetPileUpLayer(&lower);
    auto& tip = engine::GameObject::Create("Tip").AddComponent<FurnitureClickButton>();
    tip.Furniture = loose;
    loose.ClickButton = tip;
    app.Frame();
    // `loose` is stacked on `lower`, which already carries "2", so it ends on top and the script
    // hears all three ufids.
    loose.SetPileUpLayer(&lower);
    tip.CollectRubbish();
    EXPECT_EQ(TakeTrace(), "OnSpecialFurnitureCollectRubbish:0:1,2,3 ");

    loose.Recycle();
    app.Frames(2);
    EXPECT_FALSE(CBus::Instance().Get<EventManager>().HasListener(Enum_Event::FurnitureFurGroupChange));
}

TEST_F(Furniture, TheEditorMeasuresAFootprintWithItsBase) {
    const XmlDocument row("<item>" + List("resList", {"resPath=Low", "resPath=Tall"}) +
                              List("baseResList", {"resPath=Base"}) + "<y>9</y></item>",
                          "row");
    CountBoxSize(row.Root());
    // The joined text is x = 1 followed by y = 3; the 9 that the row held before is overwritten.
    EXPECT_EQ(row.Root().Child("x").InnerText() + row.Root().Child("y").InnerText(), "13");
}

}  // namespace
}  // namespace rail::home
