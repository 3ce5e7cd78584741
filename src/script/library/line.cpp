/*
 * Computes the line equation from two end points and answers questions about positions along it.
 * Both the constructor and reinit go through Set, which derives every other field from the ends,
 * so an end changed directly leaves the rest outdated.
 */
#include "script/library/line.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "script/access/f_ref.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

// Scripts can read a vertical line's slope, which differs between the two constructors.
Line::Line(double x0, double y0, double x1, double y1) { Set(x0, y0, x1, y1, 268435453); }

void Line::reinit(double x0, double y0, double x1, double y1) { Set(x0, y0, x1, y1, 99999999); }

// The order matters: dt needs the final k, and a and c need k and dt. From (0, 1) to (4, 4), k is
// 0.75, dt 1, a -0.75, c -1, Length 5 and sqrtA2B2 1.25.
void Line::Set(double x0, double y0, double x1, double y1, double verticalSlope) {
    p1x = x0;
    p1y = y0;
    p2x = x1;
    p2y = y1;
    k = p1x == p2x ? verticalSlope : (p2y - p1y) / (p2x - p1x);
    if (std::abs(k) < 0.0001) k = k > 0 ? 0.0001 : -0.0001;  // never zero, so that `getXByY` can divide
    dt = p1y - k * p1x;
    a = -k;
    c = -dt;
    Length = std::sqrt((p1x - p2x) * (p1x - p2x) + (p1y - p2y) * (p1y - p2y));
    sqrtA2B2 = std::sqrt(a * a + b * b);
}

Shared<AS3Array> Line::getPointByIndex(double index) const {
    return AS3Array::Of({(1 - index) * p1x + index * p2x, (1 - index) * p1y + index * p2y});
}

double Line::getHIndex(double x, double y) const {
    // Projects the point onto the segment. For (3, 4) and a segment from (0, 0) to (6, 0) this is
    // 18 / 6 / 6 = 0.5.
    const double index = ((x - p1x) * (p2x - p1x) + (y - p1y) * (p2y - p1y)) / Length / Length;
    return std::clamp(index, -1.0, 2.0);
}

double Line::getHIndex_O(const Value& px) const {
    return getHIndex(WideCast::ToDouble(FRef::getProperty(px, "x")), WideCast::ToDouble(FRef::getProperty(px, "y")));
}

double Line::checkIndexByX(double x) const { return std::abs(p2x - p1x) < 0.01 ? 999 : (x - p1x) / (p2x - p1x); }

double Line::checkIndexByY(double y) const { return std::abs(p2y - p1y) < 0.01 ? 999 : (y - p1y) / (p2y - p1y); }

Shared<Point> Line::getIntersection(const Line& target, Shared<Point> rt) const {
    const double width = target.p1x - target.p2x, height = target.p1y - target.p2y;
    const double index =
        ((p1x - target.p1x) * height - (p1y - target.p1y) * width) / ((p1x - p2x) * height - (p1y - p2y) * width);
    if (!rt) rt = MakeShared<Point>();
    rt->setTo(p1x + (p2x - p1x) * index, p1y + index * (p2y - p1y));
    return rt;
}

bool Line::hitLine(const Line& next) const {
    const Shared<Point> crossing = getIntersection(next);
    const double index = getHIndex(crossing->x, crossing->y);
    // Touching an end doesn't count, and the NaN of parallel lines fails both tests.
    return index > 0 && index < 1;
}

std::string Line::ToText() const { return Format("a={0};b={1};c={2}", a, b, c); }

}  // namespace rail::as3r
