/*
 * Sets up a running home in which tests can place characters and steer what the camera sees. The
 * figure, its animations, the trees and the seat are written as text and handed to the base class,
 * then the character table, the supervisor and the Lua handlers are added, and the rooms are built
 * last. Add then produces characters from that table, and LookAt and LookAway decide whether their
 * figures are loaded. Clicks reach Lua, which notes them in a trace for the test to read.
 */
#pragma once

#include <filesystem>

#include "home/behaviour/behavior_tree_mgr.h"
#include "home/behaviour/behavior_tree_mgr_cfg.h"
#include "home/characters/character_supervisor.h"
#include "home/characters/home_character.h"
#include "tests/home/behaviour/tree_json.h"
#include "tests/home/home_game.h"

namespace rail::home {

// A home of two plain coaches, with characters but without their manager. Their figure's animations last half a second.
// The trees "test:walk" and "test:other" only wait.
class CharacterGame : public HomeGame {
public:
    static constexpr int walker = 70000001;    // walks half a cell a step
    static constexpr int portable = 70000002;  // can be picked up
    static constexpr int faceless = 70000003;  // its figure is missing
    static constexpr int pet = 70000004;
    static constexpr int seat = 81300050;  // a passenger seat, used from (1, 0) with two opening and closing animations

    // Takes the place of the real manager: it finds no occupants and remembers the last character
    // whose operation was stopped.
    class Supervisor final : public CharacterSupervisor {
    public:
        Occupant* FindOccupant(std::int32_t) const override { return nullptr; }
        void StopOp(HomeCharacter* owner) override { stopped = owner; }

        Ref<HomeCharacter> stopped;
    };

    CharacterGame() : CharacterGame({}, "", Make<Supervisor>()) {}
    CharacterGame(More more, const std::string& characters, std::unique_ptr<CharacterSupervisor> manager)
        : HomeGame(WithFigure(std::move(more))) {
        std::filesystem::create_directories(folder / "program");
        std::filesystem::copy("content/resources", folder / "program/resources",
                              std::filesystem::copy_options::recursive);
        // The columns continue the resDir value, so "Figure catchWalk=held" sets resDir to Figure
        // and adds a second column.
        const auto row = [](int id, std::string_view kind, std::string_view columns) {
            return Row(id, kind, Columns(Format("moveSpeed=0.5 moveSpeedY=0.5 resDir={0}", columns)));
        };
        ui::MediaGame::AddTable("HomeCharacterFactory", Make<FactoryBase>(&tables::HomeCharacterFactory),
                                row(walker, "角色", "Figure") + row(portable, "角色", "Figure catchWalk=held") +
                                    row(faceless, "角色", "Nothing") + row(pet, "宠物", "Figure") + characters);
        CBus::Instance().GetFactory("HomeCharacterFactory")->InitParams();
        CBus::Instance().RegManager(std::move(manager));
        // A click on a passenger or pet leaves its id in the trace and its callback in the global
        // "confirm", so a test chooses when, or whether, to answer.
        Lua(R"(
            PlayerData.GetRoleInCoachSkinPath = function() return "" end
            CharacterUtil = {InitCharacterSpineSkin = function() end}
            function PosClickHandler.PassengerClick(_, id, callback) trace, confirm = trace .. id .. " ", callback end
            PosClickHandler.PetClick = PosClickHandler.PassengerClick)");
        // Comes after the Lua functions are in place. Tests that replace one of them call this
        // again.
        home().Scripts().InitLuaDelegate();
        BuildRooms({sample::plainCoach, sample::plainCoach});
        LookAt(room().floorMap().vo.Tiles()[36]);
        app.Frame();
    }
    // The tree manager is a singleton, so trees loaded for this game would otherwise still be
    // there for the next.
    ~CharacterGame() { ai::BehaviorTreeMgr::instance()->Clear(); }

    static HomeCharacter& Add(int id, Cell cell) {
        HomeCharacter& character =
            *Ref(CBus::Instance().GetFactory("HomeCharacterFactory")->Produce<HomeCharacter>(id));
        character.SetRoom(0, false);
        // Comes after SetRoom, which may itself choose a tile, as it does for crew when there is a
        // reception.
        character.SetTile(&tile(cell.x, cell.y));
        return character;
    }
    static void LookAt(const TileVO& place) {
        home().cam->GetTransform().SetPosition(place.centerPosition + engine::Vector3{0, 1, -15});
    }
    // Far enough from the rooms that the figures are unloaded in the next frame.
    static void LookAway() { home().cam->GetTransform().SetPosition({-500, 0, 0}); }
    static Supervisor& supervisor() { return CBus::Instance().Get<Supervisor>(); }

    // Returns the number of frames, or -1 if it doesn't happen within ten seconds.
    int Until(HomeCharacter& character, enCharacterStates state) {
        // The state is checked before a frame runs, so a character that is already in it gives 0.
        for (int frames = 0; frames < 600; ++frames, app.Frame()) {
            if (character.stateMachine().IsIn(state)) return frames;
        }
        return -1;
    }

private:
    // Static because it runs before the base class is constructed, when no member can be used yet.
    static More WithFigure(More more) {
        std::string motions;
        for (const char* name : {"dorm_walk", "dorm_stand", "dorm_walk_canpan", "dorm_interact", "dorm_happy",
                                 "dorm_default", "held", "wave", "in1", "in2", "sit", "out1", "out2"})
            motions += Format(R"({0}{{"name": "{1}", "length": 0.5}})", motions.empty() ? "" : ", ", name);
        using namespace ai::json;
        const std::string wait = Kind("Wait", {Const("waitTime", "float", "1000")});
        More own{
            .sources = {{"Figure.asset", R"({"class": "Engine.SkeletonData", "motions": [)" + motions + R"(],
                            "bones": [{"name": "handle02", "position": [0.5, 1]}],
                            "slots": [{"name": "face", "bone": "handle02", "attachment": "calm"}],
                            "skins": [{"name": "default", "entries": [{"name": "calm", "attachment": {"name": "calm"}},
                                                                      {"name": "glad", "attachment": {"name": "glad"}}]}]})"},
                        {"Dish.prefab", "{}"},
                        {"Halo.prefab", R"({"name": "Halo"})"},
                        {"AI/test_compressed.bytes",
                         ai::CompileTreeFile("test", File({Tree("walk", wait), Tree("other", wait)}))}},
            .furniture = Row(seat, "基础家具", Columns("defaultSkin=90400050 x=1 z=1")),
            .skins = Row(90400050, "基础皮肤",
                         List("tagList", {"id=12600596"}) +
                             List("opPosList", {"offsetX=1 workOffsetY=0.25 horizontalFlip=True actionName=sit "
                                                "actionBeforeName1=in1 actionBeforeName2=in2 actionAfterName1=out1 "
                                                "actionAfterName2=out2"})),
        };
        // Merging keeps entries that are already there, so a test can supply its own
        // "Figure.asset". The table rows below are appended instead, so both sets exist side by
        // side.
        more.sources.merge(own.sources);
        more.furniture += own.furniture;
        more.skins += own.skins;
        return more;
    }
};

}  // namespace rail::home
