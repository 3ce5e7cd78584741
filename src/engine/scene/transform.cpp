/*
 * Keeps the tree of objects and each one's local position, rotation and scale, from which world
 * values are derived on demand. Local setters call Moved, which drops the cached world matrices of
 * the subtree, and LocalToWorld rebuilds them lazily along the parent chain. World setters first
 * convert the value into the parent's space and then use the local setters. A parent or scene owns
 * its objects, so reparenting takes the pointer out of one list with TakeOut and hands it to
 * another with Take, and ObjectLife is told only afterwards.
 */
#include "engine/scene/transform.h"

#include <algorithm>
#include <cmath>

#include "base/error/exception.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/scene/object_life.h"
#include "engine/scene/scene_manager.h"

namespace rail::engine {

namespace {

// Zero counts as positive, so that a zero scale doesn't wipe out rotation components in Mirrored.
float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }

// A rotation as seen through a mirroring scale. Applying it twice restores the original.
Quaternion Mirrored(const Quaternion& rotation, const Vector3& scale) {
    // Each component changes sign when exactly one of the other two axes is mirrored. A scale of
    // (-1, 1, 1) keeps x and negates y and z.
    const float x = Sign(scale.x), y = Sign(scale.y), z = Sign(scale.z);
    return {rotation.x * y * z, rotation.y * x * z, rotation.z * x * y, rotation.w};
}

// Zero gives zero instead of infinity, so a flattened axis yields 0 and not NaN further on.
float Inverted(float scale) { return scale == 0 ? 0 : 1 / scale; }

Vector3 Inverted(const Vector3& scale) { return {Inverted(scale.x), Inverted(scale.y), Inverted(scale.z)}; }

// Hierarchies are walked and freed recursively.
constexpr int maxHierarchyDepth = 1000;

// Counts the transform itself: null gives 0 and a root gives 1.
int DepthOf(const Transform* transform) {
    int depth = 0;
    for (; transform != nullptr; transform = transform->Parent()) ++depth;
    return depth;
}

// A transform without children has height 1, so DepthOf(parent) + HeightOf(child) is the depth of
// the deepest object after a move.
int HeightOf(const Transform& transform) {
    int height = 0;
    for (int i = 0; i < transform.ChildCount(); ++i) height = std::max(height, HeightOf(transform.GetChild(i)));
    return height + 1;
}

}  // namespace

Transform::Transform() = default;
// Defined here, where GameObject is a complete type, because destroying `_children` needs it.
Transform::~Transform() = default;

void Transform::SetParent(Transform* parent, Placement placement) {
    if (parent == _parent) return;
    GameObject& object = Owner();
    // IsChildOf also accepts the object itself, so this rejects making an object its own parent as
    // well as closing a loop.
    if (parent != nullptr && parent->IsChildOf(*this)) {
        Log::Error(object.name.Str() + " can't be moved below " + parent->Owner().name.Str() + ", which is part of it");
        return;
    }
    const bool isParentEnding = parent != nullptr && parent->Owner()._state == GameObject::State::Destroying;
    if (object._state == GameObject::State::Destroying || isParentEnding) {
        Log::Error(object.name.Str() + " can't be moved while it or its new parent is being destroyed");
        return;
    }
    // Checked before anything changes, so the tree is intact after the throw. A parent at depth
    // 998 can take a subtree of height 2, which makes 1000; at depth 999 the sum is 1001 and this
    // throws.
    if (DepthOf(parent) + HeightOf(*this) > maxHierarchyDepth) {
        throw InvalidOperationException(object.name.Str() + " can't be moved: the hierarchy would be more than " +
                                        std::to_string(maxHierarchyDepth) + " deep");
    }
    // World values must be read while the old parent is still in place. The matrix is copied
    // because LocalToWorld returns a reference to the cache, which is rebuilt after the move.
    const Vector3 position = Position();
    const Quaternion rotation = Rotation();
    const Matrix4x4 toWorld = LocalToWorld();

    // Without a new parent, the object becomes a root of the scene it is already in. `object`
    // stays valid throughout, since only the owning pointer moves.
    Scene& scene = object.GetScene();
    std::unique_ptr<GameObject> moved = TakeOut();
    if (parent != nullptr) {
        parent->Take(std::move(moved));
    } else {
        scene.Take(std::move(moved));
    }
    // KeepSize must come last, because it uses the new local rotation to separate the scale from
    // the matrix.
    if (placement == Placement::KeepWorld) {
        SetPosition(position);
        SetRotation(rotation);
        KeepSize(toWorld);
    }
    ObjectLife::Get().Refresh(object);
}

void Transform::KeepSize(const Matrix4x4& toWorld) {
    // The local matrix that would reproduce the old world matrix under the new parent.
    const Matrix4x4 wanted = _parent == nullptr ? toWorld : _parent->WorldToLocal() * toWorld;
    // With the local rotation removed, the scale is left on the diagonal. Shear, which a local
    // scale can't express, ends up outside the diagonal and is dropped.
    const Matrix4x4 straight = Matrix4x4::Rotate(Inverse(_rotation)) * wanted;
    const Vector3 parentScale = _parent == nullptr ? Vector3::one : _parent->LossyScale();
    const auto kept = [](float now, float wantedScale, float scaleAbove) {
        // Under a zero parent scale no local scale can preserve the size. Rounding errors would add up.
        constexpr float rounding = 1e-5f;
        // With a current scale of 2 the tolerance is 0.00002, so a wanted 2.00001 leaves it at 2,
        // while 2.1 replaces it.
        return scaleAbove == 0 || std::abs(wantedScale - now) <= std::abs(now) * rounding ? now : wantedScale;
    };
    SetLocalScale({kept(_scale.x, straight.m[0][0], parentScale.x), kept(_scale.y, straight.m[1][1], parentScale.y),
                   kept(_scale.z, straight.m[2][2], parentScale.z)});
}

// Take only links the child. SetParent calls Take directly, because it has to restore the
// placement before the refresh.
GameObject& Transform::Add(std::unique_ptr<GameObject> child) {
    GameObject& added = Take(std::move(child));
    ObjectLife::Get().Refresh(added);
    return added;
}

GameObject& Transform::Take(std::unique_ptr<GameObject> child) {
    // The scene pointer is for roots. Siblings reads it only when there is no parent.
    child->_scene = nullptr;
    child->_transform->_parent = this;
    // The cached matrices of the child and its descendants were computed under the old parent.
    child->_transform->Moved();
    child->_transform->ParentSet();
    ChildrenChanged();
    return *_children.emplace_back(std::move(child));
}

Transform& Transform::Root() const {
    Transform* root = &GetTransform();
    while (root->_parent != nullptr) root = root->_parent;
    return *root;
}

Transform& Transform::GetChild(int index) const {
    if (index < 0 || index >= ChildCount()) {
        throw OutOfRangeException(Owner().name.Str() + " has " + std::to_string(ChildCount()) +
                                  " children, so no child " + std::to_string(index));
    }
    return _children[static_cast<std::size_t>(index)]->GetTransform();
}

Transform* Transform::Find(std::string_view path) const {
    const std::size_t end = std::min(path.find('/'), path.size());
    const std::string_view first = path.substr(0, end);
    // "arm/hand" splits into "arm" and "hand". Without a slash, `end + 1` would lie past the end
    // and substr would throw, so it is limited to the size and the rest is empty.
    const std::string_view rest = path.substr(std::min(end + 1, path.size()));
    for (const auto& child : _children) {
        if (child->name != first || child->_state != GameObject::State::Alive) continue;
        Transform* found = rest.empty() ? child->_transform : child->_transform->Find(rest);
        // Siblings may share a name, so when the rest of the path isn't found below one, the
        // search goes on with the next.
        if (found != nullptr) return found;
    }
    return nullptr;
}

bool Transform::IsChildOf(const Transform& other) const {
    for (const Transform* place = this; place != nullptr; place = place->_parent) {
        if (place == &other) return true;
    }
    return false;
}

std::vector<std::unique_ptr<GameObject>>& Transform::Siblings() const {
    return _parent != nullptr ? _parent->_children : Owner()._scene->_roots;
}

// Leaves `_parent` pointing at the old parent, so the caller must pass the result on to a Take.
std::unique_ptr<GameObject> Transform::TakeOut() {
    auto& siblings = Siblings();
    const auto place = siblings.begin() + SiblingIndex();
    std::unique_ptr<GameObject> taken = std::move(*place);
    siblings.erase(place);
    // Called after the erase, so the hook sees the list without this object.
    if (_parent != nullptr) _parent->ChildrenChanged();
    return taken;
}

int Transform::SiblingIndex() const {
    const auto& siblings = Siblings();
    return static_cast<int>(std::ranges::find(siblings, &Owner(), &std::unique_ptr<GameObject>::get) -
                            siblings.begin());
}

void Transform::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    const auto from = siblings.begin() + SiblingIndex();
    // Indices out of range are limited to the first or last place.
    const auto to = siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size()) - 1);
    // The siblings in between shift by one and keep their order. From A B C D, moving A to 2 gives
    // B C A D, and moving D to 1 gives A D B C.
    if (from < to) {
        std::rotate(from, from + 1, to + 1);
    } else {
        std::rotate(to, from, from + 1);
    }
    if (from != to && _parent != nullptr) _parent->ChildrenChanged();
}

void Transform::SetAsLastSibling() { SetSiblingIndex(static_cast<int>(Siblings().size()) - 1); }

void Transform::DetachChildren() {
    // No increment here: after a child has left, the next one slides into the same index.
    for (std::size_t i = 0; i < _children.size();) {
        const GameObject* const child = _children[i].get();
        child->_transform->SetParent(nullptr);
        if (i < _children.size() && _children[i].get() == child) ++i;  // a child that is being destroyed stays
    }
}

Vector3 Transform::LocalEulerAngles() const { return _rotation.EulerAngles(); }

void Transform::SetLocalPosition(Vector3 position) {
    // PositionSet runs even if the value is unchanged, whereas PlaceAt then leaves the caches
    // alone.
    PlaceAt(position);
    PositionSet();
}

// Many callers set the same value every frame. Don't invalidate the subtree for that.

void Transform::PlaceAt(const Vector3& position) {
    if (position == _position) return;
    _position = position;
    Moved();
}

void Transform::SetLocalRotation(Quaternion rotation) {
    // What is turned a little in every step would otherwise be distorted after an hour.
    constexpr float rounding = 1e-6f;
    // The dot product is the squared length. A rotation within the tolerance isn't normalized, so
    // setting the current value again compares equal below and invalidates nothing.
    if (std::abs(Dot(rotation, rotation) - 1) > rounding) rotation = Normalize(rotation);
    if (rotation == _rotation) return;
    _rotation = rotation;
    Moved();
}

void Transform::SetLocalScale(Vector3 scale) {
    if (scale == _scale) return;
    _scale = scale;
    Moved();
}

void Transform::SetLocalEulerAngles(Vector3 angles) { SetLocalRotation(Quaternion::Euler(angles)); }

Vector3 Transform::Position() const { return _parent == nullptr ? _position : _parent->TransformPoint(_position); }

// Composed from the rotations of the chain and not read from the world matrix, where scale and
// shear would distort it.
Quaternion Transform::Rotation() const {
    Quaternion rotation = _rotation;
    for (const Transform* above = _parent; above != nullptr; above = above->_parent) {
        rotation = above->_rotation * Mirrored(rotation, above->_scale);
    }
    return rotation;
}

Vector3 Transform::EulerAngles() const { return Rotation().EulerAngles(); }

// Only the diagonal is returned, so the result is approximate when a rotated object is below an
// unevenly scaled one.
Vector3 Transform::LossyScale() const {
    if (_parent == nullptr) return _scale;
    const Matrix4x4 straight = Matrix4x4::Rotate(Inverse(Rotation())) * LocalToWorld();
    return {straight.m[0][0], straight.m[1][1], straight.m[2][2]};
}

void Transform::SetPosition(Vector3 position) {
    SetLocalPosition(_parent == nullptr ? position : _parent->InverseTransformPoint(position));
}

void Transform::SetRotation(Quaternion rotation) {
    SetLocalRotation(_parent == nullptr ? rotation : _parent->ToLocal(rotation));
}

// Undoes Rotation step by step, from the root down to this transform. Mirrored is its own inverse,
// so the same call reverts it. The result is a rotation in this transform's space, which is why
// SetRotation asks the parent.
Quaternion Transform::ToLocal(const Quaternion& world) const {
    const Quaternion above = _parent == nullptr ? world : _parent->ToLocal(world);
    return Mirrored(Inverse(_rotation) * above, _scale);
}

void Transform::SetEulerAngles(Vector3 angles) { SetRotation(Quaternion::Euler(angles)); }

Vector3 Transform::Forward() const { return Rotation() * Vector3::forward; }
Vector3 Transform::Right() const { return Rotation() * Vector3::right; }
Vector3 Transform::Up() const { return Rotation() * Vector3::up; }
void Transform::SetForward(Vector3 direction) { SetRotation(Quaternion::LookRotation(direction)); }
void Transform::SetUp(Vector3 direction) { SetRotation(Quaternion::FromToRotation(Vector3::up, direction)); }
void Transform::LookAt(Vector3 target) { SetForward(target - Position()); }
// Multiplying on the right turns the object about its own axes instead of its parent's.
void Transform::Rotate(Vector3 angles) { SetLocalRotation(_rotation * Quaternion::Euler(angles)); }

const Matrix4x4& Transform::LocalToWorld() const {
    if (_isToWorldValid) return _toWorld;
    _toWorld = Matrix4x4::Place(_position, _rotation, _scale);
    // This makes the ancestors' matrices valid too. Moved relies on it: a valid matrix below an
    // invalid one would be missed by its early return.
    if (_parent != nullptr) _toWorld = _parent->LocalToWorld() * _toWorld;
    _isToWorldValid = true;
    return _toWorld;
}

Matrix4x4 Transform::WorldToLocal() const {
    // Invert each part separately, so that a zero scale on one axis doesn't affect the others.
    const Matrix4x4 own =
        Matrix4x4::Scale(Inverted(_scale)) * Matrix4x4::Rotate(Inverse(_rotation)) * Matrix4x4::Translate(-_position);
    // The parent's inverse is applied to a point first, then this one's. The product isn't cached,
    // so each call walks up to the root.
    return _parent == nullptr ? own : own * _parent->WorldToLocal();
}

Vector3 Transform::TransformPoint(Vector3 local) const { return LocalToWorld().MultiplyPoint(local); }

Vector3 Transform::InverseTransformPoint(Vector3 world) const {
    const Vector3 above = _parent == nullptr ? world : _parent->InverseTransformPoint(world);
    // Undoes position, rotation and scale in that order. With position (1, 0, 0), no rotation and
    // scale 2, (5, 0, 0) becomes (4, 0, 0) and then (2, 0, 0). A zero scale gives 0 on that axis.
    return Inverse(_rotation) * (above - _position) * Inverted(_scale);
}

void Transform::Moved() {
    // If this one is already invalid, so are its descendants.
    if (!_isToWorldValid) return;
    _isToWorldValid = false;
    for (const auto& child : _children) child->_transform->Moved();
}

}  // namespace rail::engine
