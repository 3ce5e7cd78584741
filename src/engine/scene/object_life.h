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

// Wakes, steps and ends the scenes' objects, in the order that `Behaviour` describes.
class ObjectLife : public Service<ObjectLife> {
public:
    ObjectLife();

    // What the owner's flags, its parents and its scene say has changed: wakes or stops what that concerns.
    void Refresh(GameObject& root);
    void Refresh(std::span<GameObject* const> roots);  // as one activation
    void WakeAdded(Behaviour& added);
    void EnabledChanged(Behaviour& behaviour);

    void DestroyLater(GameObject& object, float afterSeconds);
    void DestroyLater(Component& component, float afterSeconds);
    void DestroyNow(GameObject& object);
    void DestroyNow(Component& component);
    void DestroyNow(Scene& scene);

    // To every behaviour that runs.
    void TellFocus(bool hasFocus);
    void TellPause(bool isPaused);
    void TellQuit();

private:
    struct Doomed {  // either of them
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
    void TellDestroyed(Component& component);
    void TellAll(const std::function<void(Behaviour&)>& tell);
    void StartJoining();
    void RunStep(StepList& list, void (Behaviour::*step)(), Behaviour::Step kind);
    void DestroyDoomed();
    std::array<StepList*, 5> Steps() {
        return {&_fixedSteps, &_frameSteps, &_animationSteps, &_lateSteps, &_drawingSteps};
    }

    StepList _joining{Behaviour::Joining};  // enabled since the last `Start` phase
    StepList _fixedSteps{Behaviour::FixedStep};
    StepList _frameSteps{Behaviour::FrameStep};
    StepList _animationSteps{Behaviour::AnimationStep};
    StepList _lateSteps{Behaviour::LateStep};
    StepList _drawingSteps{Behaviour::DrawingStep};
    std::vector<Doomed> _doomed;
};

}  // namespace rail::engine
