#include "core/util/better_behaviour.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"

namespace rail {

bool BetterBehaviour::IsActive() const { return Owner().IsActiveInHierarchy(); }

void BetterBehaviour::Init() {
    HOT_PATCH(BetterBehaviour, Init);
    if (!_isInited) InitPrivate();
}

void BetterBehaviour::InitPrivate() {
    HOT_PATCH(BetterBehaviour, InitPrivate);
    CachedTransform = GetTransform();
    _isInited = true;
    isStart = false;
}

void BetterBehaviour::Awake() {
    CachedTransform = GetTransform();
    Init();
}

void BetterBehaviour::Start() {
    Starting();
    isStart = true;
}

void BetterBehaviour::OnDestroy() {
    CachedTransform = nullptr;
    Clear();
    _isInited = false;
    isStart = false;
}

}  // namespace rail
