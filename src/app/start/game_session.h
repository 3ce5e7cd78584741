#pragma once

#include "core/bus/cbus.h"

namespace rail {

// Logs the player out of the running game.
class GameSession final : public PlaySession {
public:
    void ForgetAccount(bool withAccountList) override;
    void ReturnToLogin() override;
    void ResetInstallation() override;
};

}  // namespace rail
