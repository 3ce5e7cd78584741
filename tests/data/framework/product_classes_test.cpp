/*
 * Reads a nearly empty record for the kinds of all described tables and makes a product from it,
 * to show that each named product class exists and accepts the record class of its kind.
 */
#include <gtest/gtest.h>

#include "data/framework/record_rows.h"
#include "engine/testing/headless_app.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

TEST(ProductClasses, EveryKindHasOneThatReadsItsRecords) {
    const engine::HeadlessApp app;
    const XmlDocument row("<item id='1' idCN='empty'/>", "row");
    for (const DescriptionRows* description : AllDescriptions()) {
        for (const TableRows* rows : description->tables) {
            Table table(*rows);
            for (const KindRow& kind : rows->kinds) {
                if (kind.product == nullptr) continue;
                const std::unique_ptr<CABase> record = table.Deserialize(row.Root(), *table.GetMod(kind.name));
                // The row has no kind of its own, so it is set by hand before the product is made.
                record->mod = kind.name;
                EXPECT_NO_THROW(FactoryBase::MakeProduct(*record)) << rows->factory << " " << kind.name;
            }
        }
    }
}

}  // namespace
}  // namespace rail
