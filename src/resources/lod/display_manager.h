#pragma once

#include <string_view>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "data/framework/manager_base.h"
#include "resources/lod/go_culling_watcher.h"

namespace rail {

// Distance culling, with one named watcher per part of the scenery.
class DisplayManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "DisplayManager";

    void Clear() override;

    // Replaces one with the same name.
    GOCullingWatcher& AddWatcher(engine::Camera& camera, std::string_view watcherName);
    void RemoveWatcher(std::string_view watcherName);
    GOCullingWatcher* GetWatcher(std::string_view watcherName) const;  // null if unknown

    // Switches an object for its owner. What the owner hides isn't shown again when it comes into range.
    void SetActive(engine::GameObject& go, bool isActive) const;

    void FixedUpdate();  // the scene calls this every fixed step

private:
    OrderedMap<String, Shared<GOCullingWatcher>> watchers;
};

}  // namespace rail
