/*
 * Builds scene nodes, searches them and keeps their links consistent while components change.
 * Children hang off the transform, so walks through the tree go from object to transform to child
 * objects. Waking, activation and destruction are handed to `ObjectLife`, after the ownership and
 * back pointers that they need are set. Searches of all scenes start from
 * `SceneManager::FindInRoots` and recurse from each root it passes in.
 */
#include "engine/scene/game_object.h"

#include <algorithm>
#include <typeinfo>
#include <utility>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "engine/scene/object_life.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"
#include "engine/scene/tree_copy.h"
#include "engine/time/callback.h"

namespace rail::engine {

// The transform goes in first, and `ReplaceTransform` relies on finding it at the front.
GameObject::GameObject(std::string_view givenName) : name(givenName) {
    auto transform = std::make_unique<Transform>();
    _transform = transform.get();
    _transform->_owner = this;
    _components.push_back(std::move(transform));
}

GameObject& GameObject::Create(std::string_view name) { return Create(name, SceneManager::Get().ActiveScene()); }

GameObject& GameObject::Create(std::string_view name, Scene& scene) {
    return scene.Add(std::unique_ptr<GameObject>(new GameObject(name)));
}

GameObject& GameObject::Create(std::string_view name, Transform& parent) {
    return parent.Add(std::unique_ptr<GameObject>(new GameObject(name)));
}

GameObject& GameObject::Instantiate(const GameObject& original, Transform* parent) {
    std::unique_ptr<GameObject> copy = TreeCopy().Copy(original);
    copy->name = original.name.Str() + "(Clone)";
    return parent != nullptr ? parent->Add(std::move(copy)) : SceneManager::Get().ActiveScene().Add(std::move(copy));
}

Component& GameObject::Instantiate(const Component& original, Transform* parent) {
    const auto& components = original.Owner()._components;
    // Relies on the copy having its components in the same order, so that the original's place in
    // its list finds the counterpart.
    const auto place = std::ranges::find(components, &original, &std::unique_ptr<Component>::get) - components.begin();
    return *Instantiate(original.Owner(), parent)._components.at(static_cast<std::size_t>(place));
}

void GameObject::Destroy(GameObject* object, float afterSeconds) {
    if (object != nullptr) ObjectLife::Get().DestroyLater(*object, afterSeconds);
}

void GameObject::Destroy(Component* component, float afterSeconds) {
    if (component != nullptr) ObjectLife::Get().DestroyLater(*component, afterSeconds);
}

void GameObject::DestroyImmediate(GameObject* object) {
    if (object != nullptr) ObjectLife::Get().DestroyNow(*object);
}

void GameObject::DestroyImmediate(Component* component) {
    if (component != nullptr) ObjectLife::Get().DestroyNow(*component);
}

void GameObject::KeepAcrossScenes(GameObject& object) {
    SceneManager& scenes = SceneManager::Get();
    scenes.MoveToScene(object.GetTransform().Root().Owner(), scenes.PersistentScene());
}

void GameObject::SetActive(bool active) {
    if (active != _isActive && _transform->_parent != nullptr) _transform->_parent->ChildrenChanged();
    _isActive = active;
    ObjectLife::Get().Refresh(*this);
}

// Only a root knows its scene, so this climbs up first. The tree must already be in a scene.
Scene& GameObject::GetScene() const { return *_transform->Root().Owner()._scene; }

Component& GameObject::AddComponent(const Class& type) {
    std::unique_ptr<Object> made = type.Create();
    if (dynamic_cast<Component*>(made.get()) == nullptr) {
        throw ArgumentException("a " + std::string(type.Name()) + " is not a component, so it can't be added to " +
                                name.Str());
    }
    // Ownership is released only after the check, so `made` still frees the object if the
    // exception is thrown.
    return AddComponent(std::unique_ptr<Component>(static_cast<Component*>(made.release())));
}

Component& GameObject::AddComponent(std::unique_ptr<Component> component) {
    if (dynamic_cast<Transform*>(component.get()) != nullptr) {
        return ReplaceTransform(std::unique_ptr<Transform>(static_cast<Transform*>(component.release())));
    }
    Component& added = *_components.emplace_back(std::move(component));
    added._owner = this;
    // The component is in the list and knows its owner by now, so its `Awake` can use both.
    // `added` refers to the component itself and stays valid if `Awake` adds more and the list
    // grows. On an inactive object, waking waits for the activation.
    if (added._isBehaviour && _isActiveInTree) ObjectLife::Get().WakeAdded(static_cast<Behaviour&>(added));
    return added;
}

Component& GameObject::ReplaceTransform(std::unique_ptr<Transform> transform) {
    const Transform& old = *_transform;
    if (typeid(old) != typeid(Transform)) throw ArgumentException(name.Str() + " already has a transform");
    transform->_owner = this;
    transform->_parent = old._parent;
    transform->_position = old._position;
    transform->_rotation = old._rotation;
    transform->_scale = old._scale;
    transform->_children = std::move(_transform->_children);
    // Children point to their parent's transform, not to its object, so they need the new address.
    // The parent's own list holds game objects and needs no change.
    for (const auto& child : transform->_children) child->_transform->_parent = transform.get();
    _transform->EndLife();
    _transform = transform.get();
    // The old transform is freed later, as code further up the call stack may still be using it.
    // The move empties `transform`, so the code below goes through `_transform`.
    Callback::FreeLater(std::exchange(_components.front(), std::move(transform)));
    _transform->PositionSet();
    for (const auto& child : _transform->_children) child->_transform->ParentSet();
    return *_transform;
}

Component* GameObject::GetComponent(const Class& type) const {
    const auto found =
        std::ranges::find_if(_components, [&](const auto& component) { return component->GetClass().IsA(type); });
    return found == _components.end() ? nullptr : found->get();
}

Component* GameObject::GetComponentInParent(const Class& type) const {
    for (const Transform* place = _transform; place != nullptr; place = place->Parent()) {
        if (Component* found = place->Owner().GetComponent(type)) return found;
    }
    return nullptr;
}

std::vector<Component*> GameObject::GetComponentsInChildren(const Class& type, Inactive inactive) const {
    std::vector<Component*> found;
    EachComponent(inactive, [&](Component& component) {
        if (component.GetClass().IsA(type)) found.push_back(&component);
    });
    return found;
}

void GameObject::EachComponent(Inactive inactive, const std::function<void(Component&)>& visit) const {
    // An inactive object makes its whole subtree inactive, so the walk can stop here.
    if (inactive == Inactive::Skip && !_isActiveInTree) return;
    // `visit` must not add or remove components or children, which would invalidate these loops.
    for (const auto& component : _components) visit(*component);
    for (const auto& child : _transform->_children) child->EachComponent(inactive, visit);
}

// Matches one name per level. For "Canvas/Panel", the first call compares "Canvas" and hands
// "Panel" to the children, where no slash is left and a match is the result. Siblings with the
// same name are tried in turn, so a dead end under one doesn't end the search.
GameObject* GameObject::FollowActive(std::string_view path) {
    const std::size_t end = std::min(path.find('/'), path.size());
    if (!_isActiveInTree || _state != State::Alive || !(name == path.substr(0, end))) return nullptr;
    if (end == path.size()) return this;
    for (const auto& child : _transform->_children) {
        if (GameObject* found = child->FollowActive(path.substr(end + 1))) return found;
    }
    return nullptr;
}

GameObject* GameObject::FindActive(std::string_view path) {
    if (!_isActiveInTree || _state != State::Alive) return nullptr;
    // An object is tried before its descendants, and one child's whole subtree before the next
    // child.
    if (GameObject* found = FollowActive(path)) return found;
    for (const auto& child : _transform->_children) {
        if (GameObject* found = child->FindActive(path)) return found;
    }
    return nullptr;
}

GameObject* GameObject::Find(std::string_view nameOrPath) {
    return SceneManager::Get().FindInRoots([&](GameObject& root) {
        // A leading slash ties the path to a root; without one it can start at any depth.
        return nameOrPath.starts_with('/') ? root.FollowActive(nameOrPath.substr(1)) : root.FindActive(nameOrPath);
    });
}

std::vector<Component*> GameObject::FindAll(const Class& type, Inactive inactive) {
    std::vector<Component*> found;
    SceneManager::Get().FindInRoots([&](const GameObject& root) {
        std::ranges::copy(root.GetComponentsInChildren(type, inactive), std::back_inserter(found));
        return nullptr;
    });
    return found;
}

void GameObject::SendMessage(std::string_view method, const Value& argument) {
    Callback::Run([&] {  // a receiver may destroy the next one
        // Goes by index and reads the size each time, because a called method may add components
        // and so move the list's storage.
        for (std::size_t i = 0; i < _components.size(); ++i) {
            Component* component = _components[i].get();
            const Class& type = component->GetClass();
            if (type.FindMethods(method).empty()) continue;
            // If no overload takes the argument, the method is called without one.
            const bool takesOne = type.FindMethod(method, {&argument, 1}) != nullptr;
            Callback::Run([&] { type.Call(component, method, {&argument, takesOne ? 1u : 0u}); });
        }
    });
}

}  // namespace rail::engine
