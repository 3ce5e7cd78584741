/*
 * Logs the LOD level of a group that a camera sees, looking the camera up by its object path if
 * none is set.
 */
#include "resources/scenes/scene_view_align.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/render/camera.h"
#include "engine/render/lod_group.h"
#include "engine/scene/game_object.h"
#include "resources/effects/renderer_util.h"

namespace rail {

void SceneViewAlign::Execute(const engine::LODGroup& r) {
    HOT_PATCH(SceneViewAlign, Execute, r);
    // A camera that was found is kept, so later calls skip the search.
    if (!cam) {
        if (const auto* owner = engine::GameObject::Find("BigMap/FreeCamera/Main_Camera"))
            cam = owner->GetComponent<engine::Camera>();
    }
    engine::Log::Error(std::to_string(RendererUtil::GetVisibleLOD(r, cam.Get())));
}

}  // namespace rail
