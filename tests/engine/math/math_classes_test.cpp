/*
 * Checks the math types as scripts see them, through the class registry: arguments are boxed into
 * Values, a method or field is looked up by name, and the result is unboxed for comparison.
 */
#include "engine/math/math_classes.h"

#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "engine/math/color.h"
#include "engine/math/quaternion.h"

namespace rail::engine {
namespace {

template <class T>
Value Box(const T& value) {
    return Convert<T>::Box(value);
}

// Passes nullptr as the object, so operators get both operands as arguments, the way static
// methods do.
template <class R>
R Call(std::string_view type, std::string_view method, const std::vector<Value>& arguments) {
    ClassRegistry::Get().Include(DescribeMath);
    return Convert<R>::Unbox(ClassRegistry::Get().Get(type).Call(nullptr, method, arguments));
}

TEST(MathClasses, ScriptsCalculateWithThem) {
    const Value a = Box(Vector3{1, 2, 3});
    const Value b = Box(Vector3{4, 0, 0});
    EXPECT_EQ(Call<Vector3>("Vector3", "__add", {a, b}), (Vector3{5, 2, 3}));
    // The number may be an integer or a double and stand on either side; two vectors multiply by
    // component, so {1, 2, 3} times {4, 0, 0} gives {4, 0, 0}.
    EXPECT_EQ(Call<Vector3>("Vector3", "__mul", {a, 2}), (Vector3{2, 4, 6}));
    EXPECT_EQ(Call<Vector3>("Vector3", "__mul", {2.0, a}), (Vector3{2, 4, 6}));
    EXPECT_EQ(Call<Vector3>("Vector3", "__mul", {a, b}), (Vector3{4, 0, 0}));
    EXPECT_EQ(Call<Vector3>("Quaternion", "__mul", {Box(Quaternion::identity), a}), (Vector3{1, 2, 3}));
    EXPECT_EQ(Call<Quaternion>("Quaternion", "LookRotation", {Box(Vector3::forward)}), Quaternion::identity);
    EXPECT_EQ(Call<Color>("Color", "ParseHtml", {"no colour"}), Color::clear);
}

TEST(MathClasses, ScriptsSeeFieldsAndText) {
    ClassRegistry::Get().Include(DescribeMath);
    const Class& type = ClassRegistry::Get().Get("Engine.Vector3");
    const Value made = type.Make(std::vector<Value>{1.5f, -2});
    // SelfOf has to point into the boxed vector itself, not at a copy, or the new z would not show
    // up in made.
    type.FindField("z")->Set(SelfOf(made), 0.125);
    EXPECT_EQ(Convert<Vector3>::Unbox(made), (Vector3{1.5f, -2, 0.125f}));
    // 0.125 lies exactly between 0.12 and 0.13 and has to round away from zero; rounding to even
    // would print 0.12.
    EXPECT_EQ(Format("{0} {0:F1}", Vector3{1.5f, -2, 0.125f}), "(1.50, -2.00, 0.13) (1.5, -2.0, 0.1)");
}

}  // namespace
}  // namespace rail::engine
