#include "core/util/util_classes.h"

#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "base/registry/convert.h"
#include "engine/describe.h"
#include "engine/math/vector.h"

namespace rail {
namespace {

Value Call(std::string_view type, std::string_view method, const std::vector<Value>& arguments) {
    return ClassRegistry::Get().Get(type).Call(nullptr, method, arguments);
}

TEST(UtilityClasses, ParsingAnswersScriptsTheValueOrNull) {
    EXPECT_EQ(Call("StringUtil", "TryParse", {"1"}), Value(true));
    EXPECT_TRUE(Call("StringUtil", "TryParse", {"yes"}).IsNull());
    EXPECT_EQ(Convert<engine::Vector3>::Unbox(Call("StringUtil", "TryParse", {"1|2|3", "|"})),
              (engine::Vector3{1, 2, 3}));
    const Class& int32 = ClassRegistry::Get().Get("System.Int32");
    EXPECT_EQ(Call("StringUtil", "TryParse", {0, "12", int32}), Value(12));
    EXPECT_EQ(Call("StringUtil", "TryParsePercent", {"50%"}), Value(0.5f));
}

TEST(UtilityClasses, CurvesAreCalledByNameAndByType) {
    EXPECT_EQ(Call("MathUtil", "easeInQuad", {0, 10, 0.5}), Value(2.5f));
    EXPECT_EQ(Call("MathUtil", "Curve", {"easeInQuad", 0, 10, 0.5}), Value(2.5f));
    EXPECT_EQ(Call("TimeTool", "TimeStamp", {2000, 1, 1, 0, 0, 0}), Value(std::int64_t{946684800}));
}

}  // namespace
}  // namespace rail
