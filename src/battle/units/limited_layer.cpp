/*
 * Keeps the changes to one attribute layer in the order they came, on top of a copy of the
 * attribute from before them. Add and Set extend or merge the list, TakeBack removes entries or
 * parts of them and corrects the copy for what the list doesn't hold, and ValueSN replays the
 * rest.
 */
#include "battle/units/limited_layer.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "battle/flow/safe_math.h"

namespace rail {

void LimitedLayer::Add(const Change& change) {
    // Sums without limits merge, so +5 and +3 in a row from one source become +8. Factors stay
    // apart, because TakeBackFactor looks for their exact amounts.
    const auto isPlain = [this](const Change& other) { return !IsFactor() && !other.bounds.HasAny(); };
    if (!_changes.empty() && _changes.back().by == change.by && isPlain(_changes.back()) && isPlain(change)) {
        _changes.back().amount_SN += change.amount_SN;  // each hit may add one
    } else {
        _changes.push_back(change);
    }
}

void LimitedLayer::Set(std::int64_t value_SN) {
    const std::int64_t before_SN = ValueSN();
    if (!IsFactor()) return Add({.amount_SN = value_SN - before_SN});
    Add({.amount_SN = before_SN == 0 ? value_SN : SafeMath::Division(value_SN, before_SN)});
}

void LimitedLayer::TakeBack(std::int64_t amount_SN, const Object& by) {
    IsFactor() ? TakeBackFactor(amount_SN, by) : TakeBackSum(amount_SN, by);
}

void LimitedLayer::TakeBackFactor(std::int64_t factor_SN, const Object& by) {
    const auto isIt = [&](const Change& change) { return change.by == &by && change.amount_SN == factor_SN; };
    const auto newest = std::ranges::find_if(_changes.rbegin(), _changes.rend(), isIt);
    if (newest != _changes.rend()) {
        _changes.erase(std::next(newest).base());
    } else {
        // A factor that isn't listed is already part of `_own`, where its reciprocal undoes it: 2
        // by 0.5.
        _own.AddValue(SafeMath::Division(SafeMath::safeNumberTime, factor_SN), _layer);
    }
}

// Levels that came together may end one by one, so the amount may cover several changes or a part of one.
void LimitedLayer::TakeBackSum(std::int64_t amount_SN, const Object& by) {
    std::int64_t rest_SN = 0;
    for (auto newest = _changes.rbegin(); newest != _changes.rend(); ++newest) {
        Change& change = *newest;
        if (change.by != &by) continue;
        if ((change.amount_SN < 0) == (amount_SN < 0)) {
            // Taking back 6 from +5 and a newer +3 uses up the 3 and leaves 2 of the 5.
            const std::int64_t part_SN =
                std::abs(change.amount_SN) < std::abs(amount_SN) ? change.amount_SN : amount_SN;
            change.amount_SN -= part_SN;
            amount_SN -= part_SN;
        }
        rest_SN += change.amount_SN;
    }
    std::erase_if(_changes,
                  [&](const Change& change) { return change.by == &by && (rest_SN == 0 || change.amount_SN == 0); });
    _own.AddValue(-amount_SN, _layer);  // it came before the limited ones
}

std::int64_t LimitedLayer::ValueSN() const {
    // With 100, a maximum of 120, +30 and then -10, the value is 110. Once the +30 ends, the
    // replay gives 90, where subtracting 30 would give 80.
    PropertyUnit unit = _own;
    for (const Change& change : _changes) unit.AddValue(change.amount_SN, _layer, change.bounds.max, change.bounds.min);
    return unit.LayerSN(_layer);
}

bool LimitedLayer::IsLimited() const {
    // Changes without a source never end, so they need no replay.
    return std::ranges::any_of(_changes,
                               [](const Change& change) { return change.by != nullptr && change.bounds.HasAny(); });
}

}  // namespace rail
