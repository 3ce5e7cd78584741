#pragma once

#include <string_view>

#include "data/framework/manager_base.h"
#include "engine/time/clock.h"

namespace rail::train {

// Tells the home's characters whether time stands still.
class HomeTimeManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "HomeTimeManager";

    bool IsPause() const { return engine::Clock::Get().timeScale == 0; }
    bool IsStop() const { return IsPause(); }
};

}  // namespace rail::train
