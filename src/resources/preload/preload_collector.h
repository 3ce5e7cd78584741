#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "resources/loading/preload_order.h"

namespace rail {

class FactoryOrder;

// Collects the resources that a battle must preload by visiting every record involved. Each record is visited once, so
// circular references are safe.
class PreloadCollector : public Object {
public:
    using PreloadOrder = rail::PreloadOrder;

    String context;  // who is being collected for: "player", "enemy", "level" or "config"

    // Returns false for a null reference, a record already visited, or an unknown id.
    bool AddId(const FactoryOrder& order);
    void AddId(std::int32_t id);  // throws if the record doesn't exist
    void AddPrewarm(const String& res, ResType type);
    void AddPreload(const String& resUrl, ResType type, const ResKey& gcKey);

    const std::vector<Shared<PreloadOrder>>& GetPrewarmResPathList() const { return _prewarmPathSet; }
    const std::vector<Shared<PreloadOrder>>& GetPreloadResPathList() const { return _preloadPathSet; }
    void Clear();
    void Destroy() { Clear(); }  // it holds nothing else

private:
    std::vector<Shared<PreloadOrder>> _preloadPathSet;
    std::vector<Shared<PreloadOrder>> _prewarmPathSet;
    std::unordered_set<std::int32_t> _preloadProductIdBlackSet;
};

}  // namespace rail
