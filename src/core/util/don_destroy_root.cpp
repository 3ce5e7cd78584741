/*
 * Parents objects under one root that is kept across scenes, directly or through a group for each
 * path. Root and groups are made on first use and remembered in file-level variables.
 */
#include "core/util/don_destroy_root.h"

#include <unordered_map>

#include "base/object/ref.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail {

using engine::GameObject;
using engine::Transform;

namespace {

Ref<Transform> root;
std::unordered_map<std::string, Ref<Transform>> groups;

}  // namespace

void DonDestroyRoot::AddChild(GameObject& go) {
    if (!root) {
        GameObject& made = GameObject::Create("DontDestroyOnLoad");
        GameObject::KeepAcrossScenes(made);
        root = made.GetTransform();
    }
    go.GetTransform().SetParent(root.Get());
}

void DonDestroyRoot::Add(std::string_view path, GameObject& go) {
    // A new path inserts an empty entry, and the reference stores the new group in the map.
    Ref<Transform>& group = groups[std::string(path)];
    if (!group) {
        GameObject& made = GameObject::Create(path);
        group = made.GetTransform();
        AddChild(made);
        group->SetPosition({0, 0, 0});
    }
    go.GetTransform().SetParent(group.Get());
}

}  // namespace rail
