/*
 * Checks the weighted draw of serving points with a fixed random seed, so that the counts repeat
 * from run to run. Each draw looks up a court's config and calls the method by name through its
 * class description, which therefore has to be registered first.
 */
#include <gtest/gtest.h>

#include <map>

#include "base/registry/class_registry.h"
#include "engine/math/random.h"
#include "minigames/describe.h"
#include "records/volley_serve_pos_fvo.h"
#include "tests/data/sample_tables.h"

namespace rail {
namespace {

TEST(Volleyball, ServingPointsAreDrawnByWeight) {
    const SampleTables game;
    FactoryBase& configs = SampleTables::Register("ConfigFactory", tables::ConfigFactory, R"(
        <a id='99900067' idCN='court'><mod>排球配置</mod><servePosData>
            <_item><weight>10</weight></_item><_item><weight>0</weight></_item><_item><weight>30</weight></_item>
        </servePosData></a>
        <a id='99900068' idCN='empty'><mod>排球配置</mod></a>)");
    ClassRegistry::Get().Include(DescribeMinigames);
    // As scripts call it.
    const auto draw = [&](std::int32_t court) {
        CABase* config = configs.GetCA(court);
        return config->GetClass().Call(config, "GetRandomServePos", {});
    };
    engine::Random::Seed(1);
    std::map<int, int> drawsByWeight;
    for (int i = 0; i < 4000; ++i) ++drawsByWeight[Convert<VolleyServePosFVO*>::Unbox(draw(99900067))->weight];
    EXPECT_EQ(drawsByWeight[0], 0);
    // The weights add up to 10 + 0 + 30 = 40, so weight 10 is due 4000 * 10 / 40 = 1000 draws.
    EXPECT_NEAR(drawsByWeight[10], 1000, 100);
    // This court has no serving points at all, and the draw gives null instead of failing.
    EXPECT_TRUE(draw(99900068).IsNull());
}

}  // namespace
}  // namespace rail
