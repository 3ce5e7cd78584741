/*
 * Keeps the enabled flag and tells `ObjectLife` when it changes on an attached behaviour. The
 * default step bodies only set their bit in `_unusedSteps`.
 */
#include "engine/scene/behaviour.h"

#include "engine/scene/game_object.h"
#include "engine/scene/object_life.h"

namespace rail::engine {

Transform& Component::GetTransform() const { return _owner->GetTransform(); }

bool Component::CanRunRoutines() const { return !HasEnded() && _owner != nullptr && _owner->IsActiveInHierarchy(); }

void Behaviour::SetEnabled(bool enabled) {
    if (enabled == _isEnabled) return;
    _isEnabled = enabled;
    if (IsAdded()) ObjectLife::Get().EnabledChanged(*this);
}

// The call names `Component` explicitly, because the override in this class calls
// `IsActiveAndEnabled` and would recurse without end.
bool Behaviour::IsActiveAndEnabled() const { return _isEnabled && Component::CanRunRoutines(); }

void Behaviour::FixedUpdate() { _unusedSteps |= 1 << FixedStep; }
void Behaviour::Update() { _unusedSteps |= 1 << FrameStep; }
void Behaviour::Animate() { _unusedSteps |= 1 << AnimationStep; }
void Behaviour::LateUpdate() { _unusedSteps |= 1 << LateStep; }
void Behaviour::PrepareDrawing() { _unusedSteps |= 1 << DrawingStep; }

}  // namespace rail::engine
