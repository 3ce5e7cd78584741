#pragma once

#include <cstddef>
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
    float enableDis = 0;  // it can be seen from so much farther than the player's view distance
};

// Switches objects off that are far from the camera, and on again, with their meshes, when it comes near.
// Every second fixed step it looks at a few of them in turn. Heights don't count.
class GOCullingWatcher : public Object {
public:
    static inline float s_defaultEnableDistance = 1000;
    static inline std::int32_t s_iterationSpeed = 300;

    // How an object is taken in. A negative offset stands for half the breadth of what its renderer shows.
    struct Watching {
        float enableDisOffset = -1;
        bool checkDuplicateFirst = false;  // throws when it is watched already
        bool updateNow = false;
    };

    GOCullingWatcher(std::string_view givenName, engine::Camera& givenCamera);

    void AddGO(engine::GameObject& go, const Watching& watching);
    // What the filter takes, with everything below it; where it doesn't, the children one by one if `recursive`.
    using Filter = std::function<bool(engine::GameObject& object)>;
    void AddGORecursive(engine::GameObject& root, const Filter& filter, bool recursive, const Watching& watching);
    void RemoveGO(const engine::GameObject& go);
    void Clear() { watchees.clear(); }
    void Destory();  // unloads the meshes too

    void FixedUpdate();
    std::int32_t Debug_FullUpdate(bool printLog);  // all at once; answers how many can be seen

    std::span<const DisplayManagerWatchee> Watchees() const { return watchees; }

    const String name;
    const String gcKey;                                     // holds the assets of the meshes that it starts
    float defaultEnableDistance = s_defaultEnableDistance;  // offset of objects without a renderer of their own
    std::int32_t iterationSpeed = s_iterationSpeed;         // objects a turn, once it has seen them all
    std::int32_t startIterationSpeed = s_iterationSpeed;    // until then

private:
    struct Sight;

    Sight Look() const;
    void UpdateWatchee(const DisplayManagerWatchee& watchee, const Sight& sight) const;
    void ActivateGOShell(engine::GameObject& go) const;
    void ActivateChildGOShell(const engine::Transform& tran) const;

    Ref<engine::Camera> camera;
    std::vector<DisplayManagerWatchee> watchees;
    std::int32_t itPtr = -1;  // the last one looked at
    std::int32_t updatePeriodTimer = 0;
    bool fullCollected = false;  // it has seen them all
};

}  // namespace rail
