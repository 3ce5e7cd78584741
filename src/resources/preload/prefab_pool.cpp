/*
 * Keeps idle copies of one template under a root object and makes a new copy when no idle one is
 * left. Construction loads the template, creates the root and fills the pool. After disposal the
 * pool hands out null and destroys whatever is recycled into it.
 */
#include "resources/preload/prefab_pool.h"

#include <algorithm>

#include "core/bus/cbus.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "resources/loading/res_manager.h"

namespace rail {

using engine::GameObject;

PrefabPool::PrefabPool(std::string_view resPath, int count)
    : res(CBus::Instance().Get<ResManager>().GetRes<GameObject>(resPath, *this)),
      poolRoot(GameObject::Create(std::string("PrefabPool_").append(res ? res->name.View() : ""))) {
    poolRoot->GetTransform().SetPosition({10000, 10000, 10000});
    PreLoad(count);
}

void PrefabPool::PreLoad(int count) {
    if (!res || !poolRoot) return;
    for (; count > 0; --count) objs.emplace_back(GameObject::Instantiate(*res, &poolRoot->GetTransform()));
}

GameObject* PrefabPool::Get(engine::Transform* parent) {
    if (!res) return nullptr;
    GameObject* obj = nullptr;
    // The oldest idle instance is tried first, and dead references are dropped on the way to a
    // live one.
    while (obj == nullptr && !objs.empty()) {
        obj = objs.front().Get();  // null if its scene was unloaded
        objs.pop_front();
    }
    if (obj == nullptr) obj = &GameObject::Instantiate(*res, parent);
    if (!obj->IsActiveSelf()) obj->SetActive(true);
    return obj;
}

void PrefabPool::Recycle(GameObject& obj, bool deActive) {
    if (!poolRoot) {
        GameObject::Destroy(&obj);
        return;
    }
    if (std::ranges::count(objs, Ref(obj)) > 0) return;  // two callers would get it
    objs.emplace_back(obj);
    obj.GetTransform().SetParent(&poolRoot->GetTransform());
    // Zero is relative to the root, so the instance ends up at the root's far-off position.
    obj.GetTransform().SetLocalPosition({});
    if (deActive) obj.SetActive(false);
}

void PrefabPool::Dispose() {
    res = nullptr;
    objs.clear();
    // Idle instances are children of the root and go with it.
    GameObject::DestroyImmediate(poolRoot.Get());
    poolRoot = nullptr;
}

}  // namespace rail
