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

// A table of records. It knows the kinds that they come in and the columns of each kind, which are
// described in records/ and which scripts may add to.
class FactoryBase : public Object {
public:
    // Without rows the factory starts with no kinds, as those that scripts make do.
    explicit FactoryBase(const TableRows* rows = nullptr);
    ~FactoryBase() override;
    void SetUp();

    virtual void Init();
    virtual void InitParams();  // each time a scene starts: open for production
    virtual void Clear();       // takes all products back and destroys them; records stay
    virtual void Destroy();

    String alias;            // the name on the component bus
    String nameCN = "默认";  // for messages
    Enum_System::OperationType changeSceneOperation = Enum_System::OperationType::None;
    bool isUseProductList = true;  // whether products that are handed out are tracked and taken back
    bool exportTableForZelt = true;

    const String& Name() const { return alias; }

    // Kinds
    virtual void RegMods();  // those that are described; once, when the factory is made
    void RegMod(const String& name, const String& productName, const RecordClass& caType);
    void RegModOutside(const String& modName);  // by scripts: its records can be read but make no products
    void RegModsOutside(std::span<const String> modNames);
    ModVO* GetMod(std::string_view name) const;  // null when there is none
    std::span<const String> ModNames() const { return _modNames; }

    // Columns
    virtual void RegProperties();  // those that every record has, then those that are described
    void InitRegProperty();        // the above, and the line below which scripts add theirs
    // For the kinds that are named, with ',' or '，' between; for all kinds when none is.
    ModPropertyVO* RegProperty(const String& modNames, const String& name, PropertyType type, const String& des,
                               PropertyArguments arguments = {});
    // By scripts: `type` is the name of a column type, and the options of an Enum are joined by '#'.
    ModPropertyVO* RegPropertyOutside(const String& modNames, const String& name, std::string_view type,
                                      const String& des, PropertyArguments arguments = {});
    void RegPropertyToMod(std::string_view modName, ModPropertyVO& pro) {  // one kind takes over another's column
        _modDic.Get(modName)->propertyList.push_back(&pro);
    }
    String GetPropertyKeyByDes(const String& desOrKey, std::string_view mod) const;

    // Records, see factory_records.cpp. One is made when it is first asked for, and then stays. A row that
    // can't be read throws, and so does an id that the table doesn't have.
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
    std::vector<CABase*> GetAllCA() const;  // made so far
    void ClearCADicCache();
    virtual std::unique_ptr<CABase> CloneCA(const CABase& from, bool deepCopy);  // not one of the table's
    CABase* ReplaceCA(std::int32_t id, XmlElement item);
    std::unique_ptr<CABase> Deserialize(XmlElement item, const ModVO& mod);
    std::unique_ptr<CABase> Deserialize(const Collection& dataDic, const ModVO& mod);  // see property_map_reader.h

    // Products, see production.cpp. A pooled one serves again before a new one is made.
    virtual Product* Produce(std::int32_t id);
    virtual Product* Produce(std::string_view idCN);  // null for an unknown name
    template <class T>
    T* Produce(std::int32_t id) {  // null for a product of another class
        return dynamic_cast<T*>(Produce(id));
    }
    virtual Product* CreateClass(std::int32_t id);
    // A product of the record's kind that is not set up yet. Throws if the kind's product class is missing or reads
    // another record class.
    static std::unique_ptr<Product> MakeProduct(const CABase& record);
    virtual Product* Reuse(std::int32_t id);  // null when none is pooled
    virtual void Recycle(Product& product);
    void RegProduct(Product* product);
    void UnregProduct(Product& product);
    void ClearProducts();
    virtual void ClearMemoryPool();
    void FreeDestroyedProducts();                                  // once nothing of the old scene runs any more
    std::size_t ProductCount() const { return _products.size(); }  // in memory
    const R::LinkHead<Product*>& productList() const { return _productList; }

protected:
    std::int32_t _memoryPoolCapacityEach = 0;   // pooled for one record at most
    std::int32_t _memoryPoolCapacityTotal = 0;  // 0 or less: nothing is pooled
    BusLink _cbus;

private:
    using Kinds = std::vector<ModVO*>;

    ModPropertyVO* Register(const Kinds* kinds, const String& name, PropertyType type, const String& des,
                            PropertyArguments&& arguments);

    using Pool = R::LinkHead<Product*>;

    CABase& GetTypedCA(std::int32_t id);
    CABase* CreateCA(std::int32_t id);
    CABase* Keep(std::int32_t id, std::unique_ptr<CABase> record);  // in place of the one that is there
    // None when the factory doesn't know the kind that the row names.
    std::unique_ptr<CABase> ReadRow(const FactoryData::Row& row, String& kind);
    std::unique_ptr<CABase> ReadDebugSubstitute(const CABase& record);

    Product* HandOut(std::int32_t id);
    void Destroy(Product& product);
    void TrimPools();

    // All that it made, destroyed ones included: the scene may still read them until it has ended.
    std::vector<std::unique_ptr<Product>> _products;
    R::LinkHead<Product*> _productList;                           // handed out, newest first
    OrderedMap<std::int32_t, std::unique_ptr<Pool>> _memoryPool;  // by record
    std::int32_t _memoryPoolCount = 0;
    bool _isClear = false;

    const TableRows* _rows;
    std::deque<ModPropertyVO> _properties;
    std::deque<ModVO> _mods;
    OrderedMap<String, ModVO*> _modDic;
    std::vector<String> _modNames;

    // While a list's columns are being registered: the list, and the kinds that it is for.
    ModPropertyVO* _openList = nullptr;
    std::optional<Kinds> _openKinds;

    std::shared_ptr<const FactoryLanguagePack> _languagPack;

    Shared<FactoryData> _factoryData;
    mutable std::recursive_mutex _recordLock;  // scripts' tables are made on other threads, record by record
    OrderedMap<std::int32_t, std::unique_ptr<CABase>> _caDic;
    std::vector<std::unique_ptr<CABase>> _droppedRecords;  // that products may still refer to
};

}  // namespace rail
