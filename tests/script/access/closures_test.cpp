/*
 * Checks the objects that carry a script function. MethodClosure wraps a registered method and
 * takes its receiver with the call, BindingMethodClosure holds the receiver, the typed closures
 * wrap C++ functions, and MethodObject wraps a function over an argument list. Both apply and call
 * take a receiver and arguments but can differ on wrong counts and script errors, so several tests
 * run both. Bell is the usual receiver, and its counter shows whether a rejected call got as far
 * as the method.
 */
#include "script/access/closures.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/registry/value_class.h"
#include "script/access/enter_frame_registry.h"
#include "script/access/method_object.h"
#include "script/access/typed_closures.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {
namespace {

class Bell : public Object {
public:
    std::string Ring(std::int32_t times, std::int32_t pause) {
        ++calls;
        return std::to_string(times) + "/" + std::to_string(pause);
    }
    std::int32_t Count(Rest all) { return static_cast<std::int32_t>(all.size()); }
    void Break() {
        ++calls;
        throw Error("cracked");
    }
    // Changes the array that may be supplying its arguments before it reads them, which would
    // expose an argument list that is merely a view of that array.
    Value Overwrite(Rest all) {
        tunes->SetAt(0, "changed");
        return all[0];
    }

    int calls = 0;
    Shared<AS3Array> tunes = AS3Array::Of({"first"});
};

class ClosuresTest : public testing::Test {
protected:
    ClosuresTest() {
        ClassRegistry::Get().Include([](ClassRegistry& classes) {
            classes.Add<Bell>("Test.Bell")
                .Method("Ring", &Bell::Ring, {0})
                .Method("Count", &Bell::Count)
                .Method("Overwrite", &Bell::Overwrite)
                .Method("Break", &Bell::Break);
        });
    }

    static const Method& Find(std::string_view name) { return *ClassIn(slotOf<Bell>).FindMethods(name).front(); }

    Shared<Bell> bell = MakeShared<Bell>();
};

std::vector<Value> Values(std::initializer_list<Value> values) { return values; }

TEST_F(ClosuresTest, AdjustsArgumentsOnlyIfTheCountIsWrong) {
    MethodClosure closure(Find("Ring"));
    // One argument for two parameters is a wrong count, so the list is adjusted: the text 5
    // becomes a number and pause gets its default 0. With three arguments the last is cut and true
    // becomes 1.
    EXPECT_EQ(closure.apply(bell, *AS3Array::Of({"5"})), Value("5/0"));
    EXPECT_EQ(closure.apply(bell, Values({true, 2, 3})), Value("1/2"));
    // The count is right here, so nothing is converted and the text is refused. This call and the
    // two with a bad receiver fail before Ring runs, which leaves calls at 2.
    EXPECT_THROW(closure.apply(bell, Values({"5", 2})), ArgumentException);
    EXPECT_THROW(closure.apply(MakeShared<AS3Array>(), Values({1, 2})), ArgumentException);
    EXPECT_THROW(closure.apply(nullptr, Values({1, 2})), NullReferenceException);
    EXPECT_EQ(bell->calls, 2);

    MethodClosure failing(Find("Break"));
    EXPECT_THROW(failing.apply(bell, Values({1})), Error);
    EXPECT_EQ(bell->calls, 3) << "a method that fails runs once";
}

TEST_F(ClosuresTest, KeepsItsReceiver) {
    BindingMethodClosure closure(bell, Find("Ring"), Defaults::On);
    // A Ref does not keep the bell alive, so it can still be valid at the end only because the
    // closure owns its receiver.
    const Ref<Bell> link(*bell);
    bell = nullptr;
    EXPECT_EQ(closure.apply({}, Values({4})), Value("4/0"));
    EXPECT_EQ(closure.call("ignored", Values({4, 5})), Value("4/5"));
    EXPECT_THROW(closure.apply({}, Values({1, 2, 3})), OutOfRangeException);
    EXPECT_TRUE(link);
}

TEST_F(ClosuresTest, PassesAsManyElementsAsItDeclares) {
    BindingMethodClosure strict(bell, "Count", 1, Defaults::Off);
    // With defaults off, the declared count of 1 cuts the three elements to one. With defaults on,
    // a surplus is an error instead.
    EXPECT_EQ(strict.apply({}, *AS3Array::Of({7, 8, 9})), Value(1));
    BindingMethodClosure withDefaults(bell, "Count", 1, Defaults::On);
    EXPECT_THROW(withDefaults.apply({}, *AS3Array::Of({7, 8, 9})), OutOfRangeException);
    EXPECT_THROW(BindingMethodClosure(bell, "Hum", 0, Defaults::Off), NullReferenceException);
}

TEST_F(ClosuresTest, TheCalleeMayChangeTheArrayOfItsArguments) {
    BindingMethodClosure closure(bell, "Overwrite", 1, Defaults::Off);
    // The array itself is passed, and its first element is replaced during the call. The old text
    // comes back because the arguments were copied out beforehand.
    EXPECT_EQ(closure.apply({}, *bell->tunes), Value("first"));
}

TEST_F(ClosuresTest, BecomesAPlainFunction) {
    const auto closure = MakeShared<MethodClosure>(Find("Ring"));
    const Class* const bellClass = &ClassIn(slotOf<Bell>);
    const Class* const number = &ClassOf(Value(1));
    const Class* const text = &ClassOf(Value(""));
    // The last class is that of the result; before it come the receiver and the parameters. The
    // plain function wants the exact count and does not turn text into a number.
    const Shared<Callable> ring = closure->MakeFuncN({bellClass, number, number, text});
    EXPECT_EQ(ring->Call(Values({bell, 2, 3})), Value("2/3")) << "the bell comes first";
    EXPECT_THROW(ring->Call(Values({bell, 2})), ParameterCountException);
    EXPECT_THROW(ring->Call(Values({bell, "2", 3})), ArgumentException);
    EXPECT_THROW(closure->MakeFuncN({number, number, text}), ArgumentException);
    EXPECT_THROW(closure->MakeActionN({bellClass, number, number}), ArgumentException) << "it has a result";
    EXPECT_THROW(closure->MakeActionN({number, number, number, number, number, number}), NullArgumentException);

    const auto bound = MakeShared<BindingMethodClosure>(bell, Find("Break"), Defaults::On);
    EXPECT_THROW(bound->MaskAction0()->Call({}), Error);
    EXPECT_EQ(bell->calls, 2);
}

TEST(MethodObject, PassesTheReceiverOnlyToActions) {
    std::size_t given = 0;
    const MethodObject action([&](const MethodObject::Arguments& all) { given = all.size(); });
    action.apply("me", Values({1, 2}));
    EXPECT_EQ(given, 2u);
    // For an action, call puts the receiver in front of the arguments, 1 + 2 = 3. A function that
    // returns a value gets the arguments alone.
    action.call("me", Values({1, 2}));
    EXPECT_EQ(given, 3u);
    const MethodObject function([](const MethodObject::Arguments& all) { return Value(all.front()); });
    EXPECT_EQ(function.call("me", Values({1, 2})), Value(1));
}

TEST_F(ClosuresTest, ErrorNamesTheMethod) {
    BindingMethodClosure closure(bell, Find("Break"), Defaults::Off);
    try {
        // An Error thrown by the method leaves call as an Exception that names class and method,
        // whereas apply returns null.
        closure.call({}, std::span<const Value>());
        FAIL();
    } catch (const Error&) {
        FAIL() << "scripts must not catch it";
    } catch (const Exception& error) {
        EXPECT_TRUE(error.Message().ends_with("\nBindingMethodClosure::类:Test.Bell 方法:Break\ncracked"))
            << error.Message();
    }
    EXPECT_TRUE(closure.apply({}, AS3Array()).IsNull()) << "this form logs the error of scripts";
}

TEST_F(ClosuresTest, ComparesByOwnerAndName) {
    const auto other = MakeShared<Bell>();
    const BindingMethodClosure bound(bell, Find("Ring"), Defaults::On), boundToOther(other, Find("Ring"), Defaults::On);
    // The receivers differ, yet equality looks at the owner, which closures built straight from a
    // Method do not have. MakeClosure records the object as owner, so the next two are unequal.
    EXPECT_TRUE(MethodClosure::equals(&bound, &boundToOther)) << "neither has an owner";
    const auto owned = MakeClosure(*bell, "Ring", &Bell::Ring), ownedByOther = MakeClosure(*other, "Ring", &Bell::Ring);
    EXPECT_FALSE(MethodClosure::equals(owned.Get(), ownedByOther.Get()));
    EXPECT_FALSE(MethodClosure::equals(owned.Get(), nullptr));
}

TEST_F(ClosuresTest, CallsTypedFunctionsWithConvertedArguments) {
    std::string taken;
    // Puts a semicolon after each value, so 1 with a missing second value reads 1;undefined;. Each
    // call replaces the text of the one before.
    const auto note = [&](const auto&... values) { taken = ((TextOf(values).Str() + ";") + ...); };
    ActionClosure1<std::int32_t> one({}, "one", [&](std::int32_t a) { note(a); });
    ActionClosure2<Value, Value> two({}, "two", [&](const Value& a, const Value& b) { note(a, b); });
    ActionClosure3<Value, Value, Value> three({}, "three", [&](Value a, Value b, Value c) { note(a, b, c); });

    struct Case {
        MethodClosure& closure;
        std::vector<Value> args;
        std::string_view byApply, byCall;
    };
    // Halves round to the even number: 2.5 gives 2, while 2.7 gives 3. Missing arguments arrive as
    // undefined. The two forms part in one row, two parameters with three arguments, where apply
    // passes none of them on and call passes the first.
    const Case cases[] = {
        {.closure = one, .args = {2.7}, .byApply = "3;", .byCall = "3;"},
        {.closure = one, .args = {2.5, 1}, .byApply = "2;", .byCall = "2;"},
        {.closure = two, .args = {1}, .byApply = "1;undefined;", .byCall = "1;undefined;"},
        {.closure = two, .args = {1, 2}, .byApply = "1;2;", .byCall = "1;2;"},
        {.closure = two, .args = {1, 2, 3}, .byApply = "undefined;undefined;", .byCall = "1;undefined;"},
        {.closure = three, .args = {1, 2}, .byApply = "1;2;undefined;", .byCall = "1;2;undefined;"},
        {.closure = three, .args = {1, 2, 3, 4}, .byApply = "1;2;3;", .byCall = "1;2;3;"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.closure.FuncName().Str() + " with " + std::to_string(c.args.size()));
        c.closure.apply({}, c.args);
        EXPECT_EQ(taken, c.byApply);
        c.closure.call({}, c.args);
        EXPECT_EQ(taken, c.byCall);
    }
    EXPECT_THROW(one.call({}, std::span<const Value>()), OutOfRangeException);
    EXPECT_THROW(one.apply(), InvalidCastException) << "an int has no undefined value";
    try {
        one.call({}, Values({nullptr}));
        FAIL();
    } catch (const InvalidCastException& error) {
        EXPECT_EQ(error.Message(), "Null object cannot be converted to a value type.");
    }
    EXPECT_THROW(one.call({}, Values({"x"})), FormatException);

    auto method = MakeClosure(*bell, "Ring", &Bell::Ring);
    EXPECT_EQ(method->call({}, Values({"1", 2})), Value("1/2"));
    // Unlike a BindingMethodClosure, this closure does not keep its object alive.
    bell = nullptr;
    EXPECT_THROW(method->call({}, Values({1, 2})), NullReferenceException);
}

TEST_F(ClosuresTest, RegistersOneListenerForEachOwnerAndName) {
    DicBindingMethodClosureAndChain registry;
    const auto closure = MakeClosure(*bell, "Ring", &Bell::Ring);
    const auto bound = MakeShared<BindingMethodClosure>(bell, Find("Break"), Defaults::On);
    registry.add(closure, bell.Get());
    registry.add(MakeClosure(*bell, "Ring", &Bell::Ring), bell.Get());
    registry.remove(*MakeClosure(*bell, "Hum", &Bell::Ring));
    EXPECT_FALSE(registry.isEmpty());
    // One removal empties the registry, so the second add with the same owner and name was
    // ignored. Removing Hum touched nothing, although owner and function were the same.
    registry.remove(*closure);
    EXPECT_TRUE(registry.isEmpty());

    registry.add(bound, bell.Get());
    EXPECT_THROW(registry.add(Shared<MethodClosure>(bound), bell.Get()), NullArgumentException);
    // A single removal is enough, so the refused second add changed nothing.
    registry.remove(*bound);
    EXPECT_TRUE(registry.isEmpty());
}

}  // namespace
}  // namespace rail::as3r
