#pragma once

#include <cstdint>

#include "base/value/value.h"

namespace rail::as3r {

// Maps (x, y) to (a·x + c·y + tx, b·x + d·y + ty). Rotations are in radians.
class Matrix final : public Object {
public:
    static constexpr std::int32_t MAGIC_GRADIENT_FACTOR = 1638;

    explicit Matrix(double ga = 1, double gb = 0, double gc = 0, double gd = 1, double gtx = 0, double gty = 0)
        : a(ga), b(gb), c(gc), d(gd), tx(gtx), ty(gty) {}
    Matrix(const Matrix&) = default;

    void setTo(double ga, double gb, double gc, double gd, double gtx, double gty);
    void identity() { setTo(1, 0, 0, 1, 0, 0); }
    void copyFrom(const Matrix* sourceMatrix);
    Matrix& concat(const Matrix& m);  // applies this first, then `m`
    void invert();                    // a singular matrix gives infinity or NaN
    void translate(double x, double y);
    void scale(double sx, double sy);
    void rotate(double rot);
    void createBox(double scaleX, double scaleY, double rotation = 0, double x = 0, double y = 0);
    void createGradientBox(double width, double height, double rotation = 0, double x = 0, double y = 0);

    static bool compare(const Matrix* one, const Matrix* two);  // false if either is null
    bool Equals(const Object& other) const override;
    std::int32_t GetHashCode() const;
    static std::int32_t mulThousand2Int(double x);
    std::string ToText() const override;

    double a, b, c, d, tx, ty;
    double u = 0, v = 0, w = 1;  // unused
};

}  // namespace rail::as3r
