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

// A pool of instances of one template. Idle instances are parked far from the camera. The pool keeps the template's
// bundle loaded.
class PrefabPool final : public Object, public IResGCKey {
public:
    explicit PrefabPool(std::string_view resPath, int count = 0);

    void PreLoad(int count);
    engine::GameObject* Get(engine::Transform* parent);  // null if the template doesn't exist
    void Recycle(engine::GameObject& obj, bool deActive);
    void Dispose();  // also destroys the idle instances

private:
    std::deque<Ref<engine::GameObject>> objs;
    Ref<engine::GameObject> res;
    Ref<engine::GameObject> poolRoot;
};

}  // namespace rail
