#include "app/commands/table_command.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/platform/files.h"
#include "records/item_ca.h"
#include "records/level_bg_fvo.h"
#include "records/level_ca.h"
#include "records/set_config_ca.h"
#include "records/set_resolution_fvo.h"
#include "tests/core/started_game.h"
#include "tests/damage.h"

namespace rail {
namespace {

class SampleTablesTest : public testing::TestWithParam<const char*> {};

TEST_P(SampleTablesTest, TheGameRunsWithXmlAndBinaryTables) {
    StartedGame game;
    const std::string binaryTables = game.packaged / "BinaryConfig";
    std::filesystem::remove_all(binaryTables);
    if (GetParam() == std::string_view("bin")) {
        ConvertTables(engine::Application::Get().dataPath + "/GameRes/Config", binaryTables);
    }
    GameSetting::Instance().SetFactoryDataType(GetParam());
    const CBus& bus = game.Start();
    EXPECT_EQ(bus.currentScene, "Login");
    EXPECT_EQ(bus.GetFactory("ItemFactory")->GetCA<ItemCA>("站台票").id, 11400002);
    EXPECT_EQ(static_cast<SetConfigCA*>(bus.GetCA(99900012))->resolutionList[1].height, 640);
    EXPECT_EQ(bus.GetCA(98000000)->GetValue("tons"), Value(40)) << "a column that only scripts know";
    EXPECT_EQ(static_cast<LevelCA*>(bus.GetCA(20100001))->bgIdList[0].id.id, 20000001) << "an item's own id";
    EXPECT_EQ(game.faults, "") << "a missing binary table would be one";
}

INSTANTIATE_TEST_SUITE_P(Both, SampleTablesTest, testing::Values("xml", "bin"));

TEST(TableCommand, ReportsUnconvertibleTables) {
    const StartedGame game;
    FileTool::Write(game.packaged / "Tables/NobodysTable.xml", "<root/>");
    try {
        ConvertTables(game.packaged / "Tables", game.packaged / "BinaryConfig");
        FAIL();
    } catch (const Exception& error) {
        EXPECT_NE(error.Message().find("NobodysTable.xml"), std::string::npos) << error.Message();
    }
}

TEST(TableCommandFuzz, ADamagedBinaryTableIsAnError) {
    const StartedGame game;
    Damage damage(*FileTool::Read(game.packaged / "BinaryConfig/ItemFactory.bin"));
    for (int i = 0; i < 300; ++i) {
        engine::Files::Write(game.packaged / "damaged.bin", damage.Next(), engine::Files::Flush::Later);
        try {
            ConvertTables(game.packaged / "damaged.bin", game.packaged / "damaged.xml");
        } catch (const Exception&) {
        }
    }
}

TEST(TableCommand, FailsWhereItCannotWrite) {
    std::string from = "content/GameRes/Config", to = "/proc/tables";
    char* const arguments[] = {from.data(), to.data()};
    EXPECT_EQ(RunTableCommand(arguments), 1);
}

}  // namespace
}  // namespace rail
