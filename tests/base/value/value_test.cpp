#include "base/value/value.h"

#include <gtest/gtest.h>

#include <memory>

#include "base/error/exception.h"
#include "base/value/conversion.h"

namespace rail {
namespace {

class Thing : public Object {};

TEST(Value, TellsSeparateBoxingsApart) {
    const Value one = 1;
    const Value copy = one;
    const Value another = 1;
    EXPECT_TRUE(one.IsSameAs(copy));
    EXPECT_FALSE(one.IsSameAs(another));
    EXPECT_EQ(one, another);
    EXPECT_FALSE(one == Value(1u)) << "an unsigned 1 is another kind";

    const String text = "coal";
    EXPECT_TRUE(Value(text).IsSameAs(Value(text)));
    EXPECT_FALSE(Value(text).IsSameAs(Value("coal")));
}

TEST(Value, KeepsCountedObjectsAndLinksToOthers) {
    Shared<Thing> counted = MakeShared<Thing>();
    const Value kept = counted;
    counted = nullptr;
    EXPECT_EQ(kept.Kind(), ValueKind::Object);

    auto owned = std::make_unique<Thing>();
    const Value linked = owned.get();
    EXPECT_EQ(linked.GetObject(), owned.get());
    owned.reset();
    EXPECT_TRUE(linked.IsNull());
    EXPECT_EQ(linked, Value());
}

TEST(Conversion, RoundsAsAskedAndRefusesWhatDoesNotFit) {
    struct Case {
        double from;
        int truncated, bound;
    };
    constexpr Case cases[] = {
        {.from = 2.5, .truncated = 2, .bound = 2},
        {.from = 3.5, .truncated = 3, .bound = 4},
        {.from = -2.5, .truncated = -2, .bound = -2},
        {.from = -0.9, .truncated = 0, .bound = -1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.from);
        EXPECT_EQ(ToNumber<int>(c.from, Rounding::Truncate), c.truncated);
        EXPECT_EQ(ToNumber<int>(c.from), c.bound);
    }
    EXPECT_THROW(ToNumber<std::int8_t>(128), OverflowException);
    EXPECT_THROW(ToNumber<std::uint32_t>(-1), OverflowException);
    EXPECT_THROW(ToNumber<std::int64_t>(0x1p63), OverflowException);
    EXPECT_EQ(ToNumber<std::uint64_t>(~std::uint64_t{0}), ~std::uint64_t{0});
    EXPECT_THROW(ToNumber<int>("5"), InvalidCastException);
}

}  // namespace
}  // namespace rail
