/*
 * Registers the scene types with the class registry under names that begin with "Engine.", binding
 * each public name to a member pointer or a small lambda. Lambdas step in where a member's
 * signature doesn't fit: to turn a reference into a pointer, a bool into an enumerator, or to pick
 * one overload. The unary plus converts them to plain function pointers. `DescribeScene` calls the
 * four groups in turn, with each base class ahead of the classes that name it. Renaming a string
 * here changes the public name even though the C++ still compiles.
 */
#include "engine/scene/scene_classes.h"

#include "base/registry/class_builder.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"

namespace rail::engine {

namespace {

// Lets registered methods take a plain bool, so callers need not know the `Inactive` enumeration,
// which is not registered here.
Inactive InactiveFor(bool includeInactive) { return includeInactive ? Inactive::Include : Inactive::Skip; }

// A braced list after a function holds values for its trailing parameters: `{false}` belongs to
// `includeInactive`, not to `type`. Keep these lists in step with the lambda's last parameters.
void DescribeGameObject(ClassRegistry& classes) {
    // `Instantiate`, `Destroy` and `DestroyImmediate` are each registered twice, for an object and
    // for a component, so the argument type has to tell them apart. `activeSelf` has no setter:
    // activity is changed through `SetActive`, so that the subtree is brought up to date.
    classes.Add<GameObject>("Engine.GameObject")
        .Constructor(+[](std::string_view name) { return &GameObject::Create(name); }, {""})
        .Field("name", &GameObject::name)
        .Field("tag", &GameObject::tag)
        .Field("layer", &GameObject::layer)
        .Field("hideFlags", &GameObject::hideFlags)
        .Property("transform", &GameObject::GetTransform)
        .Property("scene", &GameObject::GetScene)
        .Property("activeSelf", &GameObject::IsActiveSelf)
        .Property("activeInHierarchy", &GameObject::IsActiveInHierarchy)
        .Method("SetActive", &GameObject::SetActive)
        .Method(
            "AddComponent", +[](GameObject& object, const Class& type) { return &object.AddComponent(type); })
        .Method(
            "GetComponent", +[](GameObject& object, const Class& type) { return object.GetComponent(type); })
        .Method(
            "GetComponentInParent",
            +[](GameObject& object, const Class& type) { return object.GetComponentInParent(type); })
        .Method("GetComponentsInChildren",
                +[](GameObject& object, const Class& type, bool includeInactive) {
                    // Left out, `includeInactive` is false and becomes `Inactive::Skip`, so
                    // inactive objects are passed over unless the caller asks for them.
                    return object.GetComponentsInChildren(type, InactiveFor(includeInactive));
                },
                {false})
        .Method("SendMessage", &GameObject::SendMessage, {Value()})
        .Static("Find", &GameObject::Find)
        .Static("FindAll",
                +[](const Class& type, bool includeInactive) {
                    return GameObject::FindAll(type, InactiveFor(includeInactive));
                },
                {false})
        .Static(
            "Instantiate",
            +[](const GameObject& original, Transform* parent) { return &GameObject::Instantiate(original, parent); },
            {Value()})
        .Static(
            "Instantiate",
            +[](const Component& original, Transform* parent) { return &GameObject::Instantiate(original, parent); },
            {Value()})
        .Static("Destroy", +[](GameObject* object, float after) { GameObject::Destroy(object, after); }, {0.0f})
        .Static("Destroy", +[](Component* component, float after) { GameObject::Destroy(component, after); }, {0.0f})
        .Static(
            "DestroyImmediate", +[](GameObject* object) { GameObject::DestroyImmediate(object); })
        .Static(
            "DestroyImmediate", +[](Component* component) { GameObject::DestroyImmediate(component); })
        .Static("KeepAcrossScenes", &GameObject::KeepAcrossScenes);
}

void DescribeComponents(ClassRegistry& classes) {
    // `name` and `GetComponent` are answered by the owner, so any component can be asked for its
    // siblings. `name` has no setter here; it is changed through the object's own field.
    classes.Add<Component>("Engine.Component")
        .Property("gameObject", &Component::Owner)
        .Property("transform", &Component::GetTransform)
        .Property(
            "name", +[](const Component& component) { return component.Owner().name; })
        .Method(
            "GetComponent",
            +[](Component& component, const Class& type) { return component.Owner().GetComponent(type); });
    // Names `Component` as its base. `enabled` goes through `SetEnabled` instead of being bound as
    // a field, which gives the change a place to take effect.
    classes.Add<Behaviour, Component>("Engine.Behaviour")
        .StoredProperty("enabled", &Behaviour::IsEnabled, &Behaviour::SetEnabled)
        .Property("isActiveAndEnabled", &Behaviour::IsActiveAndEnabled);
}

void DescribeTransform(ClassRegistry& classes) {
    // The strings are the public names of the enumerators, so a new `Placement` value needs its
    // own pair here.
    classes.AddEnumeration<Placement>("Engine.Placement",
                                      {{"KeepWorld", Placement::KeepWorld}, {"KeepLocal", Placement::KeepLocal}});
    // Only the local position, rotation and scale are stored properties. World values and Euler
    // angles are other views of the same state, so they are plain properties; storing them as well
    // would keep one fact twice. `lossyScale` and `right` can only be read. Setting `parent` uses
    // the one-argument `SetParent`, while the method of that name lets the caller choose the
    // placement.
    classes.Add<Transform, Component>("Engine.Transform")
        .StoredProperty("localPosition", &Transform::LocalPosition, &Transform::SetLocalPosition)
        .StoredProperty("localRotation", &Transform::LocalRotation, &Transform::SetLocalRotation)
        .StoredProperty("localScale", &Transform::LocalScale, &Transform::SetLocalScale)
        .Property("localEulerAngles", &Transform::LocalEulerAngles, &Transform::SetLocalEulerAngles)
        .Property("position", &Transform::Position, &Transform::SetPosition)
        .Property("rotation", &Transform::Rotation, &Transform::SetRotation)
        .Property("eulerAngles", &Transform::EulerAngles, &Transform::SetEulerAngles)
        .Property("lossyScale", &Transform::LossyScale)
        .Property("forward", &Transform::Forward, &Transform::SetForward)
        .Property("right", &Transform::Right)
        .Property("up", &Transform::Up, &Transform::SetUp)
        .Property(
            "parent", +[](const Transform& transform) { return transform.Parent(); },
            +[](Transform& transform, Transform* parent) { transform.SetParent(parent); })
        .Property("root", &Transform::Root)
        .Property("childCount", &Transform::ChildCount)
        .Method("SetParent",
                +[](Transform& transform, Transform* parent, bool keepWorld) {
                    // Without the last argument `keepWorld` is true, which gives `KeepWorld`;
                    // passing false gives `KeepLocal`.
                    transform.SetParent(parent, keepWorld ? Placement::KeepWorld : Placement::KeepLocal);
                },
                {true})
        .Method("GetChild", &Transform::GetChild)
        .Method("Find", &Transform::Find)
        .Method("IsChildOf", &Transform::IsChildOf)
        .Method("GetSiblingIndex", &Transform::SiblingIndex)
        .Method("SetSiblingIndex", &Transform::SetSiblingIndex)
        .Method("SetAsFirstSibling", &Transform::SetAsFirstSibling)
        .Method("SetAsLastSibling", &Transform::SetAsLastSibling)
        .Method("DetachChildren", &Transform::DetachChildren)
        .Method("LookAt", &Transform::LookAt)
        .Method("Rotate", &Transform::Rotate)
        .Method("TransformPoint", &Transform::TransformPoint)
        .Method("InverseTransformPoint", &Transform::InverseTransformPoint);
}

void DescribeScenes(ClassRegistry& classes) {
    classes.AddEnumeration<LoadMode>("Engine.LoadMode",
                                     {{"Single", LoadMode::Single}, {"Additive", LoadMode::Additive}});
    // Everything here is read-only, because `SceneManager` fills these fields while building and
    // finds scenes by name.
    classes.Add<Scene>("Engine.Scene")
        .ReadOnlyField("name", &Scene::name)
        .ReadOnlyField("path", &Scene::path)
        .ReadOnlyField("buildIndex", &Scene::buildIndex)
        .Property("isLoaded", &Scene::IsLoaded);
    // Progress and result are written by `SceneManager` and can only be read. `allowActivation` is
    // writable because the caller uses it to hold a built scene back: while it is false the load
    // waits at 0.9, and once it is true the next pass enters the scene.
    classes.Add<SceneLoad>("Engine.SceneLoad")
        .ReadOnlyField("progress", &SceneLoad::progress)
        .ReadOnlyField("isDone", &SceneLoad::isDone)
        .ReadOnlyField("scene", &SceneLoad::scene)
        .Field("allowActivation", &SceneLoad::allowActivation)
        .Field("completed", &SceneLoad::completed);
    // Each lambda fetches the manager when called, so callers need no instance and registering the
    // class doesn't create one. The default mode of both loads is written as the number 0, so the
    // numbering of `LoadMode` decides what a call without a mode does.
    classes.Add<SceneManager>("Engine.SceneManager")
        .Static(
            "GetActiveScene", +[] { return &SceneManager::Get().ActiveScene(); })
        .Static(
            "SetActiveScene", +[](Scene& scene) { return SceneManager::Get().SetActiveScene(scene); })
        .Static("LoadScene",
                +[](std::string_view name, LoadMode mode) { return SceneManager::Get().LoadScene(name, mode); }, {0})
        .Static("LoadSceneAsync",
                +[](std::string_view name, LoadMode mode) { return SceneManager::Get().LoadSceneAsync(name, mode); },
                {0})
        .Static(
            "UnloadSceneAsync", +[](Scene& scene) { return SceneManager::Get().UnloadSceneAsync(scene); });
}

}  // namespace

// `DescribeComponents` comes first because `Transform` names `Component` as its base.
void DescribeScene(ClassRegistry& classes) {
    DescribeComponents(classes);
    DescribeTransform(classes);
    DescribeGameObject(classes);
    DescribeScenes(classes);
}

}  // namespace rail::engine
