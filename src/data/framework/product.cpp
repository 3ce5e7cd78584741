#include "data/framework/product.h"

#include <cstring>

#include "base/registry/class.h"
#include "base/registry/type_name.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_base.h"
#include "resources/loading/res_manager.h"

namespace rail {

void Product::SetUp(CABase& record) {
    _ca = &record;
    Init();
    InitParams();
}

void Product::RequireRecordClass(const CABase& record, const std::type_info& pointerToClass) const {
    // Only a pointer to an incomplete class has a type_info. Its mangled name is "P" and that of the class.
    const char* wanted = pointerToClass.name() + 1;
    const RecordClass* given = record.modVO->caType;
    for (const RecordClass* type = given; type != nullptr; type = type->base) {
        if (std::strcmp(type->type->name(), wanted) == 0) return;
    }
    throw InvalidOperationException(Format("{0}: the product class {1} reads a {2}, but the kind {3} has a {4}",
                                           record.DebugName(), GetClass().Name(), ReadableTypeName(wanted), record.mod,
                                           ReadableTypeName(given->type->name())));
}

void Product::Init() {
    HOT_PATCH(Product, Init);
    OEF::Instance().debuggingObject = this;
    _cbus.Connect();
}

void Product::InitParams() {
    HOT_PATCH(Product, InitParams);
    OEF::Instance().debuggingObject = this;
    _uniqueId = "";
}

std::string Product::ToString() const {
    return Format("{0}{1}_{2}（{3}）", ca().DebugName(), produceFrame, produceIndex, GetClass().Name());
}

String Product::GetDebugInfo() const {
    const FactoryBase* factory = ca().factory;
    if (BDHUManager::HasBDID(factory->alias) &&
        BDHUManager::Instance()->BDBreak(factory->alias, "beforeGetDebugInfo", const_cast<FactoryBase*>(factory),
                                         this)) {
        return BDHUManager::SaveRt().Text();
    }
    return Format("{0}@{1}#{2}", ca().DebugName(), produceFrame, produceIndex);
}

void Product::Recycle() {
    HOT_PATCH(Product, Recycle);
    if (isRecycled || CBus::Instance().IsDestroying) return;
    isRecycled = true;
    OEF::Instance().debuggingObject = this;
    RecyclePrivate();
    if (CBus::Instance().IsClearing) {
        RecycleForOEF();
    } else {
        AddRecycleList();
    }
}

void Product::AddRecycleList() {
    HOT_PATCH(Product, AddRecycleList);
    OEF::Instance().AddRecycleList(*this);
}

void Product::RecycleForOEF() { ca().factory->Recycle(*this); }

void Product::RecyclePrivate() {
    HOT_PATCH(Product, RecyclePrivate);
    OEF::Instance().Remove(*this);
}

void Product::Destroy() {
    HOT_PATCH(Product, Destroy);
    OEF::Instance().debuggingObject = this;
    _cbus.Disconnect();
}

void Product::Reuse() {
    HOT_PATCH(Product, Reuse);
    isRecycled = false;
    InitParams();
}

Value Product::OnApply(const Value&, const Value&, const OnEnd&, const OnCancel&, const OnError&) {
    throw Exception("abstract");
}

const String& Product::uniqueId() const {
    // No separators on purpose: stored ids use this format.
    if (_uniqueId.IsNullOrEmpty()) _uniqueId = Format("{0}{1}{2}", ca().id, produceFrame, produceIndex);
    return _uniqueId;
}

ResManager& Product::resManager() const { return _cbus->Get<ResManager>(); }

}  // namespace rail
