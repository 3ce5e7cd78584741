#include <gtest/gtest.h>

#include "engine/paint/cpu_painter.h"
#include "engine/render/texture_2d.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/test_canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text/label.h"

namespace rail::engine {
namespace {

class PaintedWidgets : public testing::Test {
protected:
    template <class T>
    T& Add(const Rect& place) {
        return canvas.Add("widget", place).AddComponent<T>();
    }
    // The pixels of a row from `x` on, as letters: black, white, red, green, blue, or grey for anything else.
    std::string Row(int x, int y, int count) {
        const Shared<Texture2D> picture = Painter::Get().PaintScreen();
        std::string row;
        for (int i = 0; i < count; ++i) {
            const Color pixel = picture->GetPixel(x + i, y);
            const int code = (pixel.r > 0.9f ? 1 : 0) + (pixel.g > 0.9f ? 2 : 0) + (pixel.b > 0.9f ? 4 : 0);
            const bool isPure = pixel.r + pixel.g + pixel.b < 0.1f || code != 0;
            row += isPure ? "krg?b??w"[code] : '.';
        }
        return row;
    }

    HeadlessApp app;
    TestCanvas canvas;
};

TEST_F(PaintedWidgets, ALetterHasItsStrokesAndColour) {
    auto& label = Add<Label>({100, 100, 100, 100});
    label.SetFontSize(100);
    label.SetText("口");  // a square with a hole
    label.SetColor(Color::red);
    EXPECT_EQ(Row(150, 150, 1), "k");
    std::string across = Row(100, 150, 100);
    EXPECT_NE(across.find('r'), across.npos) << across;
}

}  // namespace
}  // namespace rail::engine
