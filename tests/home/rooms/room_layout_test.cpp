/*
 * Checks how room layouts are read from and written to JSON, first as plain values and then
 * through a room that loads them. The client form is read back and compared, while the server form
 * is checked as text. The later tests are about loading as a whole: a layout that can't be loaded
 * must throw and leave the room as it was, which the last test tries with 1500 damaged texts.
 */
#include "home/rooms/room_layout.h"

#include <gtest/gtest.h>

#include "tests/damage.h"
#include "tests/home/home_game.h"

namespace rail::home {
namespace {

// Written exactly as a room writes it, with the same order of keys and no spaces, because tests
// compare it with `GetRoomJson` as a string.
constexpr const char* furnishedLayout = R"({"0":[{"id":81300015,"ufid":7,"skinId":90400001,"x":3,"y":4,"z":0}],)"
                                        R"("1":[{"id":81300010,"ufid":8,"skinId":90400020,"x":6,"y":2,"z":0}],)"
                                        R"("2":[{"id":81300011,"ufid":9,"skinId":90400003,"x":1,"y":1,"z":0}],)"
                                        R"("3":[{"id":81300011,"ufid":10,"skinId":90400003,"x":1,"y":1,"z":1}],})";

// A ufid is text, not a number: "007" must keep its zeros, and the thirty digits would fit no
// integer type. The server form puts the ufid under "id" and leaves out the record and the skin.
TEST(RoomLayouts, AnyUfidSurvivesTheClientFormAndIsEscapedInTheServerForm) {
    for (const char* ufid : {"7", "007", "123456789012345678901234567890", "", "-", "a\"b,}", "列"}) {
        const RoomLayout layout{{.id = 1, .ufid = ufid, .skinId = 2, .x = -3, .y = 4, .z = 5}};
        EXPECT_EQ(ParseLayout(WriteClientLayout(layout)), layout) << ufid;
    }
    EXPECT_EQ(WriteServerLayout({{.ufid = "7", .x = 3}, {.ufid = "a\"", .z = 1}}),
              R"([{"id":"7","x":3,"y":0,"z":0},{"id":"a\"","x":0,"y":0,"z":1}])");
}

// Numbers may be strings with a leading space or a plus sign, commas may trail, unknown members
// are skipped and a null ufid reads as an empty one. A missing ufid, a fraction or 2147483648, one
// more than a 32-bit integer holds, is an error.
TEST(RoomLayouts, TheReaderIsLenientAboutFormButNotAboutContent) {
    EXPECT_EQ(ParseLayout(R"({"b": [{"id": " 1", "ufid": null, "x": 2, "y": "+3", "z": 0, "more": [],},], "a": []})"),
              (RoomLayout{{.id = 1, .x = 2, .y = 3}}));
    for (const char* empty : {"", "null", "{}"}) EXPECT_TRUE(ParseLayout(empty).empty());
    for (const char* bad : {"[]", "{", R"({"0":{}})", R"({"0":[1]})", R"({"0":[{"id":1,"x":0,"y":0,"z":0}]})",
                            R"({"0":[{"id":1,"ufid":1,"x":0.5,"y":0,"z":0}]})",
                            R"({"0":[{"id":1,"ufid":1,"x":2147483648,"y":0,"z":0}]})"}) {
        EXPECT_THROW(ParseLayout(bad), FormatException) << bad;
    }
}

TEST(RoomLayouts, ARoomWritesWhatItReadWithoutItsDefaultCoverings) {
    HomeGame game;
    game.BuildRooms({sample::plainCoach});
    EXPECT_EQ(game.home().GetRoomJson(0), "{}");
    game.home().LoadJson(0, furnishedLayout);
    EXPECT_EQ(game.home().GetRoomJson(0), furnishedLayout);
    EXPECT_EQ(game.room().floorFur->ca().id, sample::boards);

    // This load replaces the four pieces of the first one. The place (5, 5) given for the new
    // piece comes out as (0, 0) in the server form.
    game.home().LoadJson(0, R"({"0":[{"id":81300003,"ufid":1,"x":5,"y":5,"z":0}]})");
    ASSERT_EQ(game.room().floorFurniture.size(), 1u);
    EXPECT_EQ(game.home().GetServerRoomJson(0), R"([{"id":"1","x":0,"y":0,"z":0}])");
}

TEST(RoomLayouts, AnUnknownRecordLeavesEveryRoomAsItWas) {
    HomeGame game;
    HomeManager& home = game.home();
    home.RefreshData({sample::plainCoach}, {furnishedLayout});
    const String unknownSkin = R"({"0":[{"id":81300010,"ufid":1,"skinId":5,"x":0,"y":0,"z":0}]})";
    EXPECT_ANY_THROW(home.LoadJson(0, unknownSkin));
    // The bad layout comes with two coaches where the room count is 1, so a refresh that built
    // rooms before it failed would show in the count below.
    EXPECT_ANY_THROW(home.RefreshData({sample::plainCoach, sample::plainCoach}, {unknownSkin, "{}"}));
    EXPECT_ANY_THROW(home.AddRoom(81200999, "{}", 0));
    EXPECT_ANY_THROW(home.LoadRoom(81200999, "{}", 0));
    EXPECT_EQ(home.RoomCount(), 1);
    EXPECT_EQ(home.GetRoomJson(0), furnishedLayout);
}

TEST(RoomLayoutFuzz, ADamagedLayoutLoadsWholeOrLeavesTheRoomAsItWas) {
    HomeGame game;
    HomeManager& home = game.home();
    game.BuildRooms({sample::plainCoach});
    Damage damage(furnishedLayout);
    for (int round = 0; round < 1500; ++round) {
        // Rounds build on each other: the room still holds the last layout that loaded, so the
        // state to fall back to is read anew each time.
        const std::string before = home.GetRoomJson(0), text = damage.Next();
        try {
            home.LoadJson(0, text);
        } catch (const Exception&) {
            ASSERT_EQ(home.GetRoomJson(0), before) << text;
            continue;
        }
        home.RefreshRoomPileUpData();
        game.app.Step();
        // Compares parsed layouts, because damaged text that still loads may be spelled
        // differently from what the room writes.
        ASSERT_EQ(ParseLayout(home.GetRoomJson(0)), game.room().Layout()) << text;
    }
}

}  // namespace
}  // namespace rail::home
