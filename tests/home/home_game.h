/*
 * Builds a complete small home for tests: models made in code, table rows written as XML, managers
 * on the bus, Lua handlers and a camera. The constructor goes through these in order, because the
 * configuration record needs its table and the delegates need the handlers. A derived fixture then
 * calls `BuildRooms`, places furniture with `Put` and looks at the result through `room` and
 * `tile`. Script calls are collected in `trace`. The managers are reached through the global
 * `CBus`, so the static helpers work inside captureless lambdas too.
 */
#pragma once

#include <algorithm>
#include <string>

#include "base/text/split.h"
#include "data/manager/data_manager.h"
#include "engine/physics/physics.h"
#include "engine/platform/screen.h"
#include "engine/render/picture_file.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "records/home_config.h"
#include "records/home_config_ca.h"
#include "tests/ui/media_game.h"
#include "tests/ui/panel_game.h"

namespace rail::home {

// The records of `HomeGame`. Sizes are width x depth x height.
namespace sample {

inline constexpr int plainCoach = 81200001;    // 12 x 6 x 6, with only a right door
inline constexpr int dividedCoach = 81200002;  // 20 x 6 x 6: a lounge, a divider in column 8, then a kitchen

inline constexpr int boards = 81300001, paint = 81300002;  // the default coverings
inline constexpr int tiles = 81300003;                     // another floor covering
inline constexpr int door = 81300004, divider = 81300005;
inline constexpr int table = 81300010;  // 3 x 2 x 3; two seats at (-1, 0) and (3, 0), one crew position at (1, 2)
inline constexpr int crate = 81300011, tallCrate = 81300012;  // 1 x 1, 1 and 2 high; on a base; stack up to 3
inline constexpr int rug = 81300013;                          // 2 x 2, on the carpet layer, without collision
inline constexpr int stove = 81300014;                        // 2 x 1 with a safe area; only in the kitchen
inline constexpr int shelf = 81300015;                        // on the wall: 2 wide, 1 high, juts out 2
// Has skin 1, whose row lists neither models nor positions.
inline constexpr int reception = 81300016;
inline constexpr int helm = 81300017, bunk = 81300018;  // for the captain, and only on order

inline constexpr int holedTableSkin = 90400020;  // leaves the table's cell (1, 0) free

}  // namespace sample

// A packed game with a started home of 1 x 1 cells, its camera, and Lua handlers that note their calls in `trace`.
// `Sources` adds assets, and the strings add table rows.
class HomeGame : public ui::PanelGame {
public:
    // `sources` must be complete before the base class starts, while each string is appended to
    // the built-in rows of its table. Build those rows with `Row`, `Columns` and `List`.
    struct More {
        Sources sources = {};
        std::string coaches = {}, furniture = {}, skins = {}, settings = {};
    };

    HomeGame() : HomeGame(More()) {}
    explicit HomeGame(const More& more) : PanelGame(WithModels(more.sources)) {
        // A fixed 2:1 screen keeps results from depending on the machine that runs the tests.
        engine::Screen::Get().resolution = {.width = 1600, .height = 800, .refreshRate = 60};
        CBus& bus = CBus::Instance();
        // Must come before the lookup of `homeConfig` below, which asks the factory registered
        // here for record 99900014.
        AddTables(more);
        bus.RegManager(std::make_unique<DataManager>(), CBus::OperationType::None);
        bus.RegManager(Make<HomeManager>());
        bus.Get<DataManager>().homeConfig = bus.GetFactory("ConfigFactory")->Produce<HomeConfig>(99900014);
        // `Noted` returns a handler that joins its name and arguments with colons and adds a
        // space, as in "OnSpecialFurnitureCollectRubbish:0:1,2,3 ". Userdata is left out, because
        // its text would differ between runs. `ipairs` stops at the first nil, so arguments after
        // a nil aren't noted. The other handlers give fixed answers.
        Lua(R"(
            local function Noted(name) return function(...)
                local words = {name}
                for _, value in ipairs({...}) do
                    if type(value) ~= "userdata" then words[#words + 1] = tostring(value) end
                end
                trace = trace .. table.concat(words, ":") .. " "
            end end
            PosClickHandler = {GetFurnitureSkinId = function() return 0 end, RefreshLiveFurniture = function() end}
            for _, name in ipairs({"OnFurnitureClick", "OnReleaseFurniture", "OnReleaseSpecialFurniture",
                                   "OnFurniturePileUp", "OnHomeRoomIndex", "OnSpecialFurnitureClick",
                                   "OnSpecialFurnitureCollectRubbish"}) do
                PosClickHandler[name] = Noted(name)
            end
            PlayerData = {GetFurtureStatusIcon = function() end, IsMale = function() return true end}
            HomeUpdateHandler = {FurnitureTipIsActive = function() return false end,
                                 FurnitureRubbishTipIsActive = function() return true end})");
        // Follows the Lua chunk, since the delegates need the handlers defined there. A fixture
        // that replaces a handler calls this again.
        home().Scripts().InitLuaDelegate();

        // Tests look up objects by the path "HomeMain/Home", so these names and their nesting
        // matter.
        engine::GameObject& root = engine::GameObject::Create("HomeMain");
        engine::GameObject::Create("Home", root.GetTransform());
        engine::GameObject& camera = engine::GameObject::Create("Camera", root.GetTransform());
        camera.AddComponent<engine::Camera>();
        camera.AddComponent<engine::PhysicsRaycaster>();
        home().SetCamera(&camera.AddComponent<HomeCamera>());
        home().Start();
    }

    static HomeManager& home() { return CBus::Instance().Get<HomeManager>(); }
    static RoomVO& room(int index = 0) { return home().RoomAt(index); }
    static TileVO& tile(int x, int y, int roomIndex = 0) { return *Ref(room(roomIndex).floorMap().GetTileVO(x, y)); }

    // Every coach gets "{}" as its saved room, so it starts without saved furniture. Both lists
    // need the same length.
    static void BuildRooms(const std::vector<std::int32_t>& coaches) {
        home().RefreshData(coaches, std::vector<String>(coaches.size(), "{}"));
    }
    // Give a `ufid` if the test has to find the piece again after a reload, when the returned
    // reference no longer serves.
    static HomeFurniture& Put(int id, Cell cell, const String& ufid = "", int roomIndex = 0) {
        return room(roomIndex).FirstInitFurniture(id, cell.x, cell.y, 0, ufid, 0);
    }

    static std::string Row(int id, std::string_view kind, std::string_view columns) {
        return ui::MediaGame::Row(id, kind, columns);
    }
    // Turns "x=1 y=2" into XML elements.
    static std::string Columns(std::string_view settings) {
        std::string xml;
        // Only the first '=' separates name and value, and a space ends the pair, so values can't
        // contain spaces. Each word needs an '='.
        for (const std::string_view setting : Split(settings, " ")) {
            const std::size_t equals = setting.find('=');
            xml += Format("<{0}>{1}</{0}>", setting.substr(0, equals), setting.substr(equals + 1));
        }
        return xml;
    }
    // For example, `List("posTypes", {"type=2"})` gives `posTypes` with one `_item`, which holds
    // `type` with the text 2.
    static std::string List(std::string_view name, std::initializer_list<std::string_view> items) {
        std::string xml;
        for (const std::string_view item : items) xml += "<_item>" + Columns(item) + "</_item>";
        return Format("<{0}>{1}</{0}>", name, xml);
    }

private:
    // Static, since it runs before the base class is constructed. The built-in assets are written
    // last and replace a test's asset of the same name.
    static Sources WithModels(Sources sources) {
        const auto addBox = [&](const std::string& name, engine::Vector3 low, engine::Vector3 high) {
            std::string corners;
            // With x changing fastest and z slowest, corners 0 to 3 form the face at the low z.
            // Two triangles draw that face, but all eight corners are in the mesh, so its bounds
            // are those of the whole box.
            for (const float z : {low.z, high.z}) {
                for (const float y : {low.y, high.y}) {
                    for (const float x : {low.x, high.x}) corners += Format(",[{0}, {1}, {2}]", x, y, z);
                }
            }
            sources[name + ".mesh"] =
                Format(R"({{"vertices": [{0}], "subMeshes": [[0, 1, 2, 2, 1, 3]]}})", corners.substr(1));
            sources[name + ".prefab"] = R"({"name": "Model", "components": [{"class": "Engine.MeshRenderer"},
                {"class": "Engine.MeshFilter", "sharedMesh": {"asset": ")" +
                                        name + R"(.mesh"}}]})";
        };
        // The boxes stand on y = 0 and are centred in x and z. Their heights of 1, 2 and 0.25
        // agree with `furHeight` and `furBaseHeight` in the skin rows; change them together.
        addBox("Low", {-0.5f, 0, -0.5f}, {0.5f, 1, 0.5f});
        addBox("Tall", {-0.5f, 0, -0.5f}, {0.5f, 2, 0.5f});
        addBox("Base", {-0.5f, 0, -0.5f}, {0.5f, 0.25f, 0.5f});
        // Covers the floor of the plain coach: 12 along x and 6 towards negative z, with its top
        // at y = 0.
        addBox("Boards", {0, -0.1f, -6}, {12, 0, 0});
        for (const char* look : {"Grid01", "Grid02", "Grid03", "WallGrid01", "WallGrid02", "WallGrid03"}) {
            sources[Format("Home/Grid/{0}.png", look)] = engine::EncodePng(engine::Texture2D(1, 1));
        }
        return sources;
    }

    static void AddTables(const More& more) {
        // Registers one factory with its rows and then initialises it, so records can be produced
        // as soon as `add` returns.
        const auto add = [](std::string_view name, const TableRows& schema, const std::string& rows) {
            ui::MediaGame::AddTable(name, Make<FactoryBase>(&schema), rows);
            CBus::Instance().GetFactory(name)->InitParams();
        };
        add("ConfigFactory", tables::ConfigFactory,
            Row(99900014, "家园配置",
                Columns("CellX=1 CellY=1 CellZ=1 CabinConnectWidthCell=2 yChangeZ=1 yChangeZFurniture=0.5 "
                        "camMoveLimitCellFurPlace=5 HomeCameraY=4 HomeCameraZ=-10 HomeDesginCameraY=3 "
                        "HomeDesignCameraZ=-11 HomeDesignFloorCameraY=6 HomeDesignFloorCameraZ=-10 "
                        "HomeDesignFloorCameraX=40 CameraZ=-40") +
                    List("passagewayList", {"z=4", "z=5"})) +
                more.settings);
        add("HomeCoachFactory", tables::HomeCoachFactory, CoachRows() + more.coaches);
        add("HomeFurnitureFactory", tables::HomeFurnitureFactory, FurnitureRows() + more.furniture);
        add("HomeFurnitureSkinFactory", tables::HomeFurnitureSkinFactory, SkinRows() + more.skins);
    }

    static std::string CoachRows() {
        // The shared columns give each coach the default coverings and a right door; a left door
        // has to be added by the coach itself.
        const auto coach = [](int id, const std::string& columns) {
            return Row(id, "车厢属性",
                       Columns("CoachZ=6 CoachY=6 defaultFloor=81300001 defaultWallPaper=81300002 "
                               "doorRightFurniture=81300004") +
                           columns);
        };
        // Offset 99 lies far beyond the 12 columns, so the coach is a single bay without a
        // divider.
        const std::string plain = Columns("CoachX=12") + List("bayInfos", {"offsetX=99"});
        return coach(sample::plainCoach, plain) + coach(81200030, plain) +
               coach(sample::dividedCoach,
                     Columns("CoachX=20 doorLeftFurniture=81300004") +
                         List("bayInfos", {"offsetX=8 bayFurniture=81300005 bayType=1", "offsetX=99 bayType=2"}));
    }

    static std::string FurnitureRows() {
        // `skin` is only the last part of the id: 2 becomes 90400002.
        const auto piece = [](int id, int skin, std::string_view settings, const std::string& lists = {}) {
            return Row(id, "基础家具", Columns(Format("defaultSkin={0} {1}", 90400000 + skin, settings)) + lists);
        };
        const std::string stacks =
            List("pileUpList", {"id=81300011", "id=81300012", Format("id={0}", sample::divider)});
        return piece(sample::boards, 5, "type=12600176 isDefault=True") +
               piece(sample::paint, 1, "type=12600182 isDefault=True place=Wall") +
               piece(sample::tiles, 1, "type=12600176") + piece(sample::door, 1, "type=12600204 x=1 z=2 y=3") +
               piece(sample::divider, 1, "x=1 z=3 y=3") + piece(sample::table, 2, "x=3 z=2 y=3") +
               piece(sample::crate, 3, "x=1 z=1 y=1 maxPileUpCount=3", stacks) +
               piece(sample::tallCrate, 4, "x=1 z=1 y=2 maxPileUpCount=3", stacks) +
               piece(sample::rug, 1, "x=2 z=2 sortingLayer=Carpet hasCollision=False") +
               piece(sample::stove, 1, "x=2 z=1 y=1 safeArea=True", List("posTypes", {"type=2"})) +
               piece(sample::shelf, 1, "x=2 z=2 y=1 place=Wall") +
               piece(sample::reception, 1, "type=12600175 x=2 z=1 y=1") +
               piece(sample::helm, 2, "x=1 z=1 captainUse=True") +
               piece(sample::bunk, 2, "x=1 z=1 lockAutoInterative=True");
    }

    static std::string SkinRows() {
        const auto skin = [](int number, const std::string& columns) {
            return Row(90400000 + number, "基础皮肤", columns);
        };
        const std::string base = Columns("furBaseHeight=0.25") + List("baseResList", {"resPath=Base"});
        return skin(1, "") +
               skin(2, List("resList", {"resPath=Low"}) + List("opPosList", {"offsetX=-1", "offsetX=3"}) +
                           List("trainManOpPosList", {"offsetX=1 offsetY=2"})) +
               skin(3, Columns("furHeight=1") + List("resList", {"resPath=Low"}) + base) +
               skin(4, Columns("furHeight=2") + List("resList", {"resPath=Tall"}) + base) +
               skin(5, List("resList", {"resPath=Boards"})) +
               skin(20,
                    List("resList", {"resPath=Tall"}) + List("furnitureHoleList", {"startX=1 xLength=1 yLength=1"}));
    }
};

}  // namespace rail::home
