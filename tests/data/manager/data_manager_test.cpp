/*
 * Checks how DataManager finds, caches, reloads and saves the tables on disk. The fixture points
 * the application's folders at a temporary one, registers two factories and gathers the log, since
 * several outcomes are visible only there. Tests write a table file, choose the data type in
 * GameSetting, and then load. The type has to be set before Load, because it decides which file is
 * looked for.
 */
#include "data/manager/data_manager.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "core/files/file_tool.h"
#include "core/settings/game_setting.h"
#include "data/manager/xml_tool.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/testing/temp_folder.h"
#include "tests/data/sample_tables.h"

namespace rail {
namespace {

constexpr std::string_view soap = "<root><a id='11400001' idCN='soap'><mod>基础道具</mod></a></root>";

class TableLoading : public testing::Test, protected SampleTables {
protected:
    // Both names share the schema of items, which is enough as the tests are about loading. The
    // paths must be set before a test writes or loads a file.
    TableLoading() {
        engine::Application::Get().dataPath = folder.path;
        engine::Application::Get().streamingAssetsPath = folder / "streaming";
        for (const char* name : {"ItemFactory", "ProtocolFactory"}) {
            CBus::Instance().RegFactory(name, Make<FactoryBase>(&tables::ItemFactory));
        }
    }
    void Write(const std::string& table, std::string_view xml) const {
        FileTool::Write(folder / ("GameRes/Config/" + table + ".xml"), xml);
    }
    // Searches everything logged since the fixture was made, so a check that something wasn't said
    // has to come before the step that says it.
    bool Said(std::string_view text) const { return lines.find(text) != std::string::npos; }

    engine::TempFolder folder;
    DataManager& data = CBus::Instance().Get<DataManager>();
    const std::vector<String> items{"ItemFactory"};
    std::string lines;

private:
    // Declared last and therefore destroyed first, so no line can arrive after the string it is
    // appended to is gone.
    engine::LogSubscription _log =
        engine::Log::Subscribe([this](const engine::LogLine& line) { lines += line.text + "\n"; });
};

TEST_F(TableLoading, LoadsATableOnceUnlessForced) {
    Write("ItemFactory", soap);
    // With this type nothing is loaded and no error is raised. Asking for an empty list of tables
    // is true all the same.
    GameSetting::Instance().SetFactoryDataType("json");
    data.Load(items, true);
    EXPECT_FALSE(data.HasData(items));
    EXPECT_TRUE(data.HasData({}));

    GameSetting::Instance().SetFactoryDataType("xml");
    data.Load(items, true);
    // Holding the first table keeps it alive, so the comparison after the forced reload can't be
    // fooled by a new table at the same address.
    const Shared<FactoryData> first = data.GetFactoryData("ItemFactory");
    EXPECT_TRUE(data.HasData(items));
    data.Load(items, true);
    EXPECT_EQ(data.GetFactoryData("ItemFactory"), first);
    EXPECT_TRUE(Said("DataManager/loadSingleFactoryXML::ItemFactory的XML使用缓存数据，没有重新加载"));
    // With false the cached table is replaced by a newly read one; with true it was kept.
    data.Load(items, false);
    EXPECT_FALSE(data.GetFactoryData("ItemFactory") == first);
    EXPECT_TRUE(Said("强制重新加载，覆盖ItemFactory的XML数据"));
}

TEST_F(TableLoading, AMissingBinaryTableIsReadFromItsXml) {
    GameSetting::Instance().SetFactoryDataType("bin");
    Write("ProtocolFactory", "<root/>");
    data.Load(std::vector<String>{"ProtocolFactory"}, true);
    EXPECT_FALSE(Said("二进制数据文件不存在")) << "its records are made by code";

    Write("ItemFactory", soap);
    // The factory loads its table on demand here, with no call to Load. The binary file is
    // missing, so the log names it and the single row comes from the XML.
    EXPECT_EQ(CBus::Instance().GetFactory("ItemFactory")->GetFactoryData()->dataDic.Size(), 1u);
    EXPECT_TRUE(Said("二进制数据文件不存在!(Bin:" + folder.path + "/streaming/BinaryConfig/ItemFactory.bin)"));
}

TEST_F(TableLoading, AnUnreadableTableLeavesNoState) {
    GameSetting::Instance().SetFactoryDataType("xml");
    // In turn: an empty file, unclosed elements, a wrong root element and an id that is no number.
    // Each must throw and leave nothing cached, or the next round would be answered from the
    // cache.
    for (const char* xml : {"", "<root><a id='1'>", "<items/>", "<root><a id='one' idCN='x'/></root>"}) {
        Write("ItemFactory", xml);
        try {
            data.Load(items, true);
            ADD_FAILURE() << xml;
        } catch (const Exception& error) {
            EXPECT_TRUE(error.Message().starts_with("正在加载工厂ItemFactory发生XML丢失或格式错误")) << error.Message();
        }
        EXPECT_FALSE(data.HasData(items)) << xml;
    }
    // The file exists, but no factory is registered under that name, which is an error of another
    // type.
    Write("NobodysFactory", soap);
    EXPECT_THROW(data.Load(std::vector<String>{"NobodysFactory"}, true), MissingKeyException);
}

TEST_F(TableLoading, AnEditedTableIsSavedWhereTheGameLoadsIt) {
    engine::Application::Get().persistentDataPath = folder / "player";
    // An older file is already in the patch folder. Save has to overwrite it there, and reading it
    // back must show the appended row second.
    FileTool::Write(folder / "player/Patch/Config/ItemFactory.xml", "old");
    const Shared<FactoryData> table = FactoryData::FromXml(soap, "soap");
    table->Xmldoc->Root().Append("a").SetAttribute("id", "11400002");
    XMLTool::Save("ItemFactory", *table);
    const XmlDocument saved = XMLTool::Load(folder / "player/Patch/Config/", "ItemFactory");
    EXPECT_EQ(saved.Root().FirstChild().Next().Attribute("id"), "11400002");
    // A table that wasn't made from XML has no document to write.
    EXPECT_THROW(XMLTool::Save("ItemFactory", FactoryData()), InvalidOperationException);
}

TEST_F(TableLoading, AllRecordsCanBeMadeUpFront) {
    Write("ItemFactory", soap);
    // An empty table takes part as well, so preparing the records has to cope with no rows.
    Write("ProtocolFactory", "<root/>");
    GameSetting::Instance().SetFactoryDataType("xml");
    data.Load(std::vector<String>{"ItemFactory", "ProtocolFactory"}, true);
    data.SetFactoryData();
    data.PrepareAllCA();
    EXPECT_EQ(CBus::Instance().GetFactory("ItemFactory")->GetAllCA().size(), 1u);
}

}  // namespace
}  // namespace rail
