#pragma once

#include "engine/scene/behaviour.h"

namespace rail {

// Keeps the desktop window's aspect ratio.
class WindowRatioAdjustComp final : public engine::Behaviour {};

class WindowRatioAdjustHelper {
public:
    static void Stop() {}
    static void SetRatio([[maybe_unused]] float value) {}
    static void Run() {}
};

}  // namespace rail
