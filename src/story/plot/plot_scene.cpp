/*
 * Steps through a paragraph's commands as plain text. `StartScene` produces the paragraph named by
 * the Lua global and applies it; each `ClickNext` then moves either to the next line of a dialogue
 * or to the next command. `GetCa` returns the text and, for a dialogue, decides through `_isNext`
 * which of the two the following click does.
 */
#include "story/plot/plot_scene.h"

#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/lua/environment.h"
#include "engine/ui/text/label.h"
#include "records/paragraph_ca.h"
#include "records/paragraph_fvo.h"
#include "records/plot_change_role_img_ca.h"
#include "records/plot_text_ca.h"
#include "records/plot_text_fvo.h"
#include "story/plot/paragraph.h"

namespace rail::story {

void PlotScene::StartScene() {
    HOT_PATCH(PlotScene, StartScene);
    _index = _plotIndex = -1;
    const auto id = _cbus->luaEnv().Global()->GetOr<std::int32_t>("PlotId", 0);
    if (id < 1) return;
    _paragraph = _cbus->GetFactory("ParagraphFactory")->Produce<Paragraph>(id);
    if (_paragraph) _paragraph->OnApply(this, {}, {}, {}, {});
}

void PlotScene::ClickNext() {
    HOT_PATCH(PlotScene, ClickNext);
    if (!_paragraph) throw InvalidOperationException("the preview has no paragraph: PlotId names none");
    // For a dialogue of two lines, the clicks give `_plotIndex` 0, 1 and 2; the third shows the
    // end text and sets `_isNext`, and the fourth starts the next command at 0.
    _plotIndex = _isNext ? 0 : _plotIndex + 1;
    if (_isNext) ++_index;
    const RecordList<ParagraphFVO>& plots = _paragraph->ca().plotList;
    if (const auto index = static_cast<std::size_t>(_index); index < plots.size()) {
        _text->SetText(GetCa(plots[index].plotID.id));
    } else {
        GameSetting::Instance().Quit();
    }
}

String PlotScene::GetCa(std::int32_t id) {
    HOT_PATCH(PlotScene, GetCa, id);
    const auto& record = _cbus->GetFactory("PlotFactory")->GetCA<CABase>(id);
    if (const auto* dialogue = dynamic_cast<const PlotTextCA*>(&record)) {
        _isNext = std::cmp_greater_equal(_plotIndex, dialogue->contextList.size());
        if (_isNext) return "对话结束";
        const PlotTextFVO& line = dialogue->contextList[static_cast<std::size_t>(_plotIndex)];
        return Format("{0}:{1}", line.speakerName, line.content);
    }
    // Other records leave `_isNext` as it was, which is true when a click has just moved on to
    // them, so they take one click.
    const auto* portrait = dynamic_cast<const PlotChangeRoleImgCA*>(&record);
    const CABase* unit = portrait == nullptr ? nullptr : portrait->unitID.GetCA();
    return unit == nullptr ? record.idCN : String(Format("{0}:{1}", unit->idCN, record.idCN));
}

}  // namespace rail::story
