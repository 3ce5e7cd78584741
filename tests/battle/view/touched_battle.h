/*
 * Runs the sample battle in the whole game for tests that act through its screen. Enter starts a
 * live battle and EnterPlayback a recorded one, and both go through EnterScene. After that
 * RunUntil moves the game until a condition holds, and the PointOn functions turn parts and places
 * on the ground into screen points.
 */
#pragma once

#include <functional>
#include <utility>

#include "battle/flow/battle_control_manager.h"
#include "battle/levels/level_manager.h"
#include "battle/scene/battle_main.h"
#include "battle/teams/team_data.h"
#include "battle/view/screen/battle_ui.h"
#include "battle/view/screen/battle_ui_manager.h"
#include "core/settings/screen_metrics.h"
#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/testing/pointer_script.h"
#include "tests/battle/sample_battle.h"
#include "tests/core/started_game.h"

namespace rail::battle {

// The sample battle, live, on the real screen of the whole game.
class TouchedBattle : public StartedGame {
public:
    TouchedBattle() {
        Start(
            "require('BattleFormula') require('CommonTips') require('PlayerData') require('UIAutoBattle') return '1'");
    }

    void Enter(const std::function<void()>& beforeLoading = {}) {
        auto& replays = CBus::Instance().Get<ReplayManager>();
        // The fixed seed makes each run the same battle.
        replays.InitBattle({.levelId = SampleBattle::IdOf("LevelFactory", "The blocked tunnel"), .randomSeed = 2024});
        for (const UnitInfo& role : SampleBattle::Crew()) replays.AddRole(role, 1);
        EnterScene(beforeLoading);
    }
    void EnterPlayback(std::string_view replayInfo, const std::function<void()>& beforeLoading) {
        CBus::Instance().Get<ReplayManager>().SetReplay(replayInfo, nullptr);
        EnterScene(beforeLoading);
    }
    static void ResizeScreen(int width, int height) {
        engine::Screen::Get().resolution = {.width = width, .height = height};
        // The metrics are derived from the resolution, so they have to be worked out again after
        // it changes.
        UpdateScreenMetrics();
    }

    // Returns false if it isn't so within five minutes.
    bool RunUntil(const std::function<bool()>& isTrue, double secondsPerFrame = 1.0 / 60) {
        // Counts game time, not real time. The condition is tested before each frame, so one that
        // already holds costs no frame.
        for (double time = 0; time < 300; time += secondsPerFrame) {
            if (isTrue()) return true;
            app.Frame(secondsPerFrame);
        }
        return false;
    }
    static bool IsFighting() { return Peers().control->currentState == BattleControlManager::State::Fight; }
    // Waits for both, because a card may stand still while the queue still holds a step that will
    // move it.
    static bool IsHandAtRest() {
        for (std::int32_t i = 0; i < screen().hand.Count(); ++i) {
            if (screen().hand.GetCard(i)->isTweening()) return false;
        }
        return screen().queue.IsEmpty();
    }

    static BattleUI& screen() { return *Ref(dynamic_cast<BattleUIManager&>(*Peers().screen).battleUI()); }
    static TeamData& team() { return *Peers().control->currentPlayerTeamData; }
    static engine::Transform& Node(std::string_view path) { return *Ref(screen().Node().Find(path)); }
    static engine::Vector2 PointOn(const engine::Component& part) {
        const engine::Vector3 position = part.GetTransform().Position();
        return {position.x, position.y};
    }
    static engine::Vector2 PointOnGround(float x) {
        // Goes through the main camera of the moment, so a point is out of date once the camera
        // moves.
        const engine::Vector3 point = engine::Camera::Main()->WorldToScreenPoint({x, 0, 4});
        return {point.x, point.y};
    }

private:
    void EnterScene(const std::function<void()>& beforeLoading) {
        // Held at -1 until the scene is there, so that the hook can still change the battle before
        // GameStart.
        const std::int32_t strategy = std::exchange(BattleMain::WIP_PRELOAD_STRATEGY, -1);
        CBus::Instance().ChangeScene("Battle");
        app.Frames(5);
        Reach("Battle");
        BattleMain::WIP_PRELOAD_STRATEGY = strategy;
        if (beforeLoading) beforeLoading();
        engine::GameObject::Find("/Battle")->GetComponent<BattleMain>()->GameStart();
    }
};

}  // namespace rail::battle
