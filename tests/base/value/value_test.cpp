/*
 * Checks Value, which holds a number, text or object, and the conversions out of it. Identity and
 * equality are separate: copies of a Value share one identity, while equal numbers boxed twice
 * don't. Objects made by MakeShared are owned and counted; others are only linked, and the Value
 * turns to null when they end. ToNumber refuses text, whereas ConvertTo also takes text, null and
 * undefined.
 */
#include "base/value/value.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <thread>
#include <vector>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/registry/convert.h"
#include "base/registry/value_class.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"

namespace rail {
namespace {

class Thing : public Object {};

TEST(Value, SeparatelyBoxedNumbersAreNotIdentical) {
    const Value one = 1;
    const Value copy = one;
    const Value another = 1;
    EXPECT_TRUE(one.IsSameAs(copy));
    EXPECT_FALSE(one.IsSameAs(another));
    EXPECT_EQ(one, another);
    EXPECT_FALSE(one == Value(1u)) << "an unsigned 1 is another kind";

    const String text = "coal";
    // Both Values wrap the same String and so share its identity; the literal makes a new String
    // with equal text.
    EXPECT_TRUE(Value(text).IsSameAs(Value(text)));
    EXPECT_FALSE(Value(text).IsSameAs(Value("coal")));
}

TEST(Value, HoldsCountedObjectsStronglyAndOthersWeakly) {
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

class SelfAware : public Object {
public:
    // Runs before the first Shared to this object exists. The Value must not own the object, or it
    // could never end, yet it must later count as identical to Values made from the Shared.
    Value self = this;
};

TEST(Value, MadeInAConstructorHasTheIdentityOfLaterOnes) {
    auto object = MakeShared<SelfAware>();
    const Value early = object->self;
    Value later = object;
    EXPECT_TRUE(early.IsSameAs(later) && later.IsSameAs(early));
    EXPECT_FALSE(early.IsSameAs(Value(MakeShared<SelfAware>())));
    const std::size_t hash = later.IdentityHash();
    EXPECT_EQ(early.IdentityHash(), hash);

    later = {};
    object = nullptr;
    EXPECT_TRUE(early.IsNull()) << "an object doesn't keep itself alive";
    EXPECT_EQ(early.IdentityHash(), hash);
}

TEST(Value, AssignmentsKeepTheOwnerCountExact) {
    Value a = MakeShared<Thing>(), b = MakeShared<Thing>();
    const Ref<Object> first(a.GetObject()), second(b.GetObject());
    // spare and b end up with the first object and a with the second, hence the counts 2 and 1.
    // Assigning b to itself must not let go of the object in between. The Refs watch without
    // counting as owners.
    Value spare = a;
    a = b;
    b = spare;
    b = *&b;
    EXPECT_EQ(first->OwnerCount(), 2u);
    EXPECT_EQ(second->OwnerCount(), 1u);

    Value::Serials serials;
    // Drops the last owner of the second object. The assignments below then free the first: b
    // gives up its share, and spare the last one.
    a.SetNumber(2.5, serials);
    EXPECT_FALSE(second);
    EXPECT_TRUE(a.Holds<double>() && a.Real() == 2.5);
    b = a;
    EXPECT_TRUE(first);
    spare = a;
    EXPECT_FALSE(first);
}

TEST(Value, CanBeAssignedAPartOfWhatItHolds) {
    Value list = MakeShared<ValueList>(std::vector<Value>{"coal"});
    // The source lies inside the list that the assignment releases, so it has to be taken over
    // before the old list goes.
    list = static_cast<ValueList*>(list.GetObject())->items[0];
    EXPECT_EQ(list, Value("coal"));
}

TEST(Value, OtherThreadsMayCopyAndDestroyThoseOfTheMainThread) {
    std::vector<Value> values = {MakeShared<Thing>(), "coal"};
    const Ref<Object> thing(values[0].GetObject());
    const auto churn = [](const std::vector<Value>& given) {
        Value held;
        for (int i = 0; i < 20'000; ++i) held = given[i % 2];
        EXPECT_EQ(held.Text(), "coal");
    };
    {
        std::vector<std::jthread> workers;
        for (int i = 0; i < 3; ++i) workers.emplace_back(churn, values);  // each destroys its copy
        churn(values);
        // Called while the workers may still be running; the second call, after the jthreads have
        // joined at the end of the block, picks up what they left.
        Value::ReleaseDeferred();
    }
    Value::ReleaseDeferred();
    EXPECT_EQ(thing->OwnerCount(), 1u);

    // The vector moves into the lambda, so the last owner of the object goes away with the other
    // thread's closure.
    std::jthread([last = std::move(values)] {}).join();
    Value::ReleaseDeferred();
    EXPECT_FALSE(thing);
}

TEST(Value, NeverGivesOwnershipOfAnObjectThatIsNotCounted) {
    Thing member;
    EXPECT_THROW(Convert<Shared<Thing>>::Unbox(Value(&member)), InvalidOperationException);

    auto list = std::make_unique<ValueList>(std::vector<Value>{1, 2});
    // A collection that isn't counted can still be handed out as a view, which writes through to
    // the list and throws once the list has gone.
    const Shared<Collection> view = Convert<Shared<Collection>>::Unbox(Value(list.get()));
    view->Set(0, 5);
    EXPECT_EQ(list->items[0], Value(5));
    list.reset();
    EXPECT_THROW(view->Count(), NullReferenceException);
}

TEST(Value, ACopiedObjectKeepsItsKind) {
    const auto list = MakeShared<ValueList>();
    const Value copy = MakeShared<ValueList>(*list);
    EXPECT_NE(copy.GetCollection(), nullptr);
    EXPECT_NE(copy.GetObject(), list.Get());
}

TEST(Conversion, RoundsAsRequestedAndThrowsOnOverflow) {
    struct Case {
        double from;
        int truncated, bound;
    };
    // The default rounding takes halves to the even neighbour: 2.5 gives 2, but 3.5 gives 4.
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
    // 2^63 is one more than the largest int64.
    EXPECT_THROW(ToNumber<std::int64_t>(0x1p63), OverflowException);
    EXPECT_EQ(ToNumber<std::uint64_t>(~std::uint64_t{0}), ~std::uint64_t{0});
    EXPECT_THROW(ToNumber<int>("5"), InvalidCastException);
}

TEST(Conversion, ScriptConversionAcceptsEveryValue) {
    EXPECT_EQ(ConvertTo<int>(3.5f), 4);
    EXPECT_EQ(ConvertTo<int>(true), 1);
    EXPECT_EQ(ConvertTo<int>(" 12 "), 12);
    EXPECT_EQ(ConvertTo<int>(nullptr), 0);
    EXPECT_EQ(ConvertTo<int>(Value::Undefined()), 0);
    EXPECT_EQ(ConvertTo<double>(nullptr), 0);
    // Undefined becomes NaN for a double, which can hold it, but 0 for an int.
    EXPECT_TRUE(std::isnan(ConvertTo<double>(Value::Undefined())));
    EXPECT_TRUE(ConvertTo<bool>(std::nan("")));
    EXPECT_THROW(ConvertTo<int>("4.5"), FormatException);
    EXPECT_THROW(ConvertTo<std::uint32_t>(-1), OverflowException);
    EXPECT_THROW(ConvertTo<int>(MakeShared<Thing>()), InvalidCastException);
}

TEST(Conversion, WritesValuesAsScriptsSeeThem) {
    ClassRegistry::Get();
    EXPECT_EQ(TextOf(true), "True");
    EXPECT_EQ(TextOf(0.1f), "0.1");
    EXPECT_EQ(TextOf(~std::uint64_t{0}), "18446744073709551615");
    EXPECT_EQ(TextOf(Value::Undefined()), "undefined");
    EXPECT_EQ(TextOf(ClassOf(5)), "System.Int32");
    EXPECT_EQ(TextOf(MakeShared<Thing>()), "System.Object") << "the nearest described class";
    EXPECT_TRUE(TextOf(nullptr).IsNull());
}

}  // namespace
}  // namespace rail
