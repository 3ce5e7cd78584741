/*
 * Checks FRef, which reads, writes and calls members by a key given at run time. The target may be
 * a described C++ object, a class, a text, an array, a dynamic object or a Lua table, and target
 * and key together decide whether a member, an entry or an element is meant. Crane is a plain
 * described object and Signal derives from AirObject, because the two differ when a name does not
 * exist. Both must be registered before FRef is used, which the fixture ensures while initialising
 * its members.
 */
#include "script/access/f_ref.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/value/conversion.h"
#include "engine/lua/environment.h"
#include "script/access/closures.h"
#include "script/access/typed_closures.h"
#include "script/containers/seq.h"
#include "script/describe.h"
#include "script/dynamic/air_object.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {
namespace {

const Value undefined = Value::Undefined();

class Crane : public Object {
public:
    std::string Lift(std::int32_t weight, const String& cargo) { return std::to_string(weight) + " " + cargo.Str(); }
    // The two methods of one name show that the argument's type picks the overload, and that
    // hasOwnProperty does not accept an ambiguous name.
    std::string Name(std::int32_t) { return "int"; }
    std::string Name(const String&) { return "text"; }
    std::int32_t Sum(std::int32_t first, Rest more) { return first + static_cast<std::int32_t>(more.size()); }
    static std::int32_t Built() { return 12; }

    std::int32_t load = 2;
    double reach = 1.5;
    Value hook;
    // Shared by the tests because it is static, so one that changes it must put 40 back for the
    // others.
    static inline std::int32_t limit = 40;
};

class Signal : public AirObject {
public:
    std::string Show(std::int32_t colour, std::int32_t seconds) {
        return std::to_string(colour) + "/" + std::to_string(seconds);
    }
    std::int32_t Count(Rest all) { return static_cast<std::int32_t>(all.size()); }
    std::int32_t Height() const { return _height; }
    void SetHeight(std::int32_t height) {
        if (height < 0) throw ArgumentException("too low");
        _height = height;
    }

    std::int32_t speed = 0;
    Value onShow;

private:
    std::int32_t _height = 3;
};

class FRefTest : public testing::Test {
protected:
    static const Class& DescribeTypes() {
        ClassRegistry::Get().Include([](ClassRegistry& classes) {
            // Values in braces are defaults for the last parameters: Lift called with 7 alone gets
            // coal as its cargo. The casts are needed to choose one overload of Name for each
            // entry.
            classes.Add<Crane>("Test.Crane")
                .Field("load", &Crane::load)
                .Field("reach", &Crane::reach)
                .Field("hook", &Crane::hook)
                .StaticField("limit", &Crane::limit)
                .Method("Lift", &Crane::Lift, {"coal"})
                .Method("Name", static_cast<std::string (Crane::*)(std::int32_t)>(&Crane::Name))
                .Method("Name", static_cast<std::string (Crane::*)(const String&)>(&Crane::Name))
                .Method("Sum", &Crane::Sum)
                .Static("Built", &Crane::Built);
            classes.Add<Signal, AirObject>("Test.Signal")
                .Field("speed", &Signal::speed)
                .Field("onShow", &Signal::onShow)
                .Property("height", &Signal::Height, &Signal::SetHeight)
                .Method("Show", &Signal::Show, {9})
                .Method("Count", &Signal::Count);
        });
        return ClassIn(slotOf<Crane>);
    }

    // Takes the arguments by value: callProperty may convert them in place, and such changes stay
    // in this copy.
    static Value Call(const Value& from, const Value& key, std::vector<Value> arguments = {}) {
        return FRef::callProperty(from, key, arguments);
    }
    template <class Failure>
    static void ExpectFailure(std::string_view message, const std::function<void()>& call) {
        // Exceptions of another type are not caught here and fail the test, so the type is checked
        // along with the complete message.
        try {
            call();
            ADD_FAILURE() << "no " << message;
        } catch (const Failure& error) {
            EXPECT_EQ(error.Message(), message);
        }
    }

    Shared<Crane> crane = MakeShared<Crane>();
    Shared<Signal> signal = MakeShared<Signal>();
    const Class& type = DescribeTypes();
};

TEST_F(FRefTest, ReadsMembersEntriesAndElements) {
    auto object = MakeShared<AS3DynamicObject>();
    object->Set("Count", "hidden");
    object->Set("a", 1);
    const auto array = AS3Array::Of({"x", "y"});
    struct Case {
        Value from, key, value;
    };
    // A built-in member wins over an entry of the same name: Count gives 2, the number of entries,
    // not the stored text. Array keys are turned into an index, so 0.6 rounds to 1 and null
    // becomes 0. A missing name gives undefined on a class or a dynamic object but null on a
    // Signal.
    const Case cases[] = {
        {.from = crane, .key = "load", .value = 2},
        {.from = type, .key = "limit", .value = 40},
        {.from = type, .key = "nothing", .value = undefined},
        {.from = "three", .key = "Length", .value = 5},
        {.from = object, .key = "a", .value = 1},
        {.from = object, .key = "b", .value = undefined},
        {.from = object, .key = "Count", .value = 2},
        {.from = array, .key = 1, .value = "y"},
        {.from = array, .key = "1", .value = "y"},
        {.from = array, .key = 0.6, .value = "y"},
        {.from = array, .key = nullptr, .value = "x"},
        {.from = array, .key = "length", .value = 2},
        {.from = signal, .key = "height", .value = 3},
        {.from = signal, .key = "nothing", .value = nullptr},
        {.from = signal->GetClass(), .key = "nothing", .value = undefined},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(FRef::getProperty(c.from, c.key), c.value) << Describe(c.from) << "." << Describe(c.key);
    }
    EXPECT_EQ(TextOf(FRef::getProperty(object, "Keys").GetCollection()->At(1)), "a");
    // The last argument decides whether a null member becomes the word null or stays a null
    // string.
    EXPECT_EQ(FRef::getStringProperty(crane, "hook", true), "null");
    EXPECT_TRUE(FRef::getStringProperty(crane, "hook", false).IsNull());
}

TEST_F(FRefTest, ReadsMethodsAsBoundClosures) {
    const Value first = FRef::getProperty(crane, "Lift"), second = FRef::getProperty(crane, "Lift");
    // Each read makes a new closure bound to the crane, so two reads of one method cannot be
    // matched by identity.
    EXPECT_FALSE(first.IsSameAs(second));
    EXPECT_EQ(static_cast<MethodClosure*>(first.GetCallable())->apply({}, *AS3Array::Of({7})), Value("7 coal"));
}

TEST_F(FRefTest, WritesMembersEntriesAndElements) {
    // The target itself is returned, and the text 8 is converted to the type of the field.
    EXPECT_TRUE(FRef::setProperty(crane, "load", "8").IsSameAs(crane));
    FRef::setProperty(crane, "reach", 3);
    FRef::setProperty(type, "limit", 41.5);
    EXPECT_EQ(crane->load, 8);
    EXPECT_EQ(crane->reach, 3);
    EXPECT_EQ(Crane::limit, 42);
    Crane::limit = 40;

    const auto array = AS3Array::Of({"x", "y"});
    // Raising the length fills the array with undefined, and the named entry set next does not
    // show up among the elements.
    FRef::setProperty(array, "Length", 4);
    FRef::setProperty(array, "name", 1);
    FRef::setProperty(array, 1.0, "z");
    EXPECT_EQ(array->ToText(), "x,z,undefined,undefined");
    const auto list = MakeShared<ValueList>(std::vector<Value>{1, 2, 3, 4, 5});
    FRef::setProperty(list, "length", 2);
    // For a ValueList the length can cut but not extend: 5 items become 2, and asking for 10
    // leaves 2. A Seq does grow when its length is set, though not through an index past its end.
    FRef::setProperty(list, "length", 10);
    EXPECT_EQ(list->items.size(), 2u);
    const auto numbers = MakeShared<Seq<std::int32_t>>(std::initializer_list<std::int32_t>{1, 2});
    FRef::setProperty(numbers, 1, 9);
    EXPECT_EQ((*numbers)[1], 9);
    EXPECT_THROW(FRef::setProperty(numbers, 3, 9), OutOfRangeException) << "only its own indexer lengthens it";
    FRef::setProperty(numbers, "length", 4);
    EXPECT_EQ(numbers->length(), 4);
    EXPECT_ANY_THROW(FRef::setProperty(numbers, 0, 1.5)) << "a list of ints takes only ints";

    FRef::setProperty(signal, "speed", "3");
    EXPECT_EQ(signal->speed, 3);
    FRef::setProperty(signal, "speed", nullptr);
    EXPECT_EQ(signal->speed, 0);
    EXPECT_THROW(FRef::setProperty(signal, "height", -1), Exception);
    // Writing to an unknown name of a Signal fails, although reading one gives null.
    ExpectFailure<MissingKeyException>("不能为对象Test.Signal的方法depth赋值",
                                       [&] { FRef::setProperty(signal, "depth", 1); });
}

TEST_F(FRefTest, ReachesNamedAndNumberedEntriesOfALuaTable) {
    engine::LuaEnvironment lua;
    const Value table = lua.DoString("return {'first', hp = 5}").front();
    FRef::setProperty(table, "mp", FRef::getProperty(table, "hp"));
    // Compared as text, so the check does not depend on the number type in which Lua hands the
    // value back.
    EXPECT_EQ(TextOf(FRef::getProperty(table, "mp")), "5");
    EXPECT_EQ(FRef::getProperty(table, "1"), Value("first"));
    // Counts the numbered entry alone; hp and mp are not part of the length.
    EXPECT_EQ(FRef::getProperty(table, "length"), Value(1));
    EXPECT_TRUE(FRef::getProperty(table, "missing").IsNull());
}

TEST_F(FRefTest, CallsMethodsWithFittingArguments) {
    struct Case {
        Value from;
        const char* method;
        std::vector<Value> arguments;
        Value result;
    };
    // Arguments are converted to the parameter types: 2.0 to 2, null to 0, true to 1. Between
    // overloads the argument's own type decides, so the number 1 and the text 1 reach different
    // methods. Sum gives 1 + 2 = 3, its first argument plus the count of those left for Rest. The
    // search in the array tells an int from a double, so 1 is found at index 1, after 1.0.
    const Case cases[] = {
        {.from = crane, .method = "Lift", .arguments = {2.0, "iron"}, .result = "2 iron"},
        {.from = crane, .method = "Lift", .arguments = {nullptr, 5}, .result = "0 5"},
        {.from = crane, .method = "Lift", .arguments = {"7"}, .result = "7 coal"},
        {.from = crane, .method = "Name", .arguments = {1}, .result = "int"},
        {.from = crane, .method = "Name", .arguments = {"1"}, .result = "text"},
        {.from = crane, .method = "Sum", .arguments = {1, "a", "b"}, .result = 3},
        {.from = type, .method = "Built", .arguments = {}, .result = 12},
        {.from = signal, .method = "Show", .arguments = {2.0}, .result = "2/9"},
        {.from = signal, .method = "Show", .arguments = {"2", true}, .result = "2/1"},
        {.from = signal, .method = "Count", .arguments = {1, 2, 3}, .result = 3},
        {.from = "a,b", .method = "charAt", .arguments = {2}, .result = "b"},
        {.from = AS3Array::Of({1.0, 1}), .method = "indexOf", .arguments = {1}, .result = 1},
        {.from = crane, .method = "Fly", .arguments = {}, .result = nullptr},
    };
    for (const Case& c : cases) EXPECT_EQ(Call(c.from, c.method, c.arguments), c.result) << c.method;

    std::vector<Value> arguments = {2.0, "iron"};
    FRef::callProperty(crane, "Lift", arguments);
    EXPECT_EQ(arguments[0], Value(2)) << "converted for the caller too";
    arguments = {2.0};
    FRef::callProperty(crane, "Lift", arguments);
    EXPECT_EQ(arguments[0], Value(2.0)) << "unless some were missing";
    // A missing method gives null on a crane but an error on a text.
    EXPECT_THROW(Call("abc", "fly"), Error) << "scripts can catch this one";
}

TEST_F(FRefTest, CallsFunctionsStoredInMembers) {
    auto object = MakeShared<AS3DynamicObject>();
    using Function = std::function<std::string(const Value&, std::vector<int>)>;
    // The first parameter receives the object from which the function was read; the arguments of
    // the call follow as a list converted to int.
    const Function function = [&](const Value& from, std::vector<int> args) {
        return (from.IsSameAs(object) ? "from the object with " : "?") + std::to_string(args.size());
    };
    object->Set("run", Convert<Function>::Box(function));
    EXPECT_EQ(Call(object, "run", {1, 2}), Value("from the object with 2"));
    object->Set("closure", MakeShared<FunctionClosure1<std::int32_t, std::int32_t>>(
                               nullptr, "twice", [](std::int32_t x) { return 2 * x; }));
    EXPECT_EQ(Call(object, "closure", {21}), Value(42));
    object->Clear();

    // The new crane has no other owner, so the closure stored in hook has to keep it alive until
    // the call.
    crane->hook = FRef::getProperty(MakeShared<Crane>(), "Lift");
    EXPECT_EQ(Call(crane, "hook", {1}), Value("1 coal"));
    signal->onShow = FRef::getProperty(crane, "Lift");
    EXPECT_EQ(Call(signal, "onShow", {3}), Value("3 coal"));
}

TEST_F(FRefTest, ErrorsNameTheMemberAndTarget) {
    // Target and key are both null, and the message complains about the target, so that is what
    // gets checked first.
    ExpectFailure<Exception>("无法访问空对象的属性null", [] { FRef::getProperty({}, {}); });
    ExpectFailure<Exception>("[object Crane]的属性wing未能找到", [&] { FRef::getProperty(crane, "wing"); });
    ExpectFailure<Exception>("无法为空对象设置属性，将设置属性：a", [] { FRef::setProperty({}, "a", 1); });
    ExpectFailure<Exception>("对非字典的对象Test.Crane调用setProperty时，key不能是null",
                             [&] { FRef::setProperty(crane, {}, 1); });
    ExpectFailure<Exception>("类型Test.Crane不存在属性wing无法反射赋值", [&] { FRef::setProperty(crane, "wing", 1); });
    ExpectFailure<Exception>("无法访问空对象的方法Lift", [] { Call({}, "Lift"); });
    ExpectFailure<Exception>("对象[object Crane]的属性load不是方法或委托", [&] { Call(crane, "load"); });
    // Lift has no Rest parameter, so a third argument is refused rather than dropped.
    ExpectFailure<Exception>("对无可变参数的方法[object Crane]/Lift反射调用时传递了过多参数，需要2，实得3", [&] {
        Call(crane, "Lift", {1, "a", 2});
    });
    ExpectFailure<Exception>("反射调用非法，无法从对象[object Crane]找到非字符串属性[object Int32]的方法或者委托",
                             [&] { Call(crane, 5); });
    EXPECT_THROW(Call(crane, "Lift"), Exception) << "the weight has no default";
}

TEST_F(FRefTest, ChangesNumbersInPlace) {
    auto object = MakeShared<AS3DynamicObject>();
    object->Set("n", 2);
    EXPECT_EQ(FRef::getThenInc(object, "n"), 3) << "the new value";
    EXPECT_EQ(FRef::decAndGet(object, "n"), 2);
    // The sum is stored as a double even for 2 + 2, and incAndGet insists on an int, hence the
    // failure that follows.
    FRef::selfAdd(object, "n", 2);
    EXPECT_EQ((*object)["n"], Value(4.0));
    EXPECT_THROW(FRef::incAndGet(object, "n"), InvalidCastException);
    // The remainder takes the sign of the dividend: 4 mod -3 is 1, not -2.
    FRef::selfMod(object, "n", -3);
    EXPECT_EQ((*object)["n"], Value(1.0));
    object->Set("t", "a");
    FRef::selfAdd(object, "t", 1);
    EXPECT_EQ((*object)["t"], Value("a1"));
    // Here the result goes back into an int field and takes the type of that field: 2 - 5 gives
    // the int -3.
    FRef::selfSub(crane, "load", 5);
    EXPECT_EQ(crane->load, -3);
}

TEST_F(FRefTest, ChecksWhetherAMemberExists) {
    // Even an empty array claims to have a name it does not hold, whereas an empty dynamic object
    // does not.
    EXPECT_TRUE(FRef::hasOwnProperty(AS3Array::Of({}), "anything"));
    EXPECT_TRUE(FRef::hasOwnProperty(crane, "load"));
    EXPECT_TRUE(FRef::hasOwnProperty(signal, "Show"));
    EXPECT_FALSE(FRef::hasOwnProperty(crane, "Name")) << "several methods are no one member";
    EXPECT_FALSE(FRef::hasOwnProperty(MakeShared<AS3DynamicObject>(), "a"));
    EXPECT_EQ(FRef::getDebugName(type), "[class Crane]");
}

}  // namespace
}  // namespace rail::as3r
