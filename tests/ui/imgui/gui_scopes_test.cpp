#include "ui/imgui/gui_scopes.h"

#include <gtest/gtest.h>

#include "base/text/format.h"
#include "engine/lua/environment.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/pointer_script.h"

namespace rail::ui {
namespace {

using engine::Color;

class GuiScopeTest : public testing::Test {
protected:
    engine::HeadlessApp app;
    engine::Gui& gui = engine::Gui::Get();
};

TEST_F(GuiScopeTest, GroupsCloseWithTheirScope) {
    {
        const AutoBeginScrollView view({0, 5});
        const AutoContent box;
        gui.Label({}, "inside");
    }
    gui.Label({}, "outside");
    std::string depths;
    for (const engine::GuiElement& element : gui.Elements()) {
        depths += Format(element.kind == engine::GuiElementKind::Space ? "{0}:gap{1} " : "{0} ", element.depth,
                         element.place.width);
    }
    EXPECT_EQ(depths, "0 1 2 3 4:gap2 4 4:gap3 2:gap3 1:gap3 0 ");
    app.Frame();
    EXPECT_TRUE(gui.Elements().empty());
}

TEST_F(GuiScopeTest, NestedSettingsAreRestoredInReverse) {
    gui.Style("button")->fontSize = 20;
    {
        const AutoChangeColor outer(Color::red);
        const AutoFontSize size(14.7f);
        {
            const AutoChangeColor inner(Color::blue);
            const AutoLabelAlign align(engine::Alignment::UpperRight);
            const AutoStyleMargin margin(gui.Style("label"), {.left = 4});
        }
        EXPECT_EQ(gui.color, Color::red);
        EXPECT_EQ(gui.Style("button")->fontSize, 14);
    }
    EXPECT_EQ(gui.color, Color::white);
    EXPECT_EQ(gui.Style("button")->fontSize, 20);
    EXPECT_EQ(gui.Style("label")->alignment, engine::Alignment::UpperLeft);
    EXPECT_EQ(gui.Style("label")->margin.left, 4);
}

TEST_F(GuiScopeTest, ScriptsEndThemWithTheirBlockOrByHand) {
    engine::LuaEnvironment lua;
    lua.DoString(R"(
        local gui = Game.Engine.Gui
        gui.Style("button").fontSize = 20
        pcall(function()
            local view <close> = Game.AutoBeginScrollView({x = 0, y = 5}, {minHeight = 10})
            local tint <close> = Game.AutoChangeColor({r = 1, a = 1})
            local size = Game.AutoFontSize(14.7, {gui.Style("button")})
            assert(view.Scroll.y == 5 and gui.Style("button").fontSize == 14)
            size:Dispose()
            size:Dispose()
            error("the block fails")
        end)
        gui.Label({}, "outside")
        assert(gui.Style("button").fontSize == 20))");
    EXPECT_EQ(gui.Elements().front().options.minHeight, 10);
    EXPECT_EQ(gui.Elements().back().depth, 0);
    EXPECT_EQ(gui.color, Color::white);
}

TEST_F(GuiScopeTest, AZoomGroupEnlargesAboutItsCornerAndSoDoClicks) {
    const auto isClicked = [&] {
        const AutoBeginZoomGroup zoom({10, 20, 400, 300}, 2);
        EXPECT_EQ(gui.Elements().back().place, (engine::Rect{10, 20, 200, 150}));
        EXPECT_EQ(gui.matrix.MultiplyPoint({110, 70, 0}), (engine::Vector3{210, 120, 0}));
        return gui.Button({100, 50, 10, 10}, "go");
    };
    engine::PointerScript finger;
    for (const auto& [x, hits] : {std::pair{215.0f, true}, {115.0f, false}}) {
        finger.Press({x, 1080 - 125});
        EXPECT_FALSE(isClicked());
        finger.Release();
        EXPECT_EQ(isClicked(), hits);
    }
    EXPECT_EQ(gui.matrix, engine::Matrix4x4::identity);
}

}  // namespace
}  // namespace rail::ui
