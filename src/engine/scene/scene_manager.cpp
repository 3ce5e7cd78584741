/*
 * Owns the loaded scenes and one persistent scene, and swaps them using builders registered by
 * name. `LoadScene` builds and enters a scene at once but leaves the listeners for the next
 * `FinishLoads`; the asynchronous calls only queue a `Loading`, which `FinishLoads` moves on
 * through `Advance`. Both ways meet in `Enter`, and scenes leave through `End`, which destroys the
 * objects before telling the listeners. `_active` has to point at a live scene throughout, so a
 * successor is chosen before the old scene ends.
 */
#include "engine/scene/scene_manager.h"

#include <algorithm>

#include "base/error/exception.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/scene/object_life.h"
#include "engine/scene/transform.h"
#include "engine/time/listeners.h"
#include "engine/time/loop.h"
#include "engine/time/notify.h"

namespace rail::engine {

namespace {

// A copy of the pointers, since callbacks run during a refresh may add or remove roots.
std::vector<GameObject*> RootsOf(const Scene& scene) {
    std::vector<GameObject*> roots;
    for (const auto& root : scene.Roots()) roots.push_back(root.get());
    return roots;
}

}  // namespace

struct SceneManager::Loading {  // an unload has no name
    Shared<SceneLoad> load;
    LoadMode mode = LoadMode::Single;
    String name = {};
    // Holds a scene that is built but not yet entered while `allowActivation` is false.
    std::unique_ptr<Scene> entering = nullptr;
    Ref<Scene> leaving = {};
};

struct SceneManager::Contents {
    struct Known {
        std::string name;
        Builder build;
        int buildIndex;
    };

    std::vector<Known> known;
    std::vector<Loading> loading;
    std::vector<std::function<void()>> notifications;  // for the next frame
    Listeners<Scene&, LoadMode> loaded;
    Listeners<Scene&, Scene&> activeChanged;
    Listeners<Scene&> unloaded;
};

Scene::Scene() = default;
Scene::~Scene() = default;

GameObject& Scene::Add(std::unique_ptr<GameObject> root) {
    GameObject& added = Take(std::move(root));
    ObjectLife::Get().Refresh(added);
    return added;
}

// Attaches the root without activating it; `Add` does that afterwards. The scene and the cleared
// parent are set first, so that the two transform notifications see the new place.
GameObject& Scene::Take(std::unique_ptr<GameObject> root) {
    root->_scene = this;
    root->_transform->_parent = nullptr;
    root->_transform->Moved();
    root->_transform->ParentSet();
    return *_roots.emplace_back(std::move(root));
}

// Starts with an empty, loaded scene, so there is an active one before anything is loaded. Members
// are initialised in declaration order, so `_scenes` must be declared before `_active`.
SceneManager::SceneManager()
    : _persistent(std::make_unique<Scene>()),
      _active(_scenes.emplace_back(std::make_unique<Scene>()).get()),
      _contents(std::make_unique<Contents>()) {
    _persistent->_isLoaded = true;
    _active->_isLoaded = true;
    Loop::Get().Join(Phase::FinishedLoads, [this] { FinishLoads(); });
    Loop::Get().Join(Phase::Quit, [this] { Quit(); });
}

SceneManager::~SceneManager() = default;

// Removing first keeps names unique: adding a known name replaces its builder.
void SceneManager::AddScene(std::string_view name, Builder build, int buildIndex) {
    RemoveScene(name);
    _contents->known.push_back({.name = std::string(name), .build = std::move(build), .buildIndex = buildIndex});
}

void SceneManager::RemoveScene(std::string_view name) {
    std::erase_if(_contents->known, [&](const Contents::Known& known) { return known.name == name; });
}

// Returns null for an unknown name or a builder that throws a standard exception; the half-built
// scene is then dropped. The scene isn't marked loaded here, so objects added by the builder stay
// inactive until `Enter`.
std::unique_ptr<Scene> SceneManager::Build(std::string_view name) const {
    const auto known = std::ranges::find(_contents->known, name, &Contents::Known::name);
    if (known == _contents->known.end()) {
        Log::Error("There is no scene " + std::string(name) + " to load");
        return nullptr;
    }
    auto scene = std::make_unique<Scene>();
    scene->name = known->name;
    scene->path = known->name;
    scene->buildIndex = known->buildIndex;
    const Builder build = known->build;  // a copy, since it may add or remove scenes
    try {
        build(*scene);
        return scene;
    } catch (const std::exception& error) {
        Log::Error(scene->path.Str() + ": " + error.what());
        return nullptr;
    }
}

Ref<Scene> SceneManager::LoadScene(std::string_view name, LoadMode mode) {
    std::unique_ptr<Scene> built = Build(name);
    if (built == nullptr) return nullptr;
    // Taken before ownership moves on. It may be empty on return, if a callback during `Enter`
    // replaced the scene.
    const Ref<Scene> scene(*built);
    Enter(std::move(built), mode, NotifyTime::NextFrame);
    return scene;
}

// Only the name is checked now; the builder runs in a later `FinishLoads`. If the name is removed
// in between, the load still finishes, but without a scene.
Shared<SceneLoad> SceneManager::LoadSceneAsync(std::string_view name, LoadMode mode) {
    if (std::ranges::find(_contents->known, name, &Contents::Known::name) == _contents->known.end()) {
        Log::Error("There is no scene " + std::string(name) + " to load");
        return nullptr;
    }
    auto load = MakeShared<SceneLoad>();
    _contents->loading.push_back({.load = load, .mode = mode, .name = name});
    return load;
}

Shared<SceneLoad> SceneManager::UnloadSceneAsync(Scene& scene) {
    if (_scenes.size() == 1) {
        Log::Error("The scene " + scene.name.Str() + " can't be unloaded: it is the last one");
        return nullptr;
    }
    auto load = MakeShared<SceneLoad>();
    _contents->loading.push_back({.load = load, .leaving = scene});
    return load;
}

void SceneManager::FinishLoads() {
    // Emptied before the calls, so a notification queued by one of them waits for the next frame
    // instead of growing the list under the loop.
    for (const auto& notify : std::exchange(_contents->notifications, {})) notify();

    std::vector<Loading> waiting;
    // The queue is taken whole, so a load requested by a callback isn't advanced in this pass. If
    // A is still waiting and B is requested meanwhile, the new queue is A, B.
    for (Loading& loading : std::exchange(_contents->loading, {})) {
        Callback::Run([&] { Advance(loading); });
        if (!loading.load->isDone) waiting.push_back(std::move(loading));
    }
    // Loads requested meanwhile go after those waiting for activation.
    std::ranges::move(_contents->loading, std::back_inserter(waiting));
    _contents->loading = std::move(waiting);
}

// A load goes from 0 to 0.9 when built and to 1 when entered, within one pass if activation is
// allowed. A failed build leaves `entering` null and also ends at 1, with `scene` unset.
void SceneManager::Advance(Loading& loading) {
    SceneLoad& load = *loading.load;
    if (load.isDone) return;  // cancelled by whoever asked for it
    if (!loading.name.IsNull()) {
        constexpr float built = 0.9f;
        // Builds only once, however many frames the scene then waits for activation.
        if (load.progress < built) {
            loading.entering = Build(loading.name);
            load.progress = built;
        }
        if (loading.entering != nullptr) {
            if (!load.allowActivation) return;
            load.scene = *loading.entering;
            Enter(std::move(loading.entering), loading.mode, NotifyTime::Immediately);
        }
    } else if (Scene* leaving = loading.leaving.Get(); leaving != nullptr && _scenes.size() > 1) {
        // The size is tested again before this, because requests can pile up: with two scenes,
        // unloading both is accepted, the first leaves one scene, and the second completes without
        // removing it.
        Leave(*leaving);
    }
    load.progress = 1;
    // Set before the notification, so that listeners see a finished load.
    load.isDone = true;
    engine::Notify(load.completed);
}

void SceneManager::Notify(NotifyTime when, std::function<void()> notify) {
    if (when == NotifyTime::Immediately) {
        notify();
    } else {
        _contents->notifications.push_back(std::move(notify));
    }
}

// In single mode the old scenes leave the list and the new one becomes active before any final
// callback runs. The persistent scene isn't in that list and survives. An additive load leaves the
// active scene as it is.
void SceneManager::Enter(std::unique_ptr<Scene> scene, LoadMode mode, NotifyTime when) {
    const Ref<Scene> entered(*scene);
    std::vector<std::unique_ptr<Scene>> old;
    if (mode == LoadMode::Single) old.swap(_scenes);
    _scenes.push_back(std::move(scene));
    const Scene* const oldActive = _active;
    // Receives objects created by the old scenes' final callbacks.
    if (mode == LoadMode::Single) _active = entered.Get();
    for (std::unique_ptr<Scene>& leaving : old) {
        const bool wasActive = leaving.get() == oldActive;
        End(std::move(leaving), wasActive, when);
    }
    if (!entered) return;  // a listener replaced it with another scene
    // Must come before the refresh, which treats the roots of a scene that isn't loaded as
    // inactive.
    entered->_isLoaded = true;
    ObjectLife::Get().Refresh(RootsOf(*entered));
    Notify(when, [this, entered, mode] {
        // Tested again, since a deferred notification may run after the scene has gone.
        if (entered) _contents->loaded.Notify(*entered, mode);
    });
}

// The scene must be in `_scenes` with at least one other, because the first one left takes over as
// active.
void SceneManager::Leave(Scene& scene) {
    const auto place = std::ranges::find(_scenes, &scene, &std::unique_ptr<Scene>::get);
    std::unique_ptr<Scene> leaving = std::move(*place);
    _scenes.erase(place);
    const bool wasActive = _active == &scene;
    if (wasActive) _active = _scenes.front().get();
    End(std::move(leaving), wasActive, NotifyTime::Immediately);
}

void SceneManager::End(std::unique_ptr<Scene> scene, bool wasActive, NotifyTime when) {
    ObjectLife::Get().DestroyNow(*scene);
    // Keep it readable until the listeners have run.
    const std::shared_ptr<Scene> gone(scene.release(),
                                      [](Scene* ended) { Callback::FreeLater(std::unique_ptr<Object>(ended)); });
    Notify(when, [this, gone] { _contents->unloaded.Notify(*gone); });
    // `_active` is read when the notification runs, so a deferred one reports the scene active at
    // that time.
    if (wasActive) Notify(when, [this, gone] { _contents->activeChanged.Notify(*gone, *_active); });
}

// Refuses a scene that isn't loaded and the persistent one. Choosing the scene already active
// returns true without notifying.
bool SceneManager::SetActiveScene(Scene& scene) {
    if (!scene.IsLoaded() || &scene == _persistent.get()) return false;
    Scene& old = *std::exchange(_active, &scene);
    if (&old != &scene) _contents->activeChanged.Notify(old, scene);
    return true;
}

// With equal names the scene entered first wins. The persistent scene is not searched.
Scene* SceneManager::FindScene(std::string_view name) const {
    const auto found = std::ranges::find(_scenes, name, [](const auto& scene) { return scene->name.View(); });
    return found == _scenes.end() ? nullptr : found->get();
}

void SceneManager::MoveToScene(GameObject& root, Scene& scene) {
    if (root.GetTransform().Parent() != nullptr) {
        throw ArgumentException(root.name.Str() + " has a parent, so it can't move to another scene by itself");
    }
    scene.Add(root.GetTransform().TakeOut());
}

// Asks the roots scene by scene and the persistent ones last, stopping at the first answer. `ask`
// must not add or remove roots or scenes, since the live lists are being walked.
GameObject* SceneManager::FindInRoots(const std::function<GameObject*(GameObject& root)>& ask) const {
    for (const auto& scene : _scenes) {
        for (const auto& root : scene->_roots) {
            if (GameObject* answer = ask(*root)) return answer;
        }
    }
    for (const auto& root : _persistent->_roots) {
        if (GameObject* answer = ask(*root)) return answer;
    }
    return nullptr;
}

// Every running behaviour hears of the quit before the first object is destroyed.
void SceneManager::Quit() {
    ObjectLife::Get().NotifyQuit();
    const auto end = [](Scene& scene) {
        ObjectLife::Get().DestroyNow(scene);
        // Free them now, while the services that their destructors use still exist.
        for (auto& root : std::exchange(scene._roots, {})) Callback::FreeLater(std::move(root));
    };
    // Counts by index, as a final callback may load another scene and so grow the list; the
    // persistent scene goes last.
    for (std::size_t i = 0; i < _scenes.size(); ++i) end(*_scenes[i]);
    end(*_persistent);
}

void SceneManager::OnSceneLoaded(const Object& owner, std::function<void(Scene&, LoadMode)> listener) {
    _contents->loaded.Add(owner, std::move(listener));
}

void SceneManager::OnActiveSceneChanged(const Object& owner, std::function<void(Scene&, Scene&)> listener) {
    _contents->activeChanged.Add(owner, std::move(listener));
}

void SceneManager::OnSceneUnloaded(const Object& owner, std::function<void(Scene&)> listener) {
    _contents->unloaded.Add(owner, std::move(listener));
}

}  // namespace rail::engine
