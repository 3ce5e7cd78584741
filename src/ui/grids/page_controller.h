#pragma once

#include "engine/math/curve.h"
#include "engine/ui/pointer_handlers.h"
#include "ui/grids/grid_controller.h"

namespace rail::engine {
class CanvasGroup;
}

namespace rail::ui {

// The words in the names of a paged view's drag handlers.
struct PageDragEvents {
    std::string_view drag, begin, complete;
};

// A carousel: a grid with one page per line. Pages shrink and fade with their distance from the front, and a released
// drag glides to the nearest one. Each cell's first child is the page's body.
class PageController : public GridController, public engine::PointerHandler {
public:
    static constexpr float SnapReverseSpeed = 600;  // a released view coasts until it is slower than this

    PageController();
    void Clear() override;

    void SetDataCount(std::int32_t dataCount) override;  // places no cell
    void RefreshAllElement() override;                   // only fills the cells, even hidden ones
    void HandleScrollEvent(engine::Vector2 value) override;
    void UpdateScale();

    // Both throw OutOfRangeException for a page that doesn't exist.
    void LocatElementImmediate(std::int32_t idx);
    void LocatElement(std::int32_t idx);  // glides there, but neither reports the page nor sets `Index`
    engine::Routine LocateElementSmooth(float scrollValue);

    void StartSnap();
    void BreakSnap();
    void StartSnapReverse();
    void EndSnap();

    // These replace the panel's handlers. The first two get a position in pages, the last the page reached.
    void SetPageDragEvent(std::function<void(float)> func) { _pageDragEvent.Set(std::move(func)); }
    void SetPageDragBeginEvent(std::function<void(float)> func) { _pageDragBeginEvent.Set(std::move(func)); }
    void SetPageDragCompleteEvent(std::function<void(std::int32_t)> func) {
        _pageDragCompleteEvent.Set(std::move(func));
    }
    std::function<void(float)> DragAction() const { return _pageDragEvent.FindIfBound(*this); }
    std::function<void(float)> BeginDragAction() const { return _pageDragBeginEvent.FindIfBound(*this); }
    std::function<void(std::int32_t)> CompleteDragAction() const { return _pageDragCompleteEvent.FindIfBound(*this); }
    void SetDragEvents(const PageDragEvents& events);  // called by the list beside it: names the panel's handlers

    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;
    void FixedUpdate() override;
    void OnEnable() override;
    void OnDisable() override;

    Ref<engine::CanvasGroup> CanvasGroup;  // takes no input while the view snaps
    bool isSnap = false;
    std::int32_t Index = 0;  // the current page
    // By the distance from the front: the first in viewport lengths, the second signed and in pages.
    engine::AnimationCurve scaleCurve{{{.time = 0, .value = 1}, {.time = 1, .value = 0.8f}}};
    engine::AnimationCurve alphaCurve = DefaultFade();

protected:
    static engine::AnimationCurve DefaultFade();
    virtual void MoveLayers(engine::Transform& /*body*/, float /*distance*/) {}

private:
    enum class SnapState : std::uint8_t { None, Inertia, Reverse };

    void StopGliding();
    void UpdateScrolling();
    void GlideToTarget();
    void ReportDrag();
    void CheckPage(std::int32_t idx) const;
    float Position() const;                                  // of the content, on the axis
    float PositionInPages() const;                           // unsigned in a horizontal view
    engine::Vector2 PositionOfPage(std::int32_t idx) const;  // of the content
    float DragLimit() const;
    bool IsPastLastPage() const;

    ScriptHandler<float> _pageDragEvent, _pageDragBeginEvent;
    ScriptHandler<std::int32_t> _pageDragCompleteEvent;
    SnapState _snapState = SnapState::None;
    engine::Vector2 snapTargetPos;
    bool _isScroll = false;  // from the start of a drag until its snap ends
};

// A carousel whose page bodies have three layers, back to front, which a horizontal scroll moves apart.
class PageControllerNew final : public PageController {
public:
    // For scripts.
    engine::AnimationCurve frontCurve = DefaultFade(), middleCurve = DefaultFade(), backCurve = DefaultFade();

private:
    void MoveLayers(engine::Transform& body, float distance) override;
};

}  // namespace rail::ui
