#pragma once

#include "ui/components/better_behaviour.h"

namespace rail {

// The base of what scripts see of a panel: its texts, pictures, buttons.
class UIBase : public BetterBehaviour {
public:
    Ref<Object> root;  // the panel it belongs to
};

}  // namespace rail
