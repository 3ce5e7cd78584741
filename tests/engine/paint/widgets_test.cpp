/*
 * Paints widgets into a picture and compares single rows of its pixels, spelled as colour letters.
 * The tests place boxes, labels or fields on a canvas and then call Row, which paints the screen
 * anew, so a change made between two calls shows in the second. Boxes count y from the bottom of
 * the screen, the developer interface from its top.
 */
#include "engine/paint/widgets.h"

#include <gtest/gtest.h>

#include "engine/platform/screen.h"
#include "engine/render/painter.h"
#include "engine/render/texture_2d.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/test_canvas.h"
#include "engine/ui/gui.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/mask.h"
#include "engine/ui/text/label.h"

namespace rail::engine {
namespace {

class PaintedWidgets : public testing::Test {
protected:
    Image& AddBox(GameObject& parent, const Rect& place, const Color& color) {
        auto& box = TestCanvas::Add("box", parent, place).AddComponent<Image>();
        box.SetColor(color);
        return box;
    }
    Image& AddBox(const Rect& place, const Color& color) { return AddBox(canvas.Root(), place, color); }

    // A row of pixels, one letter each: red, green, blue, white, black, or a dot for anything between.
    static std::string Row(int x, int y, int count) {
        constexpr std::string_view names = "krgybmcw";  // by the channels that are full
        const Shared<Texture2D> picture = Painter::Get().PaintScreen();
        std::string row;
        for (; count > 0; --count) {
            const Color pixel = picture->GetPixel(x++, y);
            std::size_t full = 0, between = 0;
            // Blue goes in first and ends with the weight 4, green with 2 and red with 1: yellow
            // is 2 + 1 = 3, and names[3] is 'y'. A single channel between the limits, as on a
            // smoothed edge, turns the whole pixel into a dot.
            for (const float channel : {pixel.b, pixel.g, pixel.r}) {
                full = full * 2 + (channel > 0.95f ? 1 : 0);
                between += channel > 0.05f && channel <= 0.95f ? 1 : 0;
            }
            row += between > 0 ? '.' : names[full];
        }
        return row;
    }

    // Built before the canvas and destroyed after it, so the order of these two members matters.
    HeadlessApp app;
    TestCanvas canvas;
};

TEST_F(PaintedWidgets, ALetterIsDrawnInItsColour) {
    auto& label = canvas.Add("label", {100, 100, 100, 100}).AddComponent<Label>();
    label.SetFontSize(100);
    label.SetText("<color=red>口</color>");  // a square with a hole
    const std::string across = Row(100, 140, 100);
    // Each search starts at the hit before it, and a search from npos finds nothing, so checking
    // the last one proves stroke, hole and stroke in that order.
    const auto left = across.find("rrrr"), hole = across.find("kkkkkkkkkk", left), right = across.find("rrrr", hole);
    EXPECT_NE(right, across.npos) << across;
}

TEST_F(PaintedWidgets, AMaskCutsAndAnInvertedOneLeavesAHole) {
    GameObject& window = canvas.Add("window", {10, 10, 4, 4});
    auto& mask = window.AddComponent<Mask>();
    AddBox(window, {-4, -4, 12, 12}, Color::red);
    AddBox(window, {5, 2, 1, 1}, Color::blue).isMaskable = false;
    // The window lets red through in columns 10 to 13. Blue lies at 10 + 5 = 15, outside, and
    // shows all the same because it isn't maskable.
    EXPECT_EQ(Row(6, 12, 12), "kkkkrrrrkbkk");
    mask.isInverted = true;
    EXPECT_EQ(Row(6, 12, 12), "rrrrkkkkrbrr");
    EXPECT_EQ(Row(6, 8, 12), "rrrrrrrrrrrr");
}

TEST_F(PaintedWidgets, LaterSiblingsCoverEarlierOnesUnlessACanvasIsRaised) {
    Image& first = AddBox({0, 0, 8, 8}, Color::red);
    AddBox({4, 0, 8, 8}, Color::green);
    EXPECT_EQ(Row(0, 4, 12), "rrrrgggggggg");
    auto& raised = first.Owner().AddComponent<Canvas>();
    raised.overrideSorting = true;
    raised.sortingOrder = 1;
    EXPECT_EQ(Row(0, 4, 12), "rrrrrrrrgggg");
    // With alpha 0 the raised box covers nothing, so the green one is whole again from column 4
    // on.
    first.Owner().AddComponent<CanvasGroup>().alpha = 0;
    EXPECT_EQ(Row(0, 4, 12), "kkkkgggggggg");
}

TEST_F(PaintedWidgets, ACanvasGrowsWithTheScreenFromItsDesignSize) {
    AddBox({0, 0, 8, 8}, Color::blue);
    canvas.Root().GetComponent<Canvas>()->designSize = {1600, 600};
    app.Frame();
    EXPECT_EQ(Row(0, 0, 8), "bbbbkkkk");
}

TEST_F(PaintedWidgets, TheDeveloperInterfaceLiesOverTheScreenAndCountsFromItsTop) {
    const int top = Screen::Get().resolution.height;
    AddBox({0, static_cast<float>(top - 100), 400, 100}, Color::red);
    Gui& gui = Gui::Get();
    gui.backgroundColor = Color(0, 0, 0, 1);
    gui.Button({10, 10, 4, 4}, "");
    gui.Begin({.kind = GuiElementKind::Area, .place = {20, 10, 4, 4}});
    // Placed from the area's corner, at 20 + 2 = 22, and cut off at the area's right edge, 24: of
    // its four columns only 22 and 23 turn black.
    gui.Button({2, 0, 4, 4}, "");
    gui.End(GuiElementKind::Area);
    EXPECT_EQ(Row(8, top - 12, 18), "rrkkkkrrrrrrrrkkrr");
    EXPECT_EQ(Row(8, top - 16, 18), "rrrrrrrrrrrrrrrrrr");
    gui.Label({100, 0, 100, 100}, "<size=80><color=white>口</color></size>");
    EXPECT_NE(Row(100, top - 50, 100).find("wwww"), std::string::npos);
}

TEST_F(PaintedWidgets, AFocusedFieldShowsItsCaret) {
    auto& field = canvas.Add("field", {100, 100, 100, 30}).AddComponent<InputField>();
    auto& text = TestCanvas::Add("text", field.Owner(), {0, 0, 100, 30}).AddComponent<Label>();
    text.SetFontSize(30);
    field.textComponent = text;
    EXPECT_EQ(Row(100, 115, 4), "kkkk");
    field.Activate();
    EXPECT_EQ(Row(100, 115, 4), "wwkk");
}

}  // namespace
}  // namespace rail::engine
