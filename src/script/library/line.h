#pragma once

#include "script/dynamic/air_object.h"
#include "script/library/point.h"

namespace rail::as3r {

// A segment of a line a·x + b·y + c = 0. Along it an index runs from 0 at the first end to 1 at the
// second.
class Line : public AirObject {
public:
    Line(double x0, double y0, double x1, double y1);
    void reinit(double x0, double y0, double x1, double y1);

    double getYByX(double x) const { return k * x + dt; }
    double getXByY(double y) const { return (y - dt) / k; }
    Shared<AS3Array> getPointByIndex(double index) const;
    double getHIndex(double x, double y) const;  // of the nearest point, at most one length beyond the ends
    double getHIndex_O(const Value& px) const;   // of anything with members x and y
    // 999 where the segment is too steep, or too flat, to tell.
    double checkIndexByX(double x) const;
    double checkIndexByY(double y) const;
    Shared<Point> p1() const { return MakeShared<Point>(p1x, p1y); }
    Shared<Point> p2() const { return MakeShared<Point>(p2x, p2y); }

    // Where the two lines cross, ends or not; infinite or NaN if they never do.
    Shared<Point> getIntersection(const Line& target, Shared<Point> rt = {}) const;
    bool hitLine(const Line& next) const;  // whether that is inside this segment

    std::string ToText() const override;

    double p1x = 0, p1y = 0, p2x = 0, p2y = 0;
    double k = 0;   // the slope
    double dt = 0;  // y where x is 0
    double a = 0, b = 1, c = 0;
    double sqrtA2B2 = 0;  // √(a² + b²)
    double Length = 0;

private:
    void Set(double x0, double y0, double x1, double y1, double verticalSlope);
};

}  // namespace rail::as3r
