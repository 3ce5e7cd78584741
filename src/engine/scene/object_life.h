#pragma once

#include <array>
#include <functional>
#include <span>
#include <vector>

#include "base/object/ref.h"
#include "engine/scene/step_list.h"
#include "engine/time/service.h"

namespace rail::engine {

class GameObject;
class Scene;

// Runs the life cycle of scene objects, in the order that `Behaviour` describes.
class ObjectLife : public Service<ObjectLife> {
public:
    ObjectLife();

    // Re-evaluates whether a subtree is active after its flags, parent or scene changed, and enables or disables its
    // behaviours.
    void Refresh(GameObject& root);
    void Refresh(std::span<GameObject* const> roots);  // as one activation
    void WakeAdded(Behaviour& added);
    void EnabledChanged(Behaviour& behaviour);

    void DestroyLater(GameObject& object, float afterSeconds);
    void DestroyLater(Component& component, float afterSeconds);
    void DestroyNow(GameObject& object);
    void DestroyNow(Component& component);
    void DestroyNow(Scene& scene);

    // Notify every enabled behaviour.
    void NotifyFocus(bool hasFocus);
    void NotifyPause(bool isPaused);
    void NotifyQuit();

private:
    struct PendingDestroy {  // an object or a component
        Ref<GameObject> object;
        Ref<Component> component;
        double time;
    };

    void Activate(std::span<GameObject* const> roots);
    void Deactivate(GameObject& root);
    void Enable(Behaviour& behaviour);
    void Disable(Behaviour& behaviour);
    void Wake(Behaviour& behaviour);
    void End(std::span<GameObject* const> roots);
    void NotifyDestroyed(Component& component);
    void NotifyAll(const std::function<void(Behaviour&)>& tell);
    void RunPendingStarts();
    void RunStep(StepList& list, void (Behaviour::*step)(), Behaviour::Step kind);
    void DestroyPending();
    std::array<StepList*, 5> Steps() {
        return {&_fixedSteps, &_frameSteps, &_animationSteps, &_lateSteps, &_drawingSteps};
    }

    StepList _pendingStart{Behaviour::StartStep};  // enabled since the last `Start` phase
    StepList _fixedSteps{Behaviour::FixedStep};
    StepList _frameSteps{Behaviour::FrameStep};
    StepList _animationSteps{Behaviour::AnimationStep};
    StepList _lateSteps{Behaviour::LateStep};
    StepList _drawingSteps{Behaviour::DrawingStep};
    std::vector<PendingDestroy> _pendingDestroys;
};

}  // namespace rail::engine
