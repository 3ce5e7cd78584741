/*
 * Builds a small but complete world for journey tests: assets as text, configuration tables as
 * rows, and Lua stubs that record calls. The constructor registers the managers, fills the tables,
 * loads the scripts and starts the train manager, in an order where each step relies on the ones
 * before. After that a test calls ShowMap if it needs visible objects, then Begin, and moves time
 * on with frames, Steps or DriveUntil. Errors logged on the way gather in one string, which has to
 * be empty at the end.
 */
#include "tests/train/journey_game.h"

#include <gtest/gtest.h>

#include "base/text/split.h"
#include "data/manager/data_manager.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_manager.h"
#include "records/home_config.h"
#include "records/train_camera_config.h"
#include "records/train_config.h"
#include "resources/effects/vj_uber.h"
#include "resources/lod/free_camera.h"
#include "tests/ui/media_game.h"
#include "train/world/train_manager.h"

namespace rail::train {
namespace {

using engine::GameObject;
using ui::MediaGame;

// One row of the event table. Its id is its position in eventRows, counted from 82800001, so box,
// the ninth, is 82800009. Tests spell such ids out, so new rows belong at the end. Columns are
// split at spaces, so a value cannot contain one.
struct EventRow {
    std::string_view name, kind, columns;
};

// clang-format off
constexpr EventRow eventRows[] = {
    {"plain", "关卡事件", "ModePath=Monster isDeceleration=false isBgm=false weaponDistance=0"},
    {"braking", "关卡事件", "ModePath=Monster isBgm=false weaponDistance=0"},
    {"automatic", "关卡事件", "ModePath=Monster isDeceleration=false isAuto=true isBgm=false isMove=true disMove=5"},
    {"barrier", "关卡事件", "ModePath=Monster isBgm=false isStrike=true hp=10 tag=12600001 weaponDistance=50"},
    {"tree", "关卡事件", "ModePath=Monster isBgm=false isStrike=true hp=10 tag=12600002 weaponDistance=50"},
    {"animated", "关卡事件", "ModePath=Monster isBgm=false isPlay=true isUnClick=true disAnim=20 weaponDistance=0"},
    {"broken", "关卡事件", "ModePath=Nothing isDeceleration=false isBgm=false"},
    {"needle", "插针停车点", ""},
    {"box", "点击宝箱", "boxPathList=<_item><path>Monster</path></_item> getBoxDis=5 modelOffset=0 "
                        "vOffsetMin=0 vOffsetMax=0 hOffsetMin=1 hOffsetMax=1"},
    {"emptyBox", "点击宝箱", "getBoxDis=5"},
    {"resident", "点击关卡", "ModePath=Monster getBoxDis=50"},
    {"pollution", "污染点击事件", "ModePath=Monster getBoxDis=50"},
    {"dungeon", "点击副本事件", "getBoxDis=50 levelList=<_item><count>1</count><modePath>Cave</modePath></_item>"
                                "<_item><count>3</count><modePath>Monster</modePath></_item>"
                                "<_item><count>10</count><modePath>Nothing</modePath></_item>"},
};
// clang-format on

constexpr std::string_view journeyScripts = R"(
    train = Game.CBus.Instance:GetManager("TrainManager")
    State, Strike = Game.Dravn.TrainState, Game.Dravn.StrikeState
    calls, records = "", {}
    local function Constant(value) return function() return value end end
    local questions = {
        GetExtraBoxClickDistance = Constant(0), GetExtraMonsterClickDistance = Constant(0),
        GetIsAutoPickGoods = Constant(false), SetSpeedEffect = Constant(false), SetBreakEffect = Constant(false),
        IsStopCarriage = Constant(false), GetCoachDirtyPercent = Constant(0), GetIndexCoachWeapon = Constant({}),
        GetDisplayTrainIndexCoachWeapon = Constant({}), GetDisplayTrainSpeedAdd = Constant(0),
        GetDisplayTrainSpeedDec = Constant(0), GetStrikePower = Constant(0), GetCurrentDurable = Constant(0),
        GetCA = function(_, factory) return records[factory] end,
    }
    on = setmetatable({}, {__index = questions})
    local recorder = {__index = function(_, name)
        return function(...)
            if calls and not questions[name] then
                local texts = {}
                for i = 1, select("#", ...) do
                    local value = select(i, ...)
                    texts[i] = type(value) == "number" and ("%.8g"):format(value // 0.125 * 0.125) or tostring(value)
                end
                calls = calls .. name .. "(" .. table.concat(texts, ",") .. ") "
            end
            if on[name] then return on[name](...) end
        end
    end}
    for _, name in ipairs({"Train", "PlayerData", "CommonTips", "PosClickHandler", "HomeUpdateHandler"}) do
        _G[name] = setmetatable({}, recorder)
    end
    records.ConfigFactory = {randomTrainDisBirth = -50, randomTrainDisDestroy = 0}

    function Skins(...)
        local ids = {...}
        for i, span in ipairs(ids) do ids[i] = 70500000 + span end
        return ids
    end
    function Back(length, more)
        local segment = more or {}
        segment.name, segment.length, segment.targetId, segment.lineId = "S" .. length, length, 7, 9
        return segment
    end
    function Seg(length, more)
        local segment = Back(length, more)
        segment.isForward = true
        return segment
    end
    function At(id, distance) return {id = id, distance = distance, areaId = 3, lv = 4} end)";

// Maps asset paths to their JSON text. Where the text goes through Format, doubled braces stand
// for literal ones.
PackedGame::Sources JourneyAssets() {
    PackedGame::Sources assets{ui::Panel("UI/MainUI/MainUI"), ui::Panel("UI/Common/CommonMask")};
    // One straight spline per length, starting at the origin, so a position on it is also its x
    // coordinate. Another length has no asset and fails to load.
    for (const int length : {40, 100, 200, 300}) {
        assets[Format("Path/S{0}.prefab", length)] =
            Format(R"({{"components": [{{"class": "Engine.Spline", "points": [[0, 0, 0], [{0}, 0, 0]]}}]}})", length);
    }
    for (const char* kind : {"InnerTrain", "DisplayTrain", "TrailerTrain"}) {
        assets[Format("BigMap/{0}.prefab", kind)] = Format(R"({{"components": [{{"class": "Dravn.{0}"}}],
            "children": [{{"name": "Follower", "components": [{{"class": "Engine.SplineFollower"}}]}}]}})",
                                                           kind);
    }
    assets["BigMap/DisplayUI.prefab"] = R"({"children": [{"components": [{"class": "Engine.TextMesh"}]}]})";
    assets["Coach.prefab"] = assets["Ram.prefab"] = "{}";
    assets["Environment/MapEffect/Particle/Prefabs/Huochedengtou_light.prefab"] = "{}";
    // Both models carry a touch handler, which taps need, an animator and a UI child, so events of
    // different kinds can share them.
    assets["Cave.prefab"] = assets["Monster.prefab"] = R"({"children": [{"name": "UI"}], "components": [
        {"class": "oriv.home.TouchHandler"}, {"class": "Engine.Animator", "controller": {"asset": "Moves.asset"}}]})";
    assets["Moves.asset"] = R"({"class": "Engine.AnimatorController", "layers": [{"states": [
        {"name": "stand"}, {"name": "Click"}, {"name": "move", "clip": {"asset": "Move.asset"}}]}]})";
    assets["Move.asset"] = R"({"class": "Engine.AnimationClip", "end": 0.5})";
    MediaGame::AddSound(assets, "Wheels", 1);
    return assets;
}

// `columns` is "name=value name=value".
std::string JourneyRow(int id, std::string_view kind, std::string_view columns) {
    std::string cells;
    for (const std::string_view column : Split(columns, " ")) {
        const std::size_t sign = column.find('=');
        // Turns isAuto=true into <isAuto>true</isAuto>. The first equals sign divides name from
        // value, so a value may hold nested elements. A piece without a sign is dropped, which is
        // how the needle row, with no columns, becomes an empty row.
        if (sign != column.npos) cells += Format("<{0}>{1}</{0}>", column.substr(0, sign), column.substr(sign + 1));
    }
    return MediaGame::Row(id, kind, cells);
}

void AddJourneyTables() {
    const auto add = [](std::string_view name, const TableRows& kinds, const std::string& rows) {
        MediaGame::AddTable(name, Make<FactoryBase>(&kinds), rows);
    };
    add("ConfigFactory", tables::ConfigFactory,
        JourneyRow(99900001, "默认设置", "cam_ViewMasterDistance=60") +
            JourneyRow(99900014, "家园配置", "speedRatio=2") +
            JourneyRow(99900054, "列车相机", "trainCameraList=<_item><isRushView>true</isRushView></_item>") +
            JourneyRow(99900037, "列车配置",
                       "speedAdd=12 speedReduce=12 speedReverse=20 disReverse=30 trainScale=1 trainGap=0 offset=2"));
    // The id carries the span, so 70500012 is a coach 12 long. Only span 10 gets a weapon
    // position.
    std::string rows;
    for (const int span : {10, 12, 14, 20}) {
        rows += JourneyRow(70500000 + span, "默认",
                           Format("skinSize={0} dirtySkins=<_item><path>Coach</path></_item> homeWeaponPosList={1}",
                                  span, span == 10 ? "<_item><x>1</x></_item>" : ""));
    }
    add("HomeCoachSkinFactory", tables::HomeCoachSkinFactory, rows);
    // The ram lists the barrier's tag, 12600001, but not the tree's, 12600002, so tests can tell
    // an obstacle it is meant for from one it is not.
    add("HomeWeaponFactory", tables::HomeWeaponFactory,
        JourneyRow(83100001, "车厢撞角", "cannonModel=Ram hitEventType=<_item><id>12600001</id></_item>"));
    rows.clear();
    // Numbers the rows exactly as the constructor does for Lua's E table; both loops must start at
    // the same id and keep the same order, or names would point to other events.
    for (int id = 82800001; const EventRow& row : eventRows) rows += JourneyRow(id++, row.kind, row.columns);
    add("AFKEventFactory", tables::AFKEventFactory, rows);
    MediaGame::AddTable("SoundFactory", Make<ui::SoundFactory>(&tables::SoundFactory),
                        JourneyRow(30000001, "基础音效", "resUrl=Wheels"));
}

}  // namespace

// Listening starts in the initialiser list, so errors from the set-up below are caught too. The
// string is declared before the subscription, so it exists before the first line can arrive and
// outlives the listener. Infos and warnings are ignored.
JourneyGame::JourneyGame()
    : PanelGame(JourneyAssets()), _errorLog(engine::Log::Subscribe([this](const engine::LogLine& line) {
          if (line.level != engine::LogLevel::Info && line.level != engine::LogLevel::Warning)
              errors += line.text + '\n';
      })) {
    CBus& bus = CBus::Instance();
    bus.RegManager(Make<DataManager>(), CBus::OperationType::None);
    bus.RegManager(Make<ui::SoundManager>(), CBus::OperationType::None);
    bus.RegManager(Make<TrainManager>(), CBus::OperationType::None);
    AddJourneyTables();
    // Managers and tables have to be registered by now, since the configuration records below are
    // produced from those tables.
    bus.InitParams();
    auto& data = bus.Get<DataManager>();
    FactoryBase& configs = *bus.GetFactory("ConfigFactory");
    data.homeConfig = configs.Produce<HomeConfig>(99900014);
    data.trainConfig = configs.Produce<TrainConfig>(99900037);
    data.trainCameraConfig = configs.Produce<TrainCameraConfig>(99900054);

    // Defines `train` from the registered manager, so it cannot run earlier. The stub tables
    // answer a call to any name: it is recorded, with numbers rounded down to eighths, so 30.2
    // reads 30.125, and then passed to a handler in `on`. Names listed in `questions` have default
    // answers and are left out of the record, because the journey asks them often and they would
    // bury the calls that a test is after.
    Run(journeyScripts);
    Run("E = {}");
    for (int id = 82800001; const EventRow& row : eventRows) Run(Format("E.{0} = {1}", row.name, id++));
    bus.Get<LuaManager>().InitLuaDelegate();
    Run("train:StartInit()");
    config().SetValue("accelerationRatio", 2.0);
}

// An expected error must be collected with TakeErrors before the test ends, otherwise it is
// reported here.
JourneyGame::~JourneyGame() { EXPECT_EQ(errors, ""); }

// Pastes the arguments into one Lua call, so Seg(100) with 20 remaining becomes
// train:InitBasicEnv(Skins(10), ram or {}, {Seg(100)}, 0, 20). A test can define the global ram
// beforehand to fit one. The visible parts are built only while the map is shown.
void JourneyGame::Begin(std::string_view route, float remaining, std::string_view skins) {
    Run(Format("train:InitBasicEnv({0}, ram or {{}}, {{{1}}}, 0, {2})", skins, route, remaining));
    if (journey().IsInTrainMap) journey().InitAllSkin();
}

// Sets up the scene for a journey that may already be running: the name comes first, then the rig,
// then InitBase hands the objects over, and only then are the skins built.
void JourneyGame::ShowMap() {
    engine::SceneManager::Get().ActiveScene().name = TrainScenes::TRAIN_MAP_SCENE_NAME().Str();
    GameObject& rig = GameObject::Create("FreeCamera");
    GameObject& camera = GameObject::Create("Main_Camera", rig.GetTransform());
    // The camera and its controller stay disabled; tests just read and set their values.
    camera.AddComponent<engine::Camera>().SetEnabled(false);
    camera.AddComponent<VJUBer>();
    rig.AddComponent<FreeCamera>().SetEnabled(false);
    const auto effect = [](std::string_view name) { return &GameObject::Create(name); };
    journey().InitBase(effect("Sparks"), effect("Lines"), effect("Calm"), &rig.GetTransform(), nullptr, nullptr);
    journey().IsInTrainMap = true;
    journey().InitAllSkin();
    Open("UI/MainUI/MainUI");
}

// Undoes what marks the map as shown and clears the skins, but keeps the rig and the journey, so
// the train can go on unseen.
void JourneyGame::HideMap() {
    engine::SceneManager::Get().ActiveScene().name = "Home";
    journey().IsInTrainMap = false;
    journey().ClearAllSkin();
}

void JourneyGame::Run(std::string_view script) { CBus::Instance().luaEnv().DoString(script); }

std::string JourneyGame::Text(std::string_view expression) {
    return TextOf(CBus::Instance().luaEnv().DoString(Format("return {0}", expression)).at(0)).Str();
}

// Reading also empties the record, so each check sees only what came after the one before. Calls
// made by Begin are part of it.
std::string JourneyGame::Calls() {
    const std::string calls = Text("calls");
    Run("calls = ''");
    return calls;
}

void JourneyGame::Steps(int count) {
    // Calls the fixed update directly and runs no frame, so work that waits for frames, such as
    // loading models, does not advance.
    for (int i = 0; i < count; ++i) OEF::Instance().FixedUpdate();
}

// Tests the condition before the first frame, so it returns 0 if that already holds. The limit is
// 600 seconds of simulated time, or 36000 frames at the default step, and a stuck train ends in an
// exception with its state, positions and first errors instead of an endless loop.
int JourneyGame::DriveUntil(const std::function<bool()>& isDone, double frameTime) {
    int frames = 0;
    for (; !isDone(); ++frames) {
        if (frames * frameTime > 600) {
            throw Exception(Format("still in {0} at {1}\n{2}", State(), Positions(player()), errors.substr(0, 2000)));
        }
        app.Frame(frameTime);
    }
    return frames;
}

int JourneyGame::DriveUntil(TrainState state) {
    return DriveUntil([state] { return State() == state; });
}

void JourneyGame::PutHeadAt(float position) { player().FirstTrain->Controller->SetPosition(position); }

InternalTrainManager& JourneyGame::journey() { return *CBus::Instance().Get<TrainManager>().InternalTrainManager; }

std::string JourneyGame::Positions(const TrainBaseCtrl& train) {
    std::string text;
    for (const Ref<Train>& coach : train.Trains)
        text += Format(text.empty() ? "{0:0.#}" : " {0:0.#}", coach->Position());
    return text;
}

}  // namespace rail::train
