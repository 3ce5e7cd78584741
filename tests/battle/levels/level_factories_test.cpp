#include "battle/levels/level_factories.h"

#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "data/manager/data_manager.h"
#include "records/default_config.h"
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

    const XmlDocument row(Format("<item><maxScore>1001</maxScore><maxScoreList>{0}{0}{0}</maxScoreList></item>",
                                 "<_item><gradeLine>5</gradeLine></_item>"),
                          "row");
    levels->GetMod("剧情关")->GetPrimaryPropertyVO("maxScore")->onEdit(row.Root());
    EXPECT_EQ(row.Root().Child("maxScoreList").InnerText(),
              "900"
              "750"
              "0");
}

}  // namespace
}  // namespace rail::battle
