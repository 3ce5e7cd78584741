#pragma once

#include <vector>

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"

namespace rail {

// Tab and Return go on from one text field below this object to the next, and from the last to the
// first; backwards without `isArrayType`.
class Tabcoll : public engine::Behaviour {
public:
    std::vector<Ref<engine::GameObject>> inputList;
    bool isArrayType = true;

protected:
    void Start() override;
    void Update() override;
};

}  // namespace rail
