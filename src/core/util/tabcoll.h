#pragma once

#include <vector>

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"

namespace rail {

// Tab and Return move the focus through the input fields below this object, wrapping around. The direction is reversed
// unless `isArrayType` is set.
class Tabcoll : public engine::Behaviour {
public:
    std::vector<Ref<engine::GameObject>> inputList;
    bool isArrayType = true;

protected:
    void Start() override;
    void Update() override;
};

}  // namespace rail
