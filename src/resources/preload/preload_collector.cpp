/*
 * Gathers resource orders by asking each record to report what it needs to this collector. A
 * record can pass further ids back in, and the set of visited ids ends the recursion.
 */
#include "resources/preload/preload_collector.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_order.h"

namespace rail {

bool PreloadCollector::AddId(const FactoryOrder& order) {
    if (order.id <= 0 || _preloadProductIdBlackSet.contains(order.id)) return false;
    CABase* record = order.GetCA();
    if (record == nullptr) return false;
    // Marked before the visit, so a record that leads back to itself stops here.
    _preloadProductIdBlackSet.insert(order.id);
    record->GetBattleResPath(*this);
    return true;
}

void PreloadCollector::AddId(std::int32_t id) {
    // The insertion both tests and marks the id.
    if (!_preloadProductIdBlackSet.insert(id).second) return;
    CABase* record = CBus::Instance().GetCA(id);
    if (record == nullptr) throw MissingKeyException(Format("there is no record {0} to load assets for", id));
    record->GetBattleResPath(*this);
}

void PreloadCollector::AddPrewarm(const String& res, ResType type) {
    // Prewarm orders share one fixed key. Duplicates aren't filtered out in either list.
    _prewarmPathSet.push_back(MakeShared<PreloadOrder>(res, type, "#__prewarm"));
}

void PreloadCollector::AddPreload(const String& resUrl, ResType type, const ResKey& gcKey) {
    _preloadPathSet.push_back(MakeShared<PreloadOrder>(resUrl, type, gcKey));
}

void PreloadCollector::Clear() {
    _preloadPathSet.clear();
    _prewarmPathSet.clear();
    _preloadProductIdBlackSet.clear();
}

}  // namespace rail
