/*
 * Builds panels from in-memory nodes and checks the Lua text derived from them. One test goes the
 * whole way, from prefab to script files on disk to modules that an opened panel uses; the other
 * two call the name collection and the merge directly. Handler names link the steps: a name made
 * from a node's path is also the key of its function in the script.
 */
#include "ui/panels/script_generator.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "tests/ui/panel_game.h"
#include "ui/support/string_utility.h"

namespace rail::ui {
namespace {

TEST(ScriptGenerator, WritesModulesThatThePanelCanRun) {
    PanelGame game({Panel("Bag", "", {Node("Img_Top", {"UIImg"}, {Node("Btn_Ok", {"ButtonExtension", "UIBtn"})})})});
    const auto& original = *game.resources().GetRes<engine::GameObject>("Bag", "test");
    const std::string files = game.folder / "program/GameRes/Script/UIBag/UIBag";
    // Written before generation, so the last assertion shows that an existing DataModel file
    // survives it.
    engine::Files::Write(files + "DataModel.lua", "return 'written by hand'");
    GeneratePanelScripts(original);

    EXPECT_EQ(engine::Files::Read(files + "View.lua"),
              "local Bag = {\r\n    self = nil,\r\n    Img_Top = {\r\n        self = nil,\r\n        Btn_Ok = nil,\r\n"
              "    },\r\n}\r\nreturn Bag\r\n");
    // Generation writes to disk, but the game takes its modules from this map, so they are copied
    // in before Open.
    for (const std::string suffix : {"View", "LuaBehaviour", "ViewFunction", "DataModel"})
        game.scripts["UIBag/UIBag" + suffix] = engine::Files::Read(files + suffix + ".lua");
    game.Open("Bag");
    EXPECT_EQ(game.Lua("return type(View('Bag').Img_Top.Btn_Ok.ViewFunction.Bag_Img_Top_Btn_Ok_Click)"), "function");
    EXPECT_EQ(game.Lua("return (require 'UIBag/UIBagDataModel')"), "written by hand");
}

TEST(ScriptGenerator, CollectsTheHandlersOfAListAndOneSetForAllItsCells) {
    const auto cell = [](std::string_view name) {
        return Node(name, {"UIGroup"}, {Node("Btn_Use", {"ButtonExtension", "UIBtn"})});
    };
    // Both cells hold the same button, yet one Click name is expected: Viewport and Grid drop out,
    // and Item_000 and Item_001 both become Item.
    const std::string cells = Node("Viewport", {}, {Node("Grid", {}, {cell("Item_000"), cell("Item_001")})});
    PanelGame game({Panel("Bag", "", {Node("ScrollGrid_Tabs", {R"(UIScrollGrid, "IsTab": true)"}, {cells})})});
    EXPECT_EQ(CollectCallBackNames(*game.resources().GetRes<engine::GameObject>("Bag", "test")),
              (std::vector<String>{"Bag_ScrollGrid_Tabs_Tab", "Bag_ScrollGrid_Tabs_SetGrid",
                                   "Bag_ScrollGrid_Tabs_Item_Btn_Use_Click"}));
}

TEST(ScriptGenerator, MergingKeepsEveryHandWrittenLine) {
    // Block matching cannot go by bare words here: "end" also sits in a string, a comment and
    // endTime, and "if" in elseif and a long string.
    const std::string before = R"(local ViewFunction = {
    Bag_Gone_Click = function(btn, str)
        print("the end") -- end
        local again = function() ViewFunction.Bag_Ok_Click() end
    end,
    limit = 3,
    Bag_Ok_Click = function(btn, str)
        if btn then Notify() elseif str then local endTime = [[
        if]] end
    end,
}
ViewFunction.limit = 4
return ViewFunction
)";
    // Bag_Ok_Click and limit keep their order, the missing Bag_List_SetGrid gets an empty body,
    // and Bag_Gone_Click, absent from names, moves below the marker line.
    const std::string after = R"(local ViewFunction = {
    limit = 3,
    Bag_Ok_Click = function(btn, str)
        if btn then Notify() elseif str then local endTime = [[
        if]] end
    end,
    Bag_List_SetGrid = function(element, elementIndex)
    end,
--------------之前版本保留的，并且目前无用的----------------
    Bag_Gone_Click = function(btn, str)
        print("the end") -- end
        local again = function() ViewFunction.Bag_Ok_Click() end
    end,
}
ViewFunction.limit = 4
return ViewFunction
)";
    const std::vector<String> names{"Bag_List_SetGrid", "Bag_Ok_Click"};
    EXPECT_EQ(MergeViewFunctions(StringUtility::Replace(before, "\n", "\r\n"), "Bag_", names), after);
    // A second merge must change nothing, so neither the marker nor the kept handler may be added
    // twice.
    EXPECT_EQ(MergeViewFunctions(after, "Bag_", names), after);
    for (const char* broken : {"", "return {}", "}\nlocal ViewFunction = {"})
        EXPECT_THROW(MergeViewFunctions(broken, "Bag_", names), FormatException) << broken;
}

}  // namespace
}  // namespace rail::ui
