#include "base/registry/class_builder.h"
#include "data/framework/product_rows.h"
#include "engine/scene/game_object.h"
#include "story/describe.h"
#include "story/plot/paragraph.h"
#include "story/plot/plot_manager.h"
#include "story/plot/plots.h"

namespace rail::story {

void DescribePlots(ClassRegistry& classes) {
    AddProducts<PlotBase, PlotText, PlotSetMaskAndBg>(classes);
    classes.Add<Paragraph, Product>("Paragraph")
        .StaticProperty(
            "UI_DIALOG_PATH", +[] { return String(Paragraph::UI_DIALOG_PATH); })
        .Method("OnConfirmShell", &Paragraph::OnConfirmShell)
        .Method("OnCancelShell", &Paragraph::OnCancelShell);
    AddProducts<ParagraphScript>(classes);
    classes.Add<PlotManager, ManagerBase>("PlotManager")
        .Field("currentParagraph", &PlotManager::currentParagraph)
        .Field("selectionDictionary", &PlotManager::selectionDictionary)
        .Field("lastQuestionPlotId", &PlotManager::lastQuestionPlotId)
        .Field("lastSelectionIndex", &PlotManager::lastSelectionIndex)
        .Field("lastSelectionName", &PlotManager::lastSelectionName)
        .Method("SetSelection", &PlotManager::SetSelection)
        .Method("SetPlotStatus", &PlotManager::SetPlotStatus)
        .Method("GetRaycastHitObj", &PlotManager::GetRaycastHitObj)
        .Method("GetRayHitObj", &PlotManager::GetRayHitObj);
}

}  // namespace rail::story
