/*
 * Checks the level factories and menu entries outside a running fight: an edit that recalculates a
 * list in an XML row, a table that is read again after a clear, and the JSON text that an entry
 * hands to its panel. Each test keeps a BattleFixture alive while it looks up factories on the
 * shared bus or makes its own. Properties are registered before a factory is used.
 */
#include "battle/levels/level_factories.h"

#include <gtest/gtest.h>

#include "battle/view/menu_entry.h"
#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "data/manager/data_manager.h"
#include "engine/platform/application.h"
#include "engine/testing/temp_folder.h"
#include "records/level_role_ca.h"
#include "records/tables.h"
#include "tests/battle/battle_fixture.h"

namespace rail::battle {
namespace {

TEST(LevelFactory, EditingTheMaxScoreFillsTheGradeLines) {
    const BattleFixture battle;
    const XmlDocument ranks(
        R"(<item id="99900001"><mod>默认设置</mod><scoreRankComparison><_item><score>0.9</score></_item>)"
        R"(<_item><score>0.75</score></_item></scoreRankComparison></item>)",
        "ranks");
    CBus::Instance().GetFactory("ConfigFactory")->ReplaceCA(99900001, ranks.Root());
    const auto levels = Make<LevelFactory>(&tables::LevelFactory);
    levels->RegProperties();

    // The old lines of 5 must all be overwritten. 1001 x 0.9 = 900.9 and 1001 x 0.75 = 750.75 are
    // cut, not rounded, and the third line has no rank, so it becomes 0. InnerText joins them to
    // 9007500.
    const XmlDocument row(Format("<item><maxScore>1001</maxScore><maxScoreList>{0}{0}{0}</maxScoreList></item>",
                                 "<_item><gradeLine>5</gradeLine></_item>"),
                          "row");
    levels->GetMod("剧情关")->GetPrimaryPropertyVO("maxScore")->onEdit(row.Root());
    EXPECT_EQ(row.Root().Child("maxScoreList").InnerText(),
              "900"
              "750"
              "0");
}

TEST(LevelRoleFactory, ReadsItsTableAgainAfterASceneChange) {
    const BattleFixture battle;
    const engine::TempFolder folder;
    engine::Application::Get().dataPath = folder.path;
    CBus& bus = CBus::Instance();
    bus.RegFactory("LevelRoleFactory", Make<LevelRoleFactory>(&tables::LevelRoleFactory));
    FactoryBase& roles = *bus.GetFactory("LevelRoleFactory");
    roles.RegProperties();
    // The file is first written after RegProperties, so the table has to be read on demand. Clear
    // then has to drop the 5, or the second round would not see the 6.
    for (const int lv : {5, 6}) {
        FileTool::Write(
            folder / "GameRes/Config/LevelRoleFactory.xml",
            Format("<root><a id='20800001' idCN='guest'><mod>基础预制角色</mod><lv>{0}</lv></a></root>", lv));
        EXPECT_EQ(roles.GetCA<LevelRoleCA>(20800001).lv, lv);
        roles.Clear();
    }
}

TEST(MenuEntry, TellsItsPanelWhatWasChosenAndReportsFailures) {
    BattleFixture battle;
    CBus& bus = CBus::Instance();
    MenuEntry& level = *bus.GetFactory("LevelFactory")->Produce<MenuEntry>(battle.Level({}, "timeLimit=5"));
    MenuEntry& chapter = *bus.GetFactory("ChapterFactory")->Produce<MenuEntry>(battle.Row("CollegeChapter"));
    battle.Step(10);  // a level outside a battle has no clock to run out
    // The closing brace is left off so that each expectation can add its own ending. The text is
    // compared as it stands, spaces included.
    const std::string squads = R"({"levelId":20100001,"Current":"Chapter", "squadIndex":1,"hasOpenThreeView":"false")";
    EXPECT_EQ(level.PanelParameter({}), squads + "}");
    // The extra text arrives with its last quote open; the level entry adds the quote and the
    // brace. A chapter instead wraps the whole text as the value of startNew.
    EXPECT_EQ(level.PanelParameter(R"(,"from":"map)"), squads + R"(,"from":"map"})");
    EXPECT_EQ(chapter.PanelParameter({}), R"({"chapterId":20200001})");
    EXPECT_EQ(chapter.PanelParameter("true"), R"({"chapterId":20200001, "startNew":"true"})");

    // There is no UI manager here.
    std::string reported;
    chapter.OnApply({}, {}, {}, {}, [&](const Value&, const Exception& error) { reported = error.Message(); });
    EXPECT_EQ(reported, "未注册的管理器：UIManager");
    // With no callback to take the error, the same failure is thrown to the caller.
    EXPECT_THROW(level.OnApply({}, {}, {}, {}, {}), Exception);
}

}  // namespace
}  // namespace rail::battle
