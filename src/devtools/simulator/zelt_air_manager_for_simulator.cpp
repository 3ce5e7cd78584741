#include "devtools/simulator/zelt_air_manager_for_simulator.h"

#include "base/text/format.h"
#include "battle/buffs/buff_system.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/s_random.h"
#include "battle/replay/replay_manager.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "devtools/simulator/simulator_command_proxy.h"
#include "engine/time/main_queue.h"
#include "records/unit_ca.h"
#include "script/access/typed_closures.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/net/packed_socket_pair.h"

namespace rail {

namespace {

String SimulatorAddress(const String& given) {
    const String& usual = GameSetting::Instance().forSimulatorServerSocketIpPort;
    if (given.IsNullOrEmpty()) return usual;
    const std::size_t usualPort = std::min(usual.View().rfind(':'), usual.Size());
    return given.View().find(':') != std::string_view::npos ? given : String(given, usual.View().substr(usualPort));
}

// Packets have no 64-bit integers, so safe numbers travel as doubles.

// What the unit has been given after the addition `lastSID`, oldest first.
Shared<as3r::AS3Array> BuffsSince(std::int32_t lastSID, battle::Unit& unit) {
    const auto buffs = MakeShared<as3r::AS3Array>();
    const LoopQueue<battle::VO_BuffHistory>& history = unit.buffSystem().history;
    for (std::int32_t i = history.capability - history.length; i < history.capability; ++i) {
        const battle::VO_BuffHistory& addition = history[i];
        if (addition.sid <= lastSID) continue;
        const auto entry = MakeShared<as3r::AS3DynamicObject>();
        entry->Add("beforeHp_SN", static_cast<double>(addition.beforeHp_SN));
        entry->Add("afterHp_SN", static_cast<double>(addition.afterHp_SN));
        entry->Add("sid", addition.sid);
        entry->Add("synFrame", addition.synFrame);
        entry->Add("from", addition.from);
        entry->Add("fromUnitSID", addition.fromUnitSID);
        entry->Add("buffId", addition.buffId);
        entry->Add("buffTime", addition.buffTime);
        buffs->push(std::array<Value, 1>{entry});
    }
    return buffs;
}

Shared<as3r::AS3DynamicObject> FrameState(std::int32_t lastBuffSID) {
    const battle::BattleControlManager& control = *battle::Peers().control;
    const battle::Replay& replay = battle::Peers().replays->replay;
    const auto units = MakeShared<as3r::AS3Array>();
    for (battle::Unit* unit : battle::Peers().units->GetUnitList(1)) {
        const auto entry = MakeShared<as3r::AS3DynamicObject>();
        entry->Add("id", unit->ca().id);
        entry->Add("uniqueId", unit->uniqueId());
        entry->Add("hpPercentSN", static_cast<double>(unit->property().GetHpPercentSN()));
        entry->Add("xSN", static_cast<double>(unit->x_SN));
        entry->Add("zSN", static_cast<double>(unit->z_SN));
        entry->Add("buffs", BuffsSince(lastBuffSID, *unit));
        units->push(std::array<Value, 1>{entry});
    }
    const auto state = MakeShared<as3r::AS3DynamicObject>();
    state->Add("isWin", replay.isWin);
    state->Add("state", Format("{0}", control.currentState));
    state->Add("costSN", static_cast<double>(control.GetCurAllCostSN(1)));
    state->Add("maxCostSN", static_cast<double>(control.GetMaxCostSN(1)));
    state->Add("battleFrame", control.GetBattleFrame());
    state->Add("currentFrame", CBus::Instance().currentFrame());
    state->Add("randomState", static_cast<double>(SRandom::GetRandSeed(SRandom::RandomType::battle)));
    state->Add("randomSeed", replay.randomSeed);
    state->Add("levelId", replay.levelId);
    state->Add("units", units);
    return state;
}

}  // namespace

ZeltAirManagerForSimulator::ZeltAirManagerForSimulator() = default;
ZeltAirManagerForSimulator::~ZeltAirManagerForSimulator() = default;

ZeltAirManagerForSimulator& ZeltAirManagerForSimulator::Register() {
    CBus& bus = CBus::Instance();
    if (bus.Find<ZeltAirManagerForSimulator>() == nullptr) {
        bus.RegManager(Make<ZeltAirManagerForSimulator>(), CBus::OperationType::None);
    }
    return bus.Get<ZeltAirManagerForSimulator>();
}

void ZeltAirManagerForSimulator::Connect(const String& remoteIpPort, const String& localIpPort) {
    _link = nullptr;  // frees its port first
    _lastBuffSID = 0;
    if (_proxy == nullptr) _proxy = std::make_unique<SimulatorA2UCommandProxy>();
    // Later, outside the link's own callback: a command may replace the link.
    const auto onPacket = [self = Ref(this)](const Value& packet, std::int32_t) {
        engine::MainQueue::Get().Post([self, packet] {
            if (self && self->_link) self->RunCommand(packet);
        });
    };
    // The port closes with the first connection. Any program on this device could otherwise take over once it breaks.
    const auto onConnected = [self = Ref(this)] { self->_link->Server().destroy(); };
    _link = MakeShared<as3r::PackedSocketPair>(as3r::PackedSocketPair::Settings{
        .localIp = localIpPort.IsNullOrEmpty() ? GameSetting::Instance().fromSimulatorSocketIpPort : localIpPort,
        .remoteIp = SimulatorAddress(remoteIpPort),
        .onConnected = MakeShared<as3r::ActionClosure0>(this, "onConnected", onConnected),
        .dealCallback = MakeShared<as3r::ActionClosure2<Value, std::int32_t>>(this, "onPacket", onPacket),
        .encoding = "tzq",
    });
    _log = engine::Log::Subscribe([this](const engine::LogLine& line) {
        const auto level = static_cast<std::int32_t>(line.level);
        if (level < passLogLevel) SendArraySafe("log", std::array<Value, 2>{level, line.text});
    });
}

void ZeltAirManagerForSimulator::RunCommand(const Value& packet) {
    try {
        _proxy->Dispatch(packet);
    } catch (const Exception& error) {
        Alert(error.Message(), "错误");
    }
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

void ZeltAirManagerForSimulator::sendFrameState() {
    if (battle::Peers().control == nullptr) throw InvalidOperationException("there is no battle to send the state of");
    if (!IsConnected()) return;
    SendArraySafe("frameState", std::array<Value, 1>{FrameState(_lastBuffSID)});
    _lastBuffSID = battle::BuffSystem::LastHistorySID();
}

void ZeltAirManagerForSimulator::OnFixedStep() {
    if (airSwitch_sendFrameState) sendFrameState();
}

void ZeltAirManagerForSimulator::OnBattleEnd() { SendArraySafe("BattleEnd", std::array<Value, 1>{"test"}); }

}  // namespace rail
