#include "app/start/start_classes.h"

#include "app/scenes/login.h"
#include "app/scenes/main_scene.h"
#include "app/start/entrance.h"
#include "base/registry/class_builder.h"
#include "resources/describe.h"

namespace rail {

void DescribeStart(ClassRegistry& classes) {
    classes.Include(DescribeResources);
    classes.Add<Entrance, SceneBase>("Entrance").Method("Resize", &Entrance::Resize);
    classes.Add<Login, SceneBase>("Login");
    classes.Add<Main, SceneBase>("Main");
}

}  // namespace rail
