#pragma once

#include "script/dynamic/air_object.h"
#include "script/library/point.h"

namespace rail::as3r {

// A segment of the line a·x + b·y + c = 0. Its "index" is a parameter that runs from 0 at the first end to 1 at the
// second.
class Line : public AirObject {
public:
    Line(double x0, double y0, double x1, double y1);
    void reinit(double x0, double y0, double x1, double y1);

    double getYByX(double x) const { return k * x + dt; }
    double getXByY(double y) const { return (y - dt) / k; }
    Shared<AS3Array> getPointByIndex(double index) const;
    double getHIndex(double x, double y) const;  // of the nearest point, clamped to one length beyond the ends
    double getHIndex_O(const Value& px) const;   // for any object with x and y
    // Return 999 if the segment is too steep or too flat.
    double checkIndexByX(double x) const;
    double checkIndexByY(double y) const;
    Shared<Point> p1() const { return MakeShared<Point>(p1x, p1y); }
    Shared<Point> p2() const { return MakeShared<Point>(p2x, p2y); }

    // Intersects the infinite lines. Parallel lines give infinity or NaN.
    Shared<Point> getIntersection(const Line& target, Shared<Point> rt = {}) const;
    bool hitLine(const Line& next) const;  // whether the intersection is within this segment

    std::string ToText() const override;

    double p1x = 0, p1y = 0, p2x = 0, p2y = 0;
    double k = 0;   // the slope
    double dt = 0;  // the y-intercept
    double a = 0, b = 1, c = 0;
    double sqrtA2B2 = 0;  // √(a² + b²)
    double Length = 0;

private:
    void Set(double x0, double y0, double x1, double y1, double verticalSlope);
};

}  // namespace rail::as3r
