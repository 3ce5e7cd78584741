/*
 * Lets a panel bind a paged view as a scroll list with three more handlers, for the drag, its
 * beginning and its completion. The setters and the setup reach the controller through `Pages()`,
 * while the names come from the events given to the constructor.
 */
#pragma once

#include "ui/grids/page_controller.h"
#include "ui/grids/ui_scroll_list.h"

namespace rail::ui {

// What a panel binds of a paged view.
class UIPageBase : public UIScrollList {
public:
    void InitPrivate() override;

    void SetPageDragEvent(std::function<void(float)> func) { Pages().SetPageDragEvent(std::move(func)); }
    void SetPageDragBeginEvent(std::function<void(float)> func) { Pages().SetPageDragBeginEvent(std::move(func)); }
    void SetPageDragCompleteEvent(std::function<void(std::int32_t)> func) {
        Pages().SetPageDragCompleteEvent(std::move(func));
    }

    String PageDragCallBackName() const { return CallBackNameFor(_dragEvents.drag); }
    String PageDragBeginCallBackName() const { return CallBackNameFor(_dragEvents.begin); }
    String PageDragCompleteCallBackName() const { return CallBackNameFor(_dragEvents.complete); }
    std::vector<String> CallBackNames() override;

    PageController& Pages() const;  // throws if the object has none

protected:
    // `UIScrollList` keeps `fillEvent` as a view, so its text must outlive the object; the
    // literals passed below do.
    UIPageBase(std::string_view fillEvent, const PageDragEvents& dragEvents)
        : UIScrollList(fillEvent), _dragEvents(dragEvents) {}

private:
    const PageDragEvents _dragEvents;
};

// Beside a `PageController`.
class UIPage final : public UIPageBase {
public:
    // The two final classes differ only in their event names, which keeps their handlers apart in
    // a panel that has both.
    UIPage() : UIPageBase("SetPage", {"PageDrag", "PageDragBegin", "PageDragComplete"}) {}
};

// Beside a `PageControllerNew`.
class UIPageNew final : public UIPageBase {
public:
    UIPageNew() : UIPageBase("SetPageNew", {"PageNewDrag", "PageNewDragBegin", "PageNewDragComplete"}) {}
};

}  // namespace rail::ui
