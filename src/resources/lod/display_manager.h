#pragma once

#include <string_view>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "data/framework/manager_base.h"
#include "resources/lod/go_culling_watcher.h"

namespace rail {

// Hides what is too far away: one watcher for each part of the scenery, by its name.
class DisplayManager : public ManagerBase {
public:
    void Clear() override;

    GOCullingWatcher& AddWatcher(engine::Camera& camera, std::string_view watcherName);  // in place of an earlier one
    void RemoveWatcher(std::string_view watcherName);
    GOCullingWatcher* GetWatcher(std::string_view watcherName) const;  // null when there is none

    void FixedUpdate();  // called by the scene, once a fixed step

private:
    OrderedMap<String, Shared<GOCullingWatcher>> watchers;
};

}  // namespace rail
