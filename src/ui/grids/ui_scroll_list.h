#pragma once

#include "ui/components/ui_list.h"
#include "ui/grids/recycling_grid.h"

namespace rail::ui {

// These throw an exception that names what the list's template lacks.
engine::RectTransform& ListPart(const engine::Transform& parent, std::string_view path);
engine::ScrollView& ScrollViewOf(const engine::Component& list);

// What a panel binds of a recycling grid or paged view: it connects the controller on its object to the scroll view,
// and names the controller's Lua handlers.
class UIScrollList : public UIList {
public:
    void InitPrivate() override;
    void Clear() override;
    void SetGuideState(bool isGuide) override;  // during a tutorial, only the awaited list scrolls

    void SetLuaGrid(CallParamWithTableAndInt func);
    void SetEnable(bool isEnable);

    String CallBackName() const { return CallBackNameFor(_fillEvent); }
    std::vector<String> CallBackNames() override { return {CallBackName()}; }
    String GuideCallBackName() override { return CallBackName(); }

    RecyclingGrid& Grid() const;  // throws if the object has none
    engine::ScrollView* scrollRect() const;
    UIBase& Controller() override { return Grid(); }
    engine::Transform& CellParent() override { return Grid().GridTransform(); }
    engine::GameObject* CellTemplate() override { return Grid().Cell ? &Grid().Cell->Owner() : nullptr; }
    void BindCells(std::vector<Shared<engine::LuaTable>> cellViews) override { Grid().SetLuaElements(cellViews); }

protected:
    explicit UIScrollList(std::string_view fillEvent) : _fillEvent(fillEvent) {}

private:
    const std::string_view _fillEvent;
};

class UIScrollGridBase : public UIScrollList {
public:
    String TabCallBackName() const { return CallBackNameFor("Tab"); }
    std::vector<String> CallBackNames() override;

    bool IsTab = false;  // the script generator also writes a tab handler

protected:
    UIScrollGridBase() : UIScrollList("SetGrid") {}
};

// Beside a `GridController` or `GridControllerToFitter`.
class UIScrollGrid final : public UIScrollGridBase {};
// Beside a `GridControllerNew`.
class UIScrollGridNew final : public UIScrollGridBase {};

}  // namespace rail::ui
