/*
 * Turns what a battle asks of its screen and camera into text that a test can compare. Creating
 * the object just leaves a hook in the fixture. When a battle is about to load, the hook registers
 * both spies on the bus and then binds the peers again, so that the battle finds them.
 */
#pragma once

#include <string>

#include "base/text/format.h"
#include "battle/view/battle_camera.h"
#include "battle/view/battle_screen.h"
#include "battle/view/card_view_action.h"
#include "core/bus/cbus.h"
#include "tests/battle/battle_fixture.h"

namespace rail::battle {

// Gives the fixture's battles a screen and a camera that write down what they are asked for, a line each.
class SpyViews {
public:
    explicit SpyViews(BattleFixture& battle) {
        // The hook keeps a pointer to this object and the spies keep pointers to its strings, so
        // it must stay in place for as long as the fixture runs battles.
        battle.beforeLoading = [this] {
            Replace<Screen>("BattleUIManager", screen);
            Replace<Camera>("CameraManager", camera);
            BattlePeers::Bind(CBus::Instance());
        };
    }

    std::string screen, camera;

private:
    template <class Base>
    struct Spy : Base {
        template <class... A>
        void Note(std::string_view pattern, const A&... arguments) {
            *lines += Format(pattern, arguments...) + '\n';
        }
        std::string* lines = nullptr;
    };
    struct Screen : Spy<BattleScreen> {
        void OpenPanel(std::string_view path, const String& parameter) override { Note("{0}{1}", path, parameter); }
        void InitCoreBuffView() override { Note("core view"); }
        void PlayAnimation(std::string_view animation) override { Note("{0}", animation); }
        void AddCardViewOperation(const CardViewRequest& request) override {
            // Other card requests leave no line.
            if (request.action == CardViewAction::SyncCardTag) Note("card {0}", request.cardIndex);
        }
        void GameOver(bool isWin) override { Note("won: {0}", isWin); }
    };
    struct Camera : Spy<BattleCamera> {
        void SetPosition(engine::Vector3 to, float seconds) override { Note("x {0:0.##} in {1} s", to.x, seconds); }
        void SetFieldOfView(float degrees) override { Note("{0} degrees", degrees); }
    };

    template <class T>
    static void Replace(std::string_view name, std::string& lines) {
        auto spy = Make<T>();
        spy->lines = &lines;
        // Each battle starts with an empty text, so lines of an earlier one don't mix in.
        lines.clear();
        CBus::Instance().RegManager(name, std::move(spy), CBus::OperationType::Destroy);
    }
};

}  // namespace rail::battle
