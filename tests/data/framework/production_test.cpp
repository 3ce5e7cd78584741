/*
 * Follows products through their life in a factory: made from a record, recycled, returned to a
 * pool at the end of the step, then set up again or destroyed. The fixture gives each test a new
 * bus with a lamp factory, whose small pool limits are easy to exceed. Step runs one fixed step,
 * in which recycled products go back to the factory. Scene changes are played by Clear followed by
 * InitParams; destroyed products stay readable until the latter.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/bytes/deflate.h"
#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/settings/game_setting.h"
#include "data/describe_data.h"
#include "data/framework/factory_base.h"
#include "data/framework/product_use.h"
#include "engine/testing/headless_app.h"
#include "framework/errors/utils_error_report.h"
#include "framework/io/utils_base64.h"

namespace rail {
namespace {

// Counts how often it is set up and how often lamps end. The count of uses isn't reset, so a
// reused lamp shows 2.
class Lamp : public Product {
public:
    void InitParams() override {
        Product::InitParams();
        ++uses;
    }
    void Destroy() override {
        Product::Destroy();
        isDestroyed = true;
        ++ends;
        // The hook is cleared before it is called, since it may end more lamps, which would
        // otherwise call it again.
        if (atNextEnd) std::exchange(atNextEnd, nullptr)();
    }
    int uses = 0;
    bool isDestroyed = false;
    static inline int ends = 0;
    static inline void (*atNextEnd)() = nullptr;
};

// Fails after joining the steps, and produces another one like itself while it is set up again.
class BadLamp : public Product {
public:
    void InitParams() override {
        Product::InitParams();
        OEF::Instance().AddCantPauseLink(*this, {"Flicker", [] { ++steps; }});
        if (isFailing) throw Exception("no bulb");
        // The flag is cleared first, or the twin would produce a twin of its own, and so on.
        if (std::exchange(needsTwin, false)) twin = ca().factory->Produce(ca().id);
    }
    static inline bool isFailing = false, needsTwin = false;
    static inline int steps = 0;
    static inline Product* twin = nullptr;
};

class Wick : public Lamp {
public:
    bool IsPart() const override { return true; }
};

class LampFactory : public FactoryBase {
public:
    void Init() override {
        FactoryBase::Init();
        // At most two pooled products for each record and three in all.
        _memoryPoolCapacityEach = 2;
        _memoryPoolCapacityTotal = 3;
        nameCN = "灯";
    }
    void DisablePool() { _memoryPoolCapacityTotal = 0; }
};

void DescribeLamps(ClassRegistry& classes) {
    classes.Add<Lamp, Product>("Test.Lamp");
    classes.Add<Wick, Lamp>("Test.Wick");
    classes.Add<BadLamp, Product>("Test.BadLamp");
}

class ProductionTest : public testing::Test {
protected:
    ProductionTest() {
        ClassRegistry::Get().Include(DescribeLamps);
        GameSetting::Instance().SetFactoryDataType("xml");
        CBus::Instance().RegFactory("LampFactory", Make<LampFactory>());
        factory().RegMod("lamp", "Test.Lamp", CABase::recordClass);
        factory().RegMod("wick", "Test.Wick", CABase::recordClass);
        factory().RegMod("bad", "Test.BadLamp", CABase::recordClass);
        // Test.Torch isn't described above, and the next kind has no product class at all: two
        // different errors for the tests below.
        factory().RegMod("torch", "Test.Torch", CABase::recordClass);
        factory().RegMod("smoke", nullptr, CABase::recordClass);
        factory().RegProperties();
        // Row 4 names the kind "candle", which isn't registered. The error tests need it, so
        // reading the rows must not fail on it.
        factory().SetData(FactoryData::FromXml(
            "<root><a id='1' idCN='P'><mod>lamp</mod></a><a id='2' idCN='Q'><mod>lamp</mod></a>"
            "<a id='3' idCN='R'><mod>lamp</mod></a><a id='4' idCN='S'><mod>candle</mod></a>"
            "<a id='5' idCN='T'><mod>bad</mod></a><a id='6' idCN='U'><mod>wick</mod></a>"
            "<a id='7' idCN='V'><mod>torch</mod></a><a id='8' idCN='W'><mod>smoke</mod></a></root>",
            "lamps"));
        CBus::Instance().InitParams();
    }
    // The bus outlives the test, so it is emptied for the next one to register its factory again.
    ~ProductionTest() override { CBus::Instance().Destroy(); }

    static LampFactory& factory() { return static_cast<LampFactory&>(*CBus::Instance().GetFactory("LampFactory")); }
    static Lamp& Produce(int id) { return *factory().Produce<Lamp>(id); }
    static void Step() { OEF::Instance().FixedUpdate(); }

    engine::HeadlessApp app;
};

TEST_F(ProductionTest, ARecycledProductIsReusedFromTheNextStep) {
    Lamp& lamp = Produce(1);
    const String firstId = lamp.uniqueId();
    lamp.Recycle();
    // A second call has to be harmless, or the same lamp could be handed out twice.
    lamp.Recycle();
    EXPECT_NE(&Produce(1), &lamp) << "others may still look at it in this step";
    Step();
    Lamp& again = Produce(1);
    EXPECT_EQ(&again, &lamp);
    EXPECT_EQ(again.uses, 2);
    EXPECT_FALSE(again.isRecycled);
    EXPECT_FALSE(again.uniqueId() == firstId);
    EXPECT_EQ(again.uniqueId(), "110");
}

TEST_F(ProductionTest, PoolsKeepWithinTheirLimits) {
    std::vector<Lamp*> lamps;
    const auto returnOne = [&](int id) {
        Lamp& lamp = Produce(id);
        lamps.push_back(&lamp);
    };
    // lamps[0] to lamps[2] belong to record 1, lamps[3] and lamps[4] to record 2.
    for (const int id : {1, 1, 1, 2, 2}) returnOne(id);
    // Goes straight to the factory, so the lamps are returned at once and not at the end of a
    // step.
    for (Lamp* lamp : lamps) factory().Recycle(*lamp);
    EXPECT_TRUE(lamps[2]->isDestroyed) << "the third of one record";
    // A lamp of a third record still finds a place: lamps[1] and lamps[4], the last ones returned
    // for their records, give way, and lamps[0] stays.
    factory().Recycle(Produce(3));
    EXPECT_FALSE(lamps[0]->isDestroyed);
    EXPECT_TRUE(lamps[1]->isDestroyed) << "the last of each pool makes room";
    EXPECT_TRUE(lamps[4]->isDestroyed);
}

TEST_F(ProductionTest, ASceneChangeRecyclesAllProductsButLeavesThemReadable) {
    Lamp& lamp = Produce(1);
    const Ref<Lamp> link(lamp);
    CBus::Instance().Clear();
    EXPECT_TRUE(lamp.isDestroyed);
    EXPECT_EQ(link->ca().idCN, "P");
    // The next scene lets go of the old products, so the link is empty from here on and the lamp
    // must not be read any more.
    CBus::Instance().InitParams();
    EXPECT_FALSE(link);
    EXPECT_EQ(OEF::Instance().debuggingObject, nullptr) << "an error report would still look at it";
}

TEST_F(ProductionTest, ASceneChangeLeavesNoRecycledProductForTheNextPools) {
    Produce(1).Recycle();  // returns to its factory at the end of the step
    CBus::Instance().Clear();
    CBus::Instance().InitParams();
    // A lamp still waiting from the old scene would be put into the new pool in this step.
    Step();
    EXPECT_EQ(factory().ProductCount(), 0u);
}

TEST_F(ProductionTest, WhatAScriptMakesForTheNextSceneIsKept) {
    // Between Clear and InitParams the old scene is over, so what is made here belongs to the next
    // one.
    CBus::Instance().Clear();
    const Lamp& lamp = Produce(1);
    CBus::Instance().InitParams();
    EXPECT_FALSE(lamp.isRecycled);
}

TEST_F(ProductionTest, ProductsEndOnceThoughOneOfThemEndsTheSceneOrTheGame) {
    constexpr std::pair<void (*)(), int> cases[] = {
        {[] { OEF::Instance().Clear(); }, 4},  // as a fatal error does; the pool takes two of the six
        {[] { CBus::Instance().Clear(); }, 6},
    };
    for (const auto& [end, ends] : cases) {
        // Empties the pool of the round before, so that both rounds start alike. The counter is
        // reset only afterwards, as lamps that end here must not count.
        factory().ClearMemoryPool();
        // Recycled lamps return only in the step, so these are six different ones.
        for (int i = 0; i < 6; ++i) Produce(1).Recycle();
        Lamp::ends = 0;
        Lamp::atNextEnd = end;
        // The first lamp to end runs the hook in the middle of returning the others. Each lamp
        // still has to end just once: six less the two pooled are 4, and with the whole scene
        // cleared all 6 end.
        Step();
        EXPECT_EQ(Lamp::ends, ends);
    }
    CBus::Instance().InitParams();
}

TEST_F(ProductionTest, ADestroyedProductIsReadableWhateverScriptsCallDuringTheScene) {
    const Ref<Product> lamp(Produce(1));
    lamp->Recycle();
    Step();
    factory().ClearMemoryPool();
    // Without a Clear before it this is no scene change, so the destroyed lamp has to stay
    // readable.
    CBus::Instance().InitParams();
    EXPECT_TRUE(lamp);
}

TEST_F(ProductionTest, ALongBattleKeepsLittleMemory) {
    for (int i = 0; i < 10'000; ++i) {
        Produce(1 + i % 3).Recycle();
        Step();
    }
    // The three the pool may hold and one more, however many rounds were run.
    EXPECT_LE(factory().ProductCount(), 4u);

    ProductUse<Lamp> first;
    for (int wave = 0; wave < 100; ++wave) {  // more at once than the pool takes
        std::vector<Lamp*> lamps;
        for (int i = 0; i < 10; ++i) lamps.push_back(&Produce(1));
        // Remembers this use of the lamp, not just its memory, and so can tell when the memory has
        // gone to another lamp.
        if (wave == 0) first = lamps.front();
        for (Lamp* lamp : lamps) {
            EXPECT_FALSE(lamp->isRecycled);
            lamp->Recycle();
        }
        Step();
    }
    // Ten in use at once and the four from before. Each wave destroys eight lamps the pool can't
    // take, and the next wave uses their memory.
    EXPECT_LE(factory().ProductCount(), 14u);
    EXPECT_EQ(first.Readable(), nullptr) << "its memory serves another one";

    // Once the memory of destroyed lamps is freed, ten new lamps get two from the pool and eight
    // from new memory.
    factory().FreeDestroyedProducts();
    const std::size_t kept = factory().ProductCount();
    for (int i = 0; i < 10; ++i) Produce(1);  // the pool has two
    EXPECT_EQ(factory().ProductCount(), kept + 8) << "freed memory can't serve another one";
}

TEST_F(ProductionTest, AReplacedRecordLastsAsLongAsItsProducts) {
    Lamp& lamp = Produce(1);
    for (int i = 0; i < 3; ++i) {
        // Dropping the cache makes GetCA read the row into a new record, which replaces the one
        // before.
        factory().ClearCADicCache();
        factory().GetCA(1);
    }
    factory().FreeDestroyedProducts();
    // Four records were made. The two in between have no products and are freed; the lamp's own
    // and the current one remain.
    EXPECT_EQ(factory().RecordCount(), 2u);
    EXPECT_EQ(lamp.ca().idCN, "P");
    CBus::Instance().Clear();
    CBus::Instance().InitParams();
    EXPECT_EQ(factory().RecordCount(), 1u);
}

TEST_F(ProductionTest, WithoutAPoolOnlyTheMemoryOfPartsIsReused) {
    factory().DisablePool();
    for (int i = 0; i < 100; ++i) {
        // Record 6 is a Wick, whose IsPart returns true. Its memory is taken again even without a
        // pool, so a hundred rounds leave one product.
        Produce(6).Recycle();
        Step();
    }
    EXPECT_EQ(factory().ProductCount(), 1u);
    Lamp& lamp = Produce(1);
    lamp.Recycle();
    Step();
    EXPECT_NE(&Produce(1), &lamp);
}

TEST_F(ProductionTest, AProductThatFailsItsSetUpIsDropped) {
    // The first round fails on a new product, the second on one taken from the pool.
    for (const bool isReused : {false, true}) {
        if (isReused) {
            factory().Produce(5)->Recycle();
            Step();
        }
        BadLamp::isFailing = true;
        EXPECT_THROW(factory().Produce(5), Exception);
        BadLamp::isFailing = false;
        BadLamp::steps = 0;
        Step();
        // The product had joined the fixed steps before it threw, so it has to be taken out of
        // them again.
        EXPECT_EQ(BadLamp::steps, 0);
    }
    CBus::Instance().Clear();
    CBus::Instance().InitParams();
    EXPECT_EQ(factory().ProductCount(), 0u);
}

TEST_F(ProductionTest, AReusedProductMayProduceItsLike) {
    factory().Produce(5)->Recycle();
    Step();
    BadLamp::needsTwin = true;
    // The outer product has to leave the pool before its set-up, or the twin would be the same
    // object. EXPECT_NE takes its operands by reference, so it sees the twin that Produce has just
    // set.
    EXPECT_NE(factory().Produce(5), BadLamp::twin);
}

TEST_F(ProductionTest, ProductsDescribeThemselves) {
    Step();
    Produce(2);
    Lamp& lamp = Produce(1);
    EXPECT_EQ(lamp.ToString(), "[P(1)]1_1（Test.Lamp）");
    EXPECT_EQ(lamp.GetDebugInfo(), "[P(1)]@1#1");
    EXPECT_THROW(lamp.OnApply({}, {}, {}, {}, {}), Exception) << "of no use to what isn't applied";
}

TEST_F(ProductionTest, ErrorsNameWhatCouldNotBeProduced) {
    EXPECT_THROW(Produce(9), MissingKeyException);
    // In order: a kind that isn't registered, a product class that isn't described, and a kind
    // without a product class.
    constexpr std::pair<int, const char*> cases[] = {
        {4, "灯工厂(LampFactory)尝试注册空产品！这通常是XML或BIN老旧导致"},
        {7, "[V(7)]: the kind torch can't make a Test.Torch. Does an AddProducts list name it?"},
        {8, "[W(8)]: the kind smoke has no products"},
    };
    for (const auto& [id, message] : cases) {
        EXPECT_THAT([&] { Produce(id); }, testing::ThrowsMessage<Exception>(message));
    }
}

TEST_F(ProductionTest, AFailureIsReportedWithItsFactory) {
    // Reports are shared by the whole program, so one from an earlier test could be found instead.
    UtilsErrorReport::ClearErrors();
    EXPECT_THROW(Produce(4), Exception);
    const OrivErrorReport* report = UtilsErrorReport::PeekError();
    ASSERT_NE(report, nullptr);
    EXPECT_EQ(report->desc,
              "当前错误ID:4, 当前错误工厂:灯(LampFactory)\n"
              "灯工厂(LampFactory)尝试注册空产品！这通常是XML或BIN老旧导致");
    EXPECT_FALSE(report->detail.IsNullOrEmpty()) << "where it was thrown";
    EXPECT_EQ(report->type, engine::LogLevel::Exception);
    EXPECT_EQ(report->kind, OrivErrorReport::ErrorKind::Client);
    EXPECT_TRUE(report->QrTex());
    // The QR code holds the report's text, deflated without a header and then written as Base64,
    // so undoing both gives the text back.
    EXPECT_EQ(Inflate(UtilsBase64::Decode(report->QrCode()), DeflateForm::Raw), report->ToString());
    UtilsErrorReport::ClearErrors();
}

}  // namespace
}  // namespace rail
