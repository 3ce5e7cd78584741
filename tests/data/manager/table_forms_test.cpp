#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "data/manager/table_converter.h"
#include "engine/testing/headless_app.h"
#include "records/buff_dot_ca.h"
#include "records/buff_dot_effect_fvo.h"
#include "records/buff_tree_ca.h"
#include "records/buff_tree_node_fvo.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "tests/damage.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

constexpr std::string_view buffs =
    "<root><items>"
    "<item id=\"10400001\" idCN=\"burn\"><mod>周期效果</mod><durationFrame>90</durationFrame>"
    "<baseValue_SN>15000</baseValue_SN><isBindAction>True</isBindAction><baseEffect>NegativeEffect</baseEffect>"
    "<maxLevelBuffId>10400002</maxLevelBuffId><dotEffectList><_item><buffId>10400001</buffId></_item>"
    "<_item><targetType>Owner</targetType></_item></dotEffectList><iconUrl></iconUrl></item>"
    "<item id=\"10400002\" idCN=\"tree\"><mod>BUFF树</mod><treeRoot><_item><buffId>1</buffId></_item>"
    "<_item><buffId>2</buffId></_item><_item/><_item><buffId>3</buffId></_item></treeRoot></item>"
    "<item id=\"10400003\" idCN=\"~debug/burn\"><mod>周期效果</mod><durationFrame>5</durationFrame></item>"
    "</items></root>";

class TableFormsTest : public testing::TestWithParam<const char*> {
protected:
    TableFormsTest() {
        GameSetting::Instance().SetFactoryDataType(GetParam());
        Fill(buffs);
    }
    void Fill(std::string_view rows) { Fill(table, rows); }
    static void Fill(FactoryBase& factory, std::string_view rows) {
        Shared<FactoryData> data = FactoryData::FromXml(rows, "rows");
        if (GetParam() == std::string_view("bin"))
            data = FactoryData::FromBinary(TableConverter::ToBinary(factory, *data->Xmldoc));
        factory.SetData(data);
    }

    engine::HeadlessApp app;
    Table table{tables::BuffFactory};
};

TEST_P(TableFormsTest, GivesTheSameRecords) {
    const auto& burn = table.GetCA<BuffDotCA>(10400001);
    EXPECT_EQ(&burn, table.GetCA("burn"));
    EXPECT_EQ(burn.durationFrame, 90);
    EXPECT_EQ(burn.baseValue_SN, 15000);
    EXPECT_TRUE(burn.isBindAction);
    EXPECT_EQ(burn.baseEffect.Text(), "NegativeEffect");
    EXPECT_EQ(burn.maxLevelBuffId.id, 10400002);
    EXPECT_EQ(burn.showLevelInfoId.id, -1);
    EXPECT_EQ(burn.iconUrl, "");
    ASSERT_EQ(burn.dotEffectList.size(), 2u);
    EXPECT_EQ(burn.dotEffectList[0].buffId.id, 10400001);
    EXPECT_EQ(burn.dotEffectList[1].targetType.Text(), "Owner");

    const auto& root = *table.GetCA<BuffTreeCA>(10400002).treeRoot.Get();
    ASSERT_EQ(root.childList.size(), 2u);
    EXPECT_EQ(static_cast<BuffTreeNodeFVO&>(*root.childList[1]).buffId.id, 3);
}

TEST_P(TableFormsTest, ScriptsMayGiveDefaultsAsNumbersAndBools) {
    const struct {
        const char* name;
        const char* type;
        Value given, read;
    } columns[] = {
        {"count", "Int", 7, 7},       {"ratio", "Double", 0.25, 0.25}, {"cost", "SafeNumber", 2, std::int64_t{20000}},
        {"isOn", "Bool", true, true}, {"isOff", "Bool", 0, false},
    };
    for (const auto& column : columns)
        table.RegPropertyOutside("", column.name, column.type, "", {.arg0 = column.given});
    const CABase& record = *table.GetCA(10400001);
    for (const auto& column : columns) EXPECT_EQ(record.GetValue(column.name), column.read) << column.name;
}

TEST_P(TableFormsTest, ScriptsMayAddTreesAndLateKinds) {
    table.RegPropertyOutside("周期效果", "chain", "Tree", "");
    table.RegPropertyOutside("", "buffId", "Factory", "");
    table.RegPropertyOutside("", "end", "String", "");
    table.RegModOutside("late");
    table.RegPropertyOutside("late", "speed", "Int", "");
    Fill(
        "<root><item id=\"1\"><mod>周期效果</mod><chain><_item><buffId>5</buffId></_item></chain></item>"
        "<item id=\"2\"><mod>late</mod><speed>3</speed></item></root>");

    const Value chain = table.GetCA(1)->GetValue("chain");
    const auto* root = dynamic_cast<const BuffTreeNodeFVO*>(chain.GetObject());
    ASSERT_NE(root, nullptr);
    EXPECT_EQ(root->buffId.id, 5);
    EXPECT_EQ(table.GetCA(2)->GetValue("speed"), Value(3));
}

TEST_P(TableFormsTest, AnEmptyNodeDoesntEndItsTree) {
    Fill(
        "<root><item "
        "id=\"1\"><mod>BUFF树</mod><treeRoot><_item><buffId/></_item><_item><buffId>2</buffId></_item><_item/>"
        "<_item><buffId></buffId></_item><_item><buffId>3</buffId></_item></treeRoot></item></root>");
    const auto& root = *table.GetCA<BuffTreeCA>(1).treeRoot.Get();
    ASSERT_EQ(root.childList.size(), 2u);
    EXPECT_EQ(static_cast<BuffTreeNodeFVO&>(*root.childList[1]->childList.at(0)).buffId.id, 3);
}

TEST_P(TableFormsTest, OfAColumnThatARowHasTwiceTheFirstCounts) {
    Fill(
        "<root><item id=\"1\"><mod>周期效果</mod><durationFrame>3</durationFrame><durationFrame>4</durationFrame>"
        "</item></root>");
    EXPECT_EQ(table.GetCA<BuffDotCA>(1).durationFrame, 3);
}

TEST_P(TableFormsTest, OnlyItemElementsCountInAList) {
    Fill(
        "<root><item id=\"1\"><mod>周期效果</mod><dotEffectList><note>draft</note><_item><buffId>5</buffId></_item>"
        "</dotEffectList></item></root>");
    const auto& effects = table.GetCA<BuffDotCA>(1).dotEffectList;
    ASSERT_EQ(effects.size(), 1u);
    EXPECT_EQ(effects[0].buffId.id, 5);
}

TEST_P(TableFormsTest, ErrorsNameWhatIsMissing) {
    EXPECT_EQ(table.GetCA("nobody"), nullptr);
    EXPECT_THROW(table.GetCA<BuffTreeCA>(10400001), InvalidCastException);
    try {
        table.GetCA(7);
        FAIL();
    } catch (const MissingKeyException& error) {
        EXPECT_EQ(error.Message(), "工厂BuffFactory创建CA：7时在" + std::string(GetParam()) + "找不到数据");
    }
}

TEST_P(TableFormsTest, ARefreshChangesTheRecordThatOthersHold) {
    auto& burn = table.GetCA<BuffDotCA>(10400001);
    const BuffDotEffectFVO& effect = burn.dotEffectList[0];
    burn.durationFrame = 1;
    EXPECT_EQ(table.GetCA(10400001, true), &burn);
    EXPECT_EQ(burn.durationFrame, 90);
    EXPECT_EQ(effect.buffId.id, 10400001) << "also those who hold a part of it";

    Fill("<root><a id='10400001' idCN='burn'><mod>BUFF树</mod></a></root>");
    EXPECT_NE(dynamic_cast<BuffTreeCA*>(table.GetCA(10400001, true)), nullptr) << "a kind with another class";
    EXPECT_EQ(burn.durationFrame, 90);
}

TEST_P(TableFormsTest, AClonedRecordHasItsOwnLists) {
    auto& burn = table.GetCA<BuffDotCA>(10400001);
    const auto clone = table.CloneCA(burn, true);
    EXPECT_EQ(clone->idCN, "burn_拷贝");
    EXPECT_NE(&static_cast<BuffDotCA&>(*clone).dotEffectList[0], &burn.dotEffectList[0]);
}

TEST_P(TableFormsTest, ColumnsOfScriptsAreClonedAndRefreshedToo) {
    table.RegModOutside("late");
    table.RegPropertyOutside("", "price", "Int", "");
    const auto fill = [this](const std::string& price) {
        Fill("<root><a id='1'><mod>周期效果</mod><price>" + price + "</price></a><a id='2'><mod>late</mod><price>" +
             price + "</price></a></root>");
    };
    for (const int id : {1, 2}) {
        fill("3");
        const CABase& record = *table.GetCA(id);
        EXPECT_EQ(table.CloneCA(record, false)->GetValue("price"), Value(3));
        fill("4");
        EXPECT_EQ(table.GetCA(id, true), &record);
        EXPECT_EQ(record.GetValue("price"), Value(4));
    }
}

TEST_P(TableFormsTest, ListsMayHoldLists) {
    FactoryBase routes;
    routes.RegModOutside("route");
    routes.InitRegProperty();
    for (const auto& [name, type] : {std::pair{"stops", "Array"},
                                     {"town", "String"},
                                     {"trains", "Array"},
                                     {"number", "Int"},
                                     {"end", "String"},
                                     {"length", "Int"}}) {
        routes.RegPropertyOutside("route", name, type, "");
    }
    Fill(routes,
         "<root><a id='1' idCN='x'><mod>route</mod><stops>"
         "<_item><trains><_item><number>7</number></_item><_item/></trains><town>A</town></_item>"
         "<_item><town>B</town></_item></stops><length>9</length></a></root>");
    const CABase& route = *routes.GetCA(1);
    EXPECT_EQ(route.GetValue("length"), Value(9));
    const Value stops = route.GetValue("stops");
    ASSERT_EQ(stops.GetCollection()->Count(), 2u);
    const auto stop = [&](std::size_t i, const char* column) {
        return stops.GetCollection()->At(i).GetCollection()->Find(column);
    };
    EXPECT_EQ(stop(0, "town"), Value("A")) << "what stands behind the inner list";
    EXPECT_EQ(stop(1, "town"), Value("B"));
    const Value trains = stop(0, "trains");
    ASSERT_EQ(trains.GetCollection()->Count(), 2u);
    EXPECT_EQ(trains.GetCollection()->At(0).GetCollection()->Find("number"), Value(7));
    EXPECT_EQ(stop(1, "trains").GetCollection()->Count(), 0u);
}

INSTANTIATE_TEST_SUITE_P(Both, TableFormsTest, testing::Values("xml", "bin"));

class TableConversionTest : public testing::Test {
protected:
    std::vector<std::byte> Binary() { return TableConverter::ToBinary(table, XmlDocument(buffs, "buffs")); }
    engine::HeadlessApp app;
    Table table{tables::BuffFactory};
};

TEST_F(TableConversionTest, RecordsAreReadFromSectionsToo) {
    const Shared<FactoryData> data = FactoryData::FromBinary(Binary());
    const std::span<const Value> rows = data->binary->root().GetChild("dataSection")->GetList("caData");
    const auto read = [&](std::size_t row, const char* kind) {
        const auto properties = dynamic_cast<BinarySection&>(*rows[row].GetObject()).GenerateDictionary("key");
        return table.Deserialize(*properties, *table.GetMod(kind));
    };
    const auto record = read(0, "周期效果");
    const auto& burn = dynamic_cast<const BuffDotCA&>(*record);
    EXPECT_EQ(burn.DebugName(), "[burn(10400001)]");
    EXPECT_EQ(burn.durationFrame, 90);
    EXPECT_EQ(burn.baseEffect.Text(), "NegativeEffect");
    EXPECT_EQ(burn.maxLevelBuffId.id, 10400002);
    EXPECT_EQ(burn.showLevelInfoId.id, 0) << "none";
    ASSERT_EQ(burn.dotEffectList.size(), 2u);
    EXPECT_EQ(burn.dotEffectList[0].buffId.id, 10400001);
    EXPECT_EQ(burn.dotEffectList[1].targetType.Text(), "Owner");

    const auto tree = read(1, "BUFF树");
    const auto& root = *dynamic_cast<const BuffTreeCA&>(*tree).treeRoot.Get();
    ASSERT_EQ(root.childList.size(), 2u);
    EXPECT_EQ(static_cast<BuffTreeNodeFVO&>(*root.childList[1]).buffId.id, 3);
}

TEST_F(TableConversionTest, AllValuesRoundTrip) {
    table.RegPropertyOutside("周期效果", "ratio", "Double", "");
    std::string rows(buffs);
    rows.insert(rows.find("<iconUrl>"), "<ratio>0.12345678901234568</ratio>");
    const XmlDocument given(rows, "buffs");
    EXPECT_EQ(TableConverter::ToXml(*FactoryData::FromBinary(TableConverter::ToBinary(table, given))).Text(),
              given.Text());
}

TEST_F(TableConversionTest, TheBuildChoosesTheTimeInTheFile) {
    ::setenv("SOURCE_DATE_EPOCH", "7", 1);
    EXPECT_EQ(FactoryData::FromBinary(Binary())->binary->root().GetChild("metaSection")->GetValue("date"),
              Value(std::int64_t{7}));
    ::setenv("SOURCE_DATE_EPOCH", "today", 1);
    EXPECT_THROW(Binary(), FormatException);
    ::unsetenv("SOURCE_DATE_EPOCH");
}

TEST_F(TableConversionTest, CorruptFilesThrowAndNeverLoadPartially) {
    const std::vector<std::byte> whole = Binary();
    for (std::size_t size = 0; size < whole.size(); size += 7) {
        EXPECT_THROW(FactoryData::FromBinary({whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(size)}),
                     Exception)
            << size;
    }
}

using TableConversionFuzz = TableConversionTest;

TEST_F(TableConversionFuzz, DamageLeavesWholeRecordsOrAnError) {
    const std::vector<std::byte> binary = Binary();
    Damage ofBinary(std::string_view(reinterpret_cast<const char*>(binary.data()), binary.size()));
    Damage ofXml(buffs);
    const auto read = [&](const char* form, const std::string& bytes) {
        GameSetting::Instance().SetFactoryDataType(form);
        table.ClearCADicCache();
        try {
            const auto* start = reinterpret_cast<const std::byte*>(bytes.data());
            table.SetData(form == std::string_view("xml") ? FactoryData::FromXml(bytes, "damaged")
                                                          : FactoryData::FromBinary({start, start + bytes.size()}));
            table.PrepareAllCA();
        } catch (const Exception&) {
            return;
        }
        for (const auto& [id, row] : table.GetFactoryData()->dataDic) {
            const CABase* record = table.GetCA(id);
            EXPECT_TRUE(record == nullptr || record->modVO != nullptr) << id;
        }
    };
    for (int i = 0; i < 3000; ++i) {
        read("bin", ofBinary.Next());
        read("xml", ofXml.Next());
    }
}

TEST_F(TableConversionTest, DeeplyNestedXmlDoesNotOverflowTheStack) {
    GameSetting::Instance().SetFactoryDataType("xml");
    std::string deep;
    for (int i = 0; i < 200'000; ++i) deep += "<x>";
    deep += "90";
    for (int i = 0; i < 200'000; ++i) deep += "</x>";
    table.SetData(FactoryData::FromXml(
        "<root><a id='1' idCN='x'><mod>周期效果</mod><durationFrame>" + deep + "</durationFrame></a></root>", "deep"));
    EXPECT_EQ(table.GetCA<BuffDotCA>(1).durationFrame, 90);
}

TEST_F(TableConversionTest, TreeDepthIsLimited) {
    GameSetting::Instance().SetFactoryDataType("xml");
    const auto read = [&](int depth) {
        std::string nodes;
        for (int i = 0; i < depth; ++i) nodes += "<_item><buffId>1</buffId></_item>";
        table.ClearCADicCache();
        table.SetData(FactoryData::FromXml(
            "<root><a id='1' idCN='x'><mod>BUFF树</mod><treeRoot>" + nodes + "</treeRoot></a></root>", "t"));
        table.GetCA(1);
    };
    read(1000);
    EXPECT_THROW(read(100'000), FormatException);
}

TEST_F(TableConversionTest, NamesRowAndColumnOfAWrongValue) {
    const XmlDocument wrong(
        "<root><a id=\"5\" idCN=\"x\"><mod>周期效果</mod><durationFrame>soon</durationFrame></a></root>", "t");
    try {
        TableConverter::ToBinary(table, wrong);
        FAIL();
    } catch (const FormatException& error) {
        EXPECT_TRUE(error.Message().starts_with("BuffFactory row 5, durationFrame: ")) << error.Message();
    }
}

TEST_P(TableFormsTest, AColumnThatIsRegisteredTwiceKeepsTheRowsValue) {
    table.RegPropertyOutside("周期效果", "durationFrame", "Int", "again", {.arg0 = "2"});
    Fill(buffs);
    EXPECT_EQ(table.GetCA<BuffDotCA>(10400001).durationFrame, 90);
}

}  // namespace
}  // namespace rail
