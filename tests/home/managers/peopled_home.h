/*
 * Sets up a running game with a host character, furniture to queue at, sit on or carry, and a
 * two-line chat, so that tests can watch characters act. The constructor first hands the extra
 * rows and the character manager to the base class, then adds the chat tables, registers the
 * station store manager and empties the log. Tests place characters with `Settle`, run frames with
 * `FramesUntil` and look up messages with `Said`. The managers are reached through the global bus,
 * not through the fixture object.
 */
#pragma once

#include "home/managers/home_character_manager.h"
#include "home/managers/home_station_store_manager.h"
#include "tests/home/characters/character_game.h"

namespace rail::home {

// `CharacterGame` with the managers of its characters, and the records that trees ask about.
class PeopledHome : public CharacterGame {
public:
    static constexpr int host = 70000010;     // has chats, a monologue, a personality and favourites
    static constexpr int counter = 81300060;  // queues from (0, 1) to (0, 3), and for collecting from (1, 1) on
    static constexpr int sofa = 81300061;     // needs two users, at (-1, 0) and (1, 0)
    static constexpr int stool = 81300062;    // can be carried
    // `HostRow` writes both numbers out again, the first as a favourite of weight 1 and the second
    // as a characteristic, so a change here must be made there too.
    static constexpr int seatTag = 12600596, cheerful = 12600900;
    static constexpr int duet = 70700001;  // `walker` says "Hello" for 0.5 s; after 0.25 s more, the other says "Bye"

    explicit PeopledHome(Sources sources = {})
        : CharacterGame(Additions(std::move(sources)), HostRow(), Make<HomeCharacterManager>()) {
        const auto add = [](std::string_view name, const TableRows& schema, const std::string& rows) {
            ui::MediaGame::AddTable(name, Make<FactoryBase>(&schema), rows);
            // The factory is fetched by the name it was just added under, so the table has to be
            // added first.
            CBus::Instance().GetFactory(name)->InitParams();
        };
        add("HomeChatContentFactory", tables::HomeChatContentFactory,
            Row(70600001, "基础聊天内容", Columns("words=Hello chatTime=0.5 waitTime=0.25 actionName=wave")) +
                Row(70600002, "基础聊天内容", Columns("words=Bye chatTime=0.5")));
        // The line with origin 1 is "Hello" and the one with origin 2 is "Bye". The specify list
        // names a character for origin 1 alone.
        add("HomeChatBubbleFactory", tables::HomeChatBubbleFactory,
            Row(duet, "基础聊天",
                Columns("chatNumber=2") + List("chatSpecifyList", {"id=70000001 origin=1"}) +
                    List("chatList", {"id=70600001 origin=1", "id=70600002 origin=2"})));
        CBus::Instance().RegManager(Make<HomeStationStoreManager>());
        // Drops what was logged during the setup, so that `Said` finds just what a test causes.
        said.clear();
    }

    static HomeCharacterManager& people() { return CBus::Instance().Get<HomeCharacterManager>(); }
    static HomeStationStoreManager& store() { return CBus::Instance().Get<HomeStationStoreManager>(); }
    // Packs a cell into one number, with x counted in steps of `TileIdxParam` and y added on top.
    static int TileNumber(Cell cell) { return cell.x * home().TileIdxParam + cell.y; }
    static HomeCharacter& Settle(int id, Cell cell, int roomIndex = 0) {
        return *Ref(people().CreateCharacter(id, roomIndex, TileNumber(cell)));
    }
    bool Said(std::string_view text) const { return said.find(text) != std::string::npos; }

    // Returns the number of frames, or -1 if it doesn't happen within twenty seconds.
    int FramesUntil(const std::function<bool()>& isTrue) {
        for (int frames = 0; frames < 1200; ++frames, app.Frame()) {
            if (isTrue()) return frames;
        }
        return -1;
    }

private:
    static std::string HostRow() {
        // Both chat lists name `duet`. The furniture tag of weight 5 is the one that the skin of
        // `sofa` carries, and the favourite coach type is that of coach 81200040, so these rows
        // must change together with `Additions`.
        return Row(host, "角色",
                   Columns("moveSpeed=0.5 moveSpeedY=0.5 resDir=Figure") +
                       List("chatGroupList", {"id=70700001 weight=1"}) + List("speakDefaultList", {"id=70700001"}) +
                       List("characteristicList", {"id=12600900"}) +
                       List("favoriteFurnitureList", {"id=12600596 weight=1", "id=12600597 weight=5"}) +
                       List("favoriteCoachList", {"coachType=12600700 weight=1"}));
    }
    static More Additions(Sources sources) {
        // The queue offsets (0, 1) to (0, 3) and the collecting offset (1, 1) give the places
        // named at `counter`, whose two staff places lie on the other side, at y = -1. `sofa` gets
        // its two users from `userMin=2` and its seats from the two x offsets.
        return {
            .sources = std::move(sources),
            .coaches = Row(81200040, "车厢属性",
                           Columns("CoachX=12 CoachZ=6 CoachY=6 defaultFloor=81300001 defaultWallPaper=81300002 "
                                   "coachType=12600700") +
                               List("bayInfos", {"offsetX=99"})),
            .furniture = Row(counter, "基础家具", Columns("defaultSkin=90400060 type=12600175 x=2 z=1")) +
                         Row(sofa, "基础家具", Columns("defaultSkin=90400061 x=1 z=1")) +
                         Row(stool, "基础家具", Columns("defaultSkin=90400003 x=1 z=1 y=1 pickAble=True")),
            .skins = Row(90400060, "基础皮肤",
                         List("trainManOpPosList", {"offsetY=-1", "offsetX=1 offsetY=-1"}) +
                             List("queueLinePos", {"offsetY=1", "offsetY=2", "offsetY=3"}) +
                             List("nextQueueLinePos", {"offsetX=1 offsetY=1"})) +
                     Row(90400061, "基础皮肤",
                         Columns("userMin=2") + List("tagList", {"id=12600597"}) +
                             List("opPosList", {"offsetX=-1", "offsetX=1"})),
            .settings = Row(99900048, "城市商店配置",
                            Columns("stationPlaceCamX=6 stationPlaceCamZ=-15 specialCamX=2 "
                                    "stationPlaceFieldOfView=60 specialFieldOfView=30")),
        };
    }
};

}  // namespace rail::home
