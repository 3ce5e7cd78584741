/*
 * Holds a mutable pair of doubles; `add` and `clone` make new shared points, while `copyFrom` and
 * `setTo` change this one in place.
 */
#pragma once

#include "base/value/value.h"

namespace rail::as3r {

// A 2D point with y pointing down.
class Point final : public Object {
public:
    Point() = default;
    Point(double givenX, double givenY) : x(givenX), y(givenY) {}

    // Single precision, as scripts expect.
    float Length() const;
    static float distance(const Point& pt1, const Point& pt2);

    Shared<Point> add(const Point& v) const { return MakeShared<Point>(x + v.x, y + v.y); }
    Shared<Point> clone() const { return MakeShared<Point>(x, y); }
    // Null equals nothing, and the comparison is exact, so a NaN coordinate makes a point unequal
    // even to itself.
    bool equals(const Point* toCompare) const { return toCompare != nullptr && x == toCompare->x && y == toCompare->y; }
    void copyFrom(const Point& sourcePoint) { setTo(sourcePoint.x, sourcePoint.y); }
    void setTo(double v1, double v2) {
        x = v1;
        y = v2;
    }

    double x = 0;
    double y = 0;
};

}  // namespace rail::as3r
