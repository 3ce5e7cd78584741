#pragma once

#include <cstdint>
#include <functional>
#include <span>

namespace rail {

class LevelGuildanceFVO;
namespace Enum_Common {
enum class Axis : std::int32_t;
}

namespace battle {

// The tutorials of a battle. Implemented by the manager that is registered as "GuildanceManager"; without one a level
// plays no guidance.
class IGuidance {
public:
    // Calls `onComplete`, which may be empty, when all have ended; at once for an empty list.
    virtual void CreateStageStartGuildance(std::span<const LevelGuildanceFVO> list,
                                           std::function<void()> onComplete) = 0;

protected:
    ~IGuidance() = default;
};

// The screen shakes in force. Implemented by the manager "ShakeManager"; without one nothing shakes.
class IScreenShakes {
public:
    virtual double GetShake(Enum_Common::Axis axis, bool isUIShake) const = 0;  // this step's offset
    virtual bool IsEnvShake(Enum_Common::Axis axis) const = 0;                  // whether it moves the camera
    virtual bool IsUIShake(Enum_Common::Axis axis) const = 0;                   // whether it moves the battle screen

protected:
    ~IScreenShakes() = default;
};

// The link to a developer's desktop simulator. Implemented by the manager "ZeltAirManagerForSimulator", if there is
// one; it decides itself whether anyone is listening.
class ISimulatorBridge {
public:
    virtual void OnFixedStep() = 0;  // sends the frame state
    virtual void OnBattleEnd() = 0;  // sends "BattleEnd"

protected:
    ~ISimulatorBridge() = default;
};

}  // namespace battle

}  // namespace rail
