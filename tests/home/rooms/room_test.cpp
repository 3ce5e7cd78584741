/*
 * Checks the geometry of the rooms and the searches on their floor maps: where coaches and doors
 * lie, where moved and new pieces end up, which tiles count as empty and which neighbours a path
 * search may visit. Tests build coaches, place pieces with `Put` at a given cell or with `Add` at
 * a place the room chooses, and compare cells. The last test checks how scripts receive results
 * that C++ returns through arguments.
 */
#include <gtest/gtest.h>

#include "tests/home/fake_occupant.h"
#include "tests/home/home_game.h"

namespace rail::home {
namespace {

using namespace sample;

class Rooms : public testing::Test, public HomeGame {
protected:
    static Cell CellOf(const HomeFurniture& piece) { return {piece.PosX, piece.PosY}; }
    // A search that found nothing becomes (-1, -1), which is no cell of the map, so it can be
    // compared like a found tile.
    static Cell CellOf(const TileVO* found) { return found == nullptr ? Cell{-1, -1} : Cell{found->x, found->y}; }
    static HomeFurniture& Add(int id, const String& ufid = "") {
        // The place -1, -1 leaves the choice to the room. The ufid of a piece that had to give way
        // is written to `replaced`.
        return room().InitFurniture(id, ufid, replaced, -1, -1, 0);
    }
    static inline String replaced;
};

// The last coach starts at x = 0 and the others follow to its right with gaps of 2. With widths of
// 20, 12 and 20, the middle one starts at 22 and the head at 36. The centre of tile (2, 3) in the
// middle coach is therefore at 22 + 2.5 = 24.5, and at -3.5 in depth.
TEST_F(Rooms, LieFromTheLastCoachToTheHeadWithOnlyTheOutermostLeftDoorShown) {
    BuildRooms({dividedCoach, plainCoach, dividedCoach});
    const auto showsDoor = [](int index, std::size_t door) {
        return room(index).lstDoorAndBay[door]->container->IsActiveSelf();
    };
    EXPECT_EQ(room(2).GetLocalPosition().x, 0);
    EXPECT_EQ(room(0).GetLocalPosition().x, 36);
    EXPECT_EQ(tile(2, 3, 1).centerPosition, (engine::Vector3{24.5f, 0, -3.5f}));
    EXPECT_TRUE(showsDoor(2, 0) && !showsDoor(0, 0));
    EXPECT_TRUE(showsDoor(1, 0)) << "the right door of a coach without a left one";

    home().AddRoom(plainCoach, "{}", 7);
    // The new coach joins on the left, at -(12 + 2). The total is 20 + 12 + 20 + 12 plus three
    // gaps of 2, which makes 70.
    EXPECT_EQ(room(3).GetLocalPosition().x, -14);
    EXPECT_EQ(room(3).floorFur->container->layer, 7);
    EXPECT_EQ(home().cam->_leftx, -14);
    EXPECT_EQ(home().GetTotalRoomSize(), 70);
    EXPECT_FALSE(showsDoor(2, 0));

    // An index past the end yields the last room and a log message, not a null pointer.
    EXPECT_EQ(home().GetRoom(5), &room(3));
    EXPECT_TRUE(Said("GetRoom RoomIdx OutOfRange roomId : 5  roomLength : 4"));
}

TEST_F(Rooms, ClearingInDesignModeLeavesNothingAndCanBeRepeated) {
    BuildRooms({plainCoach});
    home().cameraModes.OpenHome(0);
    home().editor.DesignMode();
    home().editor.AddFurniture(0, crate, "1", false);
    home().pictures.GetThumbnailByRoomJson("{}", 4, 4, 0, 0, 0, 0);
    const Ref root = home().homeTran->Parent();
    home().Clear();
    home().Clear();
    app.Frames(2);
    EXPECT_EQ(home().editor.lockRoomIndex, -1);
    // Inactive objects are counted as well, so a piece that was merely switched off instead of
    // removed would show here.
    EXPECT_EQ(root->Owner().GetComponentsInChildren<engine::Transform>(engine::Inactive::Include).size(), 3u);
}

TEST_F(Rooms, APlaygroundReplacesTheMeasuresUntilTheNextStart) {
    ui::MediaGame::AddTable("PlaygroundFactory", Make<FactoryBase>(&tables::PlaygroundFactory),
                            Row(87300001, "游乐场", Columns("cellX=3 CabinConnectWidthCell=4 camLeftDragOffsetX=5")));
    // No row has this id, so the measures stay as they were.
    home().UpdateDefaultInfoByPlayground(87300002);
    EXPECT_EQ(home().measures.CellX, 1);
    home().UpdateDefaultInfoByPlayground(87300001);
    // The row gives the connection in cells: 4 cells of width 3 make 12.
    EXPECT_EQ(home().measures.cabinConnectWidth, 12);
    EXPECT_EQ(home().measures.HomeDesginCameraPosY, 40);
    home().Start();
    EXPECT_EQ(home().measures.camLeftDragOffsetX, 0);
    EXPECT_EQ(Lua("local rows = Game.CBus.Instance:GetManager('HomeManager').passagewayList "
                  "return rows[0].z .. ' ' .. rows[1].z"),
              "4 5");
}

TEST_F(Rooms, AMovedPieceStaysInsideTheCoachOffDividersAndInItsCompartment) {
    BuildRooms({dividedCoach});
    struct Case {
        int id;
        Cell wished, placed;
    };
    // The coach is 20 by 6 cells and the table 3 by 2, so (50, 50) is pulled back to (17, 4). At x
    // = 6 the table would cover column 8, so it goes to 5 and covers 5 to 7, while 9 is allowed.
    // The stove belongs to the compartment that starts at 9.
    for (const Case c : {Case{table, {4, 1}, {4, 1}}, Case{table, {6, 1}, {5, 1}}, Case{table, {8, 1}, {5, 1}},
                         Case{table, {9, -3}, {9, 0}}, Case{table, {50, 50}, {17, 4}}, Case{stove, {2, 2}, {9, 2}},
                         Case{shelf, {-4, 9}, {0, 5}}}) {
        HomeFurniture& piece = Put(c.id, {0, 0});
        room().SetFurniture(c.wished.x, c.wished.y, piece);
        EXPECT_EQ(CellOf(piece), c.placed) << c.wished.x;
        // Takes the piece away so that it can't stand in the way of the next case.
        piece.Recycle();
    }
}

TEST_F(Rooms, ANewPieceTakesTheNearestFreePlaceThatNoWallPieceOverhangs) {
    BuildRooms({dividedCoach});
    home().cam->SetCameraPosx(4);
    EXPECT_EQ(CellOf(Add(table)), (Cell{3, 2}));
    EXPECT_EQ(CellOf(Add(rug)), (Cell{3, 2})) << "another layer";
    EXPECT_EQ(CellOf(Add(table)), (Cell{3, 4}));
    // Two tables hold rows 2 to 5 of columns 3 to 5. The shelf rules out the two rows left there,
    // so the next table moves to column 0.
    Put(shelf, {3, 2});
    EXPECT_EQ(CellOf(Add(table)), (Cell{0, 2}));
    EXPECT_EQ(CellOf(Add(stove)), (Cell{13, 3}));

    int added = 0;
    // Each pass asks for a place for a table that was put outside the coach, then puts another one
    // there, until the room finds no more space. `x` and `y` hold a place only when the call
    // returns true.
    for (int x = 0, y = 0; room().GetFurniturePlacePos(Put(table, {50, 50}), x, y); ++added) {
        ASSERT_TRUE(room().floorMap().IsTileRangeEmpty(x, y, 3, 2, {}));
        Put(table, {x, y});
    }
    EXPECT_GE(added, 6);
}

TEST_F(Rooms, AReceptionOrCoveringReplacesTheOneBefore) {
    BuildRooms({plainCoach});
    replaced = "unchanged";
    Add(table, "1");
    // The argument is left alone when nothing is replaced, unlike below, where it becomes empty
    // for a default covering.
    EXPECT_EQ(replaced, "unchanged");
    Add(tiles, "2");
    EXPECT_EQ(replaced, "") << "the default belongs to the coach";
    Add(reception, "3");
    Add(reception, "4");
    EXPECT_EQ(replaced, "3");
    EXPECT_EQ(room().GetReception()->ufid, "4");
    EXPECT_EQ(home().editor.RemoveFloor(0), tiles);
    // Once the tiles are gone the default covering is back, so a second removal reports the
    // boards.
    EXPECT_EQ(home().editor.RemoveFloor(0), boards);
}

TEST_F(Rooms, SearchesSkipWhatIsTakenAndGiveUpOnAFullFloor) {
    BuildRooms({plainCoach});
    Put(rug, {0, 4});
    Put(crate, {11, 4});
    EXPECT_EQ(CellOf(room().GetEmptySideTile(false)), (Cell{0, 4}));
    EXPECT_EQ(CellOf(room().GetEmptySideTile(true)), (Cell{11, 5}));
    EXPECT_EQ(CellOf(room().GetEmptyAroundTile(tile(1, 5), 1)), (Cell{0, 3})) << "a rug counts here";

    FakeOccupant guest;
    tile(0, 0).homeCharacter.emplace_back(guest);
    EXPECT_EQ(room().floorMap().GetEmptyTiles().front(), 1);
    // Of the 12 by 6 tiles, the crate takes one and the guest another. The rug takes none in this
    // count.
    EXPECT_EQ(room().GetEmptyTilesCount(), 70);

    for (const TileVO& each : room().floorMap().vo.Tiles()) {
        // Leaves (10, 4), (10, 5) and (11, 5) free, since a crate already stands on (11, 4). That
        // is room for 1 by 2 but not for 2 by 2.
        if (each.x < 10 || each.y < 4) Put(crate, {each.x, each.y});
    }
    EXPECT_EQ(room().GetEmptySizeTile(2, 2), nullptr);
    EXPECT_EQ(CellOf(room().GetEmptySizeTile(1, 2)), (Cell{10, 4}));
    Put(rug, {10, 4});
    EXPECT_EQ(room().GetEmptyAroundTile(tile(5, 3), 0), nullptr);
}

TEST_F(Rooms, NeighboursFollowTheDirectionOfTravelAndTurnAroundObstacles) {
    BuildRooms({plainCoach});
    struct Case {
        std::vector<Cell> blocked;
        Cell parent;
        std::vector<Cell> expected;
    };
    // The parent only gives the direction, so it may lie several tiles away. From (0, 0) the path
    // runs diagonally through (3, 3) and goes on to the two sides and the corner between them; a
    // blocked tile beside the path adds the corner behind it. A corner is closed when both tiles
    // next to it are blocked. The order of the results counts too.
    const Case cases[] = {
        {{}, {0, 0}, {{3, 4}, {4, 3}, {4, 4}}},
        {{{3, 4}, {4, 3}}, {0, 0}, {}},
        {{{2, 3}, {3, 2}}, {0, 0}, {{3, 4}, {4, 3}, {4, 4}, {2, 4}, {4, 2}}},
        {{{3, 4}, {3, 2}}, {0, 3}, {{4, 3}, {4, 4}, {4, 2}}},
        {{{2, 3}}, {3, 5}, {{3, 2}, {2, 2}}},
        {{{2, 3}, {3, 2}}, {3, 5}, {}},
    };
    for (const Case& c : cases) {
        room().CleanRoom();
        for (const Cell cell : c.blocked) Put(crate, cell);
        tile(3, 3).parent = &tile(c.parent.x, c.parent.y);
        std::vector<Cell> found;
        for (const TileVO* next : room().floorMap().vo.GetNeighbours(tile(3, 3))) found.push_back(CellOf(next));
        EXPECT_EQ(found, c.expected) << &c - cases;
    }
}

TEST_F(Rooms, SafeLevelsLetOneCharacterThroughItsOwnFurniture) {
    BuildRooms({plainCoach});
    FakeOccupant walker;
    walker.safeFurniture1 = Put(crate, {0, 0});
    walker.safeFurniture2 = Put(crate, {1, 0});
    Put(crate, {2, 0});
    HomeMapVO& floor = room().floorMap().vo;
    floor.master = walker;
    std::string passable;
    for (floor.safeLevel = 0; floor.safeLevel < 4; ++floor.safeLevel) {
        for (int x = 0; x < 3; ++x) passable += floor.IsWalkable(x, 0) ? '.' : '#';
    }
    // Three tiles for each level: level 0 opens none, level 1 just the second safe piece, level 2
    // both safe pieces and level 3 also the foreign crate.
    EXPECT_EQ(passable, "####.#..#...");
}

TEST_F(Rooms, GiveScriptsWhatAnOperationWritesToItsArguments) {
    BuildRooms({plainCoach});
    // `room` is a global of the scripts, so the later chunks of this test can use it.
    Lua("room = Game.CBus.Instance:GetManager('HomeManager'):GetRoom(0)");
    Add(reception, "old");
    EXPECT_EQ(Lua(Format("local desk, replaced = room:InitFurniture({0}, 'new', '', -1, -1, 0) "
                         "return desk.ufid .. ' for ' .. replaced",
                         reception)),
              "new for old");
    Put(crate, {5, 2});
    // The range covers columns 3 to 6 and rows 1 to 2, so the crate at (5, 2) blocks it. The inner
    // parentheses keep just the first result of the call, and `select(2, ...)` passes on the rest,
    // which is the blocking tile.
    EXPECT_EQ(Lua("return table.concat({tostring((room.floorMap:IsTileRangeEmpty(3, 1, 4, 2, ''))), "
                  "select(2, room.floorMap:IsTileRangeEmpty(3, 1, 4, 2, ''))}, ' ')"),
              "false 5 2");
}

}  // namespace
}  // namespace rail::home
