/*
 * Implements the affine transform behind the script Matrix. The operations change the matrix in
 * place and write their results through setTo, apart from translate, which only adds to tx and ty.
 * The fields u, v and w take no part in them.
 */
#include "script/library/matrix.h"

#include <cmath>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

void Matrix::setTo(double ga, double gb, double gc, double gd, double gtx, double gty) {
    a = ga;
    b = gb;
    c = gc;
    d = gd;
    tx = gtx;
    ty = gty;
}

void Matrix::copyFrom(const Matrix* sourceMatrix) {
    if (sourceMatrix == nullptr) throw NullArgumentException("Matrix CopyFrom Null Object!");
    const Matrix& m = *sourceMatrix;
    setTo(m.a, m.b, m.c, m.d, m.tx, m.ty);
}

Matrix& Matrix::concat(const Matrix& m) {
    // The arguments are all computed before setTo writes a field, so `m` may even be this matrix.
    setTo(a * m.a + b * m.c, a * m.b + b * m.d, c * m.a + d * m.c, c * m.b + d * m.d, tx * m.a + ty * m.c + m.tx,
          tx * m.b + ty * m.d + m.ty);
    return *this;
}

void Matrix::invert() {
    const double det = a * d - b * c;
    // For a = 2, d = 4, tx = 6, ty = 8 and zeros elsewhere, det is 8 and the result has a = 0.5, d
    // = 0.25, tx = -3, ty = -2.
    const double ia = d / det, ib = -b / det, ic = -c / det, id = a / det;
    setTo(ia, ib, ic, id, -(tx * ia + ty * ic), -(tx * ib + ty * id));
}

void Matrix::translate(double x, double y) {
    tx += x;
    ty += y;
}

void Matrix::scale(double sx, double sy) { setTo(a * sx, b * sy, c * sx, d * sy, tx * sx, ty * sy); }

void Matrix::rotate(double rot) {
    if (rot == 0) return;
    const double cs = std::cos(rot), sn = std::sin(rot);
    concat(Matrix(cs, sn, -sn, cs));
}

void Matrix::createBox(double scaleX, double scaleY, double rotation, double x, double y) {
    const double cs = std::cos(rotation), sn = std::sin(rotation);
    // Replaces the old contents with a rotation, then a scale, then a move.
    setTo(cs * scaleX, sn * scaleY, -sn * scaleX, cs * scaleY, x, y);
}

void Matrix::createGradientBox(double width, double height, double rotation, double x, double y) {
    // Without rotation, inputs from -819 to 819 land on x to x + width.
    createBox(width / MAGIC_GRADIENT_FACTOR, height / MAGIC_GRADIENT_FACTOR, rotation, width / 2 + x, height / 2 + y);
}

bool Matrix::compare(const Matrix* one, const Matrix* two) {
    return one != nullptr && two != nullptr && one->a == two->a && one->b == two->b && one->c == two->c &&
           one->d == two->d && one->tx == two->tx && one->ty == two->ty;
}

// Another type casts to null, which compare rejects.
bool Matrix::Equals(const Object& other) const { return compare(this, dynamic_cast<const Matrix*>(&other)); }

std::int32_t Matrix::mulThousand2Int(double x) { return WideCast::Truncate(x) * 1000; }

std::int32_t Matrix::GetHashCode() const {
    std::int32_t hash = 0;
    for (const double number : {a, b, c, d, tx, ty}) hash ^= mulThousand2Int(number);
    return hash;
}

std::string Matrix::ToText() const {
    const auto rounded = [](double number) { return std::nearbyint(number * 1e5) / 1e5; };
    return Format("(a = {0}, b = {1}, c = {2}, d = {3}, tx = {4}, ty = {5})", rounded(a), rounded(b), rounded(c),
                  rounded(d), rounded(tx), rounded(ty));
}

}  // namespace rail::as3r
