/*
 * Builds tweens for a transform's position, angles and scale. The public functions choose a getter
 * and setter as member pointers and hand them to a helper for whole vectors, single axes, angles
 * or shakes, which starts the tween before returning it. The transform is also the tween's target,
 * so the tween is no longer active once the transform is destroyed; the references captured here
 * depend on that.
 */
#include "engine/tween/transform_tweens.h"

#include <vector>

#include "engine/math/random.h"
#include "engine/scene/transform.h"
#include "engine/tween/value_tween.h"

namespace rail::engine {

namespace {

using Getter = Vector3 (Transform::*)() const;
using Setter = void (Transform::*)(Vector3);

// Writes all three components at each update, so two of these on the same property overwrite each
// other.
Shared<Tween> TweenMember(Transform& transform, Getter get, Setter set, Vector3 end, float seconds) {
    return TweenTo<Vector3>(
        &transform, [&transform, get] { return (transform.*get)(); },
        [&transform, set](Vector3 value) { (transform.*set)(value); }, end, seconds);
}

// Returns a reference, so it serves both to read and to assign a component.
float& On(Vector3& v, Axis axis) { return axis == Axis::X ? v.x : axis == Axis::Y ? v.y : v.z; }

Shared<Tween> TweenAxis(Transform& transform, Getter get, Setter set, Axis axis, float end, float seconds) {
    return TweenTo<float>(
        &transform,
        [&transform, get, axis] {
            Vector3 now = (transform.*get)();
            return On(now, axis);
        },
        [&transform, get, set, axis](float value) {
            // Reads the vector afresh, so the other axes keep what was written meanwhile. X and Y
            // tweens can thus run together: at (1, 5, 0) an X value of 2 writes (2, 5, 0).
            Vector3 now = (transform.*get)();
            On(now, axis) = value;
            (transform.*set)(now);
        },
        end, seconds);
}

Shared<Tween> TweenAngles(Transform& transform, Getter get, Setter set, Vector3 end, float seconds) {
    // Expresses the start relative to the end, so that plain interpolation takes the short way.
    // From 350 to 10 degrees the difference is 20, so it runs from -10 to 10 and not down from
    // 350.
    const auto start = [&transform, get, end] {
        const Vector3 now = (transform.*get)();
        return end - Vector3{DeltaAngle(now.x, end.x), DeltaAngle(now.y, end.y), DeltaAngle(now.z, end.z)};
    };
    return TweenTo<Vector3>(
        &transform, start, [&transform, set](Vector3 value) { (transform.*set)(value); }, end, seconds);
}

// Passes through random offsets from the starting value. The list is drawn once in `Begin`, so
// further loops repeat the same shake, and it begins and ends with zero to leave from and return
// to the start.
class ShakeTween final : public Tween {
public:
    ShakeTween(Transform& transform, Getter get, Setter set, const ShakeOptions& shaking, float seconds)
        : Tween(&transform), _transform(transform), _get(get), _set(set), _shaking(shaking), _seconds(seconds) {}

protected:
    float Length() const override { return _seconds; }

    void Begin() override {
        _start = (_transform.*_get)();
        // At least 2, so that there is an offset between the two zeros. A vibrato of 10 over 0.5
        // seconds gives 5 jolts: 4 random offsets, 6 entries in all.
        const int jolts = std::max(2, static_cast<int>(static_cast<float>(_shaking.vibrato) * _seconds));
        _offsets.assign(1, {});
        float angle = Random::Range(0.0f, 360.0f);
        for (int i = 1; i < jolts; ++i) {
            // With 5 jolts the strength fades through 0.8, 0.6, 0.4 and 0.2.
            const float fading = _shaking.fadeOut ? 1 - static_cast<float>(i) / static_cast<float>(jolts) : 1;
            const Vector3 direction{Cos(angle * degreesToRadians), Sin(angle * degreesToRadians),
                                    i % 2 == 0 ? 1.0f : -1.0f};
            _offsets.push_back(_shaking.strength * direction * fading);
            // Turns about half a circle to swing to the opposite side. With a randomness of 90 the
            // turn is between 90 and 270 degrees.
            angle += 180 + Random::Range(-_shaking.randomness, _shaking.randomness);
        }
        _offsets.push_back({});
    }

    void Show(float part) override {
        // The entries bound one segment fewer than their number. With 6 of them, part 0.5 is place
        // 2.5, halfway between entries 2 and 3.
        const float place = part * static_cast<float>(_offsets.size() - 1);
        // The cap keeps `from + 1` inside the list: at part 1 the place is 5, but `from` stays 4
        // with weight 1, which gives the last offset.
        const auto from = std::min(static_cast<std::size_t>(place), _offsets.size() - 2);
        Vector3 now = _start + Lerp(_offsets[from], _offsets[from + 1], place - static_cast<float>(from));
        // The last update isn't rounded, so a start that isn't whole is restored exactly.
        if (_shaking.snapping && part < 1) now = {std::round(now.x), std::round(now.y), std::round(now.z)};
        (_transform.*_set)(now);
    }

private:
    Transform& _transform;
    Getter _get;
    Setter _set;
    ShakeOptions _shaking;
    float _seconds;
    // Offsets are added to this and not to the current value, so they don't accumulate.
    Vector3 _start;
    std::vector<Vector3> _offsets;
};

Shared<Tween> Shake(Transform& transform, Getter get, Setter set, const ShakeOptions& shaking, float seconds) {
    return Tweens::Get().Start(Shared<Tween>(MakeShared<ShakeTween>(transform, get, set, shaking, seconds)));
}

}  // namespace

Shared<Tween> Move(Transform& transform, Vector3 end, float seconds) {
    return TweenMember(transform, &Transform::Position, &Transform::SetPosition, end, seconds);
}

Shared<Tween> Move(Transform& transform, Axis axis, float end, float seconds) {
    return TweenAxis(transform, &Transform::Position, &Transform::SetPosition, axis, end, seconds);
}

Shared<Tween> MoveLocal(Transform& transform, Vector3 end, float seconds) {
    return TweenMember(transform, &Transform::LocalPosition, &Transform::SetLocalPosition, end, seconds);
}

Shared<Tween> MoveLocal(Transform& transform, Axis axis, float end, float seconds) {
    return TweenAxis(transform, &Transform::LocalPosition, &Transform::SetLocalPosition, axis, end, seconds);
}

Shared<Tween> Rotate(Transform& transform, Vector3 endAngles, float seconds) {
    return TweenAngles(transform, &Transform::EulerAngles, &Transform::SetEulerAngles, endAngles, seconds);
}

Shared<Tween> RotateLocal(Transform& transform, Vector3 endAngles, float seconds) {
    return TweenAngles(transform, &Transform::LocalEulerAngles, &Transform::SetLocalEulerAngles, endAngles, seconds);
}

Shared<Tween> Scale(Transform& transform, Vector3 end, float seconds) {
    return TweenMember(transform, &Transform::LocalScale, &Transform::SetLocalScale, end, seconds);
}

// Uses the local position, so the shake is carried along by a moving parent.
Shared<Tween> ShakePosition(Transform& transform, const ShakeOptions& shaking, float seconds) {
    return Shake(transform, &Transform::LocalPosition, &Transform::SetLocalPosition, shaking, seconds);
}

Shared<Tween> ShakeRotation(Transform& transform, const ShakeOptions& shaking, float seconds) {
    return Shake(transform, &Transform::LocalEulerAngles, &Transform::SetLocalEulerAngles, shaking, seconds);
}

}  // namespace rail::engine
