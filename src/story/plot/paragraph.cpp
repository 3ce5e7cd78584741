/*
 * Runs one story scene through the dialogue panel and reports its end to the caller. `OnApply`
 * keeps the context and callbacks, opens the panel with two callbacks of its own, and returns
 * without waiting for the scene. The panel later calls `OnConfirmShell` or `OnCancelShell`, which
 * pass on the last choice held by `PlotManager`. Recycling or destroying the paragraph drops the
 * context and callbacks, so a late call from the panel then reaches nobody.
 */
#include "story/plot/paragraph.h"

#include <string>

#include "base/text/json_writer.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "records/paragraph_ca.h"
#include "story/map/map_session_manager.h"
#include "story/plot/plot_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail::story {

namespace {

// Gives `{"id":7, "label":"start"}` for paragraph 7 and the label "start", or `{"id":7}` for a
// null label.
std::string DialogArgument(std::int32_t paragraphId, const Value& label) {
    std::string json = "{\"id\":" + std::to_string(paragraphId);
    if (!label.IsNull()) {
        json += ", \"label\":";
        AppendJsonString(json, TextOf(label));
    }
    return json + "}";
}

// The dictionary isn't emptied here, so answers from earlier scenes are set again until something
// clears it.
void CopyChoicesToFlags(const PlotManager& plots, const MapSessionManager& sessions) {
    if (!plots.selectionDictionary) return;  // scripts can set it to null
    plots.selectionDictionary->Each(
        [&](const Value& choice, const Value& option) { sessions.sessionFlagObj->Set(choice, option); });
}

}  // namespace

Value Paragraph::OnApply(const Value& context, const Value& args, const OnEnd& onEnd, const OnCancel& onCancel,
                         const OnError& onError) {
    HOT_PATCH(Paragraph, OnApply, context, args, onEnd, onCancel, onError);
    _context = context;
    _onEnd = onEnd;
    _onCancel = onCancel;
    const Ref<PlotManager> plots = Plots();
    auto& panels = _cbus->Get<ui::UIManager>();
    const auto callback = [self = Ref(*this)](void (Paragraph::*method)()) {
        return [self, method] {
            if (self) (self.Get()->*method)();
        };
    };
    try {
        panels.Open(UI_DIALOG_PATH, DialogArgument(ca().id, args), callback(&Paragraph::OnConfirmShell),
                    callback(&Paragraph::OnCancelShell));
        // Set only once the panel is open, so a failed opening leaves the previous paragraph as
        // the current one.
        plots->currentParagraph = *this;
    } catch (const Exception& error) {
        if (!onError) throw;
        onError(this, error);
    }
    return plots->lastSelectionIndex;
}

// The callbacks are copied before they are called, because they usually recycle the paragraph.
void Paragraph::OnConfirmShell() {
    HOT_PATCH(Paragraph, OnConfirmShell);
    const OnEnd onEnd = _onEnd;
    // Without `onEnd` the choices aren't copied either, even if the context is a session manager.
    if (!onEnd) return;
    if (const auto* sessions = dynamic_cast<MapSessionManager*>(_context.GetObject())) {
        CopyChoicesToFlags(Plots(), *sessions);
    }
    onEnd(this, Plots().lastSelectionIndex);
}

void Paragraph::OnCancelShell() {
    HOT_PATCH(Paragraph, OnCancelShell);
    if (const OnCancel onCancel = _onCancel) {
        onCancel(this, Plots().lastSelectionIndex, false);
    } else if (const OnEnd onEnd = _onEnd) {
        onEnd(this, Plots().lastSelectionIndex);
    }
}

void Paragraph::RecyclePrivate() {
    HOT_PATCH(Paragraph, RecyclePrivate);
    ForgetCaller();
    Product::RecyclePrivate();
}

void Paragraph::Destroy() {
    HOT_PATCH(Paragraph, Destroy);
    ForgetCaller();
    Product::Destroy();
}

PlotManager& Paragraph::Plots() const { return _cbus->Get<PlotManager>(); }

void Paragraph::ForgetCaller() {
    _context = {};
    _onEnd = nullptr;
    _onCancel = nullptr;
}

}  // namespace rail::story
