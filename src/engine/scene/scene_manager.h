#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/time/routine.h"
#include "engine/time/service.h"

namespace rail::engine {

class GameObject;

enum class LoadMode : std::uint8_t { Single, Additive };

// A tree of objects that are loaded and unloaded together. Weak references to it expire on unload; loading it again
// creates a new scene. Templates are kept in scenes that are never loaded.
class Scene : public Object {
public:
    Scene();
    ~Scene() override;

    String name;
    String path;
    int buildIndex = -1;  // index among the built-in scenes; -1 if from a bundle

    bool IsLoaded() const { return _isLoaded; }
    std::span<const std::unique_ptr<GameObject>> Roots() const { return _roots; }

private:
    friend class GameObject;
    friend class ObjectLife;
    friend class SceneManager;
    friend class Transform;

    GameObject& Add(std::unique_ptr<GameObject> root);  // awake on return if the scene is loaded
    GameObject& Take(std::unique_ptr<GameObject> root);

    std::vector<std::unique_ptr<GameObject>> _roots;
    bool _isLoaded = false;
};

// Progress holds at 0.9 until `allowActivation` is set; then the scene switches within one frame.
class SceneLoad : public Object, public Awaitable {
public:
    bool IsOver() override { return isDone; }
    void Cancel() { isDone = true; }  // before its scene is activated

    float progress = 0;
    bool allowActivation = true;
    bool isDone = false;
    Ref<Scene> scene;                 // set when it becomes active
    std::function<void()> completed;  // also called on failure, with a null scene
};

class SceneManager : public Service<SceneManager> {
public:
    SceneManager();
    ~SceneManager();

    // Fills a new scene with its objects, which stay inactive until the scene is activated. The asset code registers
    // builders for scene files; tests and the game may add their own. If a builder throws, the error is logged and the
    // current scenes are unchanged.
    using Builder = std::function<void(Scene& scene)>;
    void AddScene(std::string_view name, Builder build, int buildIndex = -1);
    void RemoveScene(std::string_view name);

    // Objects are awake on return; listeners are notified next frame. Returns null for an unknown or corrupt scene.
    Ref<Scene> LoadScene(std::string_view name, LoadMode mode = LoadMode::Single);
    Shared<SceneLoad> LoadSceneAsync(std::string_view name, LoadMode mode = LoadMode::Single);
    Shared<SceneLoad> UnloadSceneAsync(Scene& scene);

    Scene& ActiveScene() const { return *_active; }
    bool SetActiveScene(Scene& scene);
    Scene* FindScene(std::string_view name) const;
    std::span<const std::unique_ptr<Scene>> Scenes() const { return _scenes; }  // excludes the persistent scene
    Scene& PersistentScene() const { return *_persistent; }
    void MoveToScene(GameObject& root, Scene& scene);  // throws if the object has a parent
    // Calls `ask` for each root, in the loaded scenes and then the persistent one, and returns the first non-null
    // result.
    GameObject* FindInRoots(const std::function<GameObject*(GameObject& root)>& ask) const;

    // Listeners run in the order they were added, and stay as long as their owner lives. An unloaded scene is still
    // readable in the callback, although weak references to it have expired.
    void OnSceneLoaded(const Object& owner, std::function<void(Scene&, LoadMode)> listener);
    void OnActiveSceneChanged(const Object& owner, std::function<void(Scene& old, Scene& now)> listener);
    void OnSceneUnloaded(const Object& owner, std::function<void(Scene&)> listener);

private:
    struct Contents;
    struct Loading;
    enum class NotifyTime : bool { Immediately, NextFrame };  // when listeners are notified

    std::unique_ptr<Scene> Build(std::string_view name) const;  // logs and returns null on failure
    void FinishLoads();
    void Advance(Loading& loading);
    void Enter(std::unique_ptr<Scene> scene, LoadMode mode, NotifyTime when);
    void Leave(Scene& scene);
    void End(std::unique_ptr<Scene> scene, bool wasActive, NotifyTime when);
    void Notify(NotifyTime when, std::function<void()> notify);
    void Quit();

    std::vector<std::unique_ptr<Scene>> _scenes;
    std::unique_ptr<Scene> _persistent;
    Scene* _active;
    std::unique_ptr<Contents> _contents;
};

}  // namespace rail::engine
