/*
 * Edits rooms in design mode by dragging, stacking, splitting, removing and upgrading, then checks
 * tiles, selection, events and stacks. The fixture builds two rooms, opens the first, lets design
 * mode settle and drops the events so far, so that `TakeTrace` gives a test just its own.
 * `ShownRow` turns a row of the grid into text, and `StackOf` piles crates up from bottom to top.
 * The last test makes random edits and after each one compares what the pieces claim with what the
 * tiles list.
 */
#include <gtest/gtest.h>

#include <random>

#include "engine/testing/pointer_script.h"
#include "tests/damage.h"
#include "tests/home/fake_occupant.h"
#include "tests/home/home_game.h"

namespace rail::home {
namespace {

using namespace sample;

class Design : public testing::Test, public HomeGame {
protected:
    Design() {
        BuildRooms({plainCoach, dividedCoach});
        home().cameraModes.OpenHome(0);
        home().editor.DesignMode();
        app.Frames(40);
        TakeTrace();
    }

    // One character per tile of a floor row: hidden, plain, selected or in error.
    static std::string ShownRow(int y) {
        // The last digit of the sprite's name, 1 to 3, picks from ".sE": '2' - '1' = 1 gives 's'.
        // A tile that isn't drawn gives a space.
        std::string row;
        for (int x = 0; x < 12; ++x) {
            const TileVO& each = tile(x, y);
            row += each.IsSpriteRenderActive() ? ".sE"[each.spriteRender->sprite->name.View().back() - '1'] : ' ';
        }
        return row;
    }
    static engine::Vector2 ScreenPointOf(const HomeFurniture& piece) {
        return ToVector2(home().cam->Lens().WorldToScreenPoint(piece.BoxBounds().center));
    }
    static FurnitureList StackOf(std::initializer_list<const char*> ufids) {
        FurnitureList stack;
        for (const char* ufid : ufids) {
            stack.emplace_back(Put(crate, {1, 1}, ufid));
            stack.back()->SetPileUpLayer(stack.front().Get(), false);
        }
        return stack;
    }
};

TEST_F(Design, ConflictsDependOnLayersStacksSafeAreasAndReach) {
    struct Placed {
        int id;
        Cell cell;
    };
    struct Case {
        const char* name;
        Placed first, second;
        // `acrossGrids` compares floor pieces with wall pieces as well; a table under a low shelf
        // conflicts just then.
        bool acrossGrids, isConflict;
    };
    // The table is three cells wide, so from {1, 1} it reaches x = 3, which a crate at {3, 2} hits
    // and one at {4, 2} misses. A safe area bars the crate but not the rug.
    const Case cases[] = {
        {"overlap", {table, {1, 1}}, {crate, {3, 2}}, false, true},
        {"side by side", {table, {1, 1}}, {crate, {4, 2}}, false, false},
        {"on a rug", {rug, {1, 1}}, {crate, {1, 1}}, false, false},
        {"in a safe area", {crate, {3, 2}}, {stove, {1, 1}}, false, true},
        {"rug in a safe area", {rug, {3, 2}}, {stove, {1, 1}}, false, false},
        {"under a shelf", {table, {1, 1}}, {shelf, {1, 2}}, true, true},
        {"under a shelf, one grid", {table, {1, 1}}, {shelf, {1, 2}}, false, false},
        {"under a high shelf", {table, {1, 1}}, {shelf, {1, 3}}, true, false},
        {"in front of a shelf", {table, {1, 2}}, {shelf, {1, 2}}, true, false},
    };
    for (const Case& c : cases) {
        home().editor.CleanRoom(0);
        const HomeFurniture& first = Put(c.first.id, c.first.cell);
        const HomeFurniture& second = Put(c.second.id, c.second.cell);
        EXPECT_EQ(home().editor.RefreshTiles(0, c.acrossGrids), c.isConflict) << c.name;
        EXPECT_TRUE(first.isBlock == c.isConflict && second.isBlock == c.isConflict) << c.name;
        EXPECT_EQ(home().editor.IsRoomTileError(0), c.isConflict) << c.name;
    }
    home().editor.CleanRoom(0);
    StackOf({"1", "2"});
    EXPECT_FALSE(home().editor.RefreshTiles(0, true));
}

TEST_F(Design, ADragMovesByWholeCellsAndTheGridShowsWhereItCollides) {
    Put(crate, {8, 1});
    HomeFurniture& piece = Put(table, {2, 2});
    home().drag.SetMoveFurniture(&piece);
    EXPECT_EQ(ShownRow(2), "..sss.......");
    // Less than a whole cell in x leaves the table in columns 2 to 4.
    home().drag.SetFurniturePosOffset(piece, {-0.9f, 0.5f, 0});
    EXPECT_EQ(ShownRow(1), "..sss.......");
    // Columns 6 to 8 meet the crate at {8, 1}. The table's whole width turns to errors, not just
    // the shared column.
    home().drag.SetFurniturePosOffset(piece, {4, 0.5f, 0});
    EXPECT_EQ(ShownRow(1), "......EEE...");
    // Hiding the grid takes the plain tiles away but leaves the errors in view.
    home().editor.HideAll();
    EXPECT_EQ(ShownRow(1), "      EEE   ");

    home().drag.ResetSelectFurniturePos(0);
    EXPECT_FALSE(home().editor.IsRoomTileError(0));
    EXPECT_FALSE(room(1).model->IsActiveSelf());
    home().editor.FreeMode();
    EXPECT_EQ(ShownRow(1), "            ");
    EXPECT_TRUE(room(1).model->IsActiveSelf());
}

TEST_F(Design, APointerPicksUpAPieceAndPreviewsItOnAnother) {
    HomeFurniture& dragged = Put(crate, {4, 2}, "1");
    HomeFurniture& support = Put(crate, {7, 2}, "2");
    app.Frames(2);
    engine::PointerScript player;
    player.Press(ScreenPointOf(dragged));
    EXPECT_EQ(TakeTrace(), "OnFurnitureClick:-1:1 ");
    home().cameraModes.CameraLock(true);
    player.Move(ScreenPointOf(support));
    ASSERT_TRUE(home().drag.tempPileUpObj);
    // The preview floats one unit above the support, where the crate is to stand after the
    // release.
    EXPECT_EQ(home().drag.tempPileUpObj->GetTransform().GetChild(0).Position(),
              support.GetTran().Position() + engine::Vector3::up);

    dragged.ReleaseFurniture();
    EXPECT_EQ(TakeTrace(), "OnFurniturePileUp ");
    EXPECT_TRUE(dragged.PosX == 7 && dragged.PosZ == 1 && !home().drag.tempPileUpObj);
}

TEST_F(Design, RemovingReportsWhatWentAndNeverLeavesItSelected) {
    home().editor.SetSelectFurniture(StackOf({"a", "b", "c"}).back().Get());
    // Taking the top off moves the selection to the piece below. The full removal then reports the
    // rest as JSON, numbered from the bottom.
    EXPECT_EQ(home().editor.RemoveSelectFurnitureTop(0), "c");
    EXPECT_EQ(home().editor.selectFurniture()->ufid, "b");
    EXPECT_EQ(home().editor.RemoveSelectFurniture(0), R"({"1":"a","2":"b"})");
    EXPECT_EQ(home().editor.selectFurniture(), nullptr);
    EXPECT_EQ(ShownRow(1), "            ");
    EXPECT_EQ(home().editor.RemoveSelectFurniture(0), "");

    home().editor.SetSelectFurniture(StackOf({"d", "e"}).front().Get());
    EXPECT_EQ(home().editor.SplitSelectFurnitureTop(0), "e");
    // The split-off crate has left the stack but still stands in its cells, which now is a
    // conflict.
    EXPECT_TRUE(home().editor.IsRoomTileError(0));
}

TEST_F(Design, AnUpgradeKeepsThePiecesRoomCellAndLevel) {
    const FurnitureList stack = StackOf({"a", "b", "c"});
    // Room 1 is named although the stack stands in room 0; the piece is found by its ufid and
    // stays where it was.
    home().editor.UpGradeFurniture(1, "b", tallCrate);
    const HomeFurniture* upgraded = room(0).GetFurniture("b");
    ASSERT_NE(upgraded, nullptr);
    EXPECT_TRUE(upgraded->ca().id == tallCrate && upgraded->PosZ == 1 && stack[2]->PosZ == 2);
    EXPECT_TRUE(stack[0]->IsStackedWith(*upgraded) && stack[0]->IsStackedWith(*stack[2]));
    // The bottom crate gives 1 and the upgraded one 2.25, so the piece above has to be raised.
    EXPECT_EQ(stack[2]->view->GetTransform().LocalPosition().y, 3.25f);
}

TEST_F(Design, ThePromptForADistantNewPieceWaitsForTheCamera) {
    home().editor.AddFurniture(0, crate, "near", true);
    home().editor.AddFurniture(0, tiles, "floor", true);
    EXPECT_EQ(TakeTrace(), "OnFurnitureClick:-1:near ");
    home().editor.AddFurniture(1, crate, "far", true);
    // Room 1 is away from the camera, so the event is held back until the camera has moved, which
    // 40 frames allow for.
    EXPECT_EQ(TakeTrace(), "");
    app.Frames(40);
    EXPECT_EQ(TakeTrace(), "OnFurnitureClick:-1:far ");
    EXPECT_FALSE(home().cam->isLock) << "the second move began while the first had the camera locked";
}

TEST_F(Design, ADraggedCharacterRemembersItsLastFreeTile) {
    Put(table, {3, 0});
    FakeOccupant character;
    character.tile = tile(2, 1);
    home().drag.SetMoveCharacter(&character);
    // The table takes columns 3 to 5, so both drags end on taken tiles: 2 + 1 = 3, then 2 + 2 = 4,
    // each counted from the start of the drag. The 9 in y stops at row 0.
    home().drag.SetCharacterPosOffset(character, {1, 0, 0}, 0);
    home().drag.SetCharacterPosOffset(character, {2, 9, 0}, 0);
    EXPECT_EQ(character.curTile(), &tile(4, 0));
    EXPECT_EQ(character.TempOldTile, &tile(2, 1));
}

class DesignFuzz : public Design {
protected:
    // Each piece must be listed once in the tiles it covers, and the totals must agree. The second
    // check finds tiles that still list a removed piece, which no walk over the pieces would show.
    static void ExpectConsistent() {
        std::size_t claims = 0, listed = 0;
        for (const FurnitureList& pieces : {room().AllFurniture(), room().lstDoorAndBay}) {
            for (const Ref<HomeFurniture>& piece : pieces) {
                ASSERT_FALSE(piece->isRecycled);
                const auto check = [&](TileVO* each) {
                    EXPECT_EQ(std::ranges::count(each->homeFurniture(), piece), 1);
                    EXPECT_TRUE(!piece->ca().hasCollision || !each->owner->IsWalkable(each->x, each->y));
                    ++claims;
                };
                if (!piece->IsCovering()) piece->ForeachTiles(check, false);
                std::vector<int> levels;
                for (const Ref<HomeFurniture>& member : piece->WholeStack()) {
                    EXPECT_TRUE(member->IsStackedWith(*piece) && member->GetTileIdx() == piece->GetTileIdx());
                    levels.push_back(member->PosZ);
                }
                // Sorted levels must run from 0 without gaps or repeats: {2, 0, 1} passes, {0, 2}
                // doesn't.
                std::ranges::sort(levels);
                for (std::size_t i = 0; i < levels.size(); ++i) EXPECT_EQ(levels[i], static_cast<int>(i));
            }
        }
        for (HomeMap* map : {&room().floorMap(), &room().wallMap()}) {
            for (const TileVO& each : map->vo.Tiles()) listed += each.homeFurniture().size();
        }
        EXPECT_EQ(listed, claims);
        EXPECT_TRUE(room().floorFur && room().wallFur);
    }
};

TEST_F(DesignFuzz, RandomEditsKeepTilesAndStacksConsistent) {
    std::mt19937 random(Damage::Seed());
    const auto pick = [&](const auto& choices) { return choices[random() % std::size(choices)]; };
    // Whole offsets from -6 to 6. The cast comes first, as the remainder is unsigned and 3 - 6
    // would wrap around.
    const auto offset = [&] { return static_cast<float>(random() % 13) - 6; };
    constexpr int kinds[] = {crate, crate, crate, tallCrate, table, rug, shelf, reception, tiles};
    for (int round = 0; round < 1500 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        HomeFurniture& piece = *pick(room().AllFurniture());
        HomeFurniture& other = *pick(room().AllFurniture());
        // A covering is not picked up, so cases 0 to 2 then act on the selection left from earlier
        // rounds, if there is one.
        if (!piece.IsCovering()) home().drag.SetMoveFurniture(&piece);
        switch (random() % 12) {
            case 0: home().editor.RemoveSelectFurniture(0); break;
            case 1: home().editor.RemoveSelectFurnitureTop(0); break;
            case 2: home().editor.SplitSelectFurnitureTop(0); break;
            case 3: home().drag.SetFurniturePosOffset(piece, {offset(), offset(), 0}); break;
            case 4: home().editor.ChangeFurnitureSkin(0, piece.ufid, random() % 2 == 0 ? holedTableSkin : 0); break;
            case 5:
                if (piece.IsPileUp()) home().editor.UpGradeFurniture(0, piece.ufid, tallCrate);
                if (piece.IsPileUp() || other.IsPileUp())
                    room().RemoveFurniture(piece.IsPileUp() ? piece : other, false);
                break;
            case 6: {
                if (home().editor.RefreshTiles(0)) break;  // scripts don't save a room with conflicts
                const std::string saved = home().GetRoomJson(0);
                home().LoadJson(0, saved);
                home().RefreshRoomPileUpData();
                // Loading what was saved and saving it again must give the same text.
                EXPECT_EQ(home().GetRoomJson(0), saved);
                break;
            }
            case 7:
            case 8: home().editor.AddFurniture(0, pick(kinds), std::to_string(round), false); break;
            default:
                if (piece.CanPileUp(other)) piece.SetPileUpLayer(&other);
        }
        // A frame follows just every third round, so edits also build on one another without a
        // frame in between.
        if (round % 3 == 0) app.Frame();
        ExpectConsistent();
    }
}

}  // namespace
}  // namespace rail::home
