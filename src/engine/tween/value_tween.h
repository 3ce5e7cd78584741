#pragma once

#include <cmath>
#include <functional>
#include <type_traits>
#include <utility>

#include "engine/math/color.h"
#include "engine/tween/tweens.h"

namespace rail::engine {

// Tweens a value from its starting value to an end value, through a getter and a setter.
template <class T>
class ValueTween final : public Tween {
public:
    using Getter = std::function<T()>;
    using Setter = std::function<void(T)>;

    ValueTween(const Object* target, Getter get, Setter set, T end, float seconds)
        : Tween(target), _get(std::move(get)), _set(std::move(set)), _end(end), _seconds(seconds) {}

protected:
    float Length() const override { return _seconds; }
    void Begin() override { _start = _get(); }
    void Show(float part) override { _set(part == 1 ? _end : Between(part)); }

private:
    T Between(float part) const {
        if constexpr (std::is_integral_v<T>) {
            const float way = static_cast<float>(_end) - static_cast<float>(_start);
            return static_cast<T>(std::lround(static_cast<float>(_start) + way * part));
        } else {
            return _start + (_end - _start) * part;
        }
    }

    Getter _get;
    Setter _set;
    T _start{};
    T _end;
    float _seconds;
};

// For numbers, vectors and colours. If `target` is given, the tween ends when it is destroyed.
template <class T>
Shared<Tween> TweenTo(const Object* target, std::type_identity_t<std::function<T()>> get,
                      std::type_identity_t<std::function<void(T)>> set, T end, float seconds) {
    return Tweens::Get().Start(
        Shared<Tween>(MakeShared<ValueTween<T>>(target, std::move(get), std::move(set), end, seconds)));
}

}  // namespace rail::engine
