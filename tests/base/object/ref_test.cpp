/*
 * Checks two kinds of link to an object: Ref, which doesn't keep it alive and turns null when its
 * life ends, and Shared, which frees it with the last owner. Using a Ref that has turned null
 * throws instead of touching the object.
 */
#include "base/object/ref.h"

#include <gtest/gtest.h>

#include <memory>
#include <unordered_map>

#include "base/error/exception.h"
#include "base/object/shared.h"

namespace rail {
namespace {

class Lamp : public Object {
public:
    // Ends the object's life for its links while the memory stays, so a test can tell this apart
    // from deletion.
    void SwitchOffForEver() { EndLife(); }
    int brightness = 7;
};

TEST(Ref, IsNullAfterTheObjectIsDestroyed) {
    auto lamp = std::make_unique<Lamp>();
    const Ref<Lamp> link(*lamp);
    const Ref<Object> asRoot = link;
    EXPECT_EQ(link->brightness, 7);

    lamp->SwitchOffForEver();
    EXPECT_FALSE(link);
    EXPECT_FALSE(asRoot);
    EXPECT_EQ(Ref<Lamp>(*lamp), nullptr) << "a link made after the end is none from the start";
    EXPECT_THROW(link->brightness++, NullReferenceException);

    lamp.reset();
    EXPECT_EQ(link, nullptr);
}

TEST(Ref, RemainsAValidKeyAfterExpiring) {
    auto first = std::make_unique<Lamp>();
    auto second = std::make_unique<Lamp>();
    std::unordered_map<Ref<Lamp>, int> byLamp{{*first, 1}, {*second, 2}};
    const Ref<Lamp> firstKey(*first);
    first.reset();
    auto third = std::make_unique<Lamp>();  // may reuse the first one's address
    // An expired link must hash and compare as it did before, or its entry would be lost. The
    // third lamp must not match it even at the same address, so the address alone can't be the
    // identity.
    EXPECT_EQ(byLamp.at(firstKey), 1);
    EXPECT_FALSE(byLamp.contains(*third));
}

TEST(Shared, FreesWithTheLastOwner) {
    Shared<Lamp> owner = MakeShared<Lamp>();
    const Ref<Lamp> link(*owner);
    {
        const Shared<Object> another = owner;
        // From here the link typed as the base class is the only owner, and it keeps the lamp
        // alive until the block ends.
        owner = nullptr;
        EXPECT_TRUE(link);
    }
    EXPECT_FALSE(link);
}

}  // namespace
}  // namespace rail
