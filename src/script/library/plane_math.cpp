/*
 * Computes headings, offsets, velocities and distances for moving things on a plane whose y axis
 * points down. The variants that take numbers, arrays or objects first read their input into plain
 * coordinates, then meet in a few shared formulas. Array results go through one writer, into a
 * fresh array, a reused one or the caller's. Variants of one operation differ in how they convert
 * x and the rotation, so they are not interchangeable.
 */
#include "script/library/plane_math.h"

#include <cmath>

#include "base/value/conversion.h"
#include "script/access/f_ref.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"
#include "script/library/line.h"
#include "script/library/math.h"

namespace rail::as3r {

namespace {

template <class T>
struct Pair {
    T x, y;
};

// The shared result arrays of `relativePos` and the two `ByRotation` functions.
template <class T>
const Shared<AS3Array>& SharedPlace() {
    // Created on the first call and then reused, one per T, so double and float calls do not
    // overwrite each other. Callers get the same array and not a copy, so two results held at once
    // show the later values.
    static const Shared<AS3Array> place = MakeShared<AS3Array>();
    return place;
}
template <class T>
const Shared<AS3Array>& SharedParts() {
    static const Shared<AS3Array> parts = MakeShared<AS3Array>();
    return parts;
}

// Writes slots 0 and 1 and leaves later slots of a reused array as they were.
template <class T>
Shared<AS3Array> Write(const Pair<T>& pair, const Shared<AS3Array>& to) {
    to->SetAt(0, pair.x);
    to->SetAt(1, pair.y);
    return to;
}

template <class T>
T Loose(const Value& value) {
    if constexpr (std::is_same_v<T, float>) return WideCast::ToFloat(value);
    return static_cast<T>(WideCast::ToDouble(value));
}

template <class T>
T At(const AS3Array& array, std::int32_t index) {
    return ConvertTo<T>(array[index]);
}

template <class T>
Pair<T> PlaceOf(const AS3Array& array) {
    return {.x = At<T>(array, 0), .y = At<T>(array, 1)};
}

template <class T>
Pair<T> PlaceOf(const AS3DynamicObject& object) {
    return {.x = Loose<T>(object["x"]), .y = Loose<T>(object["y"])};
}

// A heading's unit vector, with x to the right and y up.
template <class T>
Pair<T> DirectionOf(T rotation) {
    // Turns a clockwise heading from up into the counterclockwise angle from the x axis that cos
    // and sin expect. Heading 0 becomes 90 degrees and gives (0, 1), while heading 90 becomes 0
    // and gives (1, 0).
    const T angle = (90 - rotation) * PlaneMath<T>::TO_RAD;
    return {.x = std::cos(angle), .y = std::sin(angle)};
}

template <class T>
Pair<T> Relative(T srcX, T srcY, T rotation, T front, T right) {
    const auto [cos, sin] = DirectionOf(rotation);
    // The y of the heading is subtracted because y grows downwards. From (10, 20) at heading 90
    // with front 5 and right 2, cos is 1 and sin is 0, giving (15, 22).
    return {.x = srcX + cos * front + sin * right, .y = srcY - sin * front + cos * right};
}

// Adds x with the script's "+", which concatenates strings.
template <class T>
Pair<T> RelativeLoosely(const Value& srcX, T srcY, T rotation, T front, T right) {
    const auto [cos, sin] = DirectionOf(rotation);
    // The two offsets must be added one after the other, since summing them first changes the
    // result for a string x. With x "10", heading 90, front 5 and right 0, the steps give "105"
    // and then "1050", which is read back as a number.
    return {.x = Loose<T>(WideCast::add(WideCast::add(srcX, cos * front), sin * right)),
            .y = srcY - sin * front + cos * right};
}

template <class T>
Pair<T> RelativeTo(const Value& mc, T front, T right) {
    // The rotation is taken as an integer here, while relativeMove_O keeps the fraction.
    const T rotation = static_cast<T>(WideCast::ToInt(FRef::getProperty(mc, "rotation")));
    return RelativeLoosely(FRef::getProperty(mc, "x"), Loose<T>(FRef::getProperty(mc, "y")), rotation, front, right);
}

}  // namespace

template <class T>
Shared<AS3Array> PlaneMath<T>::relativePos(T srcX, T srcY, T rotation, T front, T right) {
    return Write(Relative(srcX, srcY, rotation, front, right), MakeShared<AS3Array>());
}

template <class T>
Shared<AS3Array> PlaneMath<T>::relativePos_share(T srcX, T srcY, T rotation, T front, T right) {
    return Write(Relative(srcX, srcY, rotation, front, right), SharedPlace<T>());
}

template <class T>
Shared<AS3Array> PlaneMath<T>::relativePos_A(const AS3Array& srcPos, T front, T right) {
    // The rotation is read as float for both types, so the double version works with a
    // single-precision heading.
    return relativePos(At<T>(srcPos, 0), At<T>(srcPos, 1), At<float>(srcPos, 2), front, right);
}

template <class T>
Shared<AS3Array> PlaneMath<T>::relativePos_A_share(const AS3Array& srcPos, T front, T right) {
    // The float version uses plain arithmetic. The double version below takes the rotation as an
    // integer and passes x on unconverted, so that a string x still concatenates.
    if constexpr (std::is_same_v<T, float>) {
        return relativePos_share(At<T>(srcPos, 0), At<T>(srcPos, 1), At<T>(srcPos, 2), front, right);
    }
    const T rotation = static_cast<T>(srcPos.getInt(2));
    return Write(RelativeLoosely(srcPos.getObject(0), At<T>(srcPos, 1), rotation, front, right), SharedPlace<T>());
}

template <class T>
Shared<AS3Array> PlaneMath<T>::relativePos_O(const Value& mc, T front, T right) {
    return Write(RelativeTo(mc, front, right), MakeShared<AS3Array>());
}

template <class T>
Shared<AS3Array> PlaneMath<T>::relativePos_O_share(const Value& mc, T front, T right) {
    return Write(RelativeTo(mc, front, right), SharedPlace<T>());
}

template <class T>
void PlaneMath<T>::relativeMove_O(const Value& mc, T front, T right) {
    relativeMove(mc, Loose<T>(FRef::getProperty(mc, "rotation")), front, right);
}

// Uses the heading passed in, which need not be the object's own. At heading 0, front 5 adds -5 to
// y, which is up.
template <class T>
void PlaneMath<T>::relativeMove(const Value& mc, T rot, T front, T right) {
    FRef::selfAdd(mc, "x", repartX(front, right, rot * TO_RAD));
    FRef::selfAdd(mc, "y", repartY(front, right, rot * TO_RAD));
}

// Projects the velocity on the heading's unit vector (sin, -cos). departSide projects it on the
// vector to the right, (cos, sin), and repartX and repartY undo both. At a quarter turn, velocity
// (3, 4) splits into forward 3 and side 4, and recombines to (3, 4).
template <class T>
T PlaneMath<T>::departTowards(T xspeed, T yspeed, T rot_PI) {
    return std::sin(rot_PI) * xspeed - std::cos(rot_PI) * yspeed;
}

template <class T>
T PlaneMath<T>::departSide(T xspeed, T yspeed, T rot_PI) {
    return std::sin(rot_PI) * yspeed + std::cos(rot_PI) * xspeed;
}

template <class T>
T PlaneMath<T>::repartX(T fs, T ss, T rot_PI) {
    return std::sin(rot_PI) * fs + std::cos(rot_PI) * ss;
}

template <class T>
T PlaneMath<T>::repartY(T fs, T ss, T rot_PI) {
    return std::sin(rot_PI) * ss - std::cos(rot_PI) * fs;
}

template <class T>
Shared<AS3Array> PlaneMath<T>::sepByRotation(const AS3Array& speeds_xyr) {
    return sepByRotation_flyWeight(speeds_xyr, MakeShared<AS3Array>());
}

template <class T>
Shared<AS3Array> PlaneMath<T>::sepByRotation_shared(const AS3Array& speeds_xyr) {
    return sepByRotation_flyWeight(speeds_xyr, SharedParts<T>());
}

template <class T>
Shared<AS3Array> PlaneMath<T>::sepByRotation_flyWeight(const AS3Array& speeds_xyr, const Array& rt) {
    const auto [x, y] = PlaceOf<T>(speeds_xyr);
    const T rotation = At<T>(speeds_xyr, 2), across = (rotation + 90) * TO_RAD;
    // The first value equals departTowards, written with the angle a quarter turn further on. The
    // inputs were copied out beforehand, so rt may be the same array as speeds_xyr.
    Write<T>({.x = -y * std::sin(across) - x * std::cos(across), .y = departSide(x, y, rotation * TO_RAD)}, rt);
    rt->SetAt(2, rotation);
    return rt;
}

template <class T>
Shared<AS3Array> PlaneMath<T>::synByRotation(const AS3Array& speeds_frr) {
    return synByRotation_flyWeight(speeds_frr, MakeShared<AS3Array>());
}

template <class T>
Shared<AS3Array> PlaneMath<T>::synByRotation_shared(const AS3Array& speeds_frr) {
    return synByRotation_flyWeight(speeds_frr, SharedParts<T>());
}

// Sets two slots, so a rotation already in slot 2 of rt stays there. As the inputs are read first,
// rt may also be speeds_frr.
template <class T>
Shared<AS3Array> PlaneMath<T>::synByRotation_flyWeight(const AS3Array& speeds_frr, const Array& rt) {
    const auto [front, side] = PlaceOf<T>(speeds_frr);
    const T angle = At<T>(speeds_frr, 2) * TO_RAD;
    return Write<T>({.x = repartX(front, side, angle), .y = repartY(front, side, angle)}, rt);
}

template <class T>
T PlaneMath<T>::dtRot(T ogRot, T tgRot) {
    // fmod keeps the sign of the difference and leaves less than a full turn, so a single
    // correction by 360 is enough. From 350 to 10 the difference is -340, which becomes 20.
    const T turn = std::fmod(tgRot - ogRot, static_cast<T>(360));
    return turn > 180 ? turn - 360 : turn < -180 ? turn + 360 : turn;
}

template <class T>
T PlaneMath<T>::getAngle(T p1x, T p1y, T p2x, T p2y) {
    // atan2 measures from the x axis, so 90 is added to measure from up. A target straight to the
    // left gives 180 + 90 = 270, which wraps to -90. Two equal points give 90.
    const T angle = static_cast<T>(std::atan2(double{p2y - p1y}, double{p2x - p1x})) * TO_DEG + 90;
    return angle > 180 ? angle - 360 : angle;
}

template <class T>
T PlaneMath<T>::getAngle_A(const AS3Array& p1, const AS3Array& p2) {
    const auto one = PlaceOf<T>(p1), two = PlaceOf<T>(p2);
    return getAngle(one.x, one.y, two.x, two.y);
}

template <class T>
T PlaneMath<T>::getAngle_O(const AS3DynamicObject& p1, const AS3DynamicObject& p2) {
    const auto one = PlaceOf<T>(p1), two = PlaceOf<T>(p2);
    return getAngle(one.x, one.y, two.x, two.y);
}

template <class T>
T PlaneMath<T>::departX(T num, T rotation) {
    return DirectionOf(rotation).x * num;
}

template <class T>
T PlaneMath<T>::departY(T num, T rotation) {
    // Negated because y points down: num 5 at heading 0 gives -5.
    return -DirectionOf(rotation).y * num;
}

template <class T>
T PlaneMath<T>::departX_PI(T og, T rot) {
    return std::cos(static_cast<T>(Math::PI / 2 - rot)) * og;
}

template <class T>
T PlaneMath<T>::departY_PI(T og, T rot) {
    return -std::sin(static_cast<T>(Math::PI / 2 - rot)) * og;
}

template <class T>
T PlaneMath<T>::distance(T x, T y) {
    return std::sqrt(x * x + y * y);
}

template <class T>
T PlaneMath<T>::PtoP_A(const AS3Array& p1, const AS3Array& p2) {
    const auto one = PlaceOf<T>(p1), two = PlaceOf<T>(p2);
    return PtoP(one.x, one.y, two.x, two.y);
}

template <class T>
T PlaneMath<T>::PtoP_O(const AS3DynamicObject& mc1, const AS3DynamicObject& mc2) {
    const auto one = PlaceOf<T>(mc1), two = PlaceOf<T>(mc2);
    return PtoP(one.x, one.y, two.x, two.y);
}

// An array is returned as it is, not copied, so writing to the result would change the caller's
// point.
template <class T>
Shared<AS3Array> PlaneMath<T>::toPoint(const Value& P1s) {
    if (auto* array = dynamic_cast<AS3Array*>(P1s.GetObject())) return Shared<AS3Array>(array);
    return AS3Array::Of({FRef::getProperty(P1s, "x"), FRef::getProperty(P1s, "y")});
}

template <class T>
bool PlaneMath<T>::inBox(const Value& P1s, const Value& P2s, const AS3Array& box) {
    const auto one = PlaceOf<T>(*toPoint(P1s)), two = PlaceOf<T>(*toPoint(P2s));
    // The box holds the largest allowed offset to either side, edges included, so [10, 5] spans 20
    // by 10. The negated tests let a NaN offset pass.
    return !(std::abs(one.x - two.x) > At<T>(box, 0)) && !(std::abs(one.y - two.y) > At<T>(box, 1));
}

// Measures to the endless line through l, not to the segment; PhitL does the check against the
// ends.
template <class T>
T PlaneMath<T>::PtoL(T x, T y, const Line& l) {
    return static_cast<T>(std::abs(l.a * x + l.b * y + l.c) / l.sqrtA2B2);
}

template <class T>
T PlaneMath<T>::PtoL_O(const AS3DynamicObject& p, const Line& l) {
    const auto [x, y] = PlaceOf<T>(p);
    return PtoL(x, y, l);
}

template <class T>
Shared<AS3Array> PlaneMath<T>::PhitL(T x, T y, const Line& l, T maxDis) {
    // A distance equal to maxDis already counts as a miss, and so does NaN because of the negated
    // test.
    if (!(maxDis > PtoL(x, y, l))) return {};
    const T index = static_cast<T>(l.getHIndex(x, y));
    // The index is the position along the segment, and both ends, 0 and 1, are excluded.
    return index > 0 && index < 1 ? l.getPointByIndex(index) : Array();
}

template <class T>
Shared<AS3Array> PlaneMath<T>::PhitL_O(const AS3DynamicObject& p, const Line& l, T r) {
    const auto [x, y] = PlaceOf<T>(p);
    return PhitL(x, y, l, r);
}

template <class T>
T PlaneMath<T>::random() {
    // Narrowing to float can round a draw just below 1 up to 1, which randomFNFloat and
    // randomFloat then pass on as their upper end.
    return static_cast<T>(Math::random());
}

template <class T>
std::int32_t PlaneMath<T>::randomFNInt() {
    return Math::random() < 0.5 ? -1 : 1;
}

template <class T>
T PlaneMath<T>::randomFNFloat() {
    return random() * 2 - 1;
}

template <class T>
T PlaneMath<T>::randomFloat(T from, T to) {
    return (to - from) * random() + from;
}

template <class T>
std::int32_t PlaneMath<T>::randomInt(std::int32_t from, std::int32_t to) {
    // Draws from Math::random directly to stay in double, since a float draw rounded up to 1 would
    // give to + 1. For 3 to 5 there are 3 values: a draw of 0.99 gives 2.97, cut to 2, and so 5.
    return from + static_cast<std::int32_t>(Math::random() * static_cast<T>(std::int64_t{to} - from + 1));
}

// The member definitions live here and the header declares these two instantiations extern, so
// another T would need its own line here to link.
template struct PlaneMath<double>;
template struct PlaneMath<float>;

}  // namespace rail::as3r
