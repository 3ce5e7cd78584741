#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/scene/behaviour.h"
#include "resources/lod/lod.h"
#include "resources/lod/quad_tree_space_manager.h"

namespace rail::LODGroupIJob {

// Scenery with several levels of detail. The manager tells it which one to show.
class LODGroup : public engine::Behaviour {
public:
    void UpdataState(const JobResult& calResult);

    void SetLODs(std::vector<LOD> lods);  // all levels start hidden; an empty list changes nothing
    const std::vector<LOD>& GetLODs() const { return m_LODs; }
    void SetBounds(const Bounds& bounds);
    const Bounds& GetBounds() const { return m_Bounds; }
    void RecalculateBounds();  // from the levels' current renderers

    Bounds m_Bounds;                 // the centre is in local space; change through `SetBounds`
    engine::Vector3 pos;             // the object's position when it was enabled
    std::vector<LOD> m_LODs;         // finest first; change through `SetLODs`
    std::int32_t m_CurrentLOD = -1;  // shown or loading

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class LODGroupManager;

    void HideRenderers() const;
    void Changed() const;  // tells the manager
    void Show(std::int32_t level, bool isShown);

    std::size_t _slot = 0;  // its index in the manager's arrays, if registered
};

}  // namespace rail::LODGroupIJob
