/*
 * Loads each spline once by name, places it under the controller's own object and returns the same
 * one afterwards. Destroy releases each cached name's template and then removes that object.
 */
#include "train/journey/road_ctrl.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "resources/loading/held_assets.h"
#include "train/journey/internal_train_manager.h"

namespace rail::train {

static String SplinePath(const String& name) { return {"Path\\", name}; }

RoadCtrl::RoadCtrl(InternalTrainManager& journey) : CtrlBase(journey, "Road", journey.GetTransform()) {}

void RoadCtrl::Destroy() {
    HOT_PATCH(RoadCtrl, Destroy);
    for (const auto& [name, spline] : _splineDic) ReleaseTemplate(SplinePath(name), this);
    engine::GameObject::Destroy(Go.Get());
    _splineDic.Clear();
}

engine::Spline* RoadCtrl::GetSpline(const String& name) {
    HOT_PATCH(RoadCtrl, GetSpline, name);
    // An entry whose spline has since been destroyed doesn't count, so it is loaded again and
    // replaced.
    if (const Ref<engine::Spline>* known = _splineDic.Find(name); known != nullptr && *known) return known->Get();

    engine::GameObject* road = TrySpawn(SplinePath(name), this, &Go->GetTransform());
    auto* spline = road != nullptr ? road->GetComponent<engine::Spline>() : nullptr;
    if (spline == nullptr) {
        // The object may have loaded but carry no spline, and would otherwise stay in the scene
        // unused.
        engine::GameObject::Destroy(road);
        engine::Log::Error("没有资源" + name.Str());
        return nullptr;
    }
    road->GetTransform().SetLocalPosition({});
    road->GetTransform().SetLocalRotation({});
    _splineDic[name] = spline;
    return spline;
}

}  // namespace rail::train
