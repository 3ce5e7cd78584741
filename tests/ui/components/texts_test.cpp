/*
 * Tests the text helpers first as plain functions, then the components in a running game. A
 * component test adds one object, sets its text and reads back the label, material or mesh behind
 * it, after some frames where the result takes time. Callbacks leave notes that are read at the
 * end, so a test also sees when one was not called.
 */
#include "base/text/utf16.h"
#include "data/manager/data_manager.h"
#include "tests/ui/components/component_game.h"
#include "ui/components/punctuation.h"
#include "ui/components/text_icon.h"
#include "ui/components/text_patterns.h"
#include "ui/components/ui_text_mesh_pro.h"

namespace rail::ui {
namespace {

using engine::Label;

// Four characters to a line, whatever they are.
engine::TextLayout FourPerLine(std::string_view text) {
    engine::TextLayout layout;
    layout.lines.push_back({});
    int index = 0, column = 0;
    for (const char16_t unit : utf16::FromUtf8(text)) {
        // The wrap comes before the fifth character, not after the fourth, so a newline in fifth
        // place ends a full line without adding an empty one.
        if (unit != u'\n' && column == 4) layout.lines.push_back({index, {}}), column = 0;
        layout.advances.push_back(unit == u'\n' ? 0 : 1);
        ++index, ++column;
        if (unit == u'\n') layout.lines.push_back({index, {}}), column = 0;
    }
    return layout;
}

TEST(Punctuation, StaysWithTheWordItBelongsTo) {
    // In the first case 。 would start the second line, so the break goes before 四, the character
    // it follows. In the third, the opening quote would be left at the end of a line, so it moves
    // down.
    const std::pair<const char*, const char*> cases[] = {
        {"一二三四。五", "一二三\n四。五"}, {"一二三”。五", "一二\n三”。五"}, {"一二三“四”", "一二三\n“四”"},
        {"一二“三”五", "一二\n“三”五"},     {"一二\n。三", "一二\n。三"},     {"。。。。。", "。。。。。"},
        {"一。。。。", "一。。。。"},  // breaking before the first character would only add empty lines
        {"一“\n二", "一\n“\n二"},      // and so would breaking again
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(CheckPunctuationAtLineStart(text, FourPerLine), expected);

    // An inserted break adds one byte. Twenty paragraphs could each use one, but the size grows by
    // just 15, the limit for a single call.
    std::string paragraphs;
    for (int i = 0; i < 20; ++i) paragraphs += "一二三四。\n";
    EXPECT_EQ(CheckPunctuationAtLineStart(paragraphs, FourPerLine).size(), paragraphs.size() + 15);
}

TEST(TextPatterns, MatchOnlyWholeTokensAndTags) {
    // Empty braces and braces around a space are no tokens, and of two opening braces the inner
    // one starts the token.
    EXPECT_EQ(ReplaceIconTokens("a{icon12}b{}{a b}{{c}"), "a%%b{}{a b}{%%");
    EXPECT_EQ(LengthWithoutTags("<color=red>a列</color>c<"), 4u);
    EXPECT_TRUE(HasBracePlaceholder("a{0}"));
    EXPECT_FALSE(HasBracePlaceholder("a{}b") || HasBracePlaceholder("{a\nb}"));
}

using Texts = ComponentTest;

TEST_F(Texts, AreTypesetWithTheRealFontUnlessTheyHavePlaceholders) {
    GameSetting::Instance().SetIsNonBreakingSpaceUsed(true);
    // At size 20 four full-width characters take 80 of the 85, so 。 would wrap to the second line.
    // The text with {0} would wrap too, but stays in one piece.
    place.width = 85;
    auto& text = Add<UITxt, Label>("Txt");
    text.SetTxtFontSize(20);
    const std::pair<String, const char*> cases[] = {
        {"一二三四。", "一二三\n四。"}, {"一二三四。{0}", "一二三四。{0}"}, {"a b\\nc", "a\u00A0b\nc"}, {nullptr, ""}};
    for (const auto& [given, shown] : cases) {
        text.SetText(given);
        EXPECT_EQ(text.Txt().Text().View(), shown);
    }
}

TEST_F(Texts, BreakAtSpacesInALanguageThatHasThem) {
    auto& text = Add<UITxt, Label>("Txt");
    for (const auto& [language, shown] : {std::pair{"zh", "a\u00A0b"}, {"en", "a b"}}) {
        // Both rounds give the same string, so SetText must convert it again after a change of
        // language and not skip it as already set.
        GameSetting::Instance().currentTextLanguage = language;
        text.SetText("a b");
        EXPECT_EQ(text.Txt().Text(), shown);
    }
}

TEST_F(Texts, StartWithTheirRecordsTextIfItHasOne) {
    // A Lua long string keeps the backslash and the n as two characters, so the component makes
    // the line break. An id other than 1 gets nil, which leaves the template.
    scripts().GetCA.Bind(Convert<Shared<engine::LuaFunction>>::Unbox(
        lua.DoString("return function(id) return id == 1 and {text = [[a\\nb]]} or nil end").front()));
    const auto startWith = [&](int id) {
        return Add<UITxt, Label>("Txt",
                                 [id](UITxt& text) {
                                     text.TextId = id;
                                     text.GetComponent<Label>()->SetText("template");
                                 })
            .Txt()
            .Text();
    };
    EXPECT_EQ(startWith(1), "a\nb");
    EXPECT_EQ(startWith(2), "template");
}

TEST_F(Texts, TheTypewriterKeepsTagsWholeAndOnlyTheLatestCompletes) {
    auto& text = Add<UITxt, Label>("Txt");
    text.SetTweenContent(
        "old", [&] { Note("old"); }, 0);
    // This replaces the first text before a frame has passed, and the callback of the replaced
    // text is dropped: the notes below hold just "new".
    text.SetTweenContent(
        "<b>abcdefgh</b>", [&] { Note("new"); }, 0.1f);
    game.app.Frames(20);
    text.PauseTween();
    const std::string typed = text.Txt().Text().Str();
    EXPECT_TRUE(typed.starts_with("<b>ab") && typed.ends_with("</b>") && text.GetLength() < 8) << typed;
    game.app.Frames(100);
    EXPECT_EQ(text.Txt().Text(), typed);
    text.CompleteTween();
    EXPECT_EQ(text.GetLength(), 8);
    EXPECT_EQ(TakeNotes(), "new ");

    text.SetTweenContent(
        "typed", [&] { Note("interrupted"); }, 0.1f);
    game.app.Frames(20);
    // Unlike a second SetTweenContent, a plain SetText does call the pending callback. Later
    // frames must not type over the new text.
    text.SetText("set");
    game.app.Frames(30);
    EXPECT_EQ(text.Txt().Text(), "set");
    EXPECT_EQ(TakeNotes(), "interrupted ");
}

TEST_F(Texts, AMarqueeScrollsOnlyWhatDoesNotFit) {
    auto& marquee = Add<UITxtScroll>("Txt", [](UITxtScroll& made) {
        engine::TestCanvas::Add("Strip", made.Owner(), {}).AddComponent<Label>().SetFontSize(24);
    });
    const engine::RectTransform& strip = marquee.Txt().Rectangle();
    marquee.unitSpeed = 0.1f;
    marquee.SetText("一二三四五六七八九十");
    // One frame starts the movement and 30 more make half a lap. Another 60 are a whole lap, which
    // ends at the same place.
    game.app.Frames(31);
    const float distance = strip.GetRect().width / 2 + 10;
    EXPECT_NEAR(strip.AnchoredPosition().x, -distance / 2, distance / 50);
    game.app.Frames(60);
    EXPECT_NEAR(strip.AnchoredPosition().x, -distance / 2, distance / 50);
    // Showing the object again restarts the lap, so 16 frames later the strip is a quarter of the
    // way. Going on from the middle would give three quarters.
    marquee.SetActive(false);
    marquee.SetActive(true);
    game.app.Frames(16);
    EXPECT_NEAR(strip.AnchoredPosition().x, -distance / 4, distance / 50);

    place.width = 100;
    marquee.SetSize({100, 30});
    marquee.SetText("一二三四。");  // broken before its last character, it would fit
    game.app.Frames(10);
    EXPECT_LT(strip.AnchoredPosition().x, 0);

    marquee.SetText("一二三四五\\n六");
    EXPECT_EQ(marquee.Txt().Text(), "一二三四五 六    一二三四五 六");

    marquee.SetText("一二");
    game.app.Frames(10);
    EXPECT_EQ(strip.AnchoredPosition().x, 0);
}

TEST_F(Texts, ARichTextChangesOnlyItsOwnCopyOfTheMaterial) {
    const auto shared = MakeShared<engine::Material>();
    auto& text = Add<UITextMeshPro, engine::RichLabel>("Txt", [&](UITextMeshPro& made) {
        made.GetComponent<engine::RichLabel>()->SetMaterial(shared);
        made._glowOn = true;
        // Both values are set, but just the glow is switched on, so _UnderlayDilate must not reach
        // the material.
        made._glowInnter = made._underlayDilate = 3;
    });
    const auto own = text.Txt().GetMaterial();
    EXPECT_EQ(own->GetFloat("_GlowInner"), 3);
    EXPECT_FALSE(own->Has("_UnderlayDilate"));
    text.SetMatPropertyColor("_FaceColor", String("#ff0000"));
    text.SaveProperties();
    EXPECT_EQ(text._faceColor, engine::Color::red);
    text.Clear();
    EXPECT_TRUE(text.Txt().GetMaterial() == shared && shared->IsEmpty());
}

TEST_F(Texts, IconsStayInPlaceAfterTagsSpacesAndUnknownTokens) {
    CBus::Instance().RegManager(std::make_unique<DataManager>());
    CBus::Instance().Get<DataManager>().textIconConfig.Add("{coal}", {.x = 0.5f, .y = 0, .size = 0.5f});
    auto& text = Add<UITextIcon, TextIcon>("TextIcon");
    text.SetText("<b>列</b> {unknown}{coal}{coal}x");

    const auto& vertices = text.GetTextIcon()->Mesh().vertices;
    std::string quads;
    // A quad has four vertices. An alpha of zero tells a glyph from an icon.
    for (std::size_t i = 0; i < vertices.size(); i += 4) quads += vertices[i].color.a == 0 ? 'g' : 'I';
    ASSERT_EQ(quads, "gggIIg");
    // Vertices 12 to 15 are the fourth quad, which is the first icon. Its opposite corners differ
    // equally in x and y, so it is square.
    const engine::Vector3 diagonal = vertices[14].position - vertices[12].position;
    EXPECT_FLOAT_EQ(diagonal.x, diagonal.y);
    EXPECT_FLOAT_EQ(vertices[12].uv.x, 0.5078125f);
}

}  // namespace
}  // namespace rail::ui
