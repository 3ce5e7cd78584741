#pragma once

#include "core/util/better_behaviour.h"
#include "engine/scene/game_object.h"
#include "resources/loading/labelled_key.h"
#include "resources/loading/res_gc_key.h"
#include "ui/panels/panel_root.h"

namespace rail::ui {

// A panel that is driven by a script.
class LuaBehaviour : public BetterBehaviour, public IPanelRoot, public IResGCKey, public LabelledKey {
public:
    String panelName() const override { return Owner().name; }
    Object& RootObject() override { return *this; }
    std::string KeyLabel() const override { return "[LuaBHV]" + ToText(); }
};

}  // namespace rail::ui
