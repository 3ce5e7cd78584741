#pragma once

#include <cstdint>
#include <vector>

#include "engine/scene/behaviour.h"
#include "resources/lod/lod.h"
#include "resources/lod/quad_tree_space_manager.h"

namespace rail::LODGroupIJob {

// Scenery that is shown in coarser and coarser forms to farther and farther cameras. The manager tells it
// which one the camera should see; it has that one loaded and the others unloaded.
class LODGroup : public engine::Behaviour {
public:
    void UpdataState(const JobResult& calResult);

    // An empty list changes nothing.
    void SetLODs(std::vector<LOD> lods);
    std::vector<LOD>& GetLODs() { return m_LODs; }
    void RecalculateBounds();  // from the renderers that the levels have now
    // The level that is shown so far makes way for this one.
    void OnDisableCurrentLOD(std::int32_t willLOD);

    Bounds m_Bounds;                 // with the centre seen from the object
    engine::Vector3 pos;             // the object's, when it was enabled
    std::int32_t m_CurrentLOD = -1;  // shown, or last asked for
    std::int32_t m_LoadingLOD = -1;  // last asked for

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class LODGroupManager;

    void SetState(bool active, std::int32_t level, std::int32_t willLOD);

    std::vector<LOD> m_LODs;
    std::size_t _slot = 0;  // in the manager's lists, if it is in them
};

}  // namespace rail::LODGroupIJob
