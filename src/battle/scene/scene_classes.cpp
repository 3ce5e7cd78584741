/*
 * Registers the battle scene's classes with the class registry, each under a string name. The two
 * steps of `BattleMain` go through a check, which lets them run only while a battle is registered
 * and its level not yet created. The verification server sets up its own battles in `Start`, so
 * its methods are registered without that check.
 */
#include "battle/scene/scene_classes.h"

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/checked_method.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/scene/battle_main.h"
#include "battle/scene/verification_server_main.h"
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

namespace {

// With a negative `WIP_PRELOAD_STRATEGY` the scene leaves its last steps to a script.
void RequireWaitingBattle(const battle::BattleMain&) {
    // `levels` is null while no battle's managers are bound, and an existing level means that the
    // start has already happened. Refusing both keeps a script from running the last steps too
    // early or twice.
    const battle::LevelManager* levels = battle::Peers().levels;
    if (levels == nullptr || levels->currentLevel != nullptr) {
        throw InvalidOperationException("No battle is waiting to be started");
    }
}

}  // namespace

void DescribeBattleScene(ClassRegistry& classes) {
    using namespace battle;
    classes.Include(DescribeData);
    classes.Include(DescribeResources);
    classes.Add<BattleMain, SceneBase>("BattleMain")
        .StaticField("WIP_PRELOAD_STRATEGY", &BattleMain::WIP_PRELOAD_STRATEGY)
        .Method("Preload", CheckedMethod<RequireWaitingBattle, &BattleMain::Preload>::Call)
        .Method("GameStart", CheckedMethod<RequireWaitingBattle, &BattleMain::GameStart>::Call);
    classes.Add<VerificationServerMain>("VerificationServerMain")
        .Constructor<>()
        .Property("replayManager", &VerificationServerMain::replayManager)
        .Method("Start", &VerificationServerMain::Start)
        .Method("Update", &VerificationServerMain::Update);
    classes.Add<BattleScreen, ManagerBase>("BattleScreen");
    classes.Add<BattleCamera, ManagerBase>("BattleCamera");
    AddProducts<BattleScenery>(classes);
    // `NormalizeTransform` is registered twice, for a transform and for a game object. The second
    // forwards the object's own transform, and the `+` turns its lambda into a plain function
    // pointer.
    classes.Add<GTools>("GTools")
        .Static("DistanceIgnoreY", GTools::DistanceIgnoreY)
        .Static("PosOnGround", GTools::PosOnGround)
        .Static("NormalizeTransform", GTools::NormalizeTransform)
        .Static(
            "NormalizeTransform", +[](engine::GameObject& go) { GTools::NormalizeTransform(go.GetTransform()); });
}

}  // namespace rail
