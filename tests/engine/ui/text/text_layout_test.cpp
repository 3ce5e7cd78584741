/*
 * Lays out marked-up text and compares lines, advances and glyphs with results worked out by hand,
 * then checks the meshes that labels build from such text. Line starts and advances refer to
 * UTF-16 code units of the source, tags included, while visible lengths and cuts count shown
 * characters. Most layouts go through AtSizeTen, which makes a Chinese character 10 units wide.
 */
#include "engine/ui/text/text_layout.h"

#include <gmock/gmock.h>

#include "base/error/exception.h"
#include "base/text/utf16.h"
#include "engine/ui/text/font.h"
#include "engine/ui/text/label.h"
#include "tests/damage.h"
#include "tests/engine/ui/widget_scene.h"

namespace rail::engine {
namespace {

// In the system font, a Chinese character is as wide as the font size.
TextLayout AtSizeTen(std::string_view text, float width, Markup markup = Markup::StylesAndSprites) {
    return LayOutText(text, {.style = {.size = 10}, .markup = markup}, {0, 0, width, 100});
}

std::vector<int> LineStarts(const TextLayout& layout) {
    std::vector<int> starts;
    for (const TextLayout::Line& line : layout.lines) starts.push_back(line.start);
    return starts;
}

TEST(TextLayout, BreaksLinesWhereTheScriptAllows) {
    struct Case {
        const char* text;
        float width;
        std::vector<int> starts;
    };
    // At width 30 three Chinese characters fill a line. Leading tags are skipped: in the second to
    // last case the first line starts at 7, behind the empty bold pair, and 四 is at 7 + 3 + 11 =
    // 21. At size 20 the first character takes 20 units, so just one more fits beside it. A final
    // newline opens an empty line, and width 0 still puts one character on each line.
    const Case cases[] = {
        {"", 30, {0}},
        {"一二三", 30, {0}},
        {"一二三四五六七", 30, {0, 3, 6}},
        {"一二三。", 30, {0, 3}},
        {"一\n\n二\n", 30, {0, 2, 3, 5}},
        {"一二三   四", 30, {0, 6}},  // spaces hang over the edge
        {"one two three", 45, {0, 8}},
        {"one two\u00A0three", 48, {0, 4}},
        {"mm-mmmm", 45, {0, 3}},
        {"mmmmmmm", 30, {0, 3, 6}},
        {"一二", 0, {0, 1}},
        {"<b></b>一二三<color=red>四</color>", 30, {7, 21}},
        {"<size=20>一</size>二三", 30, {9, 18}},
    };
    for (const Case& c : cases) EXPECT_EQ(LineStarts(AtSizeTen(c.text, c.width)), c.starts) << c.text;
}

TEST(TextLayout, GivesAnAdvanceForEachCodeUnit) {
    using testing::Gt;
    const TextLayout layout = AtSizeTen("<i>一\n😀iW", 1000);
    // The tag, the newline and the second half of the emoji's surrogate pair take no width.
    EXPECT_THAT(layout.advances, testing::ElementsAre(0, 0, 0, 10, 0, Gt(0), 0, testing::Lt(3), Gt(8)));
    EXPECT_EQ(layout.glyphs.size(), 5u);
}

TEST(TextLayout, AlignsAndTruncatesWithinTheBox) {
    TextSettings settings{.style = {.size = 10}};
    const Rect box{-50, -50, 100, 100};
    const TextLayout upperLeft = LayOutText("一二", settings, box);
    settings.alignment = Alignment::LowerCenter;
    const Vector2 moved = LayOutText("一二", settings, box).glyphs[0].place.Min() - upperLeft.glyphs[0].place.Min();
    // The text is 20 wide in a box of 100, so centring moves it by (100 - 20) / 2 = 40. Y points
    // up, so moving to the bottom edge subtracts the free height.
    EXPECT_NEAR(moved.x, 40, 0.001);
    EXPECT_NEAR(moved.y, upperLeft.size.y - 100, 0.001);
    EXPECT_TRUE((Rect{-50, 38, 10, 12}).Contains(upperLeft.glyphs[0].place.Center()));

    settings.truncates = true;
    // Each character needs its own line here. Two lines fit into 30 units, and a height of 1 still
    // shows the first.
    EXPECT_EQ(LayOutText("一二三", settings, {0, 0, 10, 30}).glyphs.size(), 2u);
    EXPECT_EQ(LayOutText("一二三", settings, {0, 0, 10, 1}).glyphs.size(), 1u);
}

TEST(Markup, ShowsWhatIsNoTagAsText) {
    // A tag with a wrong or missing value counts as text, but a stray closing tag is hidden.
    const std::pair<const char*, int> cases[] = {
        {"<color=#ff0000>ab</color>c", 3},
        {"<color=\"red\">a", 1},
        {"a</b>", 1},
        {"<sprite=3>", 1},
        {"1<2>", 4},
        {"<size=big>", 10},
        {"<b=1>", 5},
        {"<color>", 7},
        {"<>", 2},
        {"<b", 2},
        {"<", 1},
    };
    for (const auto& [text, length] : cases) EXPECT_EQ(VisibleLength(text), length) << text;
    EXPECT_EQ(AtSizeTen("<sprite=3>", 1000, Markup::Styles).glyphs.size(), 10u);
    EXPECT_EQ(AtSizeTen("<b>", 1000, Markup::None).glyphs.size(), 3u);
}

TEST(Markup, NestsColoursAndFadesThemWithTheText) {
    const auto characters =
        ParseMarkup(u"<color=red>a<color=blue>b</color>c</color>d", Markup::Styles, {.color = {1, 1, 1, 0.5f}});
    std::vector<Color> colors;
    for (const StyledCharacter& character : characters) colors.push_back(character.style.color);
    // Closing blue returns to red, not to the base colour, and the base alpha of 0.5 carries over
    // to the named colours.
    EXPECT_EQ(colors, (std::vector<Color>{{1, 0, 0, 0.5f}, {0, 0, 1, 0.5f}, {1, 0, 0, 0.5f}, {1, 1, 1, 0.5f}}));
}

TEST(Markup, ACutClosesTheOpenTags) {
    const char* text = "<b>a<color=red>😀c</color></b>d";
    EXPECT_EQ(CutKeepingTags(text, 0), "");
    EXPECT_EQ(CutKeepingTags(text, 1), "<b>a</b>");
    // The emoji is two code units but one character, so a cut at 2 keeps it whole.
    EXPECT_EQ(CutKeepingTags(text, 2), "<b>a<color=red>😀</color></b>");
    EXPECT_EQ(CutKeepingTags(text, 99), text);
}

TEST(Font, RejectsAFileThatIsNoFont) { EXPECT_THROW(Font("not a font"), FormatException); }

TEST(TextFuzz, DamagedMarkupStaysWithinTheText) {
    Damage damage("<b>一二<size=30>three <color=#12345678>😀\n</color></size><sprite=1></b> four-five");
    for (int round = 0; round < 2000; ++round) {
        const std::string text = damage.Next();
        const TextLayout layout = AtSizeTen(text, static_cast<float>(round % 90));
        ASSERT_EQ(layout.advances.size(), utf16::Length(text));
        ASSERT_TRUE(std::ranges::is_sorted(LineStarts(layout)));
        ASSERT_LE(VisibleLength(CutKeepingTags(text, round % 20)), round % 20 + 1) << text;
    }
}

using Labels = WidgetScene;

TEST_F(Labels, SizeAndMeshFollowTextAndWidth) {
    RectTransform& box = AddBox(*canvas, {100, 100});
    auto& label = box.Owner().AddComponent<Label>();
    label.SetFontSize(20);
    label.SetText("一二三四");
    const float line = label.PreferredHeight();
    EXPECT_EQ(label.PreferredWidth(), 80);
    box.SetSizeDelta({40, 100});
    // Four characters of 20 need 80 units, so at width 40 they wrap into two lines.
    EXPECT_FLOAT_EQ(label.PreferredHeight(), 2 * line);
    label.SetText("一 二");
    EXPECT_LT(label.PreferredWidth(), 50);
    EXPECT_EQ(label.Mesh().vertices.size(), 8u);
    label.SetText(nullptr);
    EXPECT_EQ(label.Text(), "");
    EXPECT_TRUE(label.Mesh().vertices.empty());
}

TEST_F(Labels, ARichLabelDrawsTheSpritesItHas) {
    auto& label = AddBox(*canvas, {100, 100}).Owner().AddComponent<RichLabel>();
    label.sprites = {MakeShared<Sprite>(), nullptr};
    label.SetText("<sprite=0><sprite=1><sprite=2><sprite=0>");
    // Index 1 is null and 2 is out of range, so just the two uses of sprite 0 yield four vertices
    // each.
    ASSERT_EQ(label.Mesh().vertices.size(), 8u);
    EXPECT_EQ(label.Mesh().vertices[4].position.x, 42);
}

}  // namespace
}  // namespace rail::engine
