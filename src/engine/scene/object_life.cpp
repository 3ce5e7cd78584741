/*
 * Takes behaviours from waking through enabling, starting and per-frame steps to disabling and
 * destruction. A change of activity enters through `Refresh`, which sets the flags of a whole
 * subtree before calling its behaviours back. `Enable` only queues a behaviour in `_pendingStart`;
 * a start phase of the loop then moves it to the step lists that `RunStep` walks. Callbacks may
 * enable, disable or destroy anything, so state is changed before each callback and tested again
 * after it, and freeing is put off through `Callback`.
 */
#include "engine/scene/object_life.h"

#include <algorithm>
#include <cstddef>
#include <memory_resource>

#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"
#include "engine/time/loop.h"
#include "engine/time/routine.h"

namespace rail::engine {

namespace {

// Pre-order traversal. `visit` returns whether to descend.
template <class Visit>
void WalkTree(GameObject& root, const Visit& visit) {
    // Returning false skips this object and its subtree only; the walk goes on with its siblings.
    if (!visit(root)) return;
    const Transform& transform = root.GetTransform();
    for (int i = 0; i < transform.ChildCount(); ++i) WalkTree(transform.GetChild(i).Owner(), visit);
}

// Memory for the lists of one activation, so that showing or hiding a small tree, as pools do, allocates nothing.
struct ActivationScratch {
    // The monotonic resource doesn't reuse the blocks a vector outgrows. With 8-byte pointers and
    // a vector that doubles, blocks of 1, 2, 4, 8, 16 and 32 pointers take 504 bytes, so a 33rd
    // pointer moves the list to the heap.
    alignas(void*) std::byte buffer[512];
    std::pmr::monotonic_buffer_resource memory{buffer, sizeof buffer};
};

// Returns 0 for "now": a fixed step's time may be ahead of the frame's, which would delay the destruction.
double EndAfter(float seconds) { return seconds <= 0 ? 0 : Clock::Get().Time() + seconds; }

}  // namespace

// Both start phases drain the same list, so whichever runs first after an enable starts the
// behaviour.
ObjectLife::ObjectLife() {
    Loop& loop = Loop::Get();
    loop.Join(Phase::FixedStart, [this] { RunPendingStarts(); });
    loop.Join(Phase::FixedUpdate, [this] { RunStep(_fixedSteps, &Behaviour::FixedUpdate, Behaviour::FixedStep); });
    loop.Join(Phase::Start, [this] { RunPendingStarts(); });
    loop.Join(Phase::Update, [this] { RunStep(_frameSteps, &Behaviour::Update, Behaviour::FrameStep); });
    loop.Join(Phase::Animation, [this] { RunStep(_animationSteps, &Behaviour::Animate, Behaviour::AnimationStep); });
    loop.Join(Phase::LateUpdate, [this] { RunStep(_lateSteps, &Behaviour::LateUpdate, Behaviour::LateStep); });
    loop.Join(Phase::Cameras, [this] { RunStep(_drawingSteps, &Behaviour::PrepareDrawing, Behaviour::DrawingStep); });
    loop.Join(Phase::Destruction, [this] { DestroyPending(); });
}

void ObjectLife::Refresh(GameObject& root) {
    GameObject* const one[] = {&root};
    Refresh(one);
}

// Deactivations run at once, root by root, while activations are gathered, so that every `Awake`
// of the batch comes before its first `OnEnable`.
void ObjectLife::Refresh(std::span<GameObject* const> roots) {
    ActivationScratch scratch;
    std::pmr::vector<GameObject*> activated(&scratch.memory);
    for (GameObject* root : roots) {
        if (root->_state == GameObject::State::Destroying) continue;
        const Transform* parent = root->GetTransform().Parent();
        // A root object depends on its scene being loaded, which keeps the objects of a scene
        // under construction inactive until it is entered. A child depends on its parent: with its
        // own flag set under an inactive parent, it stays inactive.
        const bool canBeActive = parent != nullptr ? parent->Owner()._isActiveInTree : root->_scene->IsLoaded();
        const bool isActive = root->_isActive && canBeActive;
        if (isActive == root->_isActiveInTree) continue;
        if (isActive) {
            activated.push_back(root);
        } else {
            Deactivate(*root);
        }
    }
    if (!activated.empty()) Activate(activated);
}

// Sets the flags of all the trees and lists their behaviours before the first callback, so an
// `Awake` sees the whole batch active and may change the hierarchy without disturbing the walk.
void ObjectLife::Activate(std::span<GameObject* const> roots) {
    ActivationScratch scratch;
    std::pmr::vector<Behaviour*> behaviours(&scratch.memory);
    for (GameObject* root : roots) {
        WalkTree(*root, [&](GameObject& object) {
            // A child switched off by its own flag keeps its whole subtree inactive.
            if (!object._isActive) return false;
            object._isActiveInTree = true;
            for (const auto& component : object._components) {
                if (component->_isBehaviour) behaviours.push_back(static_cast<Behaviour*>(component.get()));
            }
            return true;
        });
    }
    Callback::Run([&] {  // so that none is freed before the last is called
        // `Enable` tests the state again, so a behaviour that an earlier `Awake` disabled or
        // destroyed gets no `OnEnable`.
        for (Behaviour* behaviour : behaviours) Wake(*behaviour);
        for (Behaviour* behaviour : behaviours) Enable(*behaviour);
    });
}

// Mirrors `Activate`: flags are cleared first, then the callbacks run. Plain components are listed
// too, because they can own routines that have to stop.
void ObjectLife::Deactivate(GameObject& root) {
    ActivationScratch scratch;
    std::pmr::vector<Component*> components(&scratch.memory);
    WalkTree(root, [&](GameObject& object) {
        if (!object._isActiveInTree) return false;
        object._isActiveInTree = false;
        for (const auto& component : object._components) components.push_back(component.get());
        return true;
    });
    Callback::Run([&] {
        for (Component* component : components) {
            if (component->_isBehaviour) Disable(static_cast<Behaviour&>(*component));
            RoutineScheduler::Get().StopAll(*component);
        }
    });
}

void ObjectLife::WakeAdded(Behaviour& added) {
    Callback::Run([&] {
        Wake(added);
        Enable(added);
    });
}

// Doesn't call `Wake`, so enabling a behaviour that has not been awakened does nothing here.
void ObjectLife::EnabledChanged(Behaviour& behaviour) {
    if (behaviour._isEnabled) {
        Enable(behaviour);
    } else {
        Disable(behaviour);
    }
}

// Runs `Awake` at most once. The call is qualified to use the test of `Component` itself, whatever
// a derived class declares.
void ObjectLife::Wake(Behaviour& behaviour) {
    if (behaviour._awakeState != Behaviour::AwakeState::NotAwake || !behaviour.Component::CanRunRoutines()) return;
    behaviour._awakeState = Behaviour::AwakeState::Awakening;
    Callback::Run([&] { behaviour.Awake(); });
    // `Awake` may have destroyed the behaviour, and `NotifyDestroyed` then set `Destroyed`, which
    // must not be overwritten.
    if (behaviour._awakeState == Behaviour::AwakeState::Awakening) behaviour._awakeState = Behaviour::AwakeState::Awake;
}

// Needs a finished `Awake`: a behaviour that switches itself on inside `Awake` is still
// `Awakening` and is turned away, and the `Enable` that follows `Wake` picks it up.
void ObjectLife::Enable(Behaviour& behaviour) {
    if (behaviour._isRunning || behaviour._awakeState != Behaviour::AwakeState::Awake ||
        !behaviour.IsActiveAndEnabled())
        return;
    // Both are done before the callback, so an `OnEnable` that disables its own behaviour finds it
    // running and takes it off the list again.
    behaviour._isRunning = true;
    _pendingStart.Add(behaviour);
    Callback::Run([&] { behaviour.OnEnable(); });
}

void ObjectLife::Disable(Behaviour& behaviour) {
    if (!behaviour._isRunning) return;
    behaviour._isRunning = false;
    _pendingStart.Remove(behaviour);
    // The behaviour is in the step lists only if a start phase has passed since it was enabled;
    // otherwise the line above removed it.
    for (StepList* list : Steps()) list->Remove(behaviour);
    Callback::Run([&] { behaviour.OnDisable(); });
}

void ObjectLife::RunPendingStarts() {
    _pendingStart.Walk([this](Behaviour& behaviour) {
        _pendingStart.Remove(behaviour);
        // Joins the step lists before `Start`, so that a `Start` which disables the behaviour also
        // takes it out of them. A behaviour enabled again comes through here too, but
        // `_hasStarted` spares it a second `Start`.
        for (StepList* list : Steps()) list->Add(behaviour);
        if (behaviour._hasStarted) return;
        behaviour._hasStarted = true;
        Callback::Run([&] { behaviour.Start(); });
    });
}

void ObjectLife::RunStep(StepList& list, void (Behaviour::*step)(), Behaviour::Step kind) {
    list.Walk([&](Behaviour& behaviour) {
        Callback::Run([&] { (behaviour.*step)(); });
        // Read after the call, so a bit set during the step counts at once. For a `kind` of 2, a
        // mask of 4 shifts down to 1 and the behaviour leaves this list; the other lists are
        // unaffected.
        if ((behaviour._unusedSteps >> kind & 1) != 0) list.Remove(behaviour);
    });
}

// Only an immediate request changes the state. After a request with a delay of 5 seconds the
// object is still `Alive`, so a later request without delay is accepted and wins.
void ObjectLife::DestroyLater(GameObject& object, float afterSeconds) {
    if (object._state != GameObject::State::Alive) return;
    if (afterSeconds <= 0) object._state = GameObject::State::PendingDestroy;
    _pendingDestroys.push_back({.object = object, .component = {}, .time = EndAfter(afterSeconds)});
}

void ObjectLife::DestroyLater(Component& component, float afterSeconds) {
    if (component._isPendingDestroy) return;
    if (afterSeconds <= 0) component._isPendingDestroy = true;
    _pendingDestroys.push_back({.object = {}, .component = component, .time = EndAfter(afterSeconds)});
}

// An entry with time 0 is due at once. One queued at 10 seconds with a delay of 2.5 gets 12.5 and
// moves to `later` while the clock shows 12. Entries added during the loop are handled in the same
// pass, so replacing the list at the end loses none.
void ObjectLife::DestroyPending() {
    const double now = Clock::Get().Time();
    std::vector<PendingDestroy> later;
    for (std::size_t i = 0; i < _pendingDestroys.size(); ++i) {  // OnDestroy may queue more
        // Taken out of the vector first, because a callback that queues more may reallocate it.
        const PendingDestroy pending = std::move(_pendingDestroys[i]);
        if (pending.time > now) {
            later.push_back(pending);
        } else if (GameObject* object = pending.object.Get()) {
            DestroyNow(*object);
        } else if (Component* component = pending.component.Get()) {
            DestroyNow(*component);
        }
    }
    _pendingDestroys = std::move(later);
}

void ObjectLife::DestroyNow(GameObject& object) {
    if (object._state == GameObject::State::Destroying) return;
    Callback::Run([&] {
        GameObject* const one[] = {&object};
        End(one);
        // The tree leaves its parent or scene only after its final callbacks, which can thus still
        // use the hierarchy.
        Callback::FreeLater(object.GetTransform().TakeOut());
    });
}

void ObjectLife::DestroyNow(Component& component) {
    GameObject& owner = component.Owner();
    if (&component == &owner.GetTransform()) {
        Log::Error("The transform of " + owner.name.Str() + " can't be destroyed without the object itself");
        return;
    }
    if (component.HasEnded() || owner._state == GameObject::State::Destroying)
        return;  // destroyed along with its object
    Callback::Run([&] {
        if (component._isBehaviour) Disable(static_cast<Behaviour&>(component));
        RoutineScheduler::Get().StopAll(component);
        NotifyDestroyed(component);
        component.EndLife();
        // Looked up only now, since `OnDestroy` may have added or removed components.
        const auto place = std::ranges::find(owner._components, &component, &std::unique_ptr<Component>::get);
        if (place == owner._components.end()) return;  // its OnDestroy destroyed it again
        Callback::FreeLater(std::move(*place));
        owner._components.erase(place);
    });
}

// The roots stay owned by the scene, so ended objects remain in memory until the scene lets go of
// them. The scene counts as loaded until the final callbacks have run.
void ObjectLife::DestroyNow(Scene& scene) {
    std::vector<GameObject*> roots;
    for (const auto& root : scene._roots) roots.push_back(root.get());
    Callback::Run([&] { End(roots); });
    scene._isLoaded = false;
    scene.EndLife();
}

void ObjectLife::End(std::span<GameObject* const> roots) {
    for (GameObject* root : roots) {
        // Marking everything first makes a nested `DestroyNow` or `Refresh` on these objects
        // return early.
        WalkTree(*root, [](GameObject& object) {
            object._state = GameObject::State::Destroying;
            return true;
        });
    }
    for (GameObject* root : roots) {
        if (root->_isActiveInTree) Deactivate(*root);
    }
    // Keep all of them usable while the final callbacks run.
    std::vector<GameObject*> ended;
    // Gathered after `Deactivate`, because `OnDisable` may have changed the hierarchy.
    for (GameObject* root : roots) {
        WalkTree(*root, [&](GameObject& object) {
            ended.push_back(&object);
            return true;
        });
    }
    for (GameObject* object : ended) {
        // Counts by index, as `OnDestroy` may add components and so move the vector's storage.
        for (std::size_t i = 0; i < object->_components.size(); ++i) NotifyDestroyed(*object->_components[i]);
    }
    for (GameObject* object : ended) {
        for (const auto& component : object->_components) component->EndLife();
        object->EndLife();
    }
}

// A behaviour whose `Awake` never began gets no `OnDestroy`. The state is set before the call, so
// a second pass finds `Destroyed` and stays silent.
void ObjectLife::NotifyDestroyed(Component& component) {
    if (!component._isBehaviour) return;
    auto& behaviour = static_cast<Behaviour&>(component);
    const bool wasAwake = behaviour._awakeState == Behaviour::AwakeState::Awakening ||
                          behaviour._awakeState == Behaviour::AwakeState::Awake;
    behaviour._awakeState = Behaviour::AwakeState::Destroyed;
    if (wasAwake) Callback::Run([&] { behaviour.OnDestroy(); });
}

void ObjectLife::NotifyAll(const std::function<void(Behaviour&)>& tell) {
    std::vector<Behaviour*> running;
    const auto gather = [&](Scene& scene) {
        for (const auto& root : scene.Roots()) {
            WalkTree(*root, [&](GameObject& object) {
                for (const auto& component : object._components) {
                    if (!component->_isBehaviour) continue;
                    auto* behaviour = static_cast<Behaviour*>(component.get());
                    if (behaviour->_isRunning) running.push_back(behaviour);
                }
                // An inactive object ends the descent, since nothing below it can be active.
                return object._isActiveInTree;
            });
        }
    };
    const SceneManager& scenes = SceneManager::Get();
    for (const auto& scene : scenes.Scenes()) gather(*scene);
    gather(scenes.PersistentScene());
    Callback::Run([&] {
        for (Behaviour* behaviour : running) {
            // An earlier listener may have disabled or destroyed this one since the list was made.
            if (behaviour->_isRunning) Callback::Run([&] { tell(*behaviour); });
        }
    });
}

void ObjectLife::NotifyFocus(bool hasFocus) {
    NotifyAll([hasFocus](Behaviour& behaviour) { behaviour.OnApplicationFocus(hasFocus); });
}

void ObjectLife::NotifyPause(bool isPaused) {
    NotifyAll([isPaused](Behaviour& behaviour) { behaviour.OnApplicationPause(isPaused); });
}

void ObjectLife::NotifyQuit() {
    NotifyAll([](Behaviour& behaviour) { behaviour.OnApplicationQuit(); });
}

}  // namespace rail::engine
