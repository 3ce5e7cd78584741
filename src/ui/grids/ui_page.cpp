/*
 * Extends the scroll list's setup by giving the page controller the names of its drag handlers,
 * and reports those names together with the fill handler's.
 */
#include "ui/grids/ui_page.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/scene/game_object.h"

namespace rail::ui {

void UIPageBase::InitPrivate() {
    UIScrollList::InitPrivate();
    Pages().SetDragEvents(_dragEvents);
}

std::vector<String> UIPageBase::CallBackNames() {
    return {CallBackName(), PageDragCallBackName(), PageDragBeginCallBackName(), PageDragCompleteCallBackName()};
}

PageController& UIPageBase::Pages() const {
    if (auto* pages = GetComponent<PageController>()) return *pages;
    throw NullReferenceException(Format("The paged view {0} has no page controller", Owner().name));
}

}  // namespace rail::ui
