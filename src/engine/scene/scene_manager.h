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

// A tree of objects that come and go together. Links to it read as none once it is unloaded; the
// same scene loaded again is a new one. One that is never loaded keeps sleeping templates.
class Scene : public Object {
public:
    Scene();
    ~Scene() override;

    String name;
    String path;
    int buildIndex = -1;  // its place in the program's own list; -1 when it comes from a bundle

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

// Progress stops at 0.9 until `allowActivation`; then the scene changes within one frame.
class SceneLoad : public Object, public Awaitable {
public:
    bool IsOver() override { return isDone; }

    float progress = 0;
    bool allowActivation = true;
    bool isDone = false;
    Ref<Scene> scene;                 // set when it becomes active
    std::function<void()> completed;  // also when it failed, with no scene
};

class SceneManager : public Service<SceneManager> {
public:
    SceneManager();
    ~SceneManager();

    // What a scene's name stands for: fills a new scene with its objects, which sleep until it
    // becomes active. The assets room reads them from files; tests and the program may add their own.
    // What it throws is an error line, and the scenes stay as they are.
    using Builder = std::function<void(Scene& scene)>;
    void AddScene(std::string_view name, Builder build, int buildIndex = -1);
    void RemoveScene(std::string_view name);

    // Awake when the call returns; notifications come next frame. None for an unknown name or a damaged scene.
    Ref<Scene> LoadScene(std::string_view name, LoadMode mode = LoadMode::Single);
    Shared<SceneLoad> LoadSceneAsync(std::string_view name, LoadMode mode = LoadMode::Single);
    Shared<SceneLoad> UnloadSceneAsync(Scene& scene);

    Scene& ActiveScene() const { return *_active; }
    bool SetActiveScene(Scene& scene);
    Scene* FindScene(std::string_view name) const;
    std::span<const std::unique_ptr<Scene>> Scenes() const { return _scenes; }  // without that of kept objects
    Scene& KeptObjects() const { return *_kept; }
    void MoveToScene(GameObject& root, Scene& scene);  // throws for one that has a parent
    // Asks root by root, first in the listed scenes, then among the kept objects, until one gives an answer.
    GameObject* AskRoots(const std::function<GameObject*(GameObject& root)>& ask) const;

    // Called in the order they were added. A listener lives as long as the object it is added with.
    // An unloaded scene can still be read there, though links to it are none already.
    void OnSceneLoaded(const Object& owner, std::function<void(Scene&, LoadMode)> listener);
    void OnActiveSceneChanged(const Object& owner, std::function<void(Scene& old, Scene& now)> listener);
    void OnSceneUnloaded(const Object& owner, std::function<void(Scene&)> listener);

private:
    struct Contents;
    struct Loading;
    enum class Telling : bool { AtOnce, NextFrame };  // when listeners hear of a change

    std::unique_ptr<Scene> Build(std::string_view name) const;  // null, and an error line, when it can't be
    void FinishLoads();
    void Advance(Loading& loading);
    void Enter(std::unique_ptr<Scene> scene, LoadMode mode, Telling when);
    void Leave(Scene& scene);
    void End(std::unique_ptr<Scene> scene, bool wasActive, Telling when);
    void Tell(Telling when, std::function<void()> notify);
    void Quit();

    std::vector<std::unique_ptr<Scene>> _scenes;
    std::unique_ptr<Scene> _kept;
    Scene* _active;
    std::unique_ptr<Contents> _contents;
};

}  // namespace rail::engine
