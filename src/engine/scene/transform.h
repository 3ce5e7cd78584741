#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/math/matrix.h"
#include "engine/math/quaternion.h"
#include "engine/math/vector.h"
#include "engine/scene/component.h"

namespace rail::engine {

enum class Placement : std::uint8_t { KeepWorld, KeepLocal };

// An object's position in the hierarchy and in space. Every game object has exactly one.
class Transform : public Component {
public:
    Transform();
    ~Transform() override;

    Transform* Parent() const { return _parent; }
    void SetParent(Transform* parent, Placement placement = Placement::KeepWorld);
    Transform& Root() const;
    int ChildCount() const { return static_cast<int>(_children.size()); }
    Transform& GetChild(int index) const;          // throws OutOfRangeException
    Transform* Find(std::string_view path) const;  // a relative path; includes inactive objects
    bool IsChildOf(const Transform& other) const;
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling();
    void DetachChildren();

    Vector3 LocalPosition() const { return _position; }
    Quaternion LocalRotation() const { return _rotation; }
    Vector3 LocalScale() const { return _scale; }
    Vector3 LocalEulerAngles() const;
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);
    void SetLocalEulerAngles(Vector3 angles);

    Vector3 Position() const;
    Quaternion Rotation() const;
    Vector3 EulerAngles() const;
    Vector3 LossyScale() const;
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetEulerAngles(Vector3 angles);

    Vector3 Forward() const;
    Vector3 Right() const;
    Vector3 Up() const;
    void SetForward(Vector3 direction);
    void SetUp(Vector3 direction);
    void LookAt(Vector3 target);
    void Rotate(Vector3 angles);

    const Matrix4x4& LocalToWorld() const;
    Matrix4x4 WorldToLocal() const;
    Vector3 TransformPoint(Vector3 local) const;
    Vector3 InverseTransformPoint(Vector3 world) const;

protected:
    // For subclasses that compute their own position. Doesn't call `PositionSet`.
    void PlaceAt(const Vector3& position);

private:
    // Hooks for `RectTransform`, whose position depends on its parent's size and layout.
    virtual void PositionSet() {}
    virtual void ParentSet() {}
    virtual void ChildrenChanged() {}  // one was added, removed, reordered, shown or hidden

    friend class GameObject;
    friend class ObjectLife;
    friend class Scene;
    friend class SceneManager;
    friend class TreeCopy;

    GameObject& Add(std::unique_ptr<GameObject> child);  // awake on return if this is active
    GameObject& Take(std::unique_ptr<GameObject> child);
    std::unique_ptr<GameObject> TakeOut();  // detaches from its parent or scene
    void KeepSize(const Matrix4x4& toWorld);
    Quaternion ToLocal(const Quaternion& world) const;
    std::vector<std::unique_ptr<GameObject>>& Siblings() const;  // includes this object
    void Moved();                                                // invalidates the subtree's cached world matrices

    Transform* _parent = nullptr;
    std::vector<std::unique_ptr<GameObject>> _children;
    Vector3 _position;
    Quaternion _rotation;
    Vector3 _scale{1, 1, 1};
    mutable Matrix4x4 _toWorld;
    mutable bool _isToWorldValid = false;
};

}  // namespace rail::engine
