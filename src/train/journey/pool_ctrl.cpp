/*
 * Keeps idle objects in one stack for each key, so they can be used again instead of being created
 * anew. Whatever is still idle at Dispose is destroyed, while objects already popped are the
 * taker's concern.
 */
#include "train/journey/pool_ctrl.h"

#include "core/hotpatch/hot_patch.h"
#include "train/journey/internal_train_manager.h"

namespace rail::train {

PoolCtrl::PoolCtrl(InternalTrainManager& journey) : CtrlBase(journey, "Pool", journey.GetTransform()) {}

void PoolCtrl::Dispose() {
    HOT_PATCH(PoolCtrl, Dispose);
    for (const auto& [key, idle] : _cacheDic) {
        for (const Ref<engine::GameObject>& object : idle) engine::GameObject::Destroy(object.Get());
    }
    _cacheDic.Clear();
}

void PoolCtrl::Push(const String& key, engine::GameObject& obj) {
    HOT_PATCH(PoolCtrl, Push, key, obj);
    _cacheDic[key].emplace_back(obj);
}

engine::GameObject* PoolCtrl::Pop(const String& key) {
    HOT_PATCH(PoolCtrl, Pop, key);
    std::vector<Ref<engine::GameObject>>* idle = _cacheDic.Find(key);
    // An idle object may have been destroyed elsewhere, so dead references are dropped until a
    // live one turns up.
    while (idle != nullptr && !idle->empty()) {
        engine::GameObject* object = idle->back().Get();
        idle->pop_back();
        if (object != nullptr) return object;
    }
    return nullptr;
}

}  // namespace rail::train
