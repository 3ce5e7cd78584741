#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <typeinfo>

#include "base/error/exception.h"
#include "base/object/make.h"
#include "base/object/object.h"
#include "base/text/string.h"
#include "base/value/value.h"
#include "data/framework/bus_link.h"
#include "data/framework/linked_list.h"
#include "resources/loading/res_gc_key.h"

namespace rail {

class CABase;
class CBus;
class ResManager;

// The base of everything that a table's factory makes from a record: units, cards, buffs, effects.
// A product is pooled and handed out again and again: `Init` sets up what lasts, `InitParams` what
// each use resets. Its memory belongs to its factory until the scene has ended, so a recycled or
// destroyed product may still be compared and read.
//
// Its factory makes it from the class's description, hands it its record and then calls `SetUp`, so
// product classes need no constructor.
class Product : public Object, public IResGCKey {
public:
    void SetUp(CABase& record);
    CABase& ca() const { return *_ca; }  // the record it was made from

    virtual std::string ToString() const;
    std::string ToText() const override { return ToString(); }
    virtual String GetDebugInfo() const;

    virtual void Init();
    virtual void InitParams();

    // The one way to give a product back. It reaches its factory at the end of the fixed step, or at
    // once while the bus is clearing. A second call does nothing.
    virtual void Recycle();
    virtual void AddRecycleList();
    virtual void RecyclePrivate();  // releases what this use held
    virtual void Destroy();         // releases what `Init` acquired
    virtual void Reuse();

    // For products that are applied to a context and report how that ends.
    using OnEnd = std::function<void(const Value& context, const Value& args)>;
    using OnCancel = std::function<void(const Value& context, const Value& args, bool)>;
    using OnError = std::function<void(const Value& context, const Exception& error)>;
    virtual Value OnApply(const Value& context, const Value& args, const OnEnd& onEnd, const OnCancel& onCancel,
                          const OnError& onError);

    const String& uniqueId() const;
    void RecycleForOEF();
    ResManager& resManager() const;

    std::int32_t produceFrame = 0;  // the fixed step it was last handed out in
    std::int32_t produceIndex = 0;  // and its place among that step's products
    R::NodeHandle<Product*> node;   // in its factory's list of live products
    bool isRecycled = false;

protected:
    // Throws if this class or one of its bases can't read the record; see `ProductOf`.
    virtual void CheckRecord(const CABase&) const {}
    void RequireRecordClass(const CABase& record, const std::type_info& pointerToClass) const;

    BusLink _cbus;

private:
    friend class FactoryBase;

    CABase* _ca = nullptr;
    bool _isDestroyed = false;  // only its memory is left
    mutable String _uniqueId;
};

// The base of a product class with a record class of its own:
//
//     class BuffShield : public ProductOf<BuffShieldCA, BuffSustain> {
//
// `Record` may be incomplete wherever `ca()` isn't called. The factory refuses to make the product
// from a record of another class.
template <class Record, class Base = Product>
class ProductOf : public Base {
public:
    Record& ca() const { return static_cast<Record&>(Product::ca()); }

protected:
    void CheckRecord(const CABase& record) const override {
        this->RequireRecordClass(record, typeid(Record*));
        Base::CheckRecord(record);
    }
};

}  // namespace rail
