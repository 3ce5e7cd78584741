/*
 * Opens a panel for a menu and holds the caller's context and callbacks until the product is
 * recycled.
 */
#include "battle/view/menu_entry.h"

#include "core/bus/cbus.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {

Value MenuEntry::OnApply(const Value& applyContext, const Value& args, const OnEnd& end, const OnCancel& cancel,
                         const OnError& onError) {
    // Stored before Open, so that they are already in place while the panel opens.
    context = applyContext;
    onEnd = end;
    onCancel = cancel;
    try {
        _cbus->Get<ui::UIManager>().Open(PanelPath(), String(PanelParameter(args)));
    } catch (const Exception& error) {
        // Without an error handler the caller gets the exception itself.
        if (!onError) throw;
        onError(this, error);
    }
    return {};
}

void MenuEntry::RecyclePrivate() {
    Product::RecyclePrivate();
    onEnd = nullptr;
    onCancel = nullptr;
    context = {};
}

}  // namespace rail::battle
