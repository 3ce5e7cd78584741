#pragma once

#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "core/util/one_instance.h"
#include "resources/lod/lod_calculate_job.h"

namespace rail {

class TrainCameras;

namespace LODGroupIJob {

class LODGroup;

// Selects each group's level for the main camera. It works on flat arrays, in parallel, a few times per second, and
// only if the camera or a group has changed.
class LODGroupManager : public Object {
public:
    static LODGroupManager& Instance() { return OneInstance<LODGroupManager>::Get(); }
    static LODGroupManager* Find() { return OneInstance<LODGroupManager>::Find(); }
    static void Clean() { OneInstance<LODGroupManager>::Release(); }  // the next instance starts empty

    void StartCull();  // starts selecting before cameras render
    void OnPreCull(engine::Camera& camera);
    engine::Camera* MainCamera();  // null if there is none

    void SetLODGroup(LODGroup& lodGroup);
    void RemoveLODGroup(LODGroup& lodGroup);
    void Refresh(const LODGroup& lodGroup);  // call after its levels or size change

    bool ForceDirty = false;    // reselect even if the camera hasn't moved
    float cullInterval = 0.1f;  // minimum seconds between selections

private:
    // The camera state of the last selection.
    struct CameraCullData {
        Ref<engine::Camera> camera;
        CameraView view;
        double m_lastCullTime = 0;
    };

    bool IsSelectionDue(engine::Camera& camera);
    bool IsListed(const LODGroup& lodGroup) const;
    void SelectLevels();
    void NotifyGroups();

    Ref<TrainCameras> _cameras;
    Ref<engine::Camera> m_MainCamera;
    CameraCullData m_CullData;
    bool cullLock = false;  // guards against re-entry: a notified group may trigger a render

    // Parallel arrays, one slot per group.
    std::vector<LODGroup*> m_AllLODGroup;
    JobValueMode m_JobValueMode;
    std::vector<std::int32_t> _notifiedLevels;

    std::vector<Ref<LODGroup>> _changed;  // scratch list; a member to reuse the capacity
};

}  // namespace LODGroupIJob

}  // namespace rail
