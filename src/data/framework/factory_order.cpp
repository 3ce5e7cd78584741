/*
 * Resolves a reference to its record through the factory that its name, set or derived from the
 * id, leads to. All references share a generation counter: ForgetRecords raises it, which makes
 * each cached record stale without visiting the references.
 */
#include "data/framework/factory_order.h"

#include <atomic>

#include "base/object/main_thread.h"
#include "base/registry/type_name.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"

namespace rail {

namespace {

std::atomic<std::uint32_t> tablesGeneration = 0;

}  // namespace

String FactoryOrder::factoryName() const {
    return _factoryName.IsNull() ? CBus::Instance().Get<DataManager>().GetFactoryNameById(id) : _factoryName;
}

FactoryBase* FactoryOrder::factory() const { return CBus::Instance().GetFactory(factoryName()); }

CABase* FactoryOrder::GetCA() const {
    if (id < 1) return nullptr;
    if (!IsMainThread()) return factory()->GetCA(id);
    const std::uint32_t generation = tablesGeneration.load(std::memory_order_relaxed);
    // The generation is compared before `_record->id` is read, since an outdated pointer may lead
    // to a freed record. Comparing ids catches a change of the public `id`, which doesn't reset
    // the cache.
    if (_record == nullptr || _generation != generation || _record->id != id) {
        _record = factory()->GetCA(id);
        _generation = generation;
    }
    return _record;
}

void FactoryOrder::ForgetRecords() { tablesGeneration.fetch_add(1, std::memory_order_relaxed); }

void FactoryOrder::ThrowNotA(const std::type_info& wanted) const {
    if (const CABase* record = GetCA()) record->ThrowNotA(wanted);
    throw MissingKeyException(Format("expected a reference to a {0}, but the id {1} leads to no record",
                                     ReadableTypeName(wanted.name()), id));
}

}  // namespace rail
