/*
 * Starts the game with Lua stubs and a small scene, and gives map tests the means to load records,
 * apply them and read the results. Load turns row strings into XML for a factory, Apply runs a
 * record through the session manager and collects its callbacks in outcome, and TakeCalls reads
 * what the stubs noted. Members are initialized in the order of declaration, so bus must stay
 * above map and panels, and the constructor body can use all three.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/text/format.h"
#include "base/value/conversion.h"
#include "data/framework/factory_base.h"
#include "engine/lua/environment.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "records/map_session_ca.h"
#include "story/map/map_session.h"
#include "story/map/map_session_manager.h"
#include "story/map/session_camera.h"
#include "tests/core/started_game.h"
#include "train/cameras/train_camera_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail::story {

// The started game, whose scene poses as the train map: a world camera at the origin, and the view "Far" at z = 100.
// The session panel does nothing, so tests drive the sessions. `calls` lists what Lua was told.
class WorldMapTest : public testing::Test, protected StartedGame {
protected:
    static constexpr int sessionId = 51000000, pinId = 52000000, eventId = 53000000, logicId = 60000000;

    WorldMapTest() {
        using engine::GameObject;
        engine::SceneManager::Get().ActiveScene().name = TrainScenes::TRAIN_MAP_SCENE_NAME();
        GameObject& rigObject = GameObject::Create("Rig");
        GameObject& eye = GameObject::Create("Eye", rigObject.GetTransform());
        camera = eye.AddComponent<engine::Camera>();
        eye.AddComponent<engine::PhysicsRaycaster>();
        dragging = eye.AddComponent<SessionCamera>();
        dragging->SetEnabled(false);
        bus.Get<train::TrainCameraManager>().AddCamera(train::enCameraType::World, eye);

        // Camera events look for their cameraPath below Event_Camera_System, so that name must
        // stay as it is.
        GameObject& far = GameObject::Create("Far", GameObject::Create("Event_Camera_System").GetTransform());
        far.SetActive(false);
        far.GetTransform().SetPosition({0, 0, 100});
        far.AddComponent<engine::Camera>().fieldOfView = 20;
        map.defaultSessionUIPath = "UI/Login/Login";
    }

    // The rows get the ids after `firstId`.
    void Load(const char* factory, int firstId, std::initializer_list<std::string> rows, const std::string& kind = "") {
        std::string xml;
        // The id is raised once per row before use: with a firstId of 53000000 the first row gets
        // 53000001, in both id and idCN.
        for (const std::string& row : rows) xml += Format("<a id='{0}' idCN='r{0}'>{1}{2}</a>", ++firstId, kind, row);
        // A test may load the same factory again, so what was cached from the previous rows is
        // dropped first.
        bus.GetFactory(factory)->ClearCADicCache();
        bus.GetFactory(factory)->SetData(FactoryData::FromXml("<root>" + xml + "</root>", factory));
    }
    void Sessions(std::initializer_list<std::string> rows) {
        Load("MapSessionFactory", sessionId, rows, "<mod>大世界场景</mod>");
    }
    void Events(std::initializer_list<std::string> rows) { Load("MapEventFactory", eventId, rows); }
    void Scripts(std::initializer_list<std::string> rows) {
        Load("LogicFactory", logicId, rows, "<mod>执行GS脚本</mod>");
    }
    // CDATA lets a script hold characters such as < and & without escaping.
    static std::string Script(const std::string& lines) { return "<script><![CDATA[main:\n" + lines + "]]></script>"; }

    // Applies a record, and appends its outcome to `outcome`.
    Value Apply(int id, const Value& args = {}) {
        // An event may end long after Apply has returned, so the callbacks capture this and no
        // locals. As they append, a record that ended twice would show two ends.
        const auto onEnd = [this](const Value&, const Value& result) {
            outcome += "end " + TextOf(result).Str() + ";";
        };
        const auto onError = [this](const Value&, const Exception& error) { outcome += "error " + error.Message(); };
        return map.ApplyProduct(id, args, onEnd, {}, onError);
    }
    std::string Lua(std::string_view script) {
        const std::vector<Value> results = bus.luaEnv().DoString(script);
        return results.empty() ? "" : TextOf(results.front()).Str();
    }
    // Empties calls while reading it, so the next expectation sees just the calls made since.
    std::string TakeCalls() { return Lua("local taken = calls; calls = '' return taken"); }
    // Session 51000002 above 51000001 gives "21". Rows from 10 on would be ambiguous, as nothing
    // separates the numbers.
    std::string Stack() const {  // the row numbers, from the top
        std::string rows;
        for (Ref<MapSessionBase> session = map.currentSession; session; session = session->parent) {
            rows += std::to_string(session->ca().id - sessionId);
        }
        return rows;
    }
    void LeaveScene() {
        // Renamed first, so that the scene no longer passes for the train map when the change
        // begins.
        engine::SceneManager::Get().ActiveScene().name = "Login";
        bus.ChangeScene("Main");
        Reach("Main");
    }
    float CameraZ() const { return camera->GetTransform().Position().z; }

    // The stubs log the last two digits of an id, so 53000004 becomes "flag4 ". SetFlag sends no
    // answer, so a flag event waits until the test calls ProtocolCallback. A pin is allowed unless
    // its id is set in hidden.
    CBus& bus = Start(R"(
        require("CommonTips") require("PlayerData")
        calls, hidden = "", {}
        MapNeedleData = {CheckNeedleShow = function(id) return not hidden[id] end,
                         NeedClickCheck = function(id) calls = calls .. "tap" .. id % 100 .. " " end}
        MapEventController = {SetFlag = function(sid, id) lastSid, calls = sid, calls .. "flag" .. id % 100 .. " " end}
        return "1")");
    MapSessionManager& map = MapSessionManager::OnBus();
    ui::UIManager& panels = bus.Get<ui::UIManager>();
    Ref<engine::Camera> camera;
    Ref<SessionCamera> dragging;
    std::string outcome;
};

}  // namespace rail::story
