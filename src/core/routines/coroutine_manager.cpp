/*
 * Starts coroutines on one host and files their handles by owner. `Reg` files a handle, `Stop`
 * takes out and stops a single one, and `UnReg` does so for all of an owner's. `StartCoroutine`
 * uses the same host but files nothing. `CoroutineHelper` bypasses the manager and starts its
 * coroutines on the entry object's `SceneBase`.
 */
#include "core/routines/coroutine_manager.h"

#include <algorithm>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "resources/scenes/scene_base.h"

namespace rail {

using engine::RoutineHandle;
using engine::RoutineScheduler;

void CoroutineManager::Init() {
    HOT_PATCH(CoroutineManager, Init);
    ManagerBase::Init();
    _coroutineDic.clear();
}

void CoroutineManager::Destroy() {
    HOT_PATCH(CoroutineManager, Destroy);
    ManagerBase::Destroy();
    // Stopping by host also reaches coroutines from `StartCoroutine`, which have no entry in
    // `_coroutineDic`. It has to happen before `_host` is reset.
    if (_host) RoutineScheduler::Get().StopAll(*_host);
    _coroutineDic.clear();
    _host = nullptr;
}

RoutineHandle CoroutineManager::Reg(const Object& target, engine::Routine enumerator) {
    HOT_PATCH(CoroutineManager, Reg, target, enumerator);
    const RoutineHandle routine = RoutineScheduler::Get().Start(*_host, std::move(enumerator));
    if (routine) _coroutineDic[target].push_back(routine);
    return routine;
}

void CoroutineManager::Stop(const Object& target, RoutineHandle routine) {
    HOT_PATCH(CoroutineManager, Stop, target, routine);
    const auto owned = _coroutineDic.find(target);
    if (owned == _coroutineDic.end()) return;
    const auto filed = std::ranges::find(owned->second, routine);
    // A handle filed under another owner isn't found here, so an owner can't stop a coroutine that
    // belongs to someone else.
    if (filed == owned->second.end()) return;
    owned->second.erase(filed);
    RoutineScheduler::Get().Stop(routine);
}

void CoroutineManager::UnReg(const Object& target) {
    HOT_PATCH(CoroutineManager, UnReg, target);
    const auto owned = _coroutineDic.find(target);
    if (owned == _coroutineDic.end()) return;
    // The handles are moved out and the entry is erased before the first stop. If stopping one
    // leads back into this manager, the loop's vector isn't affected.
    const std::vector<RoutineHandle> routines = std::move(owned->second);
    _coroutineDic.erase(owned);
    for (const RoutineHandle routine : routines) RoutineScheduler::Get().Stop(routine);
}

void CoroutineManager::StartCoroutine(engine::Routine iCoroutine) {
    HOT_PATCH(CoroutineManager, StartCoroutine, iCoroutine);
    if (!_host) {
        engine::Log::Error("不存在目标游戏对象!");
        return;
    }
    RoutineScheduler::Get().Start(*_host, std::move(iCoroutine));
}

void CoroutineHelper::CoroutineReg(engine::Routine enumerator) {
    const Ref<engine::GameObject> entry = CBus::HasInstance() ? CBus::Instance().mainGO : nullptr;
    if (auto* host = entry ? entry->GetComponent<SceneBase>() : nullptr) {
        engine::RoutineScheduler::Get().Start(*host, std::move(enumerator));
    }
}

}  // namespace rail
