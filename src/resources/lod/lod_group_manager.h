#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "core/util/one_instance.h"
#include "resources/lod/lod_calculate_job.h"

namespace rail {

class TrainCameras;

namespace LODGroupIJob {

class LODGroup;

// Tells every group which level the main camera should see. It works on flat lists of what it must know of
// the groups, on all cores, a few times a second and only when the camera or a group has changed.
class LODGroupManager : public Object {
public:
    static LODGroupManager& Instance() { return OneInstance<LODGroupManager>::Get(); }
    static LODGroupManager* Find() { return OneInstance<LODGroupManager>::Find(); }
    static void Clean() { OneInstance<LODGroupManager>::Release(); }  // the next one knows no groups

    void StartCull();  // from now on before cameras draw
    void OnPreCull(engine::Camera& camera);
    engine::Camera* MainCamera();  // null while there is none

    void SetLODGroup(LODGroup& lodGroup);
    void RemoveLODGroup(LODGroup& lodGroup);
    void Refresh(const LODGroup& lodGroup);  // it has other levels or another size

    bool ForceDirty = false;    // choose anew, though the camera stands still
    float cullInterval = 0.1f;  // at least so many seconds lie between two choices

private:
    // What the last choice was made for.
    struct CameraCullData {
        Ref<engine::Camera> camera;
        CameraView view;
        double m_lastCullTime = 0;
    };

    bool IsChoiceDue(engine::Camera& camera);
    bool IsListed(const LODGroup& lodGroup) const;
    void ChooseLevels();
    void TellGroups();

    Ref<TrainCameras> _cameras;
    Ref<engine::Camera> m_MainCamera;
    CameraCullData m_CullData;
    bool cullLock = false;  // what the groups do when they are told may make a camera draw

    // These have a slot for each group.
    std::vector<LODGroup*> m_AllLODGroup;
    JobValueMode m_JobValueMode;
    std::vector<std::int32_t> _toldLevels;

    std::vector<Ref<LODGroup>> _changed;  // only while they are told, but kept for its memory
};

}  // namespace LODGroupIJob

}  // namespace rail
