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

// A named node of a scene's tree, made of components. Its parent, or its scene if it has none, owns
// it; it owns its components and, through its transform, its children.
class GameObject final : public Object {
public:
    // The tree owns what these answer. Without a parent or a scene they land in the active scene.
    static GameObject& Create(std::string_view name);
    static GameObject& Create(std::string_view name, Scene& scene);
    static GameObject& Create(std::string_view name, Transform& parent);
    // A deep copy with fields and active flags: links inside it point to the copies, assets are shared,
    // "(Clone)" is added to its name. Under a parent it keeps its local placement. What is active is
    // awake and enabled on return.
    static GameObject& Instantiate(const GameObject& original, Transform* parent = nullptr);
    // Copies the whole object, and answers the copy of this component.
    static Component& Instantiate(const Component& original, Transform* parent = nullptr);

    // Acts at the end of the frame, for the whole subtree; until then the object works, but look-ups
    // by name or path pass it over. A second call does nothing.
    static void Destroy(GameObject* object, float afterSeconds = 0);
    static void Destroy(Component* component, float afterSeconds = 0);
    static void DestroyImmediate(GameObject* object);
    static void DestroyImmediate(Component* component);
    static void KeepAcrossScenes(GameObject& object);  // its root moves to a scene that is never unloaded

    bool IsActiveSelf() const { return _isActive; }
    bool IsActiveInHierarchy() const { return _isActiveInTree; }
    void SetActive(bool active);
    Scene& GetScene() const;
    Transform& GetTransform() const { return *_transform; }

    // The component is awake and enabled on return if the object is active. A transform of a special
    // kind takes the plain one's place, and links to that are none afterwards.
    template <class T>
    T& AddComponent() {
        return static_cast<T&>(AddComponent(std::make_unique<T>()));
    }
    Component& AddComponent(const Class& type);  // throws for one that is no component
    Component& AddComponent(std::unique_ptr<Component> component);

    // The first that is, or derives from, the class: in the template's order, then as they were added.
    template <class T>
    T* GetComponent() const {
        for (const auto& component : _components) {
            if (T* found = ComponentCast<T>(component.get())) return found;
        }
        return nullptr;
    }
    Component* GetComponent(const Class& type) const;
    Component* GetComponentInParent(const Class& type) const;
    // Depth first, self first; what is inactive in the hierarchy only on request.
    std::vector<Component*> GetComponentsInChildren(const Class& type, bool includeInactive = false) const;
    template <class T>
    T* GetComponentInChildren(bool includeInactive = false) const;
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool includeInactive = false) const;
    const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }

    // By name or by a path such as "Canvas/Panel": active objects only, in loaded scenes, then kept ones.
    static GameObject* Find(std::string_view nameOrPath);
    static std::vector<Component*> FindAll(const Class& type, bool includeInactive = false);
    // Calls the method on every behaviour of this object that describes it.
    void SendMessage(std::string_view method, const Value& argument = {});

    String name;
    String tag;
    int layer = 0;  // children keep their own
    int hideFlags = 0;

private:
    friend class ObjectLife;
    friend class Scene;
    friend class SceneManager;
    friend class Transform;
    friend class TreeCopy;

    enum class Fate : std::uint8_t {
        Lives,
        Doomed,  // destroyed, but the frame isn't over yet
        Ending,  // its last callbacks run
    };

    explicit GameObject(std::string_view givenName);

    Component& ReplaceTransform(std::unique_ptr<Transform> transform);
    void EachComponent(bool includeInactive, const std::function<void(Component&)>& visit) const;
    GameObject* FindActive(std::string_view path);    // that starts at this one or at any below
    GameObject* FollowActive(std::string_view path);  // that starts at this one

    std::vector<std::unique_ptr<Component>> _components;
    Transform* _transform;
    Scene* _scene = nullptr;  // of roots; the others are where their root is
    Fate _fate = Fate::Lives;
    bool _isActive = true;
    bool _isActiveInTree = false;
};

template <class T>
T* Component::GetComponent() const {
    return _owner->GetComponent<T>();
}

template <class T>
std::vector<T*> GameObject::GetComponentsInChildren(bool includeInactive) const {
    std::vector<T*> found;
    EachComponent(includeInactive, [&](Component& component) {
        if (T* wanted = ComponentCast<T>(&component)) found.push_back(wanted);
    });
    return found;
}

template <class T>
T* GameObject::GetComponentInChildren(bool includeInactive) const {
    const std::vector<T*> found = GetComponentsInChildren<T>(includeInactive);
    return found.empty() ? nullptr : found.front();
}

}  // namespace rail::engine
