#include "devtools/simulator/zelt_air_manager_for_simulator.h"

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/replay/replay_manager.h"
#include "core/bus/cbus.h"
#include "script/dynamic/sparse_array.h"
#include "script/net/packed_socket_pair.h"

namespace rail {

ZeltAirManagerForSimulator::ZeltAirManagerForSimulator() = default;
ZeltAirManagerForSimulator::~ZeltAirManagerForSimulator() = default;

ZeltAirManagerForSimulator& ZeltAirManagerForSimulator::Register() {
    constexpr std::string_view busName = "ZeltAirManagerForSimulator";
    CBus& bus = CBus::Instance();
    if (bus.GetManager(busName, true) == nullptr) {
        bus.RegManager(busName, Make<ZeltAirManagerForSimulator>(), CBus::OperationType::None);
    }
    return bus.Get<ZeltAirManagerForSimulator>(busName);
}

void ZeltAirManagerForSimulator::Connect(const String& remoteIpPort, const String& localIpPort) {
    _link = nullptr;  // frees its port first
    _link = MakeShared<as3r::PackedSocketPair>(as3r::PackedSocketPair::Settings{
        .localIp = localIpPort.IsNullOrEmpty() ? "127.0.0.1:0" : localIpPort,
        .remoteIp = remoteIpPort,
        .encoding = "tzq",
    });
    _log = engine::Log::Subscribe([this](const engine::LogLine& line) {
        const auto level = static_cast<std::int32_t>(line.level);
        if (level < passLogLevel) SendArraySafe("log", std::array<Value, 2>{level, line.text});
    });
}

void ZeltAirManagerForSimulator::Destroy() {
    _log = {};
    _link = nullptr;
    EditorAlerts::Destroy();
}

bool ZeltAirManagerForSimulator::IsConnected() const { return _link && _link->connected(); }

void ZeltAirManagerForSimulator::SendArraySafe(std::string_view command, std::span<const Value> arguments) {
    if (!IsConnected()) return;
    const auto packet = as3r::AS3Array::Of({command});
    packet->push(arguments);
    _link->sendObject(packet, true);
}

void ZeltAirManagerForSimulator::Alert(const String& text, const String& title) {
    SendArraySafe("alert", std::array<Value, 2>{text, title});
}

void ZeltAirManagerForSimulator::OnFixedStep() {
    if (!airSwitch_sendFrameState || !IsConnected()) return;
    const battle::BattleControlManager& control = *battle::Peers().control;
    const battle::Replay& replay = battle::Peers().replays->replay;
    SendArraySafe("frameState", std::array<Value, 6>{static_cast<std::int32_t>(control.currentState),
                                                     control.GetBattleFrame(), replay.randomSeed, replay.levelId,
                                                     static_cast<double>(control.GetCurAllCostSN(1)),
                                                     static_cast<double>(control.GetMaxCostSN(1))});
}

void ZeltAirManagerForSimulator::OnBattleEnd() { SendArraySafe("BattleEnd", std::array<Value, 1>{"test"}); }

}  // namespace rail
