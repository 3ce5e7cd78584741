/*
 * Tells the class registry which start-up and scene classes exist and which of their members can
 * be reached by name. DescribeStart is the entry point, and it brings in the resource classes and
 * the manager names before it adds its own.
 */
#include "app/start/start_classes.h"

#include "app/scenes/login.h"
#include "app/scenes/main_scene.h"
#include "app/scenes/train_scene.h"
#include "app/start/entrance.h"
#include "app/start/hot_code.h"
#include "base/registry/class_builder.h"
#include "engine/lua/routine.h"
#include "resources/describe.h"

namespace rail {

void DescribeStart(ClassRegistry& classes) {
    classes.Include(DescribeResources);
    DescribeManagerNames(classes);
    // Static members are registered by address, so the registry refers to the variables that the
    // C++ code reads. The logSwitch_hotUpdate field belongs to HotCode, although scripts find it
    // under Entrance.
    classes.Add<Entrance, SceneBase>("Entrance")
        .StaticProperty("Instance", Entrance::Instance)
        .StaticField("debug_on", &Entrance::debug_on)
        .StaticField("logSwitch_hotUpdate", &HotCode::logSwitch_hotUpdate)
        .ReadOnlyField("debug_lastFixedUpdate", &Entrance::debug_lastFixedUpdate)
        .ReadOnlyField("debug_lastBeforeUpdate", &Entrance::debug_lastBeforeUpdate)
        .ReadOnlyField("debug_lastAfterUpdate", &Entrance::debug_lastAfterUpdate)
        .ReadOnlyField("debug_lastFrameTime", &Entrance::debug_lastFrameTime)
        .Static("CoroutineReg", Entrance::CoroutineReg)
        .Method("PrintDownloadProcess", &Entrance::PrintDownloadProcess)
        .Method("Resize", &Entrance::Resize);
    classes.Add<Login, SceneBase>("Login");
    classes.Add<Main, SceneBase>("Main");
    // Described as a plain Behaviour and not as a SceneBase, so its Reg method is listed here
    // explicitly.
    classes.Add<TrainScene, engine::Behaviour>("TrainScene")
        .Field("go_brakeEffect", &TrainScene::go_brakeEffect)
        .Field("go_speedEffect", &TrainScene::go_speedEffect)
        .Field("go_speedEffectHide", &TrainScene::go_speedEffectHide)
        .Field("go_lightingEffect", &TrainScene::go_lightingEffect)
        .Field("go_car", &TrainScene::go_car)
        .Field("tran_camera", &TrainScene::tran_camera)
        .ReadOnlyField("dayOpenLightTime", &TrainScene::dayOpenLightTime)
        .ReadOnlyField("nightOpenLightTime", &TrainScene::nightOpenLightTime)
        .Method("Reg", &TrainScene::Reg);
}

}  // namespace rail
