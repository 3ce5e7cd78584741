#include "battle/scene/scene_classes.h"

#include "base/registry/class_builder.h"
#include "battle/scene/battle_main.h"
#include "battle/view/battle_camera.h"
#include "battle/view/battle_scenery.h"
#include "battle/view/battle_screen.h"
#include "battle/view/g_tools.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "resources/describe.h"

namespace rail {

void DescribeBattleScene(ClassRegistry& classes) {
    using namespace battle;
    classes.Include(DescribeData);
    classes.Include(DescribeResources);
    classes.Add<BattleMain, SceneBase>("BattleMain")
        .StaticField("WIP_PRELOAD_STRATEGY", &BattleMain::WIP_PRELOAD_STRATEGY);
    classes.Add<BattleScreen, ManagerBase>("BattleScreen");
    classes.Add<BattleCamera, ManagerBase>("BattleCamera");
    AddProducts<BattleScenery>(classes);
    classes.Add<GTools>("GTools")
        .Static("DistanceIgnoreY", GTools::DistanceIgnoreY)
        .Static("PosOnGround", GTools::PosOnGround)
        .Static("NormalizeTransform", GTools::NormalizeTransform)
        .Static(
            "NormalizeTransform", +[](engine::GameObject& go) { GTools::NormalizeTransform(go.GetTransform()); });
}

}  // namespace rail
