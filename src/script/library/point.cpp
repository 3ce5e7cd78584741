/*
 * Measures distances in single precision: coordinates narrow to float before the subtraction, and
 * `Length` is the distance to the origin, 5 for (3, 4).
 */
#include "script/library/point.h"

#include <cmath>

namespace rail::as3r {

float Point::Length() const { return distance(*this, {}); }

float Point::distance(const Point& pt1, const Point& pt2) {
    const float x = static_cast<float>(pt1.x) - static_cast<float>(pt2.x);
    const float y = static_cast<float>(pt1.y) - static_cast<float>(pt2.y);
    return std::sqrt(x * x + y * y);
}

}  // namespace rail::as3r
