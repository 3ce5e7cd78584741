#pragma once

#include <deque>
#include <string_view>

#include "base/object/object.h"
#include "base/object/ref.h"
#include "resources/loading/res_gc_key.h"

namespace rail {

namespace engine {
class GameObject;
class Transform;
}  // namespace engine

// Copies of one template that are used again and again. The idle ones wait far from the camera. While the
// pool lives, it holds the template's bundle.
class PrefabPool final : public Object, public IResGCKey {
public:
    explicit PrefabPool(std::string_view resPath, int count = 0);

    void PreLoad(int count);
    engine::GameObject* Get(engine::Transform* parent);  // null when there is no such template
    void Recycle(engine::GameObject& obj, bool deActive);
    void Dispose();  // ends the idle copies too

private:
    std::deque<Ref<engine::GameObject>> objs;
    Ref<engine::GameObject> res;
    Ref<engine::GameObject> poolRoot;
};

}  // namespace rail
