#pragma once

#include <functional>
#include <string_view>

#include "base/object/object.h"

namespace rail {

class CBus;

namespace battle {

class ReplayManager;

// Plays replay strings one after another without a scene or views. It fills the bus itself, so a process runs either
// this or the game. The host constructs it once, calls `Start` for each replay, then `Update` until the callback comes.
// The result exists only inside the replay manager's finish callback.
//
// Its set-up is simpler than the battle scene's: it takes at most `teamRoleNum` characters and applies only their skill
// levels, not their level, equipment or talents.
class VerificationServerMain : public Object {
public:
    VerificationServerMain();  // throws when the bus is in use

    // Abandons a run that is still under way. Throws for an empty or damaged string and for ids that the tables lack;
    // the next replay runs all the same.
    void Start(std::string_view replayInfo, std::function<void()> callBack);
    void Update();  // one fixed step

    ReplayManager& replayManager() const;

private:
    void Reg();
    void LoadConfig();
    void GameStart();
    void ClearBattle();

    CBus& _cbus;
    std::function<void()> _callBack;
    bool _isGameOver = false;
};

}  // namespace battle

}  // namespace rail
