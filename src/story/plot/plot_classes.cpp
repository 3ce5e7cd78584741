/*
 * Registers the story's classes under the names that scripts use for them. `DescribePlots` is the
 * entry point; it adds the plot products, the paragraphs, the managers, the script parser and the
 * preview scene, and then hands the same registry to `DescribeTimelineParts`. The strings are
 * independent of the C++ names: a member can be renamed freely, but a changed string breaks the
 * scripts that use it.
 */
#include "base/registry/class_builder.h"
#include "data/framework/product_rows.h"
#include "engine/scene/game_object.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "story/describe.h"
#include "story/plot/paragraph.h"
#include "story/plot/parse_paragraph_script.h"
#include "story/plot/plot_manager.h"
#include "story/plot/plot_scene.h"
#include "story/plot/plots.h"
#include "story/plot/time_line_camera_manager.h"
#include "story/plot/timeline_word.h"

namespace rail::story {

namespace {

void DescribeTimelineParts(ClassRegistry& classes) {
    using Settings = TimelineWordClip::Settings;
    classes.Add<Settings>("TimelineWordSettings")
        .Field("wordid", &Settings::wordid)
        .Field("weight", &Settings::weight)
        .Field("offset", &Settings::offset)
        .Field("pfbPathStr", &Settings::pfbPathStr);
    // The field is called "template" for scripts, a word that C++ reserves, so the member has
    // another name.
    classes.Add<TimelineWordClip, engine::TimelineClip>("TimelineWordClip")
        .Field("template", &TimelineWordClip::settings);
    classes.Add<TimelineWordItem, engine::Behaviour>("TimelineWordItem")
        .Field("rect_tlword", &TimelineWordItem::rect_tlword)
        .Field("lbl_text", &TimelineWordItem::lbl_text)
        .Field("img_bg", &TimelineWordItem::img_bg)
        .Field("resPath", &TimelineWordItem::resPath)
        .Method("SetWord", &TimelineWordItem::SetWord);
    classes.Add<TimelineWordManager, engine::Behaviour>("TimelineWordManager")
        .Method("ShowWord", &TimelineWordManager::ShowWord);
    classes.Add<TimeLineCameraManager, ManagerBase>("TimeLineCameraManager")
        .Method("SetActive", &TimeLineCameraManager::SetActive);
}

}  // namespace

void DescribePlots(ClassRegistry& classes) {
    AddProducts<PlotBase, PlotText, PlotSetMaskAndBg>(classes);
    // The path is a C string constant, so it is offered through a getter that makes a `String` of
    // it.
    classes.Add<Paragraph, Product>("Paragraph")
        .StaticProperty(
            "UI_DIALOG_PATH", +[] { return String(Paragraph::UI_DIALOG_PATH); })
        .Method("OnConfirmShell", &Paragraph::OnConfirmShell)
        .Method("OnCancelShell", &Paragraph::OnCancelShell);
    AddProducts<ParagraphScript>(classes);
    // These fields are writable, so a script can replace the dictionary or set it to null; the C++
    // code tests it before use.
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
    // Scripts can read the table's contents but can't put another table in its place.
    classes.Add<ParseParagraphScript::PlotData>("PlotData")
        .ReadOnlyField("plotBaseCAs", &ParseParagraphScript::PlotData::plotBaseCAs);
    // `Parse` isn't static, so scripts need the constructor. Its last argument defaults to null,
    // which selects the section "剧本".
    classes.Add<ParseParagraphScript>("ParseParagraphScript")
        .Constructor<>()
        .Method("Parse", &ParseParagraphScript::Parse, {nullptr});
    classes.Add<PlotScene, SceneBase>("PlotScene")
        .Field("_text", &PlotScene::_text)
        .Method("ClickNext", &PlotScene::ClickNext)
        .Method("GetCa", &PlotScene::GetCa);
    DescribeTimelineParts(classes);
}

}  // namespace rail::story
