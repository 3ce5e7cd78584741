#pragma once

#include <optional>

#include "ui/components/script_handler.h"
#include "ui/components/ui_list.h"
#include "ui/grids/recycling_grid.h"

// Lists and scroll views that recycle nothing.
namespace rail::engine {
class GridLayoutGroup;
}

namespace rail::ui {

// A list whose cells are all in the template, as its children.
class UIStaticGrid final : public UIList {
public:
    void Clear() override;

    void SetLuaGrid(CallParamWithTableAndInt func);
    void SetLuaElements(std::vector<Shared<engine::LuaTable>> elements);
    void SetDataCount(std::int32_t count);  // shows the first cells; logs an error if there are too few
    void RefreshAllElement();
    void SetParentParam(const String& param);

    engine::GameObject* GetChildByIndex(std::int32_t index) const;  // null if out of range
    CallParamWithTableAndInt SetElementAction() const { return _setElement.FindIfBound(*this); }
    String CallBackName() const { return _setElement.Name(*this); }
    std::vector<String> CallBackNames() override { return {CallBackName()}; }
    String GuideCallBackName() override { return CallBackName(); }

    engine::Transform& CellParent() override { return GetTransform(); }
    engine::GameObject* CellTemplate() override { return Cell ? &Cell->Owner() : nullptr; }
    void BindCells(std::vector<Shared<engine::LuaTable>> cellViews) override { SetLuaElements(std::move(cellViews)); }

    std::int32_t DataCount = 0;  // the cells to fill until a count is set; 0 for all
    // For scripts.
    Ref<UIBase> Cell;
    Ref<engine::GridLayoutGroup> LayoutGroup;
    bool isAdd = false;

private:
    ScriptHandler<Shared<engine::LuaTable>, std::int32_t> _setElement{"SetGrid"};
    std::vector<Shared<engine::LuaTable>> _elements;
    std::optional<std::int32_t> _count;
};

// A scroll view whose script places the cells, the children of "Viewport/Grid", whenever it scrolls.
class UICustomScrollGrid final : public UIList {
public:
    void InitPrivate() override;
    void Clear() override;

    void SetLuaGrid(std::function<void()> func);
    void SetLuaElements(std::vector<Shared<engine::LuaTable>> cellViews) { elements = std::move(cellViews); }
    void UpdateGridWidthOrHeight(float value);
    void HandleScrollEvent(engine::Vector2 value);

    std::function<void()> SetElement() const { return _setElement.FindIfBound(*this); }  // called on every scroll
    String CallBackName() const { return _setElement.Name(*this); }
    std::vector<String> CallBackNames() override { return {CallBackName()}; }
    String GuideCallBackName() override { return CallBackName(); }
    engine::ScrollView* scrollRect() const;
    engine::RectTransform& GridRectTransform() const;
    void SetGridRectTransform(engine::RectTransform* content) { _gridRectTransform = content; }

    engine::Transform& CellParent() override { return GridRectTransform(); }
    engine::GameObject* CellTemplate() override { return Cell ? &Cell->Owner() : nullptr; }
    void BindCells(std::vector<Shared<engine::LuaTable>> cellViews) override { SetLuaElements(std::move(cellViews)); }

    Ref<UIBase> Cell;
    std::int32_t maxNum = 0;    // a fixed number of cells; below 1 it is measured
    std::int32_t extraNum = 0;  // added to a fixed number
    ui::ScrollDirect ScrollDirect = ScrollDirect::Vertical;
    engine::Vector2 Spacing{10, 10};
    engine::Vector2 CellSize{100, 100};

    // For the script.
    std::vector<Shared<engine::LuaTable>> elements;
    float viewportWidth = 0, viewportHeight = 0;  // only the one along the axis is measured
    float currentPosXOrY = 0;
    std::int32_t viewportCount = 0;  // the cells needed

private:
    ScriptHandler<> _setElement{"SetGrid"};
    mutable Ref<engine::RectTransform> _gridRectTransform;
};

// A scroll view that can be confined to part of its range.
class UIScrollView final : public UIBase {
public:
    void InitPrivate() override;
    void Clear() override;

    void SetContentHeight(float height);
    void SetViewportHeight(float height);
    void SetVerticalNormalizedPosition(float value);
    void SetContentAncoredPosValueChanged(std::function<void(engine::Vector2)> func);  // replaces the previous one

    engine::ScrollView& ScrollRect() const;
    engine::RectTransform* contentRect() const;

    float xLimitMax = 1, xLimitMin = 0, yLimitMax = 1, yLimitMin = 0;  // normalized positions

private:
    void Scrolled(engine::Vector2 position);

    std::function<void(engine::Vector2)> _positionListener;
};

}  // namespace rail::ui
