#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"
#include "base/value/value.h"
#include "data/framework/bus_link.h"
#include "data/framework/ca_base.h"
#include "data/framework/linked_list.h"
#include "data/framework/manager_base.h"
#include "data/framework/mod_vo.h"
#include "data/framework/product.h"
#include "data/manager/factory_data.h"

namespace rail {

class FactoryLanguagePack;
struct TableRows;

// A table of records, and the factory for their products. Its kinds and their columns are defined in records/; scripts
// may add more.
class FactoryBase : public Object {
public:
    // With null `rows` the factory starts with no kinds, as script-defined factories do.
    explicit FactoryBase(const TableRows* rows = nullptr);
    ~FactoryBase() override;
    void SetUp();

    virtual void Init();
    virtual void InitParams();  // called at each scene start; enables production
    virtual void Clear();       // recycles and destroys all products; keeps the records
    virtual void Destroy();

    String alias;            // its name on the bus
    String nameCN = "默认";  // for messages
    Enum_System::OperationType changeSceneOperation = Enum_System::OperationType::None;
    bool isUseProductList = true;  // whether live products are tracked so that they can be recycled
    bool exportTableForZelt = true;

    const String& Name() const { return alias; }

    // Kinds
    virtual void RegMods();  // registers the generated kinds; called once at creation
    void RegMod(const String& name, const String& productName, const RecordClass& caType);
    void RegModOutside(const String& modName);  // for scripts; such a kind has records but no products
    void RegModsOutside(std::span<const String> modNames);
    ModVO* GetMod(std::string_view name) const;  // null if unknown
    std::span<const String> ModNames() const { return _modNames; }

    // Columns
    virtual void RegProperties();  // registers the common columns, then the generated ones
    void InitRegProperty();        // the above, plus a separator before script-defined columns
    // `modNames` is separated by ',' or '，'. Empty means all kinds.
    ModPropertyVO* RegProperty(const String& modNames, const String& name, PropertyType type, const String& des,
                               PropertyArguments arguments = {});
    // For scripts: `type` names a column type, and an Enum's options are separated by '#'.
    ModPropertyVO* RegPropertyOutside(const String& modNames, const String& name, std::string_view type,
                                      const String& des, PropertyArguments arguments = {});
    void RegPropertyToMod(std::string_view modName, ModPropertyVO& pro) {  // shares another kind's column
        _modDic.Get(modName)->propertyList.push_back(&pro);
    }
    String GetPropertyKeyByDes(const String& desOrKey, std::string_view mod) const;

    // Records (factory_records.cpp). Each is read on first use and cached. An unreadable row or an unknown id throws.
    virtual CABase* GetCA(std::int32_t id, bool isRefresh = false);        // null for a row of an unknown kind
    virtual CABase* GetCA(std::string_view idCN, bool isRefresh = false);  // null for an unknown name
    template <class T>
    T& GetCA(std::int32_t id) {  // throws for a record of another class
        CABase& record = GetTypedCA(id);
        T* typed = dynamic_cast<T*>(&record);
        if (typed == nullptr) [[unlikely]]
            record.ThrowNotA(typeid(T));
        return *typed;
    }
    template <class T>
    T& GetCA(std::string_view idCN) {
        return GetCA<T>(GetFactoryData()->idCN2IdDic().Get(idCN));
    }
    virtual void LoadData();
    void SetData(Shared<FactoryData> data);
    const Shared<FactoryData>& GetFactoryData();
    bool hasData() const { return _factoryData != nullptr; }
    void PrepareAllCA();
    std::vector<CABase*> GetAllCA() const;  // only those read so far
    void ClearCADicCache();
    virtual std::unique_ptr<CABase> CloneCA(const CABase& from, bool deepCopy);  // the copy isn't added to the table
    CABase* ReplaceCA(std::int32_t id, XmlElement item);
    std::unique_ptr<CABase> Deserialize(XmlElement item, const ModVO& mod);
    std::unique_ptr<CABase> Deserialize(const Collection& dataDic, const ModVO& mod);  // see property_map_reader.h

    // Products (factory_production.cpp). Pooled products are reused before new ones are created.
    virtual Product* Produce(std::int32_t id);
    virtual Product* Produce(std::string_view idCN);  // null for an unknown name
    template <class T>
    T* Produce(std::int32_t id) {  // null for a product of another class
        return dynamic_cast<T*>(Produce(id));
    }
    virtual Product* CreateClass(std::int32_t id);
    // A new product that is never pooled, so `record` may be a changed copy. The record must last until the scene ends.
    Product& ProduceOnce(CABase& record);
    // A product of the record's kind that is not set up yet. Throws if the kind's product class is missing or reads
    // another record class.
    static std::unique_ptr<Product> MakeProduct(const CABase& record);
    virtual Product* Reuse(std::int32_t id);  // null if none is pooled
    virtual void Recycle(Product& product);
    void RegProduct(Product* product);
    void UnregProduct(Product& product);
    void ClearProducts();
    virtual void ClearMemoryPool();
    void FreeDestroyedProducts();  // and replaced records; call once nothing from the old scene is running
    std::size_t ProductCount() const { return _products.size(); }  // all that are still allocated
    std::size_t RecordCount() const { return _caDic.Size() + _droppedRecords.size(); }
    const R::LinkHead<Product*>& productList() const { return _productList; }

protected:
    std::int32_t _memoryPoolCapacityEach = 0;   // pool limit per record
    std::int32_t _memoryPoolCapacityTotal = 0;  // 0 or less disables pooling
    BusLink _cbus;

private:
    using Kinds = std::vector<ModVO*>;

    ModPropertyVO* Register(const Kinds* kinds, const String& name, PropertyType type, const String& des,
                            PropertyArguments&& arguments);

    using Pool = R::LinkHead<Product*>;

    CABase& GetTypedCA(std::int32_t id);
    CABase* CreateCA(std::int32_t id);
    CABase* Keep(std::int32_t id, std::unique_ptr<CABase> record);  // replaces any cached record
    // Returns null if the row's kind is unknown.
    std::unique_ptr<CABase> ReadRow(const FactoryData::Row& row, String& kind);
    std::unique_ptr<CABase> ReadDebugSubstitute(const CABase& record);

    Product* Activate(std::int32_t id);
    Product* TakeSpare(const CABase& record);
    void SetAside(Product& product);
    void Destroy(Product& product);
    void TrimPools();

    // Every product, including destroyed ones: the scene may still read those until it ends.
    std::vector<std::unique_ptr<Product>> _products;
    R::LinkHead<Product*> _productList;                           // live products, newest first
    OrderedMap<std::int32_t, std::unique_ptr<Pool>> _memoryPool;  // by record id
    std::int32_t _memoryPoolCount = 0;
    // By record id, the destroyed products whose memory serves new ones: parts, and those that found their pool full.
    // It can't be freed until the scene ends.
    OrderedMap<std::int32_t, std::vector<Product*>> _spares;
    bool _isClear = false;

    const TableRows* _rows;
    std::deque<ModPropertyVO> _properties;
    std::deque<ModVO> _mods;
    OrderedMap<String, ModVO*> _modDic;
    std::vector<String> _modNames;

    // The list whose item columns are being registered, and the kinds it belongs to.
    ModPropertyVO* _openList = nullptr;
    std::optional<Kinds> _openKinds;

    std::shared_ptr<const FactoryLanguagePack> _languagePack;

    Shared<FactoryData> _factoryData;
    String _dataType;  // the setting `factoryDataType` when the data was set; worker threads can't read it
    mutable std::recursive_mutex _recordLock;  // worker threads export records to Lua tables
    OrderedMap<std::int32_t, std::unique_ptr<CABase>> _caDic;
    std::vector<std::unique_ptr<CABase>> _droppedRecords;  // kept because the scene may still refer to them
};

}  // namespace rail
