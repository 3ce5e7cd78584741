#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"
#include "base/value/value.h"
#include "data/framework/ca_base.h"
#include "data/framework/mod_vo.h"

namespace rail {

class FactoryLanguagePack;
struct TableRows;

// A table of records. It knows the kinds that they come in and the columns of each kind, which are
// described in records/ and which scripts may add to.
class FactoryBase : public Object {
public:
    // Without rows the factory starts with no kinds, as those that scripts make do.
    explicit FactoryBase(const TableRows* rows = nullptr);
    void SetUp();

    String alias;             // the name on the component bus
    String nameCN = "默认";  // for messages
    bool isUseProductList = true;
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
    String GetPropertyKeyByDes(const String& desOrKey, std::string_view mod) const;

    // Records
    std::unique_ptr<CABase> Deserialize(XmlElement item, const ModVO& mod);

private:
    using Kinds = std::vector<ModVO*>;

    ModPropertyVO* Register(const Kinds* kinds, const String& name, PropertyType type, const String& des,
                            PropertyArguments&& arguments);

    const TableRows* _rows;
    std::deque<ModPropertyVO> _properties;
    std::deque<ModVO> _mods;
    OrderedMap<String, ModVO*> _modDic;
    std::vector<String> _modNames;

    // While a list's columns are being registered: the list, and the kinds that it is for.
    ModPropertyVO* _openList = nullptr;
    std::optional<Kinds> _openKinds;

    std::shared_ptr<const FactoryLanguagePack> _languagPack;
};

}  // namespace rail
