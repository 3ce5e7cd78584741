// Producing, recycling and pooling products.

#include <unordered_set>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "data/framework/record_rows.h"
#include "engine/log/log.h"
#include "framework/errors/utils_error_report.h"

namespace rail {

namespace {

// Runs `setUp`. If it throws, the product gets no more steps and counts as destroyed. `isDestroyed` is the product's
// private flag.
template <class SetUp>
void SetUpOrDiscard(Product& product, bool& isDestroyed, const SetUp& setUp) {
    try {
        setUp();
    } catch (...) {
        OEF::Instance().Remove(product);
        // The product stays in `_products`, so the flag is what lets FreeDestroyedProducts release
        // it later and makes Recycle ignore it until then.
        isDestroyed = true;
        throw;
    }
}

}  // namespace

void FactoryBase::Init() {
    HOT_PATCH(FactoryBase, Init);
    _cbus.Connect();
    // A factory without rows gets 0 for both limits, which turns pooling off in Recycle.
    _memoryPoolCapacityEach = _rows == nullptr ? 0 : _rows->poolEach;
    _memoryPoolCapacityTotal = _rows == nullptr ? 0 : _rows->poolTotal;
}

void FactoryBase::InitParams() {
    HOT_PATCH(FactoryBase, InitParams);
    _isClear = false;
}

void FactoryBase::Clear() {
    HOT_PATCH(FactoryBase, Clear);
    // Set before the products are recycled, so that Recycle destroys them instead of pooling them
    // and SetAside keeps no spares.
    _isClear = true;
    ClearProducts();
    ClearMemoryPool();
    // Some recycled products still wait for the end of the step. They mustn't get into a pool of the next scene.
    for (std::size_t i = 0; i < _products.size(); ++i) {
        // Access by index stays valid even if destroying a product adds to `_products`.
        Product& product = *_products[i];
        if (!product.isRecycled || product._isDestroyed) continue;
        UnregProduct(product);  // still listed if an error has cut `ClearProducts` short
        Destroy(product);
    }
}

void FactoryBase::Destroy() {
    HOT_PATCH(FactoryBase, Destroy);
    // The products go before the records they refer to. The bus is disconnected last because
    // ClearProducts asks it about errors.
    Clear();
    ClearCADicCache();
    _factoryData = nullptr;
    _modDic.Clear();
    _modNames.clear();
    _cbus.Disconnect();
}

Product* FactoryBase::Produce(std::int32_t id) {
    try {
        return Activate(id);
    } catch (const std::exception& error) {
        const auto* traced = dynamic_cast<const Exception*>(&error);
        const std::string text = Format("当前错误ID:{0}, 当前错误工厂:{1}({2})\n{3}", id, nameCN, alias, error.what());
        UtilsErrorReport::PushError(OrivErrorReport::Create(text, traced == nullptr ? "" : traced->Trace(), {}));
        CBus::Instance().ShowErrorReport();
        throw;
    }
}

Product* FactoryBase::Activate(std::int32_t id) {
    const bool isPatched = BDHUManager::HasBDID(alias);
    if (isPatched && BDHUManager::Instance()->BDBreak(alias, "beforeProduct", this, id)) {
        // The patch has taken over: its saved result is returned as it is, without being
        // registered or numbered here.
        return dynamic_cast<Product*>(BDHUManager::SaveRt().GetObject());
    }
    Product* product = Reuse(id);
    if (product == nullptr) product = CreateClass(id);
    OEF::Instance().debuggingObject = product;
    // This also stops a null product: CreateClass only logs a row of an unknown kind and returns
    // null, and RegProduct throws before the lines below use the pointer.
    RegProduct(product);
    product->produceFrame = _cbus->currentFrame();
    // Numbered after the set-up, so products made during it come first. If the counter is at 7 and
    // the set-up of A produces B, B gets 7 and A gets 8.
    product->produceIndex = _cbus->produceIndex++;
    if (isPatched) BDHUManager::Instance()->BDBreak(alias, "afterProduct", this, product);
    return product;
}

Product* FactoryBase::Produce(std::string_view idCN) {
    const std::int32_t* id = GetFactoryData()->idCN2IdDic().Find(idCN);
    return id == nullptr ? nullptr : Produce(*id);
}

Product* FactoryBase::CreateClass(std::int32_t id) {
    HOT_PATCH(FactoryBase, CreateClass, id);
    CABase* record = GetCA(id);
    if (record == nullptr) {
        engine::Log::Error(Format("{0}中找不到产品：{1}", alias, id));
        return nullptr;
    }
    Product* spare = TakeSpare(*record);
    // A new product is owned by `_products` before its set-up runs, so it stays allocated even if
    // the set-up throws while others already point to it.
    Product& product = spare != nullptr ? *spare : *_products.emplace_back(MakeProduct(*record));
    SetUpOrDiscard(product, product._isDestroyed, [&] { product.SetUp(*record); });
    return &product;
}

Product* FactoryBase::TakeSpare(const CABase& record) {
    std::vector<Product*>* spares = _spares.Find(record.id);
    // The same id isn't enough: after a record has been replaced, a spare may still refer to the
    // old one. Only the last spare is looked at, and if it doesn't match, a new product is made.
    if (spares == nullptr || spares->empty() || &spares->back()->ca() != &record) return nullptr;
    Product* spare = spares->back();
    spares->pop_back();
    spare->_isDestroyed = spare->isRecycled = false;
    ++spare->_useNumber;
    return spare;
}

void FactoryBase::SetAside(Product& product) {
    Destroy(product);
    // Checked after Destroy, because destroying the product may change the scene and so start the
    // clearing.
    if (!_isClear) _spares[product.ca().id].push_back(&product);
}

Product& FactoryBase::ProduceOnce(CABase& record) {
    Product& product = *_products.emplace_back(MakeProduct(record));
    // Pools are found by record id alone, so a pooled product of a changed copy would later be
    // handed out for the table's own record.
    product._isPoolable = false;
    SetUpOrDiscard(product, product._isDestroyed, [&] { product.SetUp(record); });
    RegProduct(&product);
    return product;
}

std::unique_ptr<Product> FactoryBase::MakeProduct(const CABase& record) {
    const ModVO& kind = *record.modVO;
    // A class that has passed the checks below once is remembered in its kind, which makes the
    // unchecked cast valid and spares later products the tests.
    if (kind._checkedClass != nullptr) {
        return std::unique_ptr<Product>(static_cast<Product*>(kind._checkedClass->Create().release()));
    }
    const Class* type = kind.ClassType();
    std::unique_ptr<Object> made = type == nullptr ? nullptr : type->Create();
    // One test covers a missing class, a creation that gave nothing and a class that isn't a
    // product, since a dynamic_cast of null is null.
    if (dynamic_cast<Product*>(made.get()) == nullptr) {
        throw InvalidOperationException(
            Format(kind.productName.IsNull() ? "{0}: the kind {1} has no products"
                                             : "{0}: the kind {1} can't make a {2}. Does an AddProducts list name it?",
                   record.DebugName(), record.mod, kind.productName));
    }
    std::unique_ptr<Product> product(static_cast<Product*>(made.release()));
    // Throws on a mismatch before the class is remembered, so a wrong pairing is tested again at
    // the next attempt.
    product->CheckRecord(record);
    kind._checkedClass = type;
    return product;
}

Product* FactoryBase::Reuse(std::int32_t id) {
    HOT_PATCH(FactoryBase, Reuse, id);
    const std::unique_ptr<Pool>* pool = _memoryPool.Find(id);
    // A pool that has been emptied stays in the map, so finding one doesn't mean that it holds a
    // product.
    if (pool == nullptr || (*pool)->first == nullptr) return nullptr;
    Product* product = (*pool)->first->item;
    (*pool)->RemoveFirst(true);  // before its set-up, which may produce the same id
    --_memoryPoolCount;
    ++product->_useNumber;
    SetUpOrDiscard(*product, product->_isDestroyed, [product] { product->Reuse(); });
    return product;
}

void FactoryBase::RegProduct(Product* product) {
    HOT_PATCH(FactoryBase, RegProduct, product);
    if (product == nullptr) {
        throw Exception(Format("{0}工厂({1})尝试注册空产品！这通常是XML或BIN老旧导致", nameCN, alias));
    }
    if (isUseProductList) product->node = _productList.AddFirst(product);
}

void FactoryBase::UnregProduct(Product& product) {
    HOT_PATCH(FactoryBase, UnregProduct, product);
    // Covers a second call and factories that don't track their products. Resetting the node below
    // keeps this test right.
    if (!product.node) return;
    product.node->Remove({.isPooled = true});
    product.node = {};
}

// Chooses where a product goes: destroyed for good while clearing or if it isn't poolable, into
// the pool of its record if there is room, and otherwise set aside so that its memory can serve a
// new product. With a limit of 2 per record, a third recycled product of the same id is set aside.
void FactoryBase::Recycle(Product& product) {
    HOT_PATCH(FactoryBase, Recycle, product);
    if (product._isDestroyed) return;  // recycled during a set-up that failed
    UnregProduct(product);
    if (_isClear || !product._isPoolable) return Destroy(product);
    if (_memoryPoolCapacityTotal <= 0) return product.IsPart() ? SetAside(product) : Destroy(product);
    std::unique_ptr<Pool>& pool = _memoryPool[product.ca().id];
    if (pool == nullptr) pool = std::make_unique<Pool>();
    if (pool->count >= _memoryPoolCapacityEach) return SetAside(product);
    if (_memoryPoolCount > _memoryPoolCapacityTotal) TrimPools();
    pool->AddLast(&product);
    ++_memoryPoolCount;
}

void FactoryBase::TrimPools() {
    // Takes one product from each pool that has any, whatever its record. Pools of 3, 1 and 0
    // products shrink to 2, 0 and 0, and the total falls by 2.
    for (auto& [id, pool] : _memoryPool) {
        if (pool->last == nullptr) continue;
        Product& last = *pool->last->item;
        pool->RemoveLast(true);
        SetAside(last);
        --_memoryPoolCount;
    }
}

void FactoryBase::ClearProducts() {
    HOT_PATCH(FactoryBase, ClearProducts);
    // Starts from the head each time, because recycling one product may remove others from the
    // list or add new ones.
    while (R::LinkNode<Product*>* node = _productList.first) {
        Product& product = *node->item;
        try {
            product.Recycle();
        } catch (...) {
            if (_cbus->errored()) return;  // the game is ending anyway; don't mask the first error
            throw;
        }
        // Guarantees progress: a product whose recycling waits for the end of the step would
        // otherwise stay at the head and the loop would never end.
        UnregProduct(product);
    }
}

void FactoryBase::ClearMemoryPool() {
    HOT_PATCH(FactoryBase, ClearMemoryPool);
    for (auto& [id, pool] : _memoryPool) {
        for (Product* product : *pool) Destroy(*product);
    }
    _memoryPool.Clear();
    _memoryPoolCount = 0;
    // Drops only pointers; the products themselves belong to `_products` until
    // FreeDestroyedProducts.
    _spares.Clear();
}

void FactoryBase::Destroy(Product& product) {
    // Set this first: `Destroy` may change the scene, which destroys all products without this flag.
    product._isDestroyed = true;
    product.Destroy();
}

void FactoryBase::FreeDestroyedProducts() {
    _spares.Clear();  // `Clear` has done this already, except in factories that keep their products
    std::erase_if(_products, [](const std::unique_ptr<Product>& product) { return product->_isDestroyed; });

    // Worker threads use the records under the same lock.
    const std::lock_guard guard(_recordLock);
    std::unordered_set<const CABase*> used;
    // Collected after the destroyed products are gone, so only the remaining ones keep a replaced
    // record alive. A record that is still linked is kept as well.
    for (const auto& product : _products) used.insert(&product->ca());
    std::erase_if(_droppedRecords,
                  [&](const auto& record) { return !record->IsLinked() && !used.contains(record.get()); });
}

}  // namespace rail
