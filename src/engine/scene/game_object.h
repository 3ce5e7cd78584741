#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/object/object.h"
#include "base/registry/convert.h"
#include "base/text/string.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/component_cast.h"

namespace rail::engine {

class Scene;

// Whether a search for components also visits inactive objects.
enum class Inactive : bool { Skip, Include };

// A named scene node made of components. It is owned by its parent, or by its scene if it is a root. It owns its
// components and, through its transform, its children.
class GameObject final : public Object {
public:
    // The scene tree owns the result. Without a parent or scene, it goes into the active scene.
    static GameObject& Create(std::string_view name);
    static GameObject& Create(std::string_view name, Scene& scene);
    static GameObject& Create(std::string_view name, Transform& parent);
    // Makes a deep copy, named with "(Clone)" appended. Internal references point to the copies; assets are shared.
    // Under a parent it keeps its local transform. Active objects are awake and enabled on return.
    static GameObject& Instantiate(const GameObject& original, Transform* parent = nullptr);
    // Copies the whole object and returns the copy of this component.
    static Component& Instantiate(const Component& original, Transform* parent = nullptr);

    // Destroys the subtree at the end of the frame. Until then the object still works, but lookups by name or path skip
    // it. Calling it twice is harmless.
    static void Destroy(GameObject* object, float afterSeconds = 0);
    static void Destroy(Component* component, float afterSeconds = 0);
    static void DestroyImmediate(GameObject* object);
    static void DestroyImmediate(Component* component);
    static void KeepAcrossScenes(GameObject& object);  // moves its root to a scene that is never unloaded

    bool IsActiveSelf() const { return _isActive; }
    bool IsActiveInHierarchy() const { return _isActiveInTree; }
    void SetActive(bool active);
    Scene& GetScene() const;
    Transform& GetTransform() const { return *_transform; }

    // If the object is active, the component is awake and enabled on return. A Transform subclass replaces the plain
    // transform, and references to the old one expire.
    template <class T>
    T& AddComponent() {
        return static_cast<T&>(AddComponent(std::make_unique<T>()));
    }
    Component& AddComponent(const Class& type);  // throws if the class isn't a component
    Component& AddComponent(std::unique_ptr<Component> component);

    // Returns the first component of that class or a derived one, in the order they were added.
    template <class T>
    T* GetComponent() const {
        for (const auto& component : _components) {
            if (T* found = ComponentCast<T>(component.get())) return found;
        }
        return nullptr;
    }
    Component* GetComponent(const Class& type) const;
    Component* GetComponentInParent(const Class& type) const;
    // Depth first, starting with this object.
    std::vector<Component*> GetComponentsInChildren(const Class& type, Inactive inactive = Inactive::Skip) const;
    template <class T>
    T* GetComponentInChildren(Inactive inactive = Inactive::Skip) const;
    template <class T>
    std::vector<T*> GetComponentsInChildren(Inactive inactive = Inactive::Skip) const;
    const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }

    // Finds an active object by name or by a path like "Canvas/Panel". Searches loaded scenes, then persistent objects.
    static GameObject* Find(std::string_view nameOrPath);
    static std::vector<Component*> FindAll(const Class& type, Inactive inactive = Inactive::Skip);
    // Calls the method on every behaviour of this object whose class registers it.
    void SendMessage(std::string_view method, const Value& argument = {});

    String name;
    String tag;
    int layer = 0;  // not inherited by children
    int hideFlags = 0;

private:
    friend class ObjectLife;
    friend class Scene;
    friend class SceneManager;
    friend class Transform;
    friend class TreeCopy;

    enum class State : std::uint8_t {
        Alive,
        PendingDestroy,  // until the end of the frame
        Destroying,      // its final callbacks are running
    };

    explicit GameObject(std::string_view givenName);

    Component& ReplaceTransform(std::unique_ptr<Transform> transform);
    void EachComponent(Inactive inactive, const std::function<void(Component&)>& visit) const;
    GameObject* FindActive(std::string_view path);    // the path starts here or at a descendant
    GameObject* FollowActive(std::string_view path);  // the path starts here

    std::vector<std::unique_ptr<Component>> _components;
    Transform* _transform;
    Scene* _scene = nullptr;  // set on roots only
    State _state = State::Alive;
    bool _isActive = true;
    bool _isActiveInTree = false;
};

template <class T>
T* Component::GetComponent() const {
    return _owner->GetComponent<T>();
}

template <class T>
std::vector<T*> GameObject::GetComponentsInChildren(Inactive inactive) const {
    std::vector<T*> found;
    EachComponent(inactive, [&](Component& component) {
        if (T* wanted = ComponentCast<T>(&component)) found.push_back(wanted);
    });
    return found;
}

template <class T>
T* GameObject::GetComponentInChildren(Inactive inactive) const {
    const std::vector<T*> found = GetComponentsInChildren<T>(inactive);
    return found.empty() ? nullptr : found.front();
}

}  // namespace rail::engine
