#pragma once

#include <vector>

namespace rail::engine {

// A keyframed curve with smooth interpolation.
class AnimationCurve {
public:
    struct Key {
        float time = 0;
        float value = 0;
        float inTangent = 0;  // the slopes before and after the key
        float outTangent = 0;
    };

    AnimationCurve() = default;
    explicit AnimationCurve(std::vector<Key> keys);

    void AddKey(const Key& key);
    void SetKeys(std::vector<Key> keys);
    const std::vector<Key>& Keys() const { return _keys; }  // sorted by time

    // Outside its keys the curve is clamped, or repeats if `loop` is set. An empty curve is 0.
    float Evaluate(float time) const;

    bool loop = false;

private:
    std::vector<Key> _keys;
};

}  // namespace rail::engine
