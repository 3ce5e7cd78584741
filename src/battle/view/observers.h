#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

namespace rail {

class LevelGuildanceFVO;
namespace Enum_Common {
enum class Axis : std::int32_t;
}

namespace battle {

// The tutorials of a battle. Without such a manager a level plays none.
class IGuidance {
public:
    static constexpr std::string_view busName = "GuildanceManager";

    // Calls `onComplete`, which may be empty, when all have ended; at once for an empty list.
    virtual void CreateStageStartGuildance(std::span<const LevelGuildanceFVO> list,
                                           std::function<void()> onComplete) = 0;
    // Drops all guidances, except one whose own order has ended the battle. What they have locked, darkened, muted or
    // paused is given back.
    virtual void GameOver() {}

protected:
    ~IGuidance() = default;
};

// The screen shakes in force. Without such a manager nothing shakes.
class IScreenShakes {
public:
    static constexpr std::string_view busName = "ShakeManager";

    virtual double GetShake(Enum_Common::Axis axis, bool isUIShake) const = 0;  // this step's offset
    virtual bool IsEnvShake(Enum_Common::Axis axis) const = 0;                  // whether it moves the camera
    virtual bool IsUIShake(Enum_Common::Axis axis) const = 0;                   // whether it moves the battle screen

protected:
    ~IScreenShakes() = default;
};

// The link to a developer's desktop simulator, if there is one. It decides itself whether anyone is listening.
class ISimulatorBridge {
public:
    static constexpr std::string_view busName = "ZeltAirManagerForSimulator";

    virtual void OnFixedStep() = 0;  // sends the frame state
    virtual void OnBattleEnd() = 0;  // sends "BattleEnd"

protected:
    ~ISimulatorBridge() = default;
};

}  // namespace battle

}  // namespace rail
