#include "devtools/describe.h"

#include "base/registry/class_builder.h"
#include "devtools/error_report/error_scene.h"
#include "devtools/simulator/zelt_air_manager_for_simulator.h"
#include "ui/describe.h"

namespace rail {

void DescribeDevtools(ClassRegistry& classes) {
    using Bridge = ZeltAirManagerForSimulator;
    classes.Include(DescribeUi);
    classes.Add<ErrorScene, engine::Behaviour>("ErrorScene").Field("qrImage", &ErrorScene::qrImage);
    classes.Add<Bridge, ManagerBase>("ZeltAirManagerForSimulator")
        .Property("IsConnected", &Bridge::IsConnected)
        .Field("passLogLevel", &Bridge::passLogLevel)
        .Field("airSwitch_sendFrameState", &Bridge::airSwitch_sendFrameState);
}

}  // namespace rail
