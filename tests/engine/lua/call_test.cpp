/*
 * Calls Lua functions through typed C++ signatures and checks that arguments, results and errors
 * convert properly. Each call is given a name and then bound to a function; the name is what error
 * messages mention. The tests define the functions in a script, bind them and compare.
 */
#include "engine/lua/call.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/lua/environment.h"

namespace rail::engine {
namespace {

class LuaCallTest : public testing::Test {
protected:
    // Names the call after a global and binds it in one step, so the function must be defined
    // before this is constructed.
    template <class F>
    struct Bound : LuaCall<F> {
        Bound(const LuaEnvironment& lua, const char* name) : LuaCall<F>(name) {
            // The base depends on F, so Bind is found only when called through this.
            this->Bind(lua.Global()->GetFunction(name));
        }
    };
    // Reduces a failure to "type: message" and drops any result; "none" means that nothing was
    // thrown.
    template <class Call>
    std::string ErrorOf(const Call& call) {
        try {
            call();
        } catch (const Exception& error) {
            return std::string(error.TypeName()) + ": " + error.Message();
        }
        return "none";
    }

    LuaEnvironment lua;
};

TEST_F(LuaCallTest, PassesTypedArgumentsAndResults) {
    lua.DoString(R"(
        function Multiply(a, b) return a * b // 10000 end
        function Describe(text, none, flag, real, callback, list)
            return text .. tostring(none) .. tostring(flag) .. real .. callback("!") .. #list
        end
        function IsFound(x) return x end
        function Weapons(index) return {index, index + 1} end
    )");
    // The product, 60000000000000000, needs 64 bits, and dividing it by 10000 with // keeps it an
    // integer.
    EXPECT_EQ((Bound<std::int64_t(std::int64_t, std::int64_t)>(lua, "Multiply")(3000000000000, 20000)), 6000000000000);
    const std::function<String(String)> echo = [](const String& text) { return text; };
    // The null String arrives as nil, the C++ function is callable from Lua, and the vector has
    // length 2, which gives "a", "nil", "true", "0.5", "!" and "2".
    EXPECT_EQ((Bound<String(std::string_view, String, bool, float, std::function<String(String)>, std::vector<int>)>(
                  lua, "Describe")("a", nullptr, true, 0.5f, echo, {7, 8})),
              "aniltrue0.5!2");
    const Bound<bool(Value)> call(lua, "IsFound");
    // The same function is wrapped in two ways: through a typed call, and by unboxing it as a
    // std::function.
    const std::function<bool(Value)> predicates[] = {
        [&](const Value& value) { return call(value); },
        Convert<std::function<bool(Value)>>::Unbox(Value(lua.Global()->GetFunction("IsFound"))),
    };
    for (const auto& isFound : predicates) {
        // IsFound returns its argument unchanged, so a bool result must follow Lua's rule that nil
        // is false and a text is true.
        EXPECT_FALSE(isFound(Value()));
        EXPECT_TRUE(isFound("x")) << "as scripts themselves test it";
    }
    EXPECT_EQ(Bound<std::vector<int>(int)>(lua, "Weapons")(4), (std::vector<int>{4, 5}));
}

TEST_F(LuaCallTest, ErrorsNameTheFunction) {
    lua.DoString("function GetLevel() return 'high' end function GetPid() return {} end function Fail() error('x') end",
                 "test");
    LuaCall<void()> empty("CommonTips.OnPrompt");
    EXPECT_FALSE(empty);
    EXPECT_EQ(ErrorOf(empty), "NullReferenceException: the scripts have no function CommonTips.OnPrompt");
    // No such global is defined, so binding leaves the call empty.
    empty.Bind(lua.Global()->GetFunction("CommonTips"));
    EXPECT_FALSE(empty) << "nor has a missing one";
    EXPECT_EQ(ErrorOf(Bound<int()>(lua, "GetLevel")),
              "InvalidCastException: GetLevel answered the text \"high\" instead of int32");
    EXPECT_EQ(ErrorOf(Bound<String()>(lua, "GetPid")), "InvalidCastException: GetPid answered a list instead of text");
    EXPECT_EQ(ErrorOf(Bound<void()>(lua, "Fail")), "ScriptException: test:1: x");
}

template <std::size_t... I>
std::int64_t AddAll(const Shared<LuaFunction>& function, std::index_sequence<I...>) {
    // The condition holds for every index used here; it's there to make the type depend on I, so
    // that the pack expands to one 64-bit parameter per index.
    LuaCall<std::int64_t(std::enable_if_t<(I < 1000), std::int64_t>...)> call("AddAll");
    call.Bind(function);
    return call(static_cast<std::int64_t>(I)...);
}

TEST_F(LuaCallTest, TakesAsManyArgumentsAsTheLongestFormula) {
    lua.DoString("function AddAll(...) local sum = 0 for _, x in ipairs {...} do sum = sum + x end return sum end");
    // The arguments are 0 to 56, whose sum is 1596.
    EXPECT_EQ(AddAll(lua.Global()->GetFunction("AddAll"), std::make_index_sequence<57>()), 56 * 57 / 2);
}

}  // namespace
}  // namespace rail::engine
