/*
 * Produces snapshots and action data from two records that are built in code on first need. A
 * request is turned into a full id and left to the base class, GetCA answers with the records, and
 * CreateClass notes what was made so that Clear can recycle it.
 */
#include "battle/units/snapshot_factory.h"

#include <utility>

#include "battle/actions/action_data.h"
#include "battle/units/snapshot.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/manager/data_manager.h"
#include "records/action_data_ca.h"
#include "records/snapshot_ca.h"

namespace rail::battle {

void SnapshotFactory::Init() {
    HOT_PATCH(SnapshotFactory, Init);
    FactoryBase::Init();
    exportTableForZelt = false;
    isUseProductList = false;
}

void SnapshotFactory::InitParams() {
    HOT_PATCH(SnapshotFactory, InitParams);
    FactoryBase::InitParams();
    if (_records[0] == nullptr) InitInternalCA();
}

void SnapshotFactory::InitInternalCA() {
    factoryID = _cbus->Get<DataManager>().GetStartID("SnapshotFactory");
    const auto add = [this](std::unique_ptr<CABase> record, const char* kind, std::int32_t id) {
        record->mod = record->idCN = kind;
        record->id = factoryID + id;
        record->modVO = GetMod(kind);
        record->factory = this;
        _records[id - snapshotId] = std::move(record);
    };
    add(std::make_unique<SnapshotCA>(), "Snapshot", snapshotId);
    add(std::make_unique<ActionDataCA>(), "ActionData", actionDataId);
}

void SnapshotFactory::Clear() {
    HOT_PATCH(SnapshotFactory, Clear);
    FactoryBase::Clear();
    // The list is emptied before the loop, so whatever a Recycle sets off cannot change the vector
    // being walked.
    for (const Ref<Product>& product : std::exchange(_made, {})) {
        if (product) product->Recycle();
    }
}

Snapshot& SnapshotFactory::NewSnapshot() { return static_cast<Snapshot&>(*Produce(snapshotId)); }

ActionData& SnapshotFactory::NewActionData() { return static_cast<ActionData&>(*Produce(actionDataId)); }

Snapshot& SnapshotFactory::NewSnapshotOf(const Snapshot& source) {
    Snapshot& snapshot = NewSnapshot();
    snapshot.Clone(source);
    // The clone would otherwise share the source's action data, and custom values written for the
    // copy would show up in the source.
    snapshot.SetActionData(&NewActionData());
    return snapshot;
}

Product* SnapshotFactory::Produce(std::int32_t id) {
    constexpr std::int32_t idsPerHead = 100000;
    // This must precede the sum below, because InitInternalCA also sets factoryID. With a head of
    // 300000, id 1 becomes 10001 and then 310001, while 310001 itself passes unchanged.
    if (_records[0] == nullptr) InitInternalCA();
    if (id < snapshotId) id += snapshotId;
    return FactoryBase::Produce(id < idsPerHead ? factoryID + id : id);
}

Product* SnapshotFactory::CreateClass(std::int32_t id) {
    Product* product = FactoryBase::CreateClass(id);
    if (product != nullptr) _made.emplace_back(product);
    return product;
}

CABase* SnapshotFactory::GetCA(std::int32_t id, bool /*isRefresh*/) {
    const std::int32_t local = id - factoryID;
    // The test also guards the array index: an id other than these two gives null.
    return local == snapshotId || local == actionDataId ? _records[local - snapshotId].get() : nullptr;
}

}  // namespace rail::battle
