#pragma once

#include <vector>

namespace rail::engine {

// A value over time, drawn smoothly through its keys.
class AnimationCurve {
public:
    struct Key {
        float time = 0;
        float value = 0;
        float inTangent = 0;  // slopes at the key; flat unless given
        float outTangent = 0;
    };

    AnimationCurve() = default;
    explicit AnimationCurve(std::vector<Key> keys);

    void AddKey(const Key& key);
    void SetKeys(std::vector<Key> keys);
    const std::vector<Key>& Keys() const { return _keys; }  // by time

    // Beyond its ends a curve keeps its last value, or starts over when `loop` is set. Without keys it is 0.
    float Evaluate(float time) const;

    bool loop = false;

private:
    std::vector<Key> _keys;
};

}  // namespace rail::engine
