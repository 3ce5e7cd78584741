/*
 * Describes a few types to the ClassRegistry and then uses them only by name and through Values:
 * fields and properties, constructors, overloaded methods, collections, boxed contents and
 * callbacks. DescribeVehicles holds the descriptions, and the fixture includes them and passes its
 * calls to the class found for its coach. That coach is of an undescribed subclass, so the tests
 * also rely on the lookup falling back to a described base. Failures are told apart by the type of
 * exception.
 */
#include "base/registry/class_registry.h"

#include <gtest/gtest.h>

#include <memory>

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/registry/value_class.h"

namespace rail {
namespace {

enum class Signal { Stop = 3, Go = 5 };

struct Place {
    // Zero here and 0.5 in the described constructor differ on purpose: y shows whether a place
    // was built from named members or by the constructor.
    float x = 0, y = 0;
    float Sum() const { return x + y; }
};

// Isn't described to the registry: boxed prices are compared and shown by the two functions below.
struct Price {
    int coins = 0;
    friend bool operator==(const Price&, const Price&) = default;
    friend void AppendText(std::string& out, const Price& price, std::string_view) {
        out += std::to_string(price.coins) + " coins";
    }
};

class Vehicle : public Object {
public:
    virtual int Wheels() const { return 4; }
    String label;
};

class Coach : public Vehicle {
public:
    int Wheels() const override { return 8; }
    int Load() const { return _load; }
    void SetLoad(int load) { _load = load; }
    // Each overload of Move answers in its own words, so the result tells which one was chosen.
    std::string Move(int by) { return "by " + std::to_string(by); }
    std::string Move(double by) { return "by real " + std::to_string(static_cast<int>(by)); }
    std::string Move(const Place& to) { return "to " + std::to_string(static_cast<int>(to.x)); }
    std::string Couple(Vehicle& other, bool firmly) { return other.label.Str() + (firmly ? "!" : "?"); }
    // Rest takes whatever follows the first argument. With the described default of 7, no
    // arguments give 7, and 1, 2, 3 give 1 + 2 + 3 = 6.
    int Sum(int first, Rest more) {
        for (const Value& value : more) first += ToNumber<int>(value);
        return first;
    }
    static int Count() { return 12; }

    Signal signal = Signal::Stop;
    Place place;
    std::vector<int> seats;
    std::map<String, int> fares;
    std::function<int(int)> fare;

private:
    int _load = 0;
};

class ExpressCoach : public Coach {};  // not registered

void DescribeVehicles(ClassRegistry& classes) {
    classes.AddEnumeration<Signal>("Test.Signal", {{"Stop", Signal::Stop}, {"Go", Signal::Go}});
    // Defaults belong to the last parameters, so this constructor takes one or two numbers: Make
    // with 2 alone gives x = 2 and y = 0.5.
    classes.Add<Place>("Test.Place")
        .Constructor<float, float>({0.5f})
        .Field("x", &Place::x)
        .Field("y", &Place::y)
        .Method("Sum", &Place::Sum);
    classes.Add<Vehicle>("Test.Vehicle").Field("label", &Vehicle::label).Method("Wheels", &Vehicle::Wheels);
    // The casts pick one overload each. The one for real numbers comes before the one for
    // integers, so a choice by order alone would be wrong for an integer. The property wheels has
    // no setter and can only be read.
    classes.Add<Coach, Vehicle>("Test.Coach")
        .Constructor<>()
        .Property("load", &Coach::Load, &Coach::SetLoad)
        .Property("wheels", &Coach::Wheels)
        .Field("signal", &Coach::signal)
        .Field("place", &Coach::place)
        .Field("seats", &Coach::seats)
        .Field("fares", &Coach::fares)
        .Field("fare", &Coach::fare)
        .Method("Move", static_cast<std::string (Coach::*)(double)>(&Coach::Move))
        .Method("Move", static_cast<std::string (Coach::*)(int)>(&Coach::Move))
        .Method("Move", static_cast<std::string (Coach::*)(const Place&)>(&Coach::Move))
        .Method("Couple", &Coach::Couple, {true})
        .Method("Sum", &Coach::Sum, {7})
        .Static("Count", &Coach::Count);
}

class ClassRegistryTest : public testing::Test {
protected:
    // Runs once for each test, as each gets a new fixture, while the registry is shared; Include
    // must therefore accept a description it has already had.
    ClassRegistryTest() { ClassRegistry::Get().Include(DescribeVehicles); }

    Value Call(std::string_view method, std::initializer_list<Value> arguments) {
        // Passes a view of the list, whose array lives until the end of the calling expression and
        // so outlasts the call.
        return coach.GetClass().Call(&coach, method, {arguments.begin(), arguments.size()});
    }
    Value Get(std::string_view field) { return coach.GetClass().Get(coach, field); }
    void Set(std::string_view field, const Value& value) { coach.GetClass().Set(coach, field, value); }

    ExpressCoach coach;
};

TEST_F(ClassRegistryTest, ReadsAndWritesMembersByName) {
    EXPECT_EQ(coach.GetClass().Name(), "Test.Coach") << "the nearest described base";
    Set("load", 40);
    EXPECT_EQ(Get("load"), Value(40));
    EXPECT_EQ(Get("wheels"), Value(8));
    Set("label", "dining car");
    EXPECT_EQ(coach.label, "dining car");
    // An enumeration can be set by the name of its value.
    Set("signal", "Go");
    EXPECT_EQ(coach.signal, Signal::Go);
    // The list is converted item by item, and the real 4.0 is accepted as the integer 4.
    Set("seats", MakeShared<ValueList>(std::vector<Value>{3, 4.0}));
    EXPECT_EQ(coach.seats, (std::vector<int>{3, 4}));

    const Value place = ClassRegistry::Get().Get("Place").Make(std::vector<Value>{2.0f});
    Set("place", place);
    EXPECT_EQ(coach.place.x, 2.0f);
    EXPECT_EQ(coach.place.y, 0.5f) << "the default of the last parameter";

    auto members = MakeShared<ValueMap>();
    members->Set("y", 7);
    // Builds a new place instead of changing the old one: x was 2 and is 0 afterwards, as the map
    // names only y.
    Set("place", members);
    EXPECT_EQ(coach.place.x, 0.0f) << "what the list lacks keeps its default";
    EXPECT_EQ(coach.place.y, 7.0f);
    members->Set("x", 3);
    // The same kind of map that stood for the members of a place now fills a real map, with its
    // names as keys.
    Set("fares", members);
    EXPECT_EQ(coach.fares, (std::map<String, int>{{"x", 3}, {"y", 7}}));
    EXPECT_EQ(Get("fares").GetCollection()->Find("x"), Value(3));
}

TEST_F(ClassRegistryTest, PrefersFullNames) {
    struct Wagon {};
    struct OtherWagon {};
    ClassRegistry& classes = ClassRegistry::Get();
    classes.Add<Wagon>("Test.Wagon");
    // A short name finds the class by the last part of its name, but only until a class has
    // exactly that name, as the next lines show.
    EXPECT_EQ(classes.Find("Wagon")->Name(), "Test.Wagon");
    classes.Add<OtherWagon>("Wagon");
    EXPECT_EQ(classes.Find("Wagon")->Name(), "Wagon");
    EXPECT_THROW(classes.Add<OtherWagon>("Wagon"), DuplicateKeyException);
}

TEST_F(ClassRegistryTest, AConstructorsOnlyDefaultMayBeZero) {
    struct Ticket {
        int price = 3;
    };
    ClassRegistry& classes = ClassRegistry::Get();
    // The braces must be read as a list with the one default 0. Make without arguments then gives
    // the price 0 and not the member's own 3.
    classes.Add<Ticket>("Test.Ticket").Constructor<int>({0});
    EXPECT_EQ(Convert<Ticket>::Unbox(classes.Get("Ticket").Make({})).price, 0);
}

TEST_F(ClassRegistryTest, AFailedAssignmentLeavesTheFieldUnchanged) {
    coach.signal = Signal::Go;
    coach.seats = {1};
    EXPECT_THROW(Set("signal", "Fly"), InvalidCastException);
    EXPECT_THROW(Set("label", 5), InvalidCastException);
    EXPECT_THROW(Set("place", &coach), InvalidCastException);
    // The first item converts and the second fails, so the whole list must be converted before the
    // field is touched.
    EXPECT_THROW(Set("seats", MakeShared<ValueList>(std::vector<Value>{1, "two"})), InvalidCastException);
    // A member that exists but can't be written and a name that doesn't exist give different
    // exceptions.
    EXPECT_THROW(Set("wheels", 5), InvalidOperationException);
    EXPECT_THROW(Set("wings", 2), MissingKeyException);
    EXPECT_EQ(coach.signal, Signal::Go);
    EXPECT_EQ(coach.seats, std::vector<int>{1});
}

TEST_F(ClassRegistryTest, ChoosesOverloadsByCountAndKind) {
    const Value place = MakeShared<Boxed<Place>>(Place{.x = 9});
    EXPECT_EQ(Call("Move", {5}), Value("by 5"));
    EXPECT_EQ(Call("Move", {std::int64_t{5}}), Value("by 5")) << "an integer stays one rather than becoming real";
    EXPECT_EQ(Call("Move", {5.0f}), Value("by real 5"));
    EXPECT_EQ(Call("Move", {place}), Value("to 9"));
    Vehicle other;
    other.label = "tender";
    // With the second argument left out, its described default of true applies, hence the
    // exclamation mark.
    EXPECT_EQ(Call("Couple", {&other}), Value("tender!"));
    EXPECT_EQ(Call("Couple", {&other, false}), Value("tender?"));
    EXPECT_EQ(Call("Sum", {}), Value(7));
    EXPECT_EQ(Call("Sum", {1}), Value(1));
    EXPECT_EQ(Call("Sum", {1, 2, 3}), Value(6));
    EXPECT_EQ(Call("Count", {}), Value(12));

    // The parameter is a reference, which can't stand for null, so the call is refused before it
    // reaches the method.
    EXPECT_THROW(Call("Couple", {nullptr}), NullArgumentException);
    // A wrong kind of argument, a wrong number of them and an unknown method each have their own
    // exception.
    EXPECT_THROW(Call("Move", {"far"}), ArgumentException);
    EXPECT_THROW(Call("Move", {}), ParameterCountException);
    EXPECT_THROW(Call("Fly", {}), MissingKeyException);
}

TEST_F(ClassRegistryTest, NumbersAndStringsHaveClassesToo) {
    const String text = "货车";
    // The text has two characters of three bytes each in UTF-8, so a count of bytes would give 6.
    EXPECT_EQ(ClassOf(text).FindField("Length")->Get(&text), Value(2)) << "in UTF-16 units";
    EXPECT_EQ(ClassOf(2.5).ShortName(), "Double");
    EXPECT_EQ(ClassOf(&coach).Name(), "Test.Coach");
    EXPECT_THROW(ClassOf(nullptr), NullReferenceException);
}

TEST_F(ClassRegistryTest, ComparesAndShowsBoxedContents) {
    // Two separate boxes are equal if their contents are, so the comparison can't rest on their
    // addresses.
    EXPECT_EQ(Value(MakeShared<Boxed<Price>>(Price{5})), Value(MakeShared<Boxed<Price>>(Price{5})));
    EXPECT_FALSE(Value(MakeShared<Boxed<Price>>(Price{5})) == Value(MakeShared<Boxed<Price>>(Price{6})));
    EXPECT_EQ(TextOf(MakeShared<Boxed<Price>>(Price{5})), "5 coins");
}

TEST_F(ClassRegistryTest, TurnsFunctionsIntoCallbacksAndBack) {
    const std::function<int(int)> twice = [](int x) { return 2 * x; };
    // The function is boxed into a Value and turned back into a function by the assignment, so the
    // call below passes through both conversions.
    Set("fare", Convert<std::function<int(int)>>::Box(twice));
    EXPECT_EQ(coach.fare(21), 42);
    // An empty Value is accepted here and leaves the field without a function.
    Set("fare", {});
    EXPECT_FALSE(coach.fare);
}

}  // namespace
}  // namespace rail
