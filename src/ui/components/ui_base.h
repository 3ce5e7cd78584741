#pragma once

#include "core/util/better_behaviour.h"
#include "resources/loading/labelled_key.h"

namespace rail {

// The base of a panel's script-visible widgets: texts, images, buttons.
class UIBase : public BetterBehaviour, public LabelledKey {
public:
    std::string KeyLabel() const override {
        return root ? "[root]" + root->ToText() + "[child]" + ToText() : "[已销毁待GC]" + ToText();
    }

    Ref<Object> root;  // the panel it belongs to
};

}  // namespace rail
