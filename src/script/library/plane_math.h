#pragma once

#include <cstdint>
#include <numbers>

#include "base/value/value.h"

namespace rail::as3r {

class AS3Array;
class AS3DynamicObject;
class Line;

// 2D motion with y pointing down. A rotation is a heading in degrees, clockwise from up; `front` is along it and
// `right` is to its right. Names ending in PI take radians.
//
// Positions are passed as numbers, as arrays [x, y, rotation] (`_A`), or as objects with those members (`_O`).
// Functions ending in `_share` or `_shared` return a shared array that the next such call overwrites; those ending in
// `_flyWeight` write into the caller's array.
//
// Scripts see this as `Gmath` (double) and `Gmathf` (float).
template <class T>
struct PlaneMath {
    using Array = Shared<AS3Array>;

    static constexpr T TO_RAD = static_cast<T>(std::numbers::pi / 180);
    static constexpr T TO_DEG = static_cast<T>(180 / std::numbers::pi);
    static constexpr T SQRT3_DEV_2 = static_cast<T>(0.8660254037844386);
    static constexpr T SQRT3 = static_cast<T>(1.7320508075688772);
    static constexpr T SIN45 = static_cast<T>(0.7071067811865476);
    static constexpr T SIN67_5 = static_cast<T>(0.9238795325112867);

    // The position at the given offsets ahead and to the right.
    static Array relativePos(T srcX, T srcY, T rotation, T front, T right);
    static Array relativePos_share(T srcX, T srcY, T rotation, T front, T right);
    static Array relativePos_A(const AS3Array& srcPos, T front, T right);
    static Array relativePos_A_share(const AS3Array& srcPos, T front, T right);
    static Array relativePos_O(const Value& mc, T front, T right);
    static Array relativePos_O_share(const Value& mc, T front, T right);
    // Moves an object by those offsets.
    static void relativeMove_O(const Value& mc, T front, T right);
    static void relativeMove(const Value& mc, T rot, T front, T right);

    // Split a velocity into forward and sideways components, and recombine them.
    static T departTowards(T xspeed, T yspeed, T rot_PI);
    static T departSide(T xspeed, T yspeed, T rot_PI);
    static T repartX(T fs, T ss, T rot_PI);
    static T repartY(T fs, T ss, T rot_PI);
    static Array sepByRotation(const AS3Array& speeds_xyr);  // [vx, vy, rotation] to [forward, side, rotation]
    static Array sepByRotation_shared(const AS3Array& speeds_xyr);
    static Array sepByRotation_flyWeight(const AS3Array& speeds_xyr, const Array& rt);
    static Array synByRotation(const AS3Array& speeds_frr);  // [forward, side, rotation] to [vx, vy]
    static Array synByRotation_shared(const AS3Array& speeds_frr);
    static Array synByRotation_flyWeight(const AS3Array& speeds_frr, const Array& rt);

    // The shortest turn, in (-180, 180].
    static T dtRot(T ogRot, T tgRot);
    static T absDtRot(T ogRot, T tgRot) { return abs(dtRot(ogRot, tgRot)); }
    static T departRot(T from, T to, T rate) { return from + dtRot(from, to) * rate; }
    // The heading from one point to another.
    static T getAngle(T p1x, T p1y, T p2x, T p2y);
    static T getAngle_A(const AS3Array& p1, const AS3Array& p2);
    static T getAngle_O(const AS3DynamicObject& p1, const AS3DynamicObject& p2);
    static T departX(T num, T rotation);
    static T departY(T num, T rotation);
    static T departX_PI(T og, T rot);
    static T departY_PI(T og, T rot);

    static T distance(T x, T y);
    static T PtoP(T x1, T y1, T x2, T y2) { return distance(x1 - x2, y1 - y2); }
    static T PtoP_A(const AS3Array& p1, const AS3Array& p2);
    static T PtoP_O(const AS3DynamicObject& mc1, const AS3DynamicObject& mc2);
    static T abs(T og) { return og > 0 ? og : -og; }
    static T getReasonableValue(T tryV, T minV, T maxV) { return tryV < minV ? minV : tryV > maxV ? maxV : tryV; }
    static Array toPoint(const Value& P1s);
    // Whether their offset is within the box.
    static bool inBox(const Value& P1s, const Value& P2s, const AS3Array& box);
    // A point's distance to a line, and its nearest point on a segment. The latter is null unless it is between the
    // ends and closer than `maxDis`.
    static T PtoL(T x, T y, const Line& l);
    static T PtoL_O(const AS3DynamicObject& p, const Line& l);
    static Array PhitL(T x, T y, const Line& l, T maxDis);
    static Array PhitL_O(const AS3DynamicObject& p, const Line& l, T r);

    static T random();
    static std::int32_t randomFNInt();  // -1 or 1
    static T randomFNFloat();           // between -1 and 1
    static T randomFloat(T from, T to);
    static std::int32_t randomInt(std::int32_t from, std::int32_t to);  // both ends inclusive
};

using Gmath = PlaneMath<double>;
using Gmathf = PlaneMath<float>;

extern template struct PlaneMath<double>;
extern template struct PlaneMath<float>;

}  // namespace rail::as3r
