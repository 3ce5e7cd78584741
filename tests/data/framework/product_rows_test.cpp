/*
 * Checks the classes that AddProducts describes from a plain list of product types. The product
 * classes are declared while their record classes are still incomplete; the records are included
 * only before AddProducts needs them. Produce then builds a factory with one kind that joins a
 * product class to a record class, and the tests look at the product or at the error for a pair
 * that doesn't fit.
 */
#include "data/framework/product_rows.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/testing/headless_app.h"

namespace rail {

class BuffBaseCA;
class BuffSustainCA;
class BuffShieldCA;
class BuffSoundCA;

namespace {

// Their record classes are still incomplete here.
class RowBuff : public ProductOf<BuffBaseCA> {
public:
    virtual void Start() = 0;
};
class RowSustain : public ProductOf<BuffSustainCA, RowBuff> {
public:
    void Start() override {}
};
class RowShield : public ProductOf<BuffShieldCA, RowSustain> {};
class RowPlainShield : public RowShield {};
class RowLastingSound : public ProductOf<BuffSoundCA, RowSustain> {};  // its record doesn't derive from its base's
// Not in the list below, so that RowOrphan has a base the registry doesn't know.
class RowHiddenBase : public Product {};
class RowOrphan : public RowHiddenBase {};

}  // namespace
}  // namespace rail

#include "records/buff_shield_ca.h"
#include "records/buff_sound_ca.h"

namespace rail {
namespace {

void DescribeRowBuffs(ClassRegistry& classes) {
    // Bases stand before the classes derived from them, as AddProducts requires.
    AddProducts<RowBuff, RowSustain, RowShield, RowPlainShield, RowLastingSound>(classes);
}

class ProductRowsTest : public testing::Test {
protected:
    ProductRowsTest() {
        ClassRegistry::Get().Include(DescribeRowBuffs);
        GameSetting::Instance().SetFactoryDataType("xml");
    }
    ~ProductRowsTest() override { CBus::Instance().Destroy(); }

    // Starts over with a new bus on each call, so a product from an earlier call must not be used
    // afterwards. The kind comes first, then its columns, then the row, and InitParams last.
    static Product* Produce(const char* productClass, const RecordClass& recordClass) {
        CBus::Instance().Destroy();
        CBus::Instance().RegFactory("RowFactory", Make<FactoryBase>());
        FactoryBase& factory = *CBus::Instance().GetFactory("RowFactory");
        factory.RegMod("kind", productClass, recordClass);
        factory.RegProperties();
        factory.SetData(FactoryData::FromXml("<root><a id='1' idCN='P'><mod>kind</mod></a></root>", "rows"));
        CBus::Instance().InitParams();
        return factory.CreateClass(1);
    }

    engine::HeadlessApp app;
};

TEST_F(ProductRowsTest, ARowGivesTheClassItsNameAndBase) {
    auto* shield = dynamic_cast<RowPlainShield*>(Produce("RowPlainShield", BuffShieldCA::recordClass));
    ASSERT_NE(shield, nullptr);
    // The row sets no hitEffect, so the reference has its default id -1. That it can be read at
    // all shows that ca() has the record type named by the base RowShield.
    EXPECT_EQ(shield->ca().hitEffect.id, -1);
    // Two steps up: RowPlainShield, RowShield, RowSustain.
    EXPECT_EQ(shield->GetClass().Base()->Base()->Name(), "RowSustain");
    EXPECT_NE(shield->GetClass().FindField("uniqueId"), nullptr);
    EXPECT_NE(Produce("RowSustain", BuffShieldCA::recordClass), nullptr) << "a record of a derived class fits";
}

TEST_F(ProductRowsTest, ARecordClassThatDoesNotFitIsAnErrorThatNamesBoth) {
    // The record class may be the one a product reads or one derived from it. A base class in its
    // place fails, as in the first case. In the last case the record fits RowLastingSound itself
    // but not its base RowSustain, so the message names the base's record.
    const struct {
        const char* product;
        const RecordClass& record;
        const char* message;
    } cases[] = {
        {"RowShield", BuffSustainCA::recordClass,
         "RowShield reads a rail::BuffShieldCA, but the kind kind has a rail::BuffSustainCA"},
        {"RowPlainShield", BuffSoundCA::recordClass, "RowPlainShield reads a rail::BuffShieldCA"},
        {"RowLastingSound", BuffSoundCA::recordClass, "RowLastingSound reads a rail::BuffSustainCA"},
    };
    for (const auto& c : cases) {
        EXPECT_THAT([&] { Produce(c.product, c.record); },
                    testing::ThrowsMessage<InvalidOperationException>(testing::HasSubstr(c.message)));
    }
}

TEST_F(ProductRowsTest, ABaseMustBeDescribedFirst) {
    EXPECT_THAT([] { AddProducts<RowOrphan>(ClassRegistry::Get()); },
                testing::ThrowsMessage<InvalidOperationException>(testing::HasSubstr("RowHiddenBase")));
}

}  // namespace
}  // namespace rail
