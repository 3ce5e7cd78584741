/*
 * Implements the minimum, maximum and random functions that scripts call, with one shared loop for
 * lists.
 */
#include "script/library/math.h"

#include <functional>

#include "base/error/exception.h"
#include "script/containers/random.h"

namespace rail::as3r {

namespace {

template <class Replaces>
double Choose(std::span<const double> rest, const Replaces& replaces) {
    if (rest.empty()) throw OutOfRangeException("an empty list has no minimum or maximum");
    double chosen = rest.front();
    for (const double number : rest) chosen = replaces(number, chosen) ? number : chosen;
    return chosen;
}

}  // namespace

double Math::min(double val1, double val2) {
    // A NaN in val2 needs no check, since the comparison below is then false and returns val2.
    if (std::isnan(val1)) return val1;
    return val1 < val2 ? val1 : val2;
}

double Math::max(std::span<const double> rest) { return Choose(rest, std::greater()); }

double Math::min(std::span<const double> rest) { return Choose(rest, std::less()); }

double Math::random() { return Random::Range(); }

}  // namespace rail::as3r
