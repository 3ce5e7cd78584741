/*
 * Registers the maths types with a ClassRegistry under "Engine." names, along with their fields,
 * properties, methods and operators. DescribeMath runs one function per group of types, and each
 * adds its classes and chains members onto the builder it gets back. Two templates hold what
 * several types share, so that the functions for single types add only what differs. The unary
 * plus before a lambda turns it into a plain function pointer with one concrete signature.
 */
#include "engine/math/math_classes.h"

#include "base/registry/class_builder.h"
#include "engine/math/bounds.h"
#include "engine/math/color.h"
#include "engine/math/curve.h"
#include "engine/math/quaternion.h"
#include "engine/math/random.h"
#include "engine/math/ray.h"
#include "engine/math/rect.h"

namespace rail::engine {

namespace {

// Methods named like Lua metamethods implement the operators.
template <class V>
void DescribeArithmetic(ClassBuilder<V>& builder) {
    // V needs +, - and * with both a float and another V. "__mul" is described three times so that
    // a factor may stand on either side and two values can be multiplied by component. The version
    // with the factor first swaps its operands, so V needs no operator of its own for that order.
    builder
        .Static(
            "__add", +[](V a, V b) { return a + b; })
        .Static(
            "__sub", +[](V a, V b) { return a - b; })
        .Static(
            "__mul", +[](V a, float factor) { return a * factor; })
        .Static(
            "__mul", +[](float factor, V a) { return a * factor; })
        .Static(
            "__mul", +[](V a, V b) { return a * b; });
}

// Adds what the vector types have in common. Length, Dot and the like are overloaded free
// functions without a single address to pass, so lambdas wrap them and let the argument type
// choose. Length and SquaredLength are methods and take the object as their first parameter, while
// Normalize is static: it works on a copy and returns the result, leaving the caller's vector as
// it was.
template <AnyVector V>
void DescribeVector(ClassBuilder<V>& builder) {
    DescribeArithmetic(builder);
    builder
        .Static(
            "__div", +[](V v, float divisor) { return v / divisor; })
        .Static(
            "__unm", +[](V v) { return -v; })
        .StaticField("zero", &V::zero)
        .StaticField("one", &V::one)
        .Method(
            "Length", +[](V& v) { return Length(v); })
        .Method(
            "SquaredLength", +[](V& v) { return SquaredLength(v); })
        .Static(
            "Normalize", +[](V v) { return Normalize(v); })
        .Static(
            "Distance", +[](V a, V b) { return Distance(a, b); })
        .Static(
            "Dot", +[](V a, V b) { return Dot(a, b); })
        .Static(
            "Lerp", +[](V from, V to, float part) { return Lerp(from, to, part); })
        .Static(
            "LerpUnclamped", +[](V from, V to, float part) { return LerpUnclamped(from, to, part); });
}

void DescribeVectors(ClassRegistry& classes) {
    auto vector2 = classes.Add<Vector2>("Engine.Vector2");
    // The braces hold default arguments, here one for each parameter, so a vector made without
    // arguments is zero.
    vector2.Constructor<float, float>({0.0f, 0.0f}).Field("x", &Vector2::x).Field("y", &Vector2::y);
    // The builder is kept in a variable because DescribeVector takes it by reference, in the
    // middle of the description.
    DescribeVector(vector2);
    vector2.StaticField("right", &Vector2::right)
        .StaticField("up", &Vector2::up)
        .Static(
            "Angle", +[](Vector2 from, Vector2 to) { return Angle(from, to); })
        .Static(
            "SignedAngle", +[](Vector2 from, Vector2 to) { return SignedAngle(from, to); });

    auto vector3 = classes.Add<Vector3>("Engine.Vector3");
    vector3.Constructor<float, float, float>({0.0f, 0.0f, 0.0f})
        .Field("x", &Vector3::x)
        .Field("y", &Vector3::y)
        .Field("z", &Vector3::z);
    DescribeVector(vector3);
    // Cross exists only for this type. SignedAngle takes an axis here, unlike for Vector2, because
    // two directions in space have no sense of turning until a side to view them from is chosen.
    vector3.StaticField("right", &Vector3::right)
        .StaticField("up", &Vector3::up)
        .StaticField("forward", &Vector3::forward)
        .Static(
            "Cross", +[](Vector3 a, Vector3 b) { return Cross(a, b); })
        .Static(
            "Angle", +[](Vector3 from, Vector3 to) { return Angle(from, to); })
        .Static(
            "SignedAngle", +[](Vector3 from, Vector3 to, Vector3 axis) { return SignedAngle(from, to, axis); })
        .Static(
            "RotateTowards", +[](Vector3 from, Vector3 to, float maxRadians, float maxLengthChange) {
                return RotateTowards(from, to, maxRadians, maxLengthChange);
            });

    auto vector4 = classes.Add<Vector4>("Engine.Vector4");
    vector4.Constructor<float, float, float, float>({0.0f, 0.0f, 0.0f, 0.0f})
        .Field("x", &Vector4::x)
        .Field("y", &Vector4::y)
        .Field("z", &Vector4::z)
        .Field("w", &Vector4::w);
    // Has only the shared members, with no directions or angles.
    DescribeVector(vector4);
}

void DescribeQuaternion(ClassRegistry& classes) {
    // The default arguments form the identity, since w is 1. DescribeArithmetic is not used,
    // because rotations are only multiplied: by another rotation to combine them, or by a vector
    // to turn it. "eulerAngles" has a getter alone, so a rotation is set from angles through one
    // of the two "Euler" overloads. The default `up` of "LookRotation" is a Vector3 and not a
    // plain number, so it is boxed explicitly.
    classes.Add<Quaternion>("Engine.Quaternion")
        .Constructor<float, float, float, float>({0.0f, 0.0f, 0.0f, 1.0f})
        .Field("x", &Quaternion::x)
        .Field("y", &Quaternion::y)
        .Field("z", &Quaternion::z)
        .Field("w", &Quaternion::w)
        .StaticField("identity", &Quaternion::identity)
        .Property("eulerAngles", &Quaternion::EulerAngles)
        .Static(
            "Euler", +[](Vector3 angles) { return Quaternion::Euler(angles); })
        .Static(
            "Euler", +[](float x, float y, float z) { return Quaternion::Euler(x, y, z); })
        .Static(
            "AngleAxis", +[](float angle, Vector3 axis) { return Quaternion::AngleAxis(angle, axis); })
        .Static("LookRotation", +[](Vector3 front, Vector3 up) { return Quaternion::LookRotation(front, up); },
                {Convert<Vector3>::Box(Vector3::up)})
        .Static(
            "FromToRotation", +[](Vector3 from, Vector3 to) { return Quaternion::FromToRotation(from, to); })
        .Static(
            "Inverse", +[](Quaternion rotation) { return Inverse(rotation); })
        .Static(
            "Angle", +[](Quaternion a, Quaternion b) { return Angle(a, b); })
        .Static(
            "Slerp", +[](Quaternion from, Quaternion to, float part) { return Slerp(from, to, part); })
        .Static(
            "__mul", +[](Quaternion a, Quaternion b) { return a * b; })
        .Static(
            "__mul", +[](Quaternion rotation, Vector3 v) { return rotation * v; });
}

void DescribeShapes(ClassRegistry& classes) {
    classes.Add<Rect>("Engine.Rect")
        .Constructor<float, float, float, float>({0.0f, 0.0f, 0.0f, 0.0f})
        .Field("x", &Rect::x)
        .Field("y", &Rect::y)
        .Field("width", &Rect::width)
        .Field("height", &Rect::height)
        .Property("min", &Rect::Min)
        .Property("max", &Rect::Max)
        .Property("size", &Rect::Size)
        .Property("center", &Rect::Center)
        .Method("Contains", &Rect::Contains);
    // Scripts pass the full size, while the struct stores half of it: a size of (2, 4, 6) gives
    // extents of (1, 2, 3). The minimum, maximum and size are computed by getters, so they follow
    // any change to the two fields. Enclose is overloaded, and each cast selects one version to
    // take the address of.
    classes.Add<Bounds>("Engine.Bounds")
        .Constructor(+[](Vector3 center, Vector3 size) {
            return Bounds{center, size * 0.5f};
        })
        .Field("center", &Bounds::center)
        .Field("extents", &Bounds::extents)
        .Property("min", &Bounds::Min)
        .Property("max", &Bounds::Max)
        .Property("size", &Bounds::Size)
        .Method("Contains", &Bounds::Contains)
        .Method("Enclose", static_cast<void (Bounds::*)(const Vector3&)>(&Bounds::Enclose))
        .Method("Enclose", static_cast<void (Bounds::*)(const Bounds&)>(&Bounds::Enclose));
    // There are no default arguments here: a ray needs both an origin and a direction.
    classes.Add<Ray>("Engine.Ray")
        .Constructor<Vector3, Vector3>()
        .Field("origin", &Ray::origin)
        .Field("direction", &Ray::direction)
        .Method("PointAt", &Ray::PointAt);
}

void DescribeColor(ClassRegistry& classes) {
    auto color = classes.Add<Color>("Engine.Color");
    // The one default is for alpha, as in the C++ constructor, so three numbers give an opaque
    // colour. The constructor without arguments is separate because it gives transparent black,
    // with alpha 0.
    color.Constructor<float, float, float, float>({1.0f})
        .Constructor<>()
        .Field("r", &Color::r)
        .Field("g", &Color::g)
        .Field("b", &Color::b)
        .Field("a", &Color::a);
    DescribeArithmetic(color);
    // "ParseHtml" returns clear for text that cannot be parsed, where the C++ function returns
    // nullopt. The caller therefore can't tell bad text from "#0000".
    color.StaticField("clear", &Color::clear)
        .StaticField("black", &Color::black)
        .StaticField("white", &Color::white)
        .StaticField("red", &Color::red)
        .StaticField("green", &Color::green)
        .StaticField("blue", &Color::blue)
        .Static(
            "ParseHtml", +[](std::string_view text) { return Color::ParseHtml(text).value_or(Color::clear); })
        .Static(
            "Lerp", +[](Color from, Color to, float part) { return Lerp(from, to, part); });
}

void DescribeCurve(ClassRegistry& classes) {
    using Key = AnimationCurve::Key;
    // Described as a class of its own because the curve takes and returns vectors of keys. The two
    // defaults are for the tangents: a key given only a time and a value is flat, so the curve
    // eases in and out of it.
    classes.Add<Key>("Engine.AnimationCurve.Key")
        .Constructor<float, float, float, float>({0.0f, 0.0f})
        .Field("time", &Key::time)
        .Field("value", &Key::value)
        .Field("inTangent", &Key::inTangent)
        .Field("outTangent", &Key::outTangent);
    // Assigned keys pass through SetKeys, which sorts them, so they may come in any order but can
    // read back in another. Keep writes on SetKeys or AddKey: Evaluate uses a binary search, which
    // needs sorted keys.
    classes.Add<AnimationCurve>("Engine.AnimationCurve")
        .Constructor<>()
        .Constructor<std::vector<Key>>()
        .StoredProperty("keys", &AnimationCurve::Keys, &AnimationCurve::SetKeys)
        .Field("loop", &AnimationCurve::loop)
        .Method("AddKey", &AnimationCurve::AddKey)
        .Method("Evaluate", &AnimationCurve::Evaluate);
}

}  // namespace

void DescribeMath(ClassRegistry& classes) {
    DescribeVectors(classes);
    DescribeQuaternion(classes);
    DescribeShapes(classes);
    DescribeColor(classes);
    DescribeCurve(classes);
    // Random gets static functions only and no constructor. Each cast picks one overload, so the
    // int and float versions share the name "Range".
    classes.Add<Random>("Engine.Random")
        .Static("Range", static_cast<int (*)(int, int)>(Random::Range))
        .Static("Range", static_cast<float (*)(float, float)>(Random::Range))
        .Static("InsideUnitDisc", Random::InsideUnitDisc)
        .Static("Seed", Random::Seed);
}

}  // namespace rail::engine
