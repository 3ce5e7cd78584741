// The control manager's 30-minute limit on other players' levels. It goes by the wall clock, so it stands outside the
// simulation's folders.

#include "base/value/conversion.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/view/observers.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/util/time_tool.h"
#include "engine/lua/environment.h"
#include "engine/time/clock.h"

namespace rail::battle {

namespace {

constexpr std::int32_t onlineLimitSeconds = 1800;

}  // namespace

// A level's key begins with the id of the player it belongs to.
void BattleControlManager::StartOnlineClock() {
    timer = 0;
    nowTimeStamp = static_cast<std::int32_t>(TimeTool::UnixTimeStamp());
    const Shared<engine::LuaTable> globals = _cbus->luaEnv().Global();
    const Value levelKey = globals->GetInPath("PlayerData.BattleInfo.levelKey");
    if (levelKey.IsNull()) return;
    const Value uid = globals->GetInPath("PlayerData.ServerData.user_info.uid");
    const std::string key(TextOf(levelKey));
    isOnlineLevel = uid.IsNull() || key.substr(0, key.find(':')) != std::string(TextOf(uid));
}

void BattleControlManager::UpdateCantPause() {
    HOT_PATCH(BattleControlManager, UpdateCantPause);
    if (_simulator != nullptr) _simulator->OnFixedStep();
    if (!isOnlineLevel || Peers().levels->IsGameOver()) return;

    timer += engine::Clock::Get().DeltaTime();
    if (timer < onlineLimitSeconds && TimeTool::UnixTimeStamp() - nowTimeStamp < onlineLimitSeconds) return;
    isOnlineLevel = false;
    OEF::Instance().pauses.Set(*Peers().levels, true);  // until the player has confirmed, whatever panels do
    const auto giveUp = [levels = Ref<LevelManager>(Peers().levels)] {
        if (levels && levels->currentLevel != nullptr) levels->GameOver(false);
    };
    constexpr bool isText = false, isLoadingCanvas = false;
    Peers().lua->OnPromptConfirmOnly("80601508", "80601498", giveUp, isText, isLoadingCanvas);
}

}  // namespace rail::battle
