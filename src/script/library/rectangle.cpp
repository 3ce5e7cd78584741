/*
 * Sets, compares, tests and prints rectangles, using the edges that the header computes from
 * position and size.
 */
#include "script/library/rectangle.h"

#include "base/text/format.h"

namespace rail::as3r {

void Rectangle::setTo(double xa, double ya, double widtha, double heighta) {
    x = xa;
    y = ya;
    setSize(widtha, heighta);
}

bool Rectangle::equals(const Rectangle* rect) const {
    return rect != nullptr && x == rect->x && y == rect->y && width == rect->width && height == rect->height;
}

bool Rectangle::contains(double px, double py) const {
    // The right and bottom edges are excluded: with x = 0 and width = 10, 0 is inside and 10
    // isn't, and a zero width contains nothing.
    return px >= Left() && px < Right() && py >= Top() && py < Bottom();
}

std::string Rectangle::ToText() const {
    return Format("x = {0}, y = {1}, width = {2}, height = {3}, left = {4}, right = {5}, top = {6}", x, y, width,
                  height, Left(), Right(), Top());
}

}  // namespace rail::as3r
