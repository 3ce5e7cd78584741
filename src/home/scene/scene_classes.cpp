#include "base/registry/class_builder.h"
#include "home/describe.h"
#include "home/scene/home_entrance.h"

namespace rail::home {

namespace {

// Does nothing. It exists so that objects saved with it still load.
class DrawTile final : public engine::Behaviour {};

}  // namespace

void DescribeHomeScenes(ClassRegistry& classes) {
    classes.Add<HomeEntrance, SceneBase>("HomeEntrance")
        .Field("home", &HomeEntrance::home)
        .Field("outScene", &HomeEntrance::outScene)
        .Field("playgroundId", &HomeEntrance::playgroundId)
        .Method("IsPointerOverUI", &HomeEntrance::IsPointerOverUI);
    classes.Add<PlaygroundEntrance, HomeEntrance>("PlaygroundEntrance")
        .Field("playgroundSceneObj", &PlaygroundEntrance::playgroundSceneObj);
    classes.Add<DrawTile, engine::Behaviour>("DrawTile");
}

}  // namespace rail::home
