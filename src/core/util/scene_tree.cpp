/*
 * Walks the transform hierarchy in both directions: down to visit or collect children, up to build
 * paths and to find LOD levels. The path functions build on `GetFullFather`, which lists the
 * ancestors from the root down. The returned pointers don't own their objects.
 */
#include <algorithm>

#include "core/util/util.h"
#include "engine/render/lod_group.h"
#include "engine/scene/scene_manager.h"

namespace rail {

using engine::GameObject;
using engine::Transform;

// Visits a node before its children. The child count is read again at each step, so children that
// the callback adds to the node are visited too. Removing a visited sibling would shift the
// indexes and skip the next one.
void Util::DoAllChild(Transform* t, const std::function<void(Transform&)>& a) {
    if (t == nullptr) return;
    a(*t);
    for (int i = 0; i < t->ChildCount(); ++i) DoAllChild(&t->GetChild(i), a);
}

Transform* Util::GetRoot(Transform* t) { return t == nullptr ? nullptr : &t->Root(); }

std::string Util::GetGameObjectPath(GameObject& obj) { return "/" + GetFullPath(obj); }

std::string Util::GetFullPath(GameObject& gameObject) {
    std::string path;
    // For c under b under a, this collects "a/b/" and the result is "a/b/c". A root gives just its
    // name.
    for (const GameObject* ancestor : GetFullFather(gameObject)) path += ancestor->name.Str() + '/';
    return path + gameObject.name.Str();
}

std::vector<GameObject*> Util::GetFullFather(GameObject& gameObject) {
    std::vector<GameObject*> ancestors;
    for (Transform* t = gameObject.GetTransform().Parent(); t != nullptr; t = t->Parent())
        ancestors.push_back(&t->Owner());
    // The walk up collects the nearest parent first, but paths need the root first.
    std::ranges::reverse(ancestors);
    return ancestors;
}

std::string Util::GetParentPathWithIndex(GameObject& gameObject) {
    Transform* parent = gameObject.GetTransform().Parent();
    const std::string path = parent == nullptr ? "" : GetFullPath(parent->Owner());
    // Sibling index 2 under a/b gives "a/b:2". A root object has no parent path and gives ":-1".
    return path + ":" + std::to_string(GetIndexOfParent(gameObject.GetTransform()));
}

int Util::GetIndexOfParent(const Transform& trans) { return trans.Parent() == nullptr ? -1 : trans.SiblingIndex(); }

std::vector<GameObject*> Util::FindAllHideNode(GameObject& g) {
    // Ends the branch here, so inactive objects below an inactive one aren't listed separately.
    if (!g.IsActiveSelf()) return {&g};
    std::vector<GameObject*> hidden;
    Transform& place = g.GetTransform();
    for (int i = 0; i < place.ChildCount(); ++i) {
        const std::vector<GameObject*> below = FindAllHideNode(place.GetChild(i).Owner());
        hidden.insert(hidden.end(), below.begin(), below.end());
    }
    return hidden;
}

GameObject* Util::Find(const engine::Scene& s, std::string_view name) {
    for (const auto& root : s.Roots()) {
        if (root->name == name) return root.get();
    }
    return nullptr;
}

int Util::IsPartOfLODGroup(GameObject& current) {
    const auto* renderer = current.GetComponent<engine::Renderer>();
    if (renderer == nullptr) return -1;
    // Starts at the object itself. A group that doesn't list the renderer doesn't end the walk, so
    // the nearest group that does list it decides the level.
    for (Transform* t = &current.GetTransform(); t != nullptr; t = t->Parent()) {
        const auto* group = t->GetComponent<engine::LODGroup>();
        if (group == nullptr) continue;
        const auto shows = [renderer](const engine::LODGroup::Level& level) {
            return std::find(level.renderers.begin(), level.renderers.end(), renderer) != level.renderers.end();
        };
        const auto level = std::ranges::find_if(group->levels, shows);
        if (level != group->levels.end()) return static_cast<int>(level - group->levels.begin());
    }
    return -1;
}

}  // namespace rail
