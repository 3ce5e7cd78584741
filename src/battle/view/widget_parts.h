#pragma once

// What the widgets of the battle share when they bind to their templates.

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "base/registry/class.h"
#include "base/registry/class_slot.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/tween/tween.h"

namespace rail::engine {
class TextGraphic;
}

namespace rail::battle {

inline constexpr float pixelsPerMetre = 100;  // records give sizes and offsets in pixels
inline constexpr float infoDepth = -5;        // numbers and badges float in front of all units

// The node at that path. One that the template lacks is logged once and created empty.
engine::Transform& RequireNode(engine::Transform& root, std::string_view path);
void LogMissingPart(const engine::Transform& node, std::string_view what);

// Likewise for a component of that node. An empty path is the root itself.
template <class T>
T& RequirePart(engine::Transform& root, std::string_view path = {}) {
    const bool hasNode = path.empty() || root.Find(path) != nullptr;
    engine::Transform& node = path.empty() ? root : RequireNode(root, path);
    if (T* part = node.GetComponent<T>()) return *part;
    if (hasNode) LogMissingPart(node, ClassIn(slotOf<T>).Name());
    return node.Owner().AddComponent<T>();
}

engine::TextGraphic& RequireText(engine::Transform& root, std::string_view path);  // adds a `Label`

// Null for an empty path, and for a missing asset, which is logged once. It stays loaded while `user` lives.
Object* LoadForWidget(const Object& user, std::string_view path, const Class& type);
template <class T>
Shared<T> LoadForWidget(const Object& user, std::string_view path) {
    return Shared<T>(static_cast<T*>(LoadForWidget(user, path, ClassIn(slotOf<T>))));
}
engine::GameObject* InstantiateForWidget(const Object& user, std::string_view path, engine::Transform* parent);

// Makes the battle screen the panel of the UI components below `root`, and has them load their default resources.
void AdoptUIComponents(engine::GameObject& root);
void DestroyWidget(engine::GameObject* root);  // at once, after its UI components have released their resources
void PlayState(const engine::GameObject& object, std::string_view state);  // of its animator, if it has one

std::string SpriteDigits(std::int32_t number);  // rich text with a sprite for each digit; 0 for a negative number

inline Shared<engine::Tween> WithEase(Shared<engine::Tween> tween, engine::Ease ease) {
    tween->ease = ease;
    return tween;
}
inline Shared<engine::Tween> Linear(Shared<engine::Tween> tween) {
    return WithEase(std::move(tween), engine::Ease::Linear);
}

// Holds at most one running tween, and stops it when it gets another or is destroyed.
class TweenSlot {
public:
    TweenSlot() = default;
    TweenSlot(const TweenSlot&) = delete;
    ~TweenSlot() { Stop(); }

    engine::Tween& Start(Shared<engine::Tween> tween, engine::Ease ease = engine::Ease::Unset) {
        Stop();
        _tween = std::move(tween);
        if (ease != engine::Ease::Unset) _tween->ease = ease;
        return *_tween;
    }
    void Stop() {
        if (const Shared<engine::Tween> running = std::exchange(_tween, nullptr)) running->Kill();
    }
    bool IsRunning() const { return _tween && _tween->IsActive(); }

private:
    Shared<engine::Tween> _tween;
};

// A tween from 0 to 1 that a pooled product plays again and again without allocating.
class ReusedTween {
public:
    ReusedTween() = default;
    ReusedTween(const ReusedTween&) = delete;
    ~ReusedTween() { Stop(); }

    void Init(const Object& target, float seconds, engine::Ease ease, std::function<void(float)> show);
    void Restart();
    void Stop() {
        if (_tween) _tween->Kill();
    }

private:
    Shared<engine::Tween> _tween;
};

}  // namespace rail::battle
