#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "resources/loading/preload_order.h"

namespace rail {

class FactoryOrder;

// Gathers what a battle loads before it starts, by asking every record that takes part. A record
// asked once isn't asked again, so records may refer to each other in circles.
class PreloadCollector {
public:
    using PreloadOrder = rail::PreloadOrder;

    String context;  // whose needs are being gathered: "player", "enemy", "level", "config"

    // Whether the record was asked now: not for no reference, a repeated one or one without a record.
    bool AddId(const FactoryOrder& order);
    void AddId(std::int32_t id);  // of a record that exists; throws otherwise
    void AddPrewarm(const String& res, ResType type);
    void AddPreload(const String& resUrl, ResType type, const String& gcKey);

    const std::vector<Shared<PreloadOrder>>& GetPrewarmResPathList() const { return _prewarmPathSet; }
    const std::vector<Shared<PreloadOrder>>& GetPreloadResPathList() const { return _preloadPathSet; }
    void Clear();

private:
    std::vector<Shared<PreloadOrder>> _preloadPathSet;
    std::vector<Shared<PreloadOrder>> _prewarmPathSet;
    std::unordered_set<std::int32_t> _preloadProductIdBlackSet;
};

}  // namespace rail
