/*
 * Checks how the columns of a row become the fields of a record. Most tests read one record
 * through Table, giving a kind and some XML elements, and compare fields with the row's text, the
 * schema's default or the class's initial value. Others cover trees written as flat node lists,
 * columns without a field, and columns registered at run time. The last test goes through SetData
 * and GetCA instead, since its error messages name the table and the row.
 */
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/value/collection.h"
#include "core/settings/game_setting.h"
#include "data/manager/factory_data.h"
#include "engine/log/log.h"
#include "engine/testing/headless_app.h"
#include "records/buff_dot_ca.h"
#include "records/buff_dot_effect_fvo.h"
#include "records/buff_immune_effect_ca.h"
#include "records/buff_judge_probability_ca.h"
#include "records/buff_tree_ca.h"
#include "records/buff_tree_node_fvo.h"
#include "records/default_config_ca.h"
#include "records/enum_buff.h"
#include "records/home_config_ca.h"
#include "records/train_box_event_ca.h"
#include "records/train_level_event_ca.h"
#include "records/train_needle_event_ca.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

// A column missing from the row takes the default of its kind, so the same key can start
// differently: judgeRate_SN is 0 in one kind and 10000 in another.
TEST(RecordReading, DefaultsBelongToKindAndKey) {
    Table buffs(tables::BuffFactory);
    EXPECT_EQ(buffs.Read<BuffJudgeProbabilityCA>("判断概率", "")->judgeRate_SN, 0) << "\"0.1\" is no whole number";
    EXPECT_EQ(buffs.Read<BuffImmuneEffectCA>("免疫效果", "")->judgeRate_SN, 10000);

    Table events(tables::AFKEventFactory);
    const auto level = events.Read<TrainLevelEventCA>("关卡事件", "");
    EXPECT_TRUE(level->isDeceleration);
    EXPECT_EQ(level->disEvent, 40);
    // The row sets isDeceleration, but this kind doesn't declare that column, so the text is
    // ignored and the field stays false. getBoxDis comes from the schema's default.
    const auto box = events.Read<TrainBoxEventCA>("点击宝箱", "<isDeceleration>True</isDeceleration>");
    EXPECT_FALSE(box->isDeceleration) << "no column of boxes";
    EXPECT_EQ(box->getBoxDis, 250);

    Table settings(tables::ConfigFactory);
    // Two defaults are in play: a constructed object has 0.2, and reading replaces it with the
    // schema's 0.25 even when the row is empty.
    EXPECT_EQ(HomeConfigCA().gyroSpeedRatio, 0.2) << "what the class starts with";
    EXPECT_EQ(settings.Read<HomeConfigCA>("家园配置", "")->gyroSpeedRatio, 0.25);
}

TEST(RecordReading, ReadsEveryKindOfValue) {
    Table buffs(tables::BuffFactory);
    const auto dot = buffs.Read<BuffDotCA>(
        "周期效果",
        "<mod>周期效果</mod><baseEffect>NegativeEffect</baseEffect><isBindAction>true</isBindAction>"
        "<durationFrame>90</durationFrame><baseValue_SN>15000</baseValue_SN><iconUrl></iconUrl>"
        "<overlayType>Unheard</overlayType><maxLevelBuffId>10400007</maxLevelBuffId>"
        "<dotEffectList><_item><buffId>10400001</buffId></_item>"
        "<_item><targetType>Owner</targetType></_item></dotEffectList>");
    EXPECT_EQ(dot->id, 1);
    EXPECT_EQ(dot->DebugName(), "[one(1)]");
    EXPECT_EQ(dot->baseEffect, Enum_Buff::BaseEffect::NegativeEffect);
    // An enum keeps a text it doesn't know, so the unknown name survives reading and equals none
    // of the declared values compared here.
    EXPECT_EQ(dot->overlayType.Text(), "Unheard");
    EXPECT_NE(dot->overlayType, Enum_Buff::OverlayType::UseNew);
    EXPECT_TRUE(dot->isBindAction);
    EXPECT_EQ(dot->durationFrame, 90);
    EXPECT_EQ(dot->baseValue_SN, 15000) << "stored with its scale";
    EXPECT_EQ(dot->iconUrl, "");
    EXPECT_EQ(dot->maxLevelBuffId.id, 10400007);
    // A reference that the row leaves out has the id -1, not 0.
    EXPECT_EQ(dot->showLevelInfoId.id, -1);
    ASSERT_EQ(dot->dotEffectList.size(), 2u);
    EXPECT_EQ(dot->dotEffectList[0].buffId.id, 10400001);
    // Items of a list get defaults as well: the first names no targetType and receives Target, the
    // second overrides it with Owner.
    EXPECT_EQ(dot->dotEffectList[0].targetType, Enum_Buff::Target::Target);
    EXPECT_EQ(dot->dotEffectList[1].targetType, Enum_Buff::Target::Owner);
    // A list column that is absent gives an empty list instead of a null one, so callers can loop
    // over it without a check.
    EXPECT_FALSE(dot->sourceList.IsNull());
    EXPECT_TRUE(dot->sourceList.empty());

    EXPECT_THROW(buffs.Read<CABase>("周期效果", "<durationFrame>long</durationFrame>"), FormatException);
}

TEST(RecordReading, BuildsTreesFromPreOrderNodes) {
    Table buffs(tables::BuffFactory);
    // Builds one node of the flat list. An empty item, called up below, closes the node opened
    // last.
    const auto node = [](int id) { return "<_item><buffId>" + std::to_string(id) + "</buffId></_item>"; };
    const std::string up = "<_item/>";
    // Traced: 1 opens the root, 2 opens and closes below it, 3 does the same, and the third up
    // closes 1. The nodes 4 and 5 come after the root is complete and don't show up among its two
    // children.
    const auto tree = buffs.Read<BuffTreeCA>(
        "BUFF树", "<treeRoot>" + node(1) + node(2) + up + node(3) + up + up + node(4) + node(5) + "</treeRoot>");
    const BuffTreeNodeFVO* root = tree->treeRoot.Get();
    ASSERT_NE(root, nullptr);
    EXPECT_EQ(root->buffId.id, 1);
    ASSERT_EQ(root->childList.size(), 2u);
    EXPECT_EQ(static_cast<const BuffTreeNodeFVO&>(*root->childList[1]).buffId.id, 3);
    EXPECT_EQ(root->childList[1]->parent, root);
    // Without the column there is no root at all, so users of treeRoot have to test it first.
    EXPECT_FALSE(buffs.Read<BuffTreeCA>("BUFF树", "")->treeRoot);
}

TEST(RecordReading, KeepsColumnsWithoutAFieldByName) {
    Table events(tables::AFKEventFactory);
    const auto needle = events.Read<TrainNeedleEventCA>(
        "插针停车点", "<justOnce>true</justOnce><ItemConditions><_item><num>3</num></_item></ItemConditions>");
    // These columns have no C++ field, yet their values keep their types: a boolean here, a list
    // of objects below. They are reached by name through GetValue.
    EXPECT_EQ(needle->GetValue("justOnce"), Value(true));
    const Value items = needle->GetValue("ItemConditions");
    const auto& list = dynamic_cast<const Collection&>(*items.GetObject());
    ASSERT_EQ(list.Count(), 1u);
    EXPECT_EQ(list.At(0).GetObject()->GetClass().Get(*list.At(0).GetObject(), "num"), Value(3));

    Table settings(tables::ConfigFactory);
    const auto home =
        settings.Read<HomeConfigCA>("家园配置", "<passagewayList><_item><z>4</z></_item></passagewayList>");
    ASSERT_EQ(home->passagewayList.size(), 1u);
    EXPECT_EQ(home->passagewayList[0].Find("z"), Value(4));
}

TEST(RecordReading, ColumnsOfScriptsFillTheFieldOfTheirName) {
    Table settings(tables::ConfigFactory);
    // Until the column is registered the row's 0.5 has no effect. Once it is, the value goes into
    // the existing field of the same name, with arg0 as the default (0.25) and the row's text
    // taking precedence (0.5).
    EXPECT_EQ(settings.Read<DefaultConfigCA>("默认设置", "<startAlpha>0.5</startAlpha>")->startAlpha, 0);
    settings.RegPropertyOutside("默认设置", "startAlpha", "Double", "", {.arg0 = "0.25"});
    EXPECT_EQ(settings.Read<DefaultConfigCA>("默认设置", "")->startAlpha, 0.25);
    EXPECT_EQ(settings.Read<DefaultConfigCA>("默认设置", "<startAlpha>0.5</startAlpha>")->startAlpha, 0.5);

    settings.RegModOutside("新设置");
    settings.RegPropertyOutside("新设置", "speed", "Int", "", {.arg0 = "7:0~9"});
    // A kind made at run time has no class of its own, so it is read as CABase and its column by
    // name. The default taken from "7:0~9" is 7.
    EXPECT_EQ(settings.Read<CABase>("新设置", "")->GetValue("speed"), Value(7));
}

TEST(RecordReading, TableErrorsNameTheirLocation) {
    const engine::HeadlessApp app;
    GameSetting::Instance().SetFactoryDataType("xml");
    Table buffs(tables::BuffFactory);
    // Gives back the logged text followed by "read" on success, or the message of the
    // FormatException. A null record returns the log alone.
    const auto read = [&](const std::string& rows) -> std::string {
        // Declared before the subscription, which writes to it and so has to end first.
        std::string said;
        const engine::LogSubscription heard = engine::Log::Subscribe([&](const auto& line) { said += line.text; });
        try {
            buffs.SetData(FactoryData::FromXml("<root>" + rows + "</root>", "Buffs.xml"));
            // Without this a record with the id 5 from an earlier case could be returned in place
            // of the new row.
            buffs.ClearCADicCache();
            return buffs.GetCA(5) == nullptr ? said : said + "read";
        } catch (const FormatException& error) {
            return error.Message();
        }
    };
    struct Case {
        const char* rows;
        const char* message;
    };
    // The messages grow with the nesting: table and row, then column, then the column inside a
    // list item. In the last case the duplicate is merely logged, so the text ends in "read".
    constexpr Case cases[] = {
        {"<a id='5' idCN='x'><mod>周期效果</mod><durationFrame>soon</durationFrame></a>",
         "BuffFactory row 5, durationFrame: expected a whole number from -2147483648 to 2147483647, got \"soon\""},
        {"<a id='5' idCN='x'><mod>周期效果</mod><dotEffectList><_item><buffId>x</buffId></_item></dotEffectList></a>",
         "BuffFactory row 5, dotEffectList, buffId: "},
        {"<a id='5' idCN='x'><mod>no such</mod></a>", "BuffFactory row 5: there is no kind \"no such\""},
        {"<a id='five' idCN='x'/>", "Buffs.xml: the row \"x\" has the id \"five\", which is not a number"},
        {"<a id='5' idCN='x'/><a id='5' idCN='y'><mod>周期效果</mod></a>",
         "Buffs.xml has two rows with the id 5; the later one is usedread"},
    };
    // Compares beginnings only, which lets a case leave out the rest of a message. The second read
    // runs just when the check fails.
    for (const Case& c : cases) EXPECT_TRUE(read(c.rows).starts_with(c.message)) << read(c.rows);
}

}  // namespace
}  // namespace rail
