#include "devtools/simulator/simulator_command_proxy.h"

#include <array>

#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/bdhu_manager.h"
#include "engine/lua/environment.h"
#include "engine/lua/value.h"
#include "script/logic/logic_manager.h"
#include "script/vm/virtual_machine.h"

namespace rail {

namespace {

Value AddSimulatorPatch(gs::Arguments args) {
    const String bdid = TextOf(args[1]);
    const Shared<gs::Script> script = logic::LogicManager::Compile(TextOf(args[2]), bdid);
    if (script == nullptr) throw ArgumentException("addPatch needs a class and a script");
    BDHUManager::InitInstance();
    BDHUManager::Instance()->PushFunc(bdid, [script](auto, std::string_view label, Object* from, const Value& given) {
        if (script->LineOfLabel(label) == 0) return;
        // A machine of its own, since the script may call patched operations.
        const auto machine = MakeShared<gs::GSVirtualMachine>(MakeShared<SimulatorA2UCpu>());
        machine->runScript(script, {.ptr = label, .args = std::array<Value, 2>{from, given}});
    });
    BDHUManager::Instance()->AddPatch(bdid, BDHUManager::PATCH_TYPE_FUNC, bdid);
    return {};
}

Value RemoveSimulatorPatch(gs::Arguments args) {
    if (BDHUManager::enabled()) BDHUManager::Instance()->RemovePatch(TextOf(args[1]));
    return {};
}

}  // namespace

SimulatorA2UCpu::SimulatorA2UCpu() {
    AddExtension("addPatch", AddSimulatorPatch);
    AddExtension("removePatch", RemoveSimulatorPatch);
}

SimulatorA2UCommandProxy::SimulatorA2UCommandProxy() : _scripts(MakeShared<SimulatorA2UCpu>(), "Simulator") {}

Value SimulatorA2UCommandProxy::Dispatch(const Value& packet) {
    constexpr std::size_t mostItems = 64;  // a sparse array may claim any length
    std::vector<Value> items;
    if (const Collection* list = packet.GetCollection(); list != nullptr && list->Count() <= mostItems) {
        for (std::size_t i = 0; i < list->Count(); ++i) items.push_back(list->At(i));
    }
    const gs::Arguments args(items);
    if (args[0].TextView() == "ExecuteGS") return ExecuteGS(args[1].TextView(), args.From(2));
    if (args[0].TextView() != "Drama") throw ArgumentException("the simulator sent no command: " + Describe(args[0]));
    Drama(ConvertTo<std::int32_t>(args[1]));
    return {};
}

void SimulatorA2UCommandProxy::Drama(std::int32_t dramaId) {
    CBus::Instance().luaEnv().Global()->Set("PlotId", dramaId);
    CBus::Instance().ChangeScene("Plot");
}

}  // namespace rail
