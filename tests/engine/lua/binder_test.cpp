/*
 * Binds a few C++ classes to Lua and checks access from both sides. DescribeWagons registers the
 * classes, the fixture puts one wagon into the script globals, and Run turns a Lua expression into
 * text, whether it succeeds or fails. Most tests are therefore pairs of expression and answer; the
 * others run scripts that change the wagon and then inspect it in C++. The last ones deal with
 * lifetime: callbacks held by C++, objects that end while scripts still refer to them, and objects
 * that scripts own.
 */
#include "engine/lua/binder.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "engine/lua/environment.h"

namespace rail::engine {
namespace {

// The values differ from the positions 0 and 1, so confusing the two would show.
enum class Signal { Stop = 3, Go = 5 };

// The defaults are distinct and not zero, so a member left out of a table can be told from one
// that was cleared.
struct Place {
    float x = 1, y = 2;
    friend bool operator==(const Place&, const Place&) = default;
};

// Has a member for each sort of value that crosses the border. EndLife is made public so that a
// test can end a wagon while its memory stays valid.
class Wagon : public Object {
public:
    using Object::EndLife;

    // The three overloads word their answers differently, so the text tells which one was chosen:
    // 5 gives "by 5", and 5.5 gives "by real 5".
    std::string Move(int by) { return "by " + std::to_string(by); }
    std::string Move(float by) { return "by real " + std::to_string(static_cast<int>(by)); }
    std::string Move(Place to) { return "to " + std::to_string(static_cast<int>(to.x)); }
    std::string Couple(Wagon* other, bool firmly, int count) {
        return (other == nullptr ? "none" : other->label.Str()) + (firmly ? "!" : "?") + std::to_string(count);
    }
    // Rest takes the arguments left over after the first: Sum(1, 2, 3) starts from 1 and adds 2
    // and 3.
    int Sum(int first, Rest more) {
        for (const Value& value : more) first += ToNumber<int>(value);
        return first;
    }
    Wagon* Next() { return next; }
    // Sends a value through both conversions, in and out, with no C++ type to steer them.
    Value Echo(const Value& value) { return value; }
    void Fail() { throw FormatException("no such track"); }
    static int Count() { return 12; }
    // A reference can't be null, so passing nil must fail before the call is made.
    bool IsOf(const Class& type) { return GetClass().IsA(type); }

    String label = "wagon";
    std::int64_t load = 0;
    bool isOpen = true;
    Signal signal = Signal::Stop;
    Place place;
    std::vector<int> seats;
    std::map<String, int> fares;
    std::function<int(int)> price;
    Shared<Callable> listener;
    Wagon* next = nullptr;
};

class DiningWagon final : public Wagon {
public:
    int tables = 4;
    static inline int built = 0;
};

void DescribeWagons(ClassRegistry& classes) {
    classes.AddEnumeration<Signal>("LuaTest.Signal", {{"Stop", Signal::Stop}, {"Go", Signal::Go}});
    // The 7 stands in for a missing last argument, so Place(9) has y = 7.
    classes.Add<Place>("LuaTest.Place")
        .Constructor<float, float>({7.0f})
        .Field("x", &Place::x)
        .Field("y", &Place::y)
        .Static(
            "__add",
            +[](Place a, Place b) {
                // The plus sign before the lambda turns it into a plain function pointer.
                // Registered as __add, it serves the Lua operator: (1, 2) + -(1, 4) is (0, -2).
                return Place{a.x + b.x, a.y + b.y};
            })
        .Static(
            "__unm", +[](Place a) {
                return Place{-a.x, -a.y};
            });
    // The real overload of Move is registered before the integer one, yet a script's 5 must reach
    // the integer one, so the choice can't simply be the first that accepts the argument. The 3
    // given with Couple replaces a missing or nil count.
    classes.Add<Wagon>("LuaTest.Wagon")
        .Field("label", &Wagon::label)
        .Field("load", &Wagon::load)
        .Field("isOpen", &Wagon::isOpen)
        .Field("signal", &Wagon::signal)
        .Field("place", &Wagon::place)
        .Field("seats", &Wagon::seats)
        .Field("fares", &Wagon::fares)
        .Field("price", &Wagon::price)
        .Field("listener", &Wagon::listener)
        .Method("Move", static_cast<std::string (Wagon::*)(float)>(&Wagon::Move))
        .Method("Move", static_cast<std::string (Wagon::*)(int)>(&Wagon::Move))
        .Method("Move", static_cast<std::string (Wagon::*)(Place)>(&Wagon::Move))
        .Method("Couple", &Wagon::Couple, {3})
        .Method("Sum", &Wagon::Sum)
        .Method("Next", &Wagon::Next)
        .Method("Echo", &Wagon::Echo)
        .Method("Fail", &Wagon::Fail)
        .Method("IsOf", &Wagon::IsOf)
        .Static("Count", &Wagon::Count);
    // Naming Wagon as the base lets scripts call Move on a dining wagon. Unlike Wagon, this class
    // has a constructor for scripts.
    classes.Add<DiningWagon, Wagon>("LuaTest.DiningWagon")
        .Constructor<>()
        .Field("tables", &DiningWagon::tables)
        .StaticField("built", &DiningWagon::built);
}

class BinderTest : public testing::Test {
protected:
    BinderTest() {
        // The environment, a member, already exists here, so classes must be found even when they
        // are described after it was made.
        ClassRegistry::Get().Include(DescribeWagons);
        lua.Global()->Set("wagon", &wagon);
    }
    // Evaluates the expression and returns it as a Lua string.
    std::string Run(const std::string& expression) {
        // A script error becomes the answer, so a failure can be compared like any result. The
        // chunk name and the single line give the "test:1:" at the start of the messages.
        try {
            const std::vector<Value> results = lua.DoString("return tostring(" + expression + ")", "test");
            return results.at(0).Text().Str();
        } catch (const ScriptException& error) {
            return error.Message();
        }
    }

    // Declared before the environment and so destroyed after it, because the globals refer to it
    // by pointer.
    Wagon wagon;
    LuaEnvironment lua;
};

TEST_F(BinderTest, ScriptsUseMembersByName) {
    // Linked to itself, so that Next() hands out an object that the script already has. It must
    // then compare equal and find the same table key.
    wagon.next = &wagon;
    struct Case {
        const char* expression;
        const char* answer;
    };
    // Classes are reached both by full name, Game.LuaTest.Wagon, and by the short Game.Wagon. A
    // trailing nil beyond the last parameter is accepted. The largest integer would be rounded as
    // a double, so it comes back equal only if integers stay integers.
    constexpr Case cases[] = {
        {"wagon.label", "wagon"},
        {"wagon:Move(5)", "by 5"},
        {"wagon:Move(5.5)", "by real 5"},
        {"wagon:Move(Game.LuaTest.Place(9))", "to 9"},
        {"wagon:Move({x = 8})", "to 8"},
        {"wagon:Couple(wagon, true)", "wagon!3"},
        {"wagon:Couple(nil, nil, nil)", "none?3"},
        {"wagon:Couple(nil, nil, 1, nil)", "none?1"},
        {"wagon:Sum(1, 2, 3)", "6"},
        {"wagon:Next() == wagon", "true"},
        {"({[wagon] = 'found'})[wagon:Next()]", "found"},
        {"wagon.signal == Game.LuaTest.Signal.Stop", "true"},
        {"Game.Wagon.Count()", "12"},
        {"Game.Place(1, 2) == Game.Place(1, 2)", "true"},
        {"(Game.Place(1, 2) + -Game.Place(1, 4)).y", "-2.0"},
        {"Game.LuaTest.DiningWagon().tables", "4"},
        {"Game.LuaTest.DiningWagon():Move(1)", "by 1"},
        {"wagon:Echo(Game.Wagon) == Game.LuaTest.Wagon", "true"},
        {"wagon:Echo(math.maxinteger) == math.maxinteger", "true"},
        {"math.type(wagon:Echo(1)) .. math.type(wagon:Echo(1.0))", "integerfloat"},
        {"Game.LuaTest.DiningWagon():IsOf(Game.Wagon)", "true"},
        {"IsNull(nil)", "true"},
        {"IsNull(wagon)", "false"},
    };
    for (const Case& c : cases) EXPECT_EQ(Run(c.expression), c.answer) << c.expression;
}

TEST_F(BinderTest, TablesServeAsListsMapsAndValueTypes) {
    // Several of these values need converting: 4.0 fits an int, nil makes a bool false, and the
    // number 12 becomes text.
    lua.DoString(R"(
        wagon.seats = {3, 4.0}
        wagon.fares = {child = 2, adult = 5}
        wagon.place = {y = 9}
        wagon.signal = "Go"
        wagon.isOpen = nil
        wagon.label = 12
        wagon.load = 9007199254740993
    )");
    EXPECT_EQ(wagon.seats, (std::vector<int>{3, 4}));
    EXPECT_EQ(wagon.fares, (std::map<String, int>{{"adult", 5}, {"child", 2}}));
    EXPECT_EQ(wagon.place, (Place{.x = 1, .y = 9})) << "what the table lacks keeps its default";
    EXPECT_EQ(wagon.signal, Signal::Go);
    EXPECT_FALSE(wagon.isOpen);
    EXPECT_EQ(wagon.label, "12");
    EXPECT_EQ(wagon.load, 9007199254740993) << "more than a double holds";
    // Joins the length 2, the second seat 4 and the fare 5. Lua counts from 1, and the seat that
    // was written as 4.0 comes back as the integer 4.
    EXPECT_EQ(Run("#wagon.seats .. wagon.seats[2] .. wagon.fares.adult"), "245");
}

TEST_F(BinderTest, ErrorsGiveLocationAndReason) {
    struct Case {
        const char* expression;
        const char* message;
    };
    // The messages are compared whole, so any change of wording, type names or listed overloads
    // must be made here too.
    constexpr Case cases[] = {
        {"wagon.wings", "test:1: MissingKeyException: LuaTest.Wagon has no member wings"},
        {"Game.LuaTest.Wings",
         "test:1: MissingKeyException: there is no class, enumeration or namespace LuaTest.Wings"},
        {"Game.Wagon.Wings", "test:1: MissingKeyException: LuaTest.Wagon has no static member Wings"},
        {"Game.LuaTest.Signal.Fly", "test:1: MissingKeyException: LuaTest.Signal has no member Fly"},
        {"Game.Wagon()", "test:1: InvalidOperationException: scripts can't construct a LuaTest.Wagon"},
        {"wagon:Fail()", "test:1: FormatException: no such track"},
        {"wagon.Couple(1, 2)",
         "test:1: ArgumentException: Wagon.Couple is called on the number 1; write object:Couple(...)"},
        {"wagon:Couple({}, true)",
         "test:1: InvalidCastException: Wagon.Couple(LuaTest.Wagon, bool, int32): expected a LuaTest.Wagon, got a "
         "list"},
        {"wagon:Couple()",
         "test:1: ParameterCountException: Couple(LuaTest.Wagon, bool, int32) called with 0 arguments"},
        {"wagon:Move('far')",
         "test:1: ArgumentException: nothing matches Wagon.Move(the text \"far\"); there is Move(float), Move(int32), "
         "Move(LuaTest.Place)"},
        {"select(2, pcall(wagon.Fail, wagon))", "test:1: FormatException: no such track"},
        {"wagon:IsOf(nil)", "test:1: NullArgumentException: expected a class, got null"},
    };
    for (const Case& c : cases) EXPECT_EQ(Run(c.expression), c.message) << c.expression;

    wagon.seats = {1};
    // The first element fits and the second doesn't, so the list has to be converted completely
    // before the field is replaced.
    EXPECT_THROW(lua.DoString("wagon.seats = {1, 'two'}"), ScriptException);
    EXPECT_EQ(wagon.seats, std::vector<int>{1}) << "a value that doesn't fit leaves the field alone";
}

TEST_F(BinderTest, CallbacksLiveAsLongAsTheProgramKeepsThem) {
    lua.DoString(R"(
        local factor = 3
        wagon.price = function(x) return factor * x end
        listener = function() end
        wagon.listener = listener
        price = wagon.price
    )");
    // The chunk and its local are gone by now. Only the function keeps the factor of 3 alive, and
    // the collection must not take either: 3 * 14 is 42.
    lua.FullGc();
    EXPECT_EQ(wagon.price(14), 42);
    EXPECT_EQ(Run("price(2)"), "6") << "and pass back to scripts";

    // Holds the callback while the field is nil, so the next assignment can find it again instead
    // of making another.
    const Shared<Callable> first = wagon.listener;
    lua.DoString("wagon.listener = nil; wagon.listener = listener");
    EXPECT_EQ(wagon.listener, first) << "one function is one callback, so it can be found again";
    EXPECT_EQ(Run("wagon.listener == listener"), "true");
}

TEST_F(BinderTest, ExpiredObjectsAreNullAndRaiseErrorsWhenUsed) {
    auto ending = std::make_unique<Wagon>();
    lua.Global()->Set("ending", ending.get());
    lua.DoString("Game.LuaTest.Wagon.Count(); wagon:Echo(ending)");
    // Ends the object without freeing it, so the scripts' reference must notice the end by itself.
    // It then counts as null, passes as nil, and raises an error on member access, though tostring
    // still works.
    ending->EndLife();
    EXPECT_EQ(Run("IsNull(ending)"), "true");
    EXPECT_EQ(Run("wagon:Echo(ending)"), "nil");
    EXPECT_EQ(Run("ending.label"), "test:1: NullReferenceException: this LuaTest.Wagon has ended");
    EXPECT_EQ(Run("ending:Move(1)"), "test:1: NullReferenceException: this LuaTest.Wagon has ended");
    EXPECT_EQ(Run("ending"), "null (LuaTest.Wagon)");

    // A new object at the same address is a different object.
    Wagon* place = ending.get();
    // Building a wagon in the same memory forces the address to repeat, so comparing addresses
    // alone would take the two for one. The unique_ptr still owns that memory and destroys the new
    // wagon.
    std::destroy_at(place);
    std::construct_at(place);
    lua.Global()->Set("fresh", place);
    EXPECT_EQ(Run("fresh.label"), "wagon");
    EXPECT_EQ(Run("fresh == ending"), "false");
}

TEST_F(BinderTest, ScriptsKeepCountedObjects) {
    lua.DoString("kept = Game.LuaTest.DiningWagon(); kept.tables = 7");
    lua.FullGc();
    // The Ref watches without owning. The script's global is the sole owner, which is why the
    // object is gone once that is cleared and the garbage collected.
    const Ref<DiningWagon> link = lua.Global()->Get<DiningWagon*>("kept");
    EXPECT_EQ(link->tables, 7);
    lua.DoString("kept = nil");
    lua.FullGc();
    EXPECT_FALSE(link);
}

}  // namespace
}  // namespace rail::engine
