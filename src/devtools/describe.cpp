#include "devtools/describe.h"

#include "base/registry/class_builder.h"
#include "devtools/console/console_view.h"
#include "devtools/error_report/error_scene.h"
#include "devtools/simulator/zelt_air_manager_for_simulator.h"
#include "ui/describe.h"

namespace rail {

namespace {

using Bridge = ZeltAirManagerForSimulator;

// Scripts may name a driver for the link, which needs none.
void ConnectBridge(Bridge& bridge, const String& remoteIpPort, const String& localIpPort, const Value& /*driverType*/) {
    bridge.Connect(remoteIpPort, localIpPort);
}

void SendArray(Bridge& bridge, const String& command, const std::vector<Value>& items, const Value& /*session*/) {
    bridge.SendArraySafe(command, items);
}

}  // namespace

void DescribeDevtools(ClassRegistry& classes) {
    classes.Include(DescribeUi);
    classes.Add<ErrorScene, engine::Behaviour>("ErrorScene").Field("qrImage", &ErrorScene::qrImage);
    classes.Add<DebugGui, engine::Behaviour>("DebugGui").Method("Show", &DebugGui::Show);
    classes.Add<Bridge, ManagerBase>("ZeltAirManagerForSimulator")
        .Property("IsConnected", &Bridge::IsConnected)
        .Field("passLogLevel", &Bridge::passLogLevel)
        .Field("airSwitch_sendFrameState", &Bridge::airSwitch_sendFrameState)
        .Method("sendFrameState", &Bridge::sendFrameState)
        .Method("Connect", ConnectBridge, {nullptr, nullptr})
        .Method("SendArraySafe", SendArray, {nullptr})
        .Method("SendArrayForced", SendArray, {nullptr});
}

}  // namespace rail
