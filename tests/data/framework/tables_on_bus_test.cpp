#include <gtest/gtest.h>

#include "data/framework/factory_setting.h"
#include "records/item_view_ca.h"
#include "records/useable_item.h"
#include "resources/preload/preload_collector.h"
#include "tests/data/sample_tables.h"

namespace rail {
namespace {

class TablesOnBus : public testing::Test, protected SampleTables {
protected:
    TablesOnBus() {
        Register("ItemFactory", tables::ItemFactory,
                 "<a id='11400001' idCN='soap'><mod>可使用道具</mod><viewId>11500001</viewId></a>"
                 "<a id='11400002' idCN='rock'><mod>基础道具</mod><viewId>-1</viewId></a>");
        Register("ItemViewFactory", tables::ItemViewFactory,
                 "<a id='11500001' idCN='V'><mod>基础道具视图</mod><iconUrl>soap.png</iconUrl></a>");
    }
};

TEST_F(TablesOnBus, AProductWithoutCodeKeepsItsRecord) {
    UseableItem* soap = CBus::Instance().GetFactory("ItemFactory")->Produce<UseableItem>(11400001);
    ASSERT_NE(soap, nullptr);
    EXPECT_EQ(soap->ca().numRequired, 1);
    ASSERT_NE(soap->ca().viewId.GetCA<ItemViewCA>(), nullptr) << "a reference finds its factory by the id";
    EXPECT_EQ(soap->ca().viewId.GetCA<ItemViewCA>()->iconUrl, "soap.png");
    EXPECT_EQ(soap->ca().viewId.GetCA<UseableItemCA>(), nullptr);
}

TEST_F(TablesOnBus, ABattleLoadsWhatItsRecordsNeedOnce) {
    Register("SoundFactory", tables::SoundFactory,
             "<a id='30000001' idCN='any'><mod>随机音效</mod><list><_item><sound>30000002</sound></_item>"
             "<_item><sound>30000001</sound></_item></list></a>"
             "<a id='30000002' idCN='bell'><mod>基础音效</mod><resUrl>bell.ogg</resUrl></a>");
    PreloadCollector preload;
    EXPECT_TRUE(preload.AddId(FactoryOrder(30000001)));
    EXPECT_FALSE(preload.AddId(FactoryOrder(30000002))) << "asked by the record before";
    EXPECT_FALSE(preload.AddId(FactoryOrder(0)));
    preload.AddId(30000002);
    EXPECT_THROW(preload.AddId(30000009), MissingKeyException);
    std::string paths;
    for (const auto& order : preload.GetPrewarmResPathList()) paths += order->path.Str() + ";";
    EXPECT_EQ(paths, "bell.ogg;");
}

TEST(FactorySetting, HeadsLeadToFactories) {
    FactorySetting ids;
    EXPECT_EQ(ids.GetFactoryName(10099999), "UnitFactory");
    EXPECT_EQ(ids.GetFactoryName(10100000), "UnitActionFactory");
    EXPECT_EQ(ids.GetFactoryName(170100000), "BattleContextFactory");
    EXPECT_EQ(ids.GetFactoryName(99999), nullptr);
    EXPECT_EQ(ids.GetStartID("ConfigFactory"), 99900000);
    EXPECT_EQ(ids.GetStartID("QuestFactory"), -100000);
    ids.RegFactoryIdOutside("QuestFactory", 1000);
    EXPECT_EQ(ids.GetIdHead("QuestFactory"), -1);
    ids.RegFactoryIdOutside("QuestFactory", 980);
    EXPECT_EQ(ids.GetFactoryName(98000000), "QuestFactory");
}

}  // namespace
}  // namespace rail
