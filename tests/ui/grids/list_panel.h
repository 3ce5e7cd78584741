/*
 * Builds the scene that the list tests share: a screen, a canvas, a closed panel and a scroll view
 * whose content holds the cells. A test adds a grid and sets its fields, calls Open, then scrolls
 * and compares the log with the items it expects. C++ and Lua meet in a few global tables, through
 * which tests also call the list as a script would.
 */
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "engine/lua/environment.h"
#include "engine/platform/screen.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "ui/grids/groups.h"
#include "ui/grids/recycling_grid.h"
#include "ui/panels/lua_behaviour.h"

namespace rail::ui {

// The panel "Bag" with one list of 500 by 600, at the top left of the screen. Its script sees the list as `View.List`.
// Every handler that fills a cell writes the item into `cell.item` and notes it in the log.
class ListPanel {
public:
    ListPanel() {
        engine::Screen::Get().resolution = {.width = 800, .height = 600, .refreshRate = 60};
        engine::GameObject::Create("events").AddComponent<engine::EventSystem>();
        auto& canvas = engine::GameObject::Create("Canvas").AddComponent<engine::RectTransform>();
        canvas.Owner().AddComponent<engine::Canvas>();
        panel = &AddBox("Bag", canvas, {800, 600});
        // The panel stays inactive until Open, so that a test can set up the components before
        // they start.
        panel->Owner().SetActive(false);
        list = &AddBox("List", *panel, {500, 600});
        list->Owner().AddComponent<engine::Image>();
        engine::RectTransform& viewport = AddBox("Viewport", *list, {500, 600});
        // The pivot goes to the middle and the position moves by half the size with it, so the
        // viewport still covers the list exactly.
        viewport.SetPivot({0.5f, 0.5f});
        viewport.SetAnchoredPosition({250, -300});
        content = &AddBox("Grid", viewport, {500, 600});
        scroll = &list->Owner().AddComponent<engine::ScrollView>();
        scroll->content = content;
        scroll->viewport = viewport;
        // The preloaded modules stand in for the panel's script files. A handler's name joins
        // panel, list and event with underscores, and the globals keep the tables within reach of
        // later Lua calls.
        Lua(R"(
            View, Log, Handlers = {}, {}, {}
            function Fill(cell, item) cell.item = item; Log[#Log + 1] = item end
            Handlers.Bag_List_SetGrid, Handlers.Bag_List_SetPage, Handlers.Bag_List_SetPageNew = Fill, Fill, Fill
            package.preload["UIBag/UIBagView"] = function() return View end
            package.preload["UIBag/UIBagLuaBehaviour"] = function() return {{}, View, Handlers} end)");
    }
    // The body runs before the members are destroyed, so the bus goes while the app still exists.
    ~ListPanel() { CBus::Instance().Destroy(); }

    // With anchors and pivot at the top left, positions count from the parent's top left corner,
    // and y is negative going down.
    static engine::RectTransform& AddBox(std::string_view name, engine::Transform& parent, engine::Vector2 size) {
        auto& box = engine::GameObject::Create(name, parent).AddComponent<engine::RectTransform>();
        box.SetAnchorMin(engine::Vector2::up);
        box.SetAnchorMax(engine::Vector2::up);
        box.SetPivot(engine::Vector2::up);
        box.SetAnchoredPosition({});
        box.SetSizeDelta(size);
        return box;
    }
    static void AddCells(engine::Transform& parent, int count) {
        for (int i = 0; i < count; ++i) AddBox("Item", parent, {100, 100}).Owner().AddComponent<UIGroup>();
    }
    // Cells of 100 by 100 with gaps of 10: four to a row, and 28 cover the viewport.
    template <class Front, class Controller>
    Controller& AddGrid(int cells = 28) {
        AddCells(*content, cells);
        list->Owner().AddComponent<Front>();
        auto& grid = list->Owner().AddComponent<Controller>();
        grid.CellSize = {100, 100};
        grid.Spacing = {10, 10};
        return grid;
    }
    void Open() {
        panel->Owner().AddComponent<LuaBehaviour>();
        panel->Owner().SetActive(true);
    }
    // A positive y moves the content up and shows later lines. The frame lets the grid react.
    void ScrollTo(float y) {
        content->SetAnchoredPosition({0, y});
        app.Frame();
    }

    // Gives the first result as text and drops any others. Code that returns nothing gives an
    // empty string.
    static std::string Lua(std::string_view code) {
        const std::vector<Value> results = CBus::Instance().luaEnv().DoString(code);
        return results.empty() ? "" : std::string(results[0].TextView());
    }
    static std::string TakeLog() { return Lua("local log = table.concat(Log, ' '); Log = {}; return log"); }

    engine::HeadlessApp app;
    engine::RectTransform *panel, *list, *content;
    engine::ScrollView* scroll;
};

}  // namespace rail::ui
