/*
 * Puts objects of known depth and age into layers and checks the sort orders they are given.
 * Numbers count up from a start for each layer: 0 for UI, 1000 for Ground, 2000 for Battle and
 * 3000 for Top. Within a layer greater depth comes first, and at equal depth the product made
 * earlier. Sorting is triggered by a fixed update or by calling Update directly.
 */
#include "resources/scenes/layer_manager.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "data/framework/product.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

using OrderType = Enum_Effect::Enum_OrderType;

class Thing : public ISetSortOrder {
public:
    explicit Thing(float givenDepth = 0) : depth(givenDepth) {}
    virtual ~Thing() = default;
    void SetSortOrder(std::int32_t given) override { order = given; }
    float GetPositionZ() const override { return depth; }

    float depth;
    // No layer hands out -1, so it marks an object that wasn't numbered.
    std::int32_t order = -1;
};

// Adds the age by which products at one depth are sorted: first the frame, then the index within
// the frame.
class Made : public Product, public Thing {
public:
    Made(std::int32_t frame, std::int32_t index, float givenDepth = 0) : Thing(givenDepth) {
        produceFrame = frame;
        produceIndex = index;
    }
};

class LayerManagerTest : public testing::Test {
protected:
    LayerManagerTest() {
        CBus::Instance().RegManager(Make<LayerManager>());
        layers.InitParams();
    }
    ~LayerManagerTest() override { CBus::Instance().Destroy(); }

    engine::HeadlessApp app;
    LayerManager& layers = (CBus::Instance().RegManager(Make<LayerManager>()), CBus::Instance().Get<LayerManager>());
};

// Depths 5, 3 and 1 in Battle become 2000, 2001 and 2002. Changing a depth alone doesn't sort that
// layer again, but removing an object does, and then the new depth 9 puts the near one first.
TEST_F(LayerManagerTest, FartherThingsAreDrawnFirstInEachLayer) {
    Thing near(1), far(5), middle(3), ground(0), widget(0);
    for (Thing* thing : {&near, &far, &middle}) layers.Add(*thing, OrderType::Battle);
    layers.Add(ground, OrderType::Ground);
    layers.Add(widget, OrderType::UI);
    OEF::Instance().FixedUpdate();
    EXPECT_EQ((std::vector{far.order, middle.order, near.order, ground.order, widget.order}),
              (std::vector{2000, 2001, 2002, 1000, 0}));

    near.depth = 9;
    widget.order = -1;
    OEF::Instance().FixedUpdate();
    EXPECT_EQ(near.order, 2002) << "a layer is sorted when something came or went";
    EXPECT_EQ(widget.order, 0) << "but widgets each time";
    layers.Remove(far, OrderType::Battle);
    OEF::Instance().FixedUpdate();
    EXPECT_EQ(near.order, 2000);
}

// The list holds five entries. The one from frame 10 takes 3000 and then 3001, which overwrites
// it; those from frame 12 follow by index 0, 4 and 7.
TEST_F(LayerManagerTest, AtOneDepthTheOlderProductIsDrawnFirst) {
    Made late(12, 0), early(10, 9), second(12, 7), first(12, 4);
    for (Made* made : {&late, &second, &first, &early}) layers.Add(*made, OrderType::Top);
    layers.Add(early, OrderType::Top);
    layers.Update();
    EXPECT_EQ((std::vector{late.order, first.order, second.order}), (std::vector{3002, 3003, 3004}));
    EXPECT_EQ(early.order, 3001) << "added twice, so the later one counts";
}

// Non-products compare equal to everything at their depth, and so do objects without a valid depth.
TEST_F(LayerManagerTest, AnInconsistentOrderStillNumbersEveryObject) {
    // The fixed seed gives the same objects in every run.
    std::mt19937 random(3);
    std::vector<std::unique_ptr<Thing>> things;
    for (int i = 0; i < 500; ++i) {
        const float depth =
            random() % 5 == 0 ? std::numeric_limits<float>::quiet_NaN() : static_cast<float>(random() % 4);
        if (random() % 2 == 0) {
            things.push_back(std::make_unique<Thing>(depth));
        } else {
            things.push_back(std::make_unique<Made>(random() % 9, random() % 9, depth));
        }
        layers.Add(*things.back(), OrderType::Battle);
    }
    layers.Update();
    std::vector<bool> taken(things.size());
    // An order below 2000 wraps to a huge index and one above 2499 is too large, so at() throws
    // for both. 500 marked places then mean that no number was given twice.
    for (const auto& thing : things) taken.at(static_cast<std::size_t>(thing->order - 2000)) = true;
    EXPECT_EQ(std::ranges::count(taken, true), 500);
}

}  // namespace
}  // namespace rail
