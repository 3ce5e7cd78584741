#include "online/hotupdate/start_texts.h"

#include "base/text/format.h"
#include "base/text/split.h"
#include "core/util/one_instance.h"
#include "online/hotupdate/hotfix_controller.h"
#include "ui/startup/tips_view.h"

namespace rail::online {

namespace {

ui::TipsView* FindTipsView() { return HotfixTipsHelper::EnableTip ? ui::TipsView::Current() : nullptr; }

}  // namespace

std::vector<String> ParseStartTexts(std::string_view file) {
    std::vector<String> texts;
    for (const std::string_view line : Lines(file)) {
        const std::size_t mark = line.find('#');
        if (mark != 0 && mark != line.npos) texts.emplace_back(line.substr(mark + 1));
    }
    return texts;
}

String HotfixTipsHelper::GetTipText(StartText text) {
    const HotfixController* controller = HotfixController::Instance();
    if (controller == nullptr || !controller->textList) return "OriginText List is NULL";
    const auto index = static_cast<std::size_t>(text);
    if (index < controller->textList->size()) return (*controller->textList)[index];
    return Format("OriginText Don't Have Index:{0} Text", static_cast<std::int32_t>(text));
}

void HotfixTipsHelper::Tips(const String& context, const String& conform, const String& cancel, Action configCB,
                            Action cancelCB, bool isActiveCancelBG) {
    if (ui::TipsView* view = FindTipsView()) {
        view->Tips(context, conform, cancel, std::move(configCB), std::move(cancelCB), isActiveCancelBG);
    }
}

void HotfixTipsHelper::OnlyConformTips(const String& context, const String& conform, Action configCB) {
    if (ui::TipsView* view = FindTipsView()) view->OnlyConfirmTips(context, conform, std::move(configCB));
}

void HotfixTipsHelper::TipNetworkNotReachable() {
    OnlyConformTips(GetTipText(StartText::NoNetwork), GetTipText(StartText::Confirm), nullptr);
}

HotfixModel& HotfixModel::Model() { return OneInstance<HotfixModel>::Get(); }

}  // namespace rail::online
