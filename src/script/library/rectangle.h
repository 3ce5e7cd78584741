/*
 * Stores a rectangle as a corner and a size and computes the edges on demand, so changing `x` or
 * `y` moves the right and bottom edges as well.
 */
#pragma once

#include "script/library/point.h"

namespace rail::as3r {

class Rectangle final : public Object {
public:
    Rectangle() = default;
    Rectangle(double givenX, double givenY, double givenWidth, double givenHeight)
        : x(givenX), y(givenY), width(givenWidth), height(givenHeight) {}

    double Left() const { return x; }
    double Right() const { return x + width; }
    double Top() const { return y; }
    double Bottom() const { return y + height; }
    // Makes a new point on each call, so changing the result doesn't resize the rectangle;
    // `SetSize` does.
    Shared<Point> Size() const { return MakeShared<Point>(width, height); }
    void SetSize(const Point& size) { setSize(size.x, size.y); }

    void setSize(double w, double h) {
        width = w;
        height = h;
    }
    void setTo(double xa, double ya, double widtha, double heighta);
    // `bottomRight` and `topLeft` aren't carried over here or by `clone`, and `equals` doesn't
    // compare them.
    void copyFrom(const Rectangle& from) { setTo(from.x, from.y, from.width, from.height); }
    Shared<Rectangle> clone() const { return MakeShared<Rectangle>(x, y, width, height); }
    bool equals(const Rectangle* rect) const;
    bool contains(double px, double py) const;  // includes the left and top edges
    std::string ToText() const override;

    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;
    Shared<Point> bottomRight;  // only scripts set these
    Shared<Point> topLeft;
};

}  // namespace rail::as3r
