#pragma once

#include "core/util/better_behaviour.h"
#include "resources/loading/labelled_key.h"
#include "resources/loading/res_gc_key.h"

namespace rail {

// A panel that is driven by a script.
class LuaBehaviour : public BetterBehaviour, public IResGCKey, public LabelledKey {
public:
    std::string KeyLabel() const override { return "[LuaBHV]" + ToText(); }
};

}  // namespace rail
