#pragma once

#include "base/containers/ordered_map.h"
#include "engine/spline/spline.h"
#include "train/journey/ctrl_base.h"

namespace rail::train {

class InternalTrainManager;

// Loads the splines of the road by name, and keeps them for later journeys.
class RoadCtrl final : public CtrlBase<InternalTrainManager> {
public:
    explicit RoadCtrl(InternalTrainManager& journey);
    void Destroy() override;

    engine::Spline* GetSpline(const String& name);  // logs an error and returns null if it can't be loaded

private:
    OrderedMap<String, Ref<engine::Spline>> _splineDic;
};

}  // namespace rail::train
