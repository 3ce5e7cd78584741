#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "data/framework/describe_records.h"
#include "data/framework/factory_base.h"
#include "records/tables.h"

namespace rail {
namespace {

TEST(FactorySchema, KnowsEveryBuffKindAndColumn) {
    ClassRegistry::Get().Include(DescribeRecords);
    FactoryBase buffs(&tables::BuffFactory);
    buffs.SetUp();
    buffs.InitRegProperty();
    EXPECT_EQ(buffs.ModNames().size(), 300u);
    EXPECT_EQ(buffs.GetMod("伤害")->propertyList.size(), 1u);
    for (auto* p : buffs.GetMod("伤害")->propertyList) std::printf("%s ", p->name.CStr());
}

}  // namespace
}  // namespace rail
