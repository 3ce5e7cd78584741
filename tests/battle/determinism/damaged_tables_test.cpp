#include <gmock/gmock.h>

#include <map>

#include "base/text/number_text.h"
#include "battle/flow/battle_result.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "data/manager/factory_data.h"
#include "data/manager/xml_tool.h"
#include "framework/errors/utils_error_report.h"
#include "tests/battle/sample_battle.h"
#include "tests/damage.h"

namespace rail::battle {
namespace {

constexpr const char* sampleBattleTables[] = {
    "BackgroundFactory", "BuffFactory",   "BulletFactory",    "CardAIActionFactory", "CardAIConditionFactory",
    "CardAIFactory",     "CardFactory",   "ConfigFactory",    "ControllerFactory",   "EnemyWaveFactory",
    "FrameEventFactory", "GrowthFactory", "LevelFactory",     "SkillFactory",        "LeaderCardConditionFactory",
    "UnitActionFactory", "UnitFactory",   "UnitStateFactory", "WeatherFactory",
};

// One slip of a designer: a row deleted, a list emptied, or a number, be it a divisor or a reference, set to 0 or -1.
struct TableSlip {
    std::string table;
    std::string rowId;
    std::string column;         // empty for the whole row
    std::size_t start, length;  // in the table's text
    const char* replacement = "";
};

void CollectSlips(const std::string& table, std::string_view text, std::vector<TableSlip>& slips) {
    std::string rowId;
    for (std::size_t open = text.find("<item "); open != text.npos; open = text.find('<', open + 1)) {
        const std::string name(text.substr(open + 1, text.find_first_of(" >", open) - open - 1));
        if (name.starts_with('/') || name.starts_with('!') || name.starts_with("_item")) continue;
        const std::size_t start = text.find('>', open) + 1;
        const std::size_t close = text.find("</" + name + ">", start);
        const std::string_view content = text.substr(start, close - start);
        if (name == "item") rowId = text.substr(text.find('"', open) + 1, 8);
        const bool isConfig = table == "ConfigFactory";  // which is read when the game starts
        if (isConfig && (name == "item" || rowId != ToText(BattleTables::battleConfigId))) continue;

        if (name == "item") {
            slips.push_back({table, rowId, "", open, text.find('>', close) + 1 - open});
        } else if (content.find("<_item") != text.npos) {
            slips.push_back({table, rowId, name, start, content.size()});
        } else if (TryParse<std::int64_t>(content)) {
            for (const char* number : {"0", "-1"}) slips.push_back({table, rowId, name, start, content.size(), number});
        }
    }
}

class DamagedTablesFuzz : public testing::Test, public SampleBattle {
protected:
    void Load(const std::string& table, std::string_view text) {
        End();
        CBus& bus = CBus::Instance();
        bus.GetFactory(table)->SetData(FactoryData::FromXml(text, table));
        bus.GetFactory("ConfigFactory")->GetCA(battleConfigId, true);
        for (const std::string_view name : sampleBattleTables) {
            if (name != "ConfigFactory") bus.GetFactory(name)->ClearCADicCache();
        }
    }

    // Returns the result, or nothing when the battle fails or stalls. What it throws is added to `errors`.
    std::string Play() {
        errors = warnings = "";
        UtilsErrorReport::ClearErrors();
        try {
            Start(setup, _crew);
            control().SetCardAIActive(true);
            for (int step = 0; step < 8000 && !IsOver(); ++step) Step();
            return IsOver() ? RunToEnd().GetJson() : "";
        } catch (const Exception& error) {
            errors += error.what();
            return "";
        }
    }

private:
    const std::vector<UnitInfo> _crew = Crew();
};

TEST_F(DamagedTablesFuzz, AnErrorNamesTheRowOrColumnAndTheNextBattleRuns) {
    setup.randomSeed = 2024;
    const std::string intactResult = Play();
    ASSERT_NE(intactResult, "") << errors;

    std::map<std::string, std::string> texts;
    std::vector<TableSlip> slips;
    for (const std::string table : sampleBattleTables)
        CollectSlips(table, texts[table] = XMLTool::Load(table).Text(), slips);

    // Every n-th slip, starting at the seed, so that n seeds in a row try them all.
    constexpr std::size_t perRun = 30;
    const std::size_t stride = slips.size() / perRun + 1;
    for (std::size_t i = rail::Damage::Seed() % stride; i < slips.size(); i += stride) {
        const TableSlip& slip = slips[i];
        SCOPED_TRACE(Format("{0} {1}: <{2}> becomes \"{3}\"", slip.table, slip.rowId, slip.column, slip.replacement));
        Load(slip.table, std::string(texts[slip.table]).replace(slip.start, slip.length, slip.replacement));
        const std::string result = Play();
        // A changed number may be a sound choice, but a deleted row that the battle needs is always a mistake.
        const bool hasFailed = result.empty() || !errors.empty() || (slip.column.empty() && result != intactResult);
        if (hasFailed) {
            const std::string& column = slip.column.empty() ? slip.rowId : slip.column;
            EXPECT_THAT(errors + warnings, testing::AnyOf(testing::HasSubstr(slip.rowId), testing::HasSubstr(column)));
        }
        Load(slip.table, texts[slip.table]);
        if (!hasFailed) continue;
        ASSERT_EQ(Play(), intactResult) << errors;
    }
}

}  // namespace
}  // namespace rail::battle
