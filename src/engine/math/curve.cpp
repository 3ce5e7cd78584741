/*
 * Keeps keys sorted by time and evaluates the cubic Hermite segment between the two keys around a
 * given time.
 */
#include "engine/math/curve.h"

#include <algorithm>

#include "engine/math/scalar.h"

namespace rail::engine {

AnimationCurve::AnimationCurve(std::vector<Key> keys) { SetKeys(std::move(keys)); }

void AnimationCurve::SetKeys(std::vector<Key> keys) {
    std::ranges::stable_sort(keys, {}, &Key::time);
    _keys = std::move(keys);
}

void AnimationCurve::AddKey(const Key& key) {
    // Goes after keys of equal time, as the stable sort would leave it.
    _keys.insert(std::ranges::upper_bound(_keys, key.time, {}, &Key::time), key);
}

float AnimationCurve::Evaluate(float time) const {
    if (_keys.empty()) return 0;
    const Key& first = _keys.front();
    const Key& last = _keys.back();
    if (loop && last.time > first.time && (time < first.time || time > last.time)) {
        time = first.time + Repeat(time - first.time, last.time - first.time);
    }
    // Written as a negation so that NaN also ends here; the search below would find no key after
    // it.
    if (!(time > first.time)) return first.value;
    if (time >= last.time) return last.value;

    // The time now lies strictly between the first and last keys, so both neighbours exist and
    // `length` is above 0.
    const auto after = std::ranges::upper_bound(_keys, time, {}, &Key::time);
    const Key& to = *after;
    const Key& from = *(after - 1);
    const float length = to.time - from.time;
    const float s = (time - from.time) / length;
    const float s2 = s * s;
    const float s3 = s2 * s;
    // Tangents are slopes per unit of time, so they are scaled by `length` to suit `s`, which runs
    // from 0 to 1.
    return (2 * s3 - 3 * s2 + 1) * from.value + (s3 - 2 * s2 + s) * (from.outTangent * length) +
           (3 * s2 - 2 * s3) * to.value + (s3 - s2) * (to.inTangent * length);
}

}  // namespace rail::engine
