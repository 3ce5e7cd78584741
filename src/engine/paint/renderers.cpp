/*
 * Walks the object trees of the scenes from parent to child and lists the renderers that a camera
 * shows, with the key that a caller can sort them by. `Look` and `LookIn` call each other: the
 * first skips inactive branches and gathers the members of a sorting group, the second examines
 * one object and goes on to its children. Both share a counter that records the order of discovery
 * and a set of renderers hidden by their level of detail. That set is filled on the way down,
 * before the children are reached.
 */
#include "engine/paint/renderers.h"

#include <algorithm>
#include <unordered_set>

#include "engine/paint/shapes.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/lod_group.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sorting_group.h"
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"

namespace rail::engine {

namespace {

class RendererSearch {
public:
    RendererSearch(const Camera& camera, Stage& stage)
        : _camera(camera),
          _stage(stage),
          _layers(camera.cullingMask),
          _eye(camera.GetTransform().Position()),
          _forward(camera.GetTransform().Forward()) {}

    // An inactive object ends its whole branch, since its children are reached only through
    // `LookIn`.
    void Look(const GameObject& object, std::vector<SeenRenderer>& found) {
        if (!object.IsActiveSelf()) return;
        const auto* group = object.GetComponent<SortingGroup>();
        if (group == nullptr || !group->IsEnabled()) return LookIn(object, found);
        // Taken before the members are searched, so the group's `place` is lower than that of
        // anything inside it.
        const DrawOrder order = OrderOf(group->GetTransform(), group->sortingLayer, group->sortingOrder);
        std::vector<SeenRenderer> members;
        LookIn(object, members);
        // Members are first sorted among themselves by their own keys. The loop below then gives
        // them the group's key and keeps that sorting in `placeInGroup`, so nothing from outside
        // can come between them by layer, order or distance. In a nested group the inner one has
        // already done this, and its members enter the outer sort with the inner group's key.
        std::ranges::stable_sort(members, {}, &SeenRenderer::order);
        for (std::size_t i = 0; i < members.size(); ++i) {
            const bool isTransparent = members[i].order.isTransparent;
            members[i].order = order;
            members[i].order.isTransparent = isTransparent;
            members[i].order.placeInGroup = i;
        }
        found.insert(found.end(), members.begin(), members.end());
    }

private:
    void LookIn(const GameObject& object, std::vector<SeenRenderer>& found) {
        const auto* light = object.GetComponent<Light>();
        // With several directional lights, the one found last decides the direction.
        if (light != nullptr && light->IsEnabled() && light->type == LightType::Directional) {
            _stage.sunlight = light->GetTransform().Forward();
        }
        const auto* levels = object.GetComponent<LODGroup>();
        if (levels != nullptr && levels->IsEnabled()) HideOtherLevels(*levels);
        // The mask has one bit per layer: a mask of 8 shows layer 3, as 8 >> 3 & 1 is 1. A layer
        // that isn't shown leaves out only this object's renderers; its children are still
        // searched.
        if ((_layers >> object.layer & 1) != 0) {
            for (const auto& component : object.Components()) {
                const auto* renderer = ComponentCast<Renderer>(component.get());
                if (renderer == nullptr || !renderer->IsEnabled() || renderer->forceOff ||
                    renderer->shadowCasting == ShadowCasting::ShadowsOnly || _hidden.contains(renderer)) {
                    continue;
                }
                DrawOrder order = OrderOf(renderer->GetTransform(), renderer->sortingLayer, renderer->sortingOrder);
                order.isTransparent = IsTransparent(*renderer);
                found.push_back({.order = order, .renderer = renderer});
            }
        }
        const Transform& transform = object.GetTransform();
        for (int i = 0; i < transform.ChildCount(); ++i) Look(transform.GetChild(i).Owner(), found);
    }

    DrawOrder OrderOf(const Transform& place, int layer, int order) {
        // `nearness` is the negated distance along the view direction, so it grows towards the
        // camera: 10 units ahead gives -10, and 4 units ahead gives -4.
        return {.layer = SortingLayers::OrderOf(layer),
                .order = order,
                .nearness = -Dot(place.Position() - _eye, _forward),
                .place = _places++};
    }

    void HideOtherLevels(const LODGroup& group) {
        // When the result matches no index in `levels`, the renderers of all levels are hidden.
        const int visible = group.VisibleLevel(_camera);
        for (int i = 0; i < static_cast<int>(group.levels.size()); ++i) {
            for (const Ref<Renderer>& renderer : group.levels[static_cast<std::size_t>(i)].renderers) {
                if (i != visible) _hidden.insert(renderer.Get());
            }
        }
    }

    const Camera& _camera;
    Stage& _stage;
    const int _layers;
    const Vector3 _eye, _forward;
    std::size_t _places = 0;
    std::unordered_set<const Renderer*> _hidden;  // of levels of detail that the camera doesn't show
};

}  // namespace

std::vector<SeenRenderer> FindRenderers(const Camera& camera, Stage& stage) {
    std::vector<SeenRenderer> found;
    // One search serves all roots, so `place` keeps counting from one root to the next.
    RendererSearch search(camera, stage);
    SceneManager::Get().FindInRoots([&](const GameObject& root) -> GameObject* {
        search.Look(root, found);
        return nullptr;
    });
    return found;
}

}  // namespace rail::engine
