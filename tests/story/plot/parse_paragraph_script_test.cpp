/*
 * Checks how a story script becomes a list of commands that Lua can read. ParseText picks the
 * section between [name] and [/name], starts a command at each "--" header by copying the plot
 * record it names, and applies the lines below to that copy. Mistakes take one of two ways out:
 * some are logged and give null, others throw an exception that begins with the line number. Most
 * checks go through Inspect, which looks at the result from the Lua side.
 */
#include "story/plot/parse_paragraph_script.h"

#include <gtest/gtest.h>

#include "story/plot/paragraph.h"
#include "tests/damage.h"
#include "tests/story/plot/plot_game.h"

namespace rail::story {
namespace {

constexpr std::string_view wholeScript = R"(--not read
[剧本]
ignored before the first header
--文本
文本类型 = ManText
甲 :: 你好
x = 1
y=this
乙 :: 笑 :: 再见 // a comment
--2
水平偏移 = 7.5
--跳
向后跳转行数 = 3
[/剧本]
[剧本]
--read neither
[/剧本])";

// Evaluates a Lua expression, in which `c` is the list of commands and `Lines` shows a command's dialogue.
std::string Inspect(const Shared<ParseParagraphScript::PlotData>& data, std::string_view expression) {
    // The global `data` is replaced on each call. In the Lua text, table.pack keeps the count even
    // when values are nil, and tostring turns them into "nil", which table.concat would otherwise
    // refuse.
    CBus::Instance().luaEnv().Global()->Set("data", data);
    return PlotGame::Lua(Format(R"lua(
        local c = data.plotBaseCAs
        local function Lines(command)
            local text = ""
            for _, l in ipairs(command.contextList) do
                text = text .. ("(%s|%s|%d|%s)"):format(l.speakerName, l.content, l.faceID, l.extend)
            end
            return text
        end
        local values = table.pack({0})
        for i = 1, values.n do values[i] = tostring(values[i]) end
        return table.concat(values, " "))lua",
                                expression));
}

Shared<ParseParagraphScript::PlotData> ParseBody(std::string_view body) {
    return ParseParagraphScript::ParseText(Format("[剧本]\n{0}\n[/剧本]", body), "Act1", "");
}

TEST(StoryScript, LuaReadsAFileIntoCommandTables) {
    PlotGame game({{"Story/Act1.txt", std::string(wholeScript)}});
    PlotGame::Lua(R"(read = Game.ParseParagraphScript():Parse("Story/Act1"))");
    const auto data = CBus::Instance().luaEnv().Global()->Get<Shared<ParseParagraphScript::PlotData>>("read");
    ASSERT_TRUE(data) << game.said;
    // Lua counts commands from 1, so c[0] is nil. The command is a copy, with a changed name and
    // id 0, and the second 剧本 section adds nothing to the three.
    EXPECT_EQ(Inspect(data, "#c, c[0], c[1].mod, c[1].idCN, c[1].id, c[1].textType, c[1].textTypeInt"),
              "3 nil 文本剧情 空文本_拷贝 0 ManText 1");
    // Two parts are speaker and content; with three, the middle one is a face, and 乙 with 笑 finds
    // the record 头像/乙/笑, 20600003. Assignments below a spoken line are joined with && and belong
    // to that line.
    EXPECT_EQ(Inspect(data, "Lines(c[1])"), "(甲|你好|-1|x=1&&y=this)(乙|再见|20600003|)");
    EXPECT_EQ(Inspect(data, "c[2].mod, c[2].easeInt, c[2].isWaitFinish, c[3].indexInList, c[3].isWaitFinish"),
              "角色 8 true 3 nil");

    EXPECT_FALSE(ParseParagraphScript().Parse("Story/Act2", ""));
    EXPECT_TRUE(game.Said(
        "<color=white>文案看下剧情配置==>    </color>找不到剧情脚本文件[Story/Act2]<color=white>    <<==</color>"));
}

TEST(StoryScript, ReadsEachKindOfLine) {
    struct Case {
        const char *body, *expression, *expected;
    };
    // A short number is padded to five digits behind 206, so 1979 means 20601979, while 20600002
    // is taken as it is. The 界面 command is left out together with its lines. Using 问候 twice shows
    // that a line added to one command does not reach the record or the next copy. An assignment
    // sets a field of the command until the first spoken line; after that, even textType goes to
    // the line's extend.
    constexpr Case cases[] = {
        {"", "#c", "0"},
        {"--界面\nno such field = 1\n甲::乙\n--跳", "#c, c[1].mod", "1 跳跃命令"},
        {"--1979\r\n\r\n--20600002", "c[1].mod, Lines(c[1]), c[2].mod", "文本剧情  角色"},
        {"--问候\n丙 :: 1//2\n--问候", "Lines(c[1]), Lines(c[2])",
         "(甲|早|-1|)(乙|好|-1|)(丙|1|-1|) (甲|早|-1|)(乙|好|-1|)"},
        {"--文本\n\u3000乙\u3000::关闭:: a=b \n乙::哭::", "Lines(c[1])", "(乙|a=b|0|)(乙||-1|)"},
        {"--文本\n甲::一\ntextType = ManText\n!loud\n--文本\nkeepTime = 2.5",
         "c[1].textType, Lines(c[1]), c[2].keepTime", "GeneralText (甲|一|-1|textType=ManText&&=loud) 2.5"},
        {"--登场\n水平偏移 = 1.5\nfromOffsetY = 2.5", "c[1].fromOffsetX == 0, c[1].toOffsetX, c[1].fromOffsetY",
         "true 1.5 2.5"},
        {"--文本\n角色立绘 = 登场\n替换格式 = 登场", "c[1].role, c[1].replaceType", "20600002 20600002"},
        {"--跳\nindexInList = this\n插入段落 = this\n插入标签 = this",
         "c[1].indexInList, c[1].insertParagraph, c[1].insertLabel", "0 -1 nil"},
    };
    PlotGame game;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.body);
        const auto data = ParseBody(c.body);
        ASSERT_TRUE(data) << game.said;
        EXPECT_EQ(Inspect(data, c.expression), c.expected);
    }
    // With a current paragraph, "this" stands for its id; the case above, without one, gave -1.
    game.plots().currentParagraph = CBus::Instance().GetFactory("ParagraphFactory")->Produce<Paragraph>(20700002);
    EXPECT_EQ(Inspect(ParseBody("--跳\n插入段落 = this"), "c[1].insertParagraph"), "20700002");
}

TEST(StoryScript, SectionNamesAreRegularExpressions) {
    const PlotGame game;
    // The dot has to match 十 as one character although it takes several bytes, and the emoji in
    // front must not shift where the sections are cut. Headers may share a line with the section
    // marks.
    constexpr std::string_view text = "😀[选项一]--跳[/选项一][选项二十]--登场\n--登场[/选项二十]";
    EXPECT_EQ(Inspect(ParseParagraphScript::ParseText(text, "Act1", "选项一"), "#c, c[1].mod"), "1 跳跃命令");
    EXPECT_EQ(Inspect(ParseParagraphScript::ParseText(text, "Act1", "选项二.?"), "#c, c[2].mod"), "2 角色");
}

TEST(StoryScript, LogsAMistakeAndReturnsNull) {
    constexpr const char* noSection = "解析剧本[Act1]出现错误，标签[剧本]的剧本不存在或为空";
    // A section that is absent, unclosed or closed before it opens counts as missing. By the
    // padding rule 7 becomes 20600007, but the six digits of 601979 stay whole and give 206601979.
    // A "--" within a spoken line starts a new header, so 好 is looked up as a plot.
    constexpr std::pair<const char*, const char*> cases[] = {
        {"[别的][/别的]", noSection},
        {"[剧本]--跳", noSection},
        {"[/剧本][剧本]", noSection},
        {"[剧本]--7[/剧本]", "剧情脚本[Act1]/[剧本]尝试调用不存在的剧情::20600007"},
        {"[剧本]--601979[/剧本]", "剧情脚本[Act1]/[剧本]尝试调用不存在的剧情::206601979"},
        {"[剧本]--文本\n甲 :: 等等--好[/剧本]", "好"},
        {"[剧本]--登场\n甲 :: 你好[/剧本]", "甲 :: 你好 缺少(--文本) "},
        {"[剧本]--文本\na::b::c::d[/剧本]", "a::b::c::d 引号(::)过多 "},
    };
    PlotGame game;
    for (const auto& [text, message] : cases) {
        game.said.clear();
        EXPECT_FALSE(ParseParagraphScript::ParseText(text, "Act1", "")) << text;
        // The tags on both sides make sure that the whole message matches and not just a part of
        // it.
        EXPECT_TRUE(game.Said(Format("</color>{0}<color", message))) << game.said;
        // A missing section has no line to point to; the other mistakes name theirs.
        EXPECT_EQ(game.Said("Act1 line "), message != noSection);
    }
}

TEST(StoryScript, ABadFieldOrHeaderThrowsWithItsLineNumber) {
    const PlotGame game;
    for (const char* line : {"颜色 = red", "indexInList = many", "--4", "--+5"}) {
        try {
            // The section mark, the header and the blank line come first, so the bad line is
            // number 4; blank lines must be counted.
            ParseBody(Format("--跳\n\n{0}", line));
            ADD_FAILURE() << line;
        } catch (const Exception& error) {
            EXPECT_TRUE(error.Message().starts_with("Act1 line 4")) << error.Message();
        }
    }
}

TEST(StoryScriptFuzz, DamagedTextIsReadOrReported) {
    PlotGame game;
    Damage damage(wholeScript);
    for (int round = 0; round < 600; ++round) {
        game.said.clear();
        try {
            const auto data = ParseParagraphScript::ParseText(damage.Next(), "Act1", round % 2 == 0 ? "剧本" : "剧.");
            // Null and a logged mistake must go together: neither a silent null nor a result with
            // a mistake logged is accepted.
            ASSERT_EQ(data == nullptr, game.Said("文案看下剧情配置")) << round;
        } catch (const Exception& error) {
            ASSERT_TRUE(error.Message().starts_with("Act1 line ")) << error.Message();
        }
    }
}

}  // namespace
}  // namespace rail::story
