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

// The base of everything that a factory creates from a record: units, cards, buffs, effects. Products are pooled:
// `Init` runs once, `InitParams` on every reuse. The factory keeps the memory until the scene ends, so a recycled or
// destroyed product can still be compared and read. A part, or one that was destroyed because its pool was full, may be
// set up again, so `Destroy` and `Init` must leave no state of the previous use.
//
// The factory default-constructs the product, assigns its record and calls `SetUp`, so product classes need no
// constructor.
class Product : public Object, public IResGCKey {
public:
    void SetUp(CABase& record);
    CABase& ca() const { return *_ca; }  // the record it was created from

    virtual std::string ToString() const;
    std::string ToText() const override { return ToString(); }
    virtual String GetDebugInfo() const;

    virtual void Init();
    virtual void InitParams();

    // The only way to release a product. It returns to its factory at the end of the fixed step, or immediately while
    // the bus is clearing. Calling it twice is harmless.
    virtual void Recycle();
    virtual void AddRecycleList();
    virtual void RecyclePrivate();  // releases what this use acquired
    virtual void Destroy();         // releases what `Init` acquired
    virtual void Reuse();

    // Whether only the product that made it refers to it, so that its memory is reused even without a pool.
    virtual bool IsPart() const { return false; }

    // For products that are applied to a context and report the outcome.
    using OnEnd = std::function<void(const Value& context, const Value& args)>;
    using OnCancel = std::function<void(const Value& context, const Value& args, bool)>;
    using OnError = std::function<void(const Value& context, const Exception& error)>;
    virtual Value OnApply(const Value& context, const Value& args, const OnEnd& onEnd, const OnCancel& onCancel,
                          const OnError& onError);

    const String& uniqueId() const;
    void RecycleForOEF();
    ResManager& resManager() const;
    std::int32_t useNumber() const { return _useNumber; }  // increases with each reuse

    std::int32_t produceFrame = 0;  // the fixed step in which it was last produced
    std::int32_t produceIndex = 0;  // its index among that step's products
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
    bool _isDestroyed = false;  // destroyed but not yet freed
    bool _isPoolable = true;
    std::int32_t _useNumber = 0;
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
