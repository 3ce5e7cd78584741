/*
 * Evaluates the comparisons that condition nodes are set up with. Integers go through one exact
 * switch, floats first get a tolerance test for equality, and other types arrive as a ready
 * equality flag. A value outside the enum is logged and counts as false, so a broken setting
 * doesn't stop the tree.
 */
#include "home/behaviour/nodes/comparison.h"

#include <cmath>

#include "base/text/format.h"
#include "engine/log/log.h"

namespace rail::home::ai {

namespace {

template <class T>
bool CompareExactly(T a, enCompare comp, T b) {
    switch (comp) {
        case enCompare::equal: return a == b;
        case enCompare::greater: return a > b;
        case enCompare::greaterAndEqual: return a >= b;
        case enCompare::less: return a < b;
        case enCompare::lessAndEqual: return a <= b;
        case enCompare::unEqual: return a != b;
    }
    return UnknownComparison(static_cast<std::int32_t>(comp));
}

}  // namespace

bool Compare(std::int32_t a, enCompare comp, std::int32_t b) { return CompareExactly(a, comp, b); }

// The ordering tests stay exact: 1.000001 against 1 is equal within the tolerance, yet also
// greater.
bool Compare(float a, enCompare comp, float b) {
    constexpr float tolerance = 0.00001f;
    if (comp == enCompare::equal) return std::abs(a - b) < tolerance;
    if (comp == enCompare::unEqual) return std::abs(a - b) > tolerance;
    return CompareExactly(a, comp, b);
}

bool CompareEquality(bool areEqual, enBoolCompare comp) {
    if (comp == enBoolCompare::equal) return areEqual;
    return comp == enBoolCompare::unEqual ? !areEqual : UnknownComparison(static_cast<std::int32_t>(comp));
}

bool UnknownComparison(std::int32_t comp) {
    engine::Log::Error(Format("未知的类型:{0}", comp));
    return false;
}

bool ResultConditionalCA::Answer(const Node& node, bool result) const {
    // Stores the real result before alwaysSuccess is applied, so a false comparison leaves false
    // in `ret` although the node succeeds.
    if (ret.region != enValueRegion::constant) node.SetValue(ret, result);
    return result || alwaysSuccess;
}

}  // namespace rail::home::ai
