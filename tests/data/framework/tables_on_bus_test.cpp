/*
 * Checks tables as they work together on the bus, where references lead from one factory to
 * another and Lua sees the same records. The fixture registers an item table and a view table;
 * tests add sound or config tables, or replace a factory, when they need to. From there they
 * follow references by id, provoke errors, and run scripts against the same bus. The final test
 * stands apart: it needs no bus and checks how id ranges map to factory names.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "data/framework/factory_setting.h"
#include "data/manager/battle_config.h"
#include "engine/lua/environment.h"
#include "records/battle_config_att_ctrl_fvo.h"
#include "records/item_view_ca.h"
#include "records/useable_item.h"
#include "records/useable_item_exchange_fvo.h"
#include "resources/loading/res_manager.h"
#include "resources/preload/preload_collector.h"
#include "tests/data/sample_tables.h"

namespace rail {
namespace {

// The soap refers to a view and has two exchange items, the second without an itemId. The rock has
// the view id -1. Many expectations below depend on these details.
class TablesOnBus : public testing::Test, protected SampleTables {
protected:
    TablesOnBus() {
        Register("ItemFactory", tables::ItemFactory,
                 "<a id='11400001' idCN='soap'><mod>可使用道具</mod><viewId>11500001</viewId><exchangeList>"
                 "<_item><itemId>11400002</itemId><num>3</num></_item><_item><num>4</num></_item></exchangeList></a>"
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
    // GetCA answers null when the record is of another class. RequireCA and the factory's typed
    // GetCA throw in that case, as the next test shows.
    EXPECT_EQ(soap->ca().viewId.GetCA<UseableItemCA>(), nullptr);
}

// The text needs to be only a part of the message, but the exception must be of the given type.
template <class Error, class Action>
void ExpectError(Action action, const char* text) {
    EXPECT_THAT(action, testing::ThrowsMessage<Error>(testing::HasSubstr(text)));
}

TEST_F(TablesOnBus, WrongRecordsAndIndicesThrowAndSayWhich) {
    FactoryBase& items = *CBus::Instance().GetFactory("ItemFactory");
    const auto& soap = items.GetCA<UseableItemCA>(11400001);
    EXPECT_EQ(soap.viewId.RequireCA<ItemViewCA>().iconUrl, "soap.png");
    EXPECT_EQ(soap.exchangeList[1].num, 4);

    ExpectError<InvalidCastException>([&] { items.GetCA<ItemViewCA>(11400001); },
                                      "ItemFactory row 11400001 is a rail::UseableItemCA, not a rail::ItemViewCA");
    ExpectError<InvalidCastException>([&] { soap.viewId.RequireCA<UseableItemCA>(); }, "ItemViewFactory row 11500001");
    // A default-constructed reference has the id -1, which RequireCA reports as a missing key,
    // together with the class that was wanted.
    ExpectError<MissingKeyException>([] { FactoryOrder().RequireCA<ItemViewCA>(); }, "rail::ItemViewCA, but the id -1");
    // Two items allow the indices 0 and 1, so 2 is the first that fails. An empty list already
    // refuses 0.
    ExpectError<OutOfRangeException>([&] { soap.exchangeList[2]; }, "no item 2 in a list of 2 UseableItemExchangeFVO");
    ExpectError<OutOfRangeException>([] { RecordList<UseableItemExchangeFVO>()[0]; }, "no item 0");
}

// Counts how often the table is really asked for a record, which shows whether a reference reuses
// what it found before.
class CountingFactory : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    using FactoryBase::GetCA;
    // Overriding this one overload would hide the others by name, which is why GetCA is also
    // brought in with a using declaration.
    CABase* GetCA(std::int32_t id, bool isRefresh) override {
        ++lookUps;
        return FactoryBase::GetCA(id, isRefresh);
    }
    int lookUps = 0;
};

TEST_F(TablesOnBus, AReferenceKeepsItsRecordUntilTheTableChanges) {
    FactoryOrder order(11400001);
    EXPECT_EQ(order.GetCA()->idCN, "soap");
    // The reference remembers its record, so assigning a new id has to make it look again;
    // otherwise it would still answer "soap".
    order.id = 11400002;
    EXPECT_EQ(order.GetCA()->idCN, "rock");

    // Registering under the same name replaces the factory. The reference held "rock" from the old
    // one and must notice, then ask the new factory once for three reads.
    auto& items = static_cast<CountingFactory&>(Register<CountingFactory>(
        "ItemFactory", tables::ItemFactory, "<a id='11400002' idCN='sand'><mod>基础道具</mod></a>"));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(order.GetCA()->idCN, "sand") << "of the factory that replaced the first";
    EXPECT_EQ(items.lookUps, 1);

    // The new row has another mod and therefore another class, so the old object can't be refilled
    // and the reference must move to the new one.
    items.ReplaceCA(11400002, XmlDocument("<a id='11400002' idCN='mud'><mod>可使用道具</mod></a>", "row").Root());
    EXPECT_EQ(order.GetCA()->idCN, "mud") << "a record of another class is another object";
    // Clearing the cache drops the replacement, and the record is made again from the table's own
    // row, "sand".
    items.ClearCADicCache();
    EXPECT_EQ(order.GetCA()->idCN, "sand");
}

TEST_F(TablesOnBus, ScriptsReadListsAndFollowReferences) {
    // Every snippet starts with the locals soap and list, so the cases contain just the expression
    // of interest.
    const auto run = [](const std::string& code) {
        return CBus::Instance().luaEnv().DoString(
            "local soap = Game.CBus.Instance:GetCA(11400001) local list = soap.exchangeList " + code);
    };
    // Lists count from 0 in scripts, as in C++. "22" is the length next to Count, and "0314" is
    // index 0 with num 3, then index 1 with num 4. The second item has no itemId, so its lookup
    // gives nil.
    const std::pair<const char*, const char*> cases[] = {
        {"return #list .. list.Count", "22"},
        {"return list[0].num .. list[1].num", "34"},
        {"local seen = '' for i, item in pairs(list) do seen = seen .. i .. item.num end return seen", "0314"},
        {"return list[0].itemId:GetCA().idCN", "rock"},
        {"return tostring(list[1].itemId:GetCA())", "nil"},
    };
    for (const auto& [code, expected] : cases) EXPECT_EQ(run(code).at(0).TextView(), expected) << code;
    // ipairs begins at 1 and goes on to 2, which is past the end of two items. It raises an error
    // there instead of stopping quietly, having skipped item 0.
    for (const char* code : {"return list[2]", "return list[-1]", "for _ in ipairs(list) do end"}) {
        ExpectError<ScriptException>([&] { run(code); }, "indices start at 0");
    }
    // A record is no list, so length, pairs and number indices fail on it, and scripts can't
    // assign to a slot of a list.
    for (const char* code : {"return #soap", "for _ in pairs(soap) do end", "return soap[0]", "list[0] = 1"}) {
        EXPECT_THROW(run(code), ScriptException) << code;
    }
}

TEST_F(TablesOnBus, WhatIsUsedAfterDestroyThrows) {
    FactoryBase& items = *CBus::Instance().GetFactory("ItemFactory");
    Product& soap = *items.Produce(11400001);
    soap.Destroy();
    ExpectError<NullReferenceException>([&] { soap.resManager(); }, "after its Destroy");

    const auto resources = Make<ResManager>();
    resources->Destroy();
    ExpectError<NullReferenceException>([&] { resources->InitParams(); }, "after its Destroy");
}

TEST_F(TablesOnBus, ABattleLoadsWhatItsRecordsNeedOnce) {
    // The first sound lists the second and also itself. Collecting must remember the ids it has
    // visited, or this cycle would never end.
    Register("SoundFactory", tables::SoundFactory,
             "<a id='30000001' idCN='any'><mod>随机音效</mod><list><_item><sound>30000002</sound></_item>"
             "<_item><sound>30000001</sound></_item></list></a>"
             "<a id='30000002' idCN='bell'><mod>基础音效</mod><resUrl>bell.ogg</resUrl></a>");
    PreloadCollector preload;
    // Adding 30000001 brings in 30000002 through its list, so asking for that one again returns
    // false, as does the id 0. An id with no record throws instead. One path remains for the whole
    // battle.
    EXPECT_TRUE(preload.AddId(FactoryOrder(30000001)));
    EXPECT_FALSE(preload.AddId(FactoryOrder(30000002))) << "asked by the record before";
    EXPECT_FALSE(preload.AddId(FactoryOrder(0)));
    preload.AddId(30000002);
    EXPECT_THROW(preload.AddId(30000009), MissingKeyException);
    std::string paths;
    for (const auto& order : preload.GetPrewarmResPathList()) paths += order->path.Str() + ";";
    EXPECT_EQ(paths, "bell.ogg;");
}

TEST_F(TablesOnBus, ScriptsReadWhatEditorsKnowOfAColumn) {
    const std::vector<Value> answers = CBus::Instance().luaEnv().DoString(
        "local items = Game.CBus.Instance:GetFactory('ItemFactory') "
        "local kind = items:GetMod(items.ModNames[2]) "
        "local list = kind:GetPrimaryPropertyVO('exchangeList') "
        "local copy = items:CloneCA('soap', true) "
        "return kind:GetPropertyKeyByDes('描述'), #list.childVODic, list.childVODic[1].pythonName, copy.idCN, "
        "Game.R.Dynamic.GetValue(copy, 'numRequired')");
    ASSERT_EQ(answers.size(), 5u);
    EXPECT_EQ(answers[0], Value("des"));
    EXPECT_EQ(answers[1].Integer(), 4) << "with the one that closes it";
    EXPECT_EQ(answers[2], Value("id"));
    // The clone gets its own name with a suffix, while its columns keep their values, such as
    // numRequired 1.
    EXPECT_EQ(answers[3], Value("soap_拷贝"));
    EXPECT_EQ(answers[4].Integer(), 1);
}

TEST_F(TablesOnBus, ScriptsMayReplaceARow) {
    // Taken before the script runs, because the point is that the same pointer shows the new
    // value. The replacing row keeps its mod, so the existing object is refilled; with another mod
    // a new object would take its place.
    const CABase* soap = CBus::Instance().GetCA(11400001);
    CBus::Instance().luaEnv().DoString(
        "Game.CBus.Instance:GetFactory('ItemFactory'):ReplaceCA(11400001, "
        "'<a id=\"11400001\" idCN=\"soap\"><mod>可使用道具</mod><numRequired>5</numRequired></a>')");
    EXPECT_EQ(static_cast<const UseableItemCA*>(soap)->numRequired, 5) << "for all who hold the record";
}

TEST_F(TablesOnBus, AttributesKeepWithinTheBattlesLimits) {
    Register("ConfigFactory", tables::ConfigFactory,
             "<a id='99900008' idCN='battle'><mod>战斗配置</mod><attCtrlList><_item><name>Cri</name>"
             "<isUseMax>True</isUseMax><numMax>5000</numMax></_item></attCtrlList></a>");
    auto& data = CBus::Instance().Get<DataManager>();
    // The limits come from the battle config, so a lookup gives null until that is assigned. An
    // unknown name such as Luck gives null afterwards too.
    EXPECT_EQ(data.GetAttCtrlFVO("Cri"), nullptr) << "not before the settings are there";
    data.battleConfig = CBus::Instance().GetFactory("ConfigFactory")->Produce<BattleConfig>(99900008);
    ASSERT_NE(data.GetAttCtrlFVO("Cri"), nullptr);
    EXPECT_EQ(data.GetAttCtrlFVO("Cri")->numMax, 5000);
    EXPECT_EQ(data.GetAttCtrlFVO("Luck"), nullptr);
    const Value rule = CBus::Instance()
                           .luaEnv()
                           .DoString("return Game.CBus.Instance:GetManager('DataManager'):GetAttCtrlFVO('Cri').numMax")
                           .at(0);
    EXPECT_EQ(rule.Integer(), 5000);
    // The script adds 9000 to Cri, and the limit of 5000 cuts it down when the value is read.
    const Value limited = CBus::Instance()
                              .luaEnv()
                              .DoString(
                                  "local table = Game.Property() table:AddAttributeBase(9000, 'Cri', 'Number', true) "
                                  "return table:GetValueSN('Cri')")
                              .at(0);
    EXPECT_EQ(limited.Integer(), 5000) << "also those that scripts make";
}

// The name depends on the id divided by 100000: 10099999 gives 100 and 10100000 gives 101. Ids
// with an unassigned prefix, here 0, a negative one and 107, return null, while 1000000000 throws.
TEST(FactorySetting, MapsIdPrefixesToFactories) {
    FactorySetting ids;
    EXPECT_EQ(ids.GetFactoryName(10099999), "UnitFactory");
    EXPECT_EQ(ids.GetFactoryName(10100000), "UnitActionFactory");
    EXPECT_EQ(ids.GetFactoryName(170100000), "BattleContextFactory");
    for (const int id : {99999, -5, 10700000}) EXPECT_EQ(ids.GetFactoryName(id), nullptr) << id;
    EXPECT_THROW(ids.GetFactoryName(1'000'000'000), MissingKeyException);
    EXPECT_EQ(ids.GetStartID("ConfigFactory"), 99900000);
    // An unregistered factory has the head -1, so its start id is -1 * 100000.
    EXPECT_EQ(ids.GetStartID("QuestFactory"), -100000);
    ids.RegFactoryIdOutside("QuestFactory", 1000);
    EXPECT_EQ(ids.GetIdHead("QuestFactory"), -1);
    // Registering 1000 left the head at -1, but 980 is accepted: 98000000 / 100000 = 980.
    ids.RegFactoryIdOutside("QuestFactory", 980);
    EXPECT_EQ(ids.GetFactoryName(98000000), "QuestFactory");
}

}  // namespace
}  // namespace rail
