#pragma once

#include <cstdint>

namespace rail::ui {

// The interface's standard sounds. The configuration table assigns a sound to each.
enum class UISoundType : std::int32_t {
    BtnConfirm,
    BtnCancel,
    TipOpen,
    MainPanelOpen,
    MainPanelClose,
    SubPanelOpen,
    SubPanelClose,
    Warning,
    Swipe,
    Loot,
    Null,
};

}  // namespace rail::ui
