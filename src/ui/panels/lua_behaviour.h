#pragma once

#include "resources/loading/res_gc_key.h"
#include "ui/components/better_behaviour.h"

namespace rail {

// A panel that is driven by a script.
class LuaBehaviour : public BetterBehaviour, public IResGCKey {};

}  // namespace rail
