/*
 * Registers the geometry types with the class registry, so that scripts can construct them, use
 * their fields and call their methods. DescribeGeometry is the entry point and runs one helper per
 * group; each helper calls Add with the script name and chains constructors, fields, methods and
 * statics onto the builder that comes back. Tables of double fields go through AddFields. The
 * quoted names are what scripts refer to, so they have to stay the same even when a C++ member is
 * renamed.
 */
#include "script/library/geometry_classes.h"

#include "base/registry/class_builder.h"
#include "engine/math/vector.h"
#include "script/dynamic/array_enum.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/library/line.h"
#include "script/library/plane_math.h"
#include "script/library/rectangle.h"
#include "script/library/transform.h"

namespace rail::as3r {

namespace {

// Registers a table of fields on one class. F and N are deduced from the array, so a table can
// hold members of a single type only, and a field of another type needs its own call to Field. The
// names are views, so the rows use string literals, which outlive the call.
template <class T, class F, std::size_t N>
void AddFields(ClassBuilder<T>& builder, const std::pair<std::string_view, F T::*> (&fields)[N]) {
    for (const auto& [name, field] : fields) builder.Field(name, field);
}

// The lambdas cover what has no member function to point at. The unary plus turns each one into a
// plain function pointer, which works only while the lambda captures nothing.
void DescribeShapes(ClassRegistry& classes) {
    // The two zeros are the default coordinates. The second constructor accepts an engine vector
    // and passes on x and y, dropping z.
    classes.Add<Point>("as3R.flash.geom.Point")
        .Constructor<double, double>({0.0, 0.0})
        .Constructor(+[](const engine::Vector3& v) { return MakeShared<Point>(v.x, v.y); })
        .Field("x", &Point::x)
        .Field("y", &Point::y)
        .Property("length", &Point::Length)
        .Method("add", &Point::add)
        .Method(
            "GetEnumerator",
            +[](Point& point) {
                // Fills a new list on each call, x before y, and the enumerator is built on that
                // list rather than on the point.
                return MakeShared<ArrayEnum>(std::vector<Value>{point.x, point.y});
            })
        .Method("clone", &Point::clone)
        .Method("equals", &Point::equals)
        .Method("copyFrom", &Point::copyFrom)
        .Method("setTo", &Point::setTo)
        .Static("distance", &Point::distance);

    // The builder needs a name here because AddFields takes it by non-const reference, which a
    // temporary can't bind to.
    auto rectangle = classes.Add<Rectangle>("as3R.flash.geom.Rectangle");
    constexpr std::pair<std::string_view, double Rectangle::*> sides[] = {
        {"x", &Rectangle::x}, {"y", &Rectangle::y}, {"width", &Rectangle::width}, {"height", &Rectangle::height}};
    AddFields(rectangle, sides);
    // The four edges come with a getter alone, while size also has a setter. The corner fields are
    // added here because the table above holds doubles only.
    rectangle.Constructor<double, double, double, double>({0.0, 0.0, 0.0, 0.0})
        .Field("bottomRight", &Rectangle::bottomRight)
        .Field("topLeft", &Rectangle::topLeft)
        .Property("left", &Rectangle::Left)
        .Property("right", &Rectangle::Right)
        .Property("top", &Rectangle::Top)
        .Property("bottom", &Rectangle::Bottom)
        .Property("size", &Rectangle::Size, &Rectangle::SetSize)
        .Method(
            "GetEnumerator",
            +[](Rectangle& r) {
                return MakeShared<ArrayEnum>(std::vector<Value>{r.x, r.y, r.width, r.height});
            })
        .Method("setSize", &Rectangle::setSize)
        .Method("setTo", &Rectangle::setTo)
        .Method("copyFrom", &Rectangle::copyFrom)
        .Method("clone", &Rectangle::clone)
        .Method("equals", &Rectangle::equals)
        .Method("contains", &Rectangle::contains)
        .Method("ToString", &Rectangle::ToText);
}

// Serves as the script constructor of ColorTransform. The parameters run through the four
// multipliers and then the four offsets, and the defaults listed in DescribeMatrix follow the same
// order: 1 for each multiplier and 0 for each offset. A script that passes just 0.5 gets a red
// multiplier of 0.5, the other multipliers at 1 and no offsets. A change to the order here has to
// be made in that list too.
Shared<ColorTransform> MakeColorTransform(double red, double green, double blue, double alpha, double redOffset,
                                          double greenOffset, double blueOffset, double alphaOffset) {
    auto made = MakeShared<ColorTransform>();
    made->redMultiplier = red;
    made->greenMultiplier = green;
    made->blueMultiplier = blue;
    made->alphaMultiplier = alpha;
    made->redOffset = redOffset;
    made->greenOffset = greenOffset;
    made->blueOffset = blueOffset;
    made->alphaOffset = alphaOffset;
    return made;
}

void DescribeMatrix(ClassRegistry& classes) {
    // These are static because the builder receives their addresses, which must stay valid after
    // this function returns. `one` has 1 in all six places, so it is not the identity, which is 1,
    // 0, 0, 1, 0, 0.
    static const Shared<Matrix> zero = MakeShared<Matrix>(0, 0, 0, 0, 0, 0), one = MakeShared<Matrix>(1, 1, 1, 1, 1, 1);
    auto matrix = classes.Add<Matrix>("as3R.flash.geom.Matrix");
    constexpr std::pair<std::string_view, double Matrix::*> numbers[] = {
        {"a", &Matrix::a},   {"b", &Matrix::b}, {"c", &Matrix::c}, {"d", &Matrix::d}, {"tx", &Matrix::tx},
        {"ty", &Matrix::ty}, {"u", &Matrix::u}, {"v", &Matrix::v}, {"w", &Matrix::w}};
    AddFields(matrix, numbers);
    // The six defaults form the identity. The copy constructor carries over u, v and w as well,
    // whereas copyFrom and setTo write just the other six numbers. A pointer to a member function
    // loses its default arguments, so the three zeros after createBox and createGradientBox repeat
    // those in matrix.h for rotation, x and y; change both places together.
    matrix.Constructor<double, double, double, double, double, double>({1.0, 0.0, 0.0, 1.0, 0.0, 0.0})
        .Constructor<const Matrix&>()
        .StaticField("Zero", &zero)
        .StaticField("One", &one)
        .StaticField("MAGIC_GRADIENT_FACTOR", &Matrix::MAGIC_GRADIENT_FACTOR)
        .Method("setTo", &Matrix::setTo)
        .Method("identity", &Matrix::identity)
        .Method("copyFrom", &Matrix::copyFrom)
        .Method("concat", &Matrix::concat)
        .Method("invert", &Matrix::invert)
        .Method("translate", &Matrix::translate)
        .Method("scale", &Matrix::scale)
        .Method("rotate", &Matrix::rotate)
        .Method("createBox", &Matrix::createBox, {0.0, 0.0, 0.0})
        .Method("createGradientBox", &Matrix::createGradientBox, {0.0, 0.0, 0.0})
        .Method("GetHashCode", &Matrix::GetHashCode)
        .Method("ToString", &Matrix::ToText)
        .Static("compare", &Matrix::compare)
        .Static("mulThousand2Int", &Matrix::mulThousand2Int);

    // An empty type that gives the static `clone` a class name of its own. The function takes the
    // matrix as an argument and returns a new one through the copy constructor, so changing the
    // result leaves the source as it was.
    struct MatrixExpand {};
    classes.Add<MatrixExpand>("as3R.flash.geom.MatrixExpand")
        .Static(
            "clone", +[](const Matrix& mx) { return MakeShared<Matrix>(mx); });

    auto color = classes.Add<ColorTransform>("as3R.flash.geom.ColorTransform");
    constexpr std::pair<std::string_view, double ColorTransform::*> parts[] = {
        {"redMultiplier", &ColorTransform::redMultiplier},   {"greenMultiplier", &ColorTransform::greenMultiplier},
        {"blueMultiplier", &ColorTransform::blueMultiplier}, {"alphaMultiplier", &ColorTransform::alphaMultiplier},
        {"redOffset", &ColorTransform::redOffset},           {"greenOffset", &ColorTransform::greenOffset},
        {"blueOffset", &ColorTransform::blueOffset},         {"alphaOffset", &ColorTransform::alphaOffset}};
    AddFields(color, parts);
    color.Field("color", &ColorTransform::color)
        .Constructor(MakeColorTransform, {1.0, 1.0, 1.0, 1.0, 0.0, 0.0, 0.0, 0.0});
    classes.Add<Transform>("as3R.flash.geom.Transform")
        .Constructor<>()
        .Field("matrix", &Transform::matrix)
        .Field("colorTransform", &Transform::colorTransform);
}

void DescribeLine(ClassRegistry& classes) {
    // Names AirObject as the base, in step with the C++ inheritance of Line.
    auto line = classes.Add<Line, AirObject>("as3R.tarnwick.gmathLab.Line");
    constexpr std::pair<std::string_view, double Line::*> numbers[] = {
        {"p1x", &Line::p1x},      {"p1y", &Line::p1y},
        {"p2x", &Line::p2x},      {"p2y", &Line::p2y},
        {"k", &Line::k},          {"dt", &Line::dt},
        {"a", &Line::a},          {"b", &Line::b},
        {"c", &Line::c},          {"sqrtA2B2", &Line::sqrtA2B2},
        {"Length", &Line::Length}};
    AddFields(line, numbers);
    // Writing an end coordinate such as p1x changes that number alone; the slope, the intercept
    // and the length keep their old values until reinit computes the whole set again. The nullptr
    // repeats the empty default of getIntersection, which then makes its own point.
    line.Constructor<double, double, double, double>()
        .Method("reinit", &Line::reinit)
        .Method("hitLine", &Line::hitLine)
        .Method("getIntersection", &Line::getIntersection, {nullptr})
        .Method("getYByX", &Line::getYByX)
        .Method("getXByY", &Line::getXByY)
        .Method("getPointByIndex", &Line::getPointByIndex)
        .Method("checkIndexByX", &Line::checkIndexByX)
        .Method("checkIndexByY", &Line::checkIndexByY)
        .Method("p1", &Line::p1)
        .Method("p2", &Line::p2)
        .Method("getHIndex", &Line::getHIndex)
        .Method("getHIndex_O", &Line::getHIndex_O)
        .Method("ToString", &Line::ToText);
}

// Registers one instance of PlaneMath under the given name. The list serves both number types, so
// a function added here appears in both script classes and has to exist for both.
template <class T>
void DescribePlaneMath(ClassRegistry& classes, std::string_view name) {
    using Plane = PlaneMath<T>;
    // T(0) gives the defaults the number type of the instance, 0.0 or 0.0f. The array behind an
    // initializer_list lives as long as the variable it initialises, so this one list can be
    // passed along the whole chain below.
    const std::initializer_list<Value> zeroOffsets = {T(0), T(0)};  // zero offsets
    classes.Add<Plane>(name)
        .StaticField("TO_RAD", &Plane::TO_RAD)
        .StaticField("TO_DEG", &Plane::TO_DEG)
        .StaticField("SQRT3_DEV_2", &Plane::SQRT3_DEV_2)
        .StaticField("SQRT3", &Plane::SQRT3)
        .StaticField("SIN45", &Plane::SIN45)
        .StaticField("SIN67_5", &Plane::SIN67_5)
        .Static("relativePos", &Plane::relativePos, zeroOffsets)
        .Static("relativePos_share", &Plane::relativePos_share, zeroOffsets)
        .Static("relativePos_A", &Plane::relativePos_A, zeroOffsets)
        .Static("relativePos_A_share", &Plane::relativePos_A_share, zeroOffsets)
        .Static("relativePos_O", &Plane::relativePos_O, zeroOffsets)
        .Static("relativePos_O_share", &Plane::relativePos_O_share, zeroOffsets)
        .Static("relativeMove_O", &Plane::relativeMove_O, zeroOffsets)
        .Static("relativeMove", &Plane::relativeMove, zeroOffsets)
        .Static("departTowards", &Plane::departTowards)
        .Static("departSide", &Plane::departSide)
        .Static("repartX", &Plane::repartX)
        .Static("repartY", &Plane::repartY)
        .Static("sepByRotation", &Plane::sepByRotation)
        .Static("sepByRotation_shared", &Plane::sepByRotation_shared)
        .Static("sepByRotation_flyWeight", &Plane::sepByRotation_flyWeight)
        .Static("synByRotation", &Plane::synByRotation)
        .Static("synByRotation_shared", &Plane::synByRotation_shared)
        .Static("synByRotation_flyWeight", &Plane::synByRotation_flyWeight)
        .Static("dtRot", &Plane::dtRot)
        .Static("absDtRot", &Plane::absDtRot)
        .Static("departRot", &Plane::departRot)
        .Static("getAngle", &Plane::getAngle)
        .Static("getAngle_A", &Plane::getAngle_A)
        .Static("getAngle_O", &Plane::getAngle_O)
        .Static("departX", &Plane::departX)
        .Static("departY", &Plane::departY)
        .Static("departX_PI", &Plane::departX_PI)
        .Static("departY_PI", &Plane::departY_PI)
        .Static("distance", &Plane::distance)
        .Static("PtoP", &Plane::PtoP)
        .Static("PtoP_A", &Plane::PtoP_A)
        .Static("PtoP_O", &Plane::PtoP_O)
        .Static("abs", &Plane::abs)
        .Static("getReasonableValue", &Plane::getReasonableValue)
        .Static("toPoint", &Plane::toPoint)
        .Static("inBox", &Plane::inBox)
        .Static("PtoL", &Plane::PtoL)
        .Static("PtoL_O", &Plane::PtoL_O)
        .Static("PhitL", &Plane::PhitL)
        .Static("PhitL_O", &Plane::PhitL_O)
        .Static("random", &Plane::random)
        .Static("randomFNInt", &Plane::randomFNInt)
        .Static("randomFNFloat", &Plane::randomFNFloat)
        .Static("randomFloat", &Plane::randomFloat)
        .Static("randomInt", &Plane::randomInt);
}

}  // namespace

void DescribeGeometry(ClassRegistry& classes) {
    DescribeShapes(classes);
    DescribeMatrix(classes);
    DescribeLine(classes);
    // The double and float versions differ only in T and in the name that scripts use.
    DescribePlaneMath<double>(classes, "as3R.Gmath");
    DescribePlaneMath<float>(classes, "as3R.Gmathf");
}

}  // namespace rail::as3r
