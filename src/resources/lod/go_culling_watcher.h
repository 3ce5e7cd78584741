#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "base/text/string.h"
#include "engine/scene/game_object.h"

namespace rail {

namespace engine {
class Camera;
}

struct DisplayManagerWatchee {
    Ref<engine::GameObject> go;
    float enableDis = 0;    // added to the player's view distance
    bool isCulled = false;  // hidden until it is in range; what others hide stays hidden
};

// Deactivates objects far from the camera and reactivates them, with their meshes, as it approaches. Every second fixed
// step it checks a few objects, round-robin. Height is ignored.
class GOCullingWatcher : public Object {
public:
    static inline float s_defaultEnableDistance = 1000;
    static inline std::int32_t s_iterationSpeed = 300;

    // Options for adding an object. A negative offset means half the width of its renderer's bounds.
    struct Watching {
        float enableDisOffset = -1;
        bool checkDuplicateFirst = false;  // throw if it is already watched
        bool updateNow = false;
    };

    GOCullingWatcher(std::string_view givenName, engine::Camera& givenCamera);

    void AddGO(engine::GameObject& go, const Watching& watching);
    // Adds each object that the filter accepts, with its subtree. With `recursive`, tries the children of rejected
    // objects.
    using Filter = std::function<bool(engine::GameObject& object)>;
    void AddGORecursive(engine::GameObject& root, const Filter& filter, bool recursive, const Watching& watching);
    void RemoveGO(const engine::GameObject& go);
    void LeaveHidden(const engine::GameObject& go);  // its owner hid it, so coming into range won't show it
    void Clear() { watchees.clear(); }
    void Destory();  // also unloads the meshes

    void FixedUpdate();
    std::int32_t Debug_FullUpdate(bool printLog);  // checks all objects; returns the visible count

    std::span<const DisplayManagerWatchee> Watchees() const { return watchees; }

    const String name;
    const String gcKey;                                     // the GC key for the meshes it loads
    float defaultEnableDistance = s_defaultEnableDistance;  // the offset for objects without their own renderer
    std::int32_t iterationSpeed = s_iterationSpeed;         // objects per update after the first full pass
    std::int32_t startIterationSpeed = s_iterationSpeed;    // during the first pass

private:
    struct Sight;

    Sight Look() const;
    static void Cull(DisplayManagerWatchee& watchee);
    void UpdateWatchee(DisplayManagerWatchee& watchee, const Sight& sight) const;
    void ActivateGOShell(engine::GameObject& go) const;
    void ActivateChildGOShell(const engine::Transform& tran) const;

    Ref<engine::Camera> camera;
    std::vector<DisplayManagerWatchee> watchees;
    std::int32_t itPtr = -1;  // the last index checked
    std::int32_t updatePeriodTimer = 0;
    bool fullCollected = false;  // the first full pass is done
};

}  // namespace rail
