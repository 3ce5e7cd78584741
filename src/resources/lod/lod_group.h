#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/scene/behaviour.h"
#include "resources/lod/lod.h"
#include "resources/lod/quad_tree_space_manager.h"

namespace rail::LODGroupIJob {

// Scenery that is shown in coarser and coarser forms to farther and farther cameras. The manager tells it
// which one the camera should see.
class LODGroup : public engine::Behaviour {
public:
    void UpdataState(const JobResult& calResult);

    void SetLODs(std::vector<LOD> lods);  // none of them is shown yet
    void RecalculateBounds();             // from the renderers that the levels have now

    Bounds m_Bounds;                 // with the centre seen from the object
    engine::Vector3 pos;             // the object's, when it was enabled
    std::vector<LOD> m_LODs;         // the finest first; to be changed by `SetLODs`
    std::int32_t m_CurrentLOD = -1;  // shown, or being loaded

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class LODGroupManager;

    void Show(std::int32_t level, bool isShown);

    std::size_t _slot = 0;  // in the manager's lists, if it is in them
};

}  // namespace rail::LODGroupIJob
