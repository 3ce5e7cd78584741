#include "core/start/start_classes.h"

#include "base/registry/class_builder.h"
#include "core/scenes/login.h"
#include "core/scenes/main.h"
#include "core/start/entrance.h"

namespace rail {

void DescribeStart(ClassRegistry& classes) {
    classes.Add<SceneBase, engine::Behaviour>("SceneBase").ReadOnlyField("sceneName", &SceneBase::sceneName);
    classes.Add<Entrance, SceneBase>("Entrance").Method("Resize", &Entrance::Resize);
    classes.Add<Login, SceneBase>("Login");
    classes.Add<Main, SceneBase>("Main");
}

}  // namespace rail
