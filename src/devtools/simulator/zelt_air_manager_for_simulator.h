#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "base/object/shared.h"
#include "base/value/value.h"
#include "battle/view/observers.h"
#include "engine/log/log.h"
#include "script/logic/logic_base.h"

namespace rail::as3r {
class PackedSocketPair;
}

namespace rail {

class SimulatorA2UCommandProxy;

// The link to the simulator on a developer's desktop. Each packet, in either direction, is a TZQ array of a command and
// its arguments. Without a link everything is dropped. While there is one, the simulator can run any script. A lost
// link has to be connected again from the game.
class ZeltAirManagerForSimulator : public logic::EditorAlerts, public battle::ISimulatorBridge {
public:
    using EditorAlerts::busName;

    ZeltAirManagerForSimulator();
    ~ZeltAirManagerForSimulator() override;
    static ZeltAirManagerForSimulator& Register();  // returns the one on the bus, adding it if needed

    // Addresses have the form "ip:port". The settings supply a missing one, or the remote one's port.
    void Connect(const String& remoteIpPort, const String& localIpPort);
    void Destroy() override;
    bool IsConnected() const;

    void SendArraySafe(std::string_view command, std::span<const Value> arguments);
    void Alert(const String& text, const String& title) override;
    void sendFrameState();  // of the battle; throws outside one
    void OnFixedStep() override;
    void OnBattleEnd() override;

    std::int32_t passLogLevel = 0;  // log lines whose `LogLevel` is below this are forwarded
    bool airSwitch_sendFrameState = false;

private:
    void RunCommand(const Value& packet);

    std::unique_ptr<SimulatorA2UCommandProxy> _proxy;
    Shared<as3r::PackedSocketPair> _link;
    engine::LogSubscription _log;
    std::int32_t _lastBuffSID = 0;  // the newest entry of the buff histories that has been sent
};

}  // namespace rail
