#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/format.h"
#include "data/files/xml.h"

namespace rail {

class FactoryBase;
class ModVO;

namespace battle {

// Writes rows into the tables of the factories on the bus, one line each, before or during a battle:
//
//     const int burn = Row("BuffDamage", "type=Fire source=Atk skillRateFactorSN=1.5");
//     const int hit = Row("FrameEventAttack", "buffId={0}", burn);
//     const int swing = Row("UnitState", "totalFrame=30 frameEventList=[{0} triggerFrame=10; {0} triggerFrame=20]",
//     hit);
//
// - The kind is its product class, its record class or its name in the table.
// - Columns are `name=value`, with `Format` placeholders. A later value replaces an earlier one, a text with blanks
//   stands in 'quotes', and an unknown name throws. Columns left out have the table's defaults.
// - SafeNumber columns take natural units: 1.5 is stored as 15000.
// - A list is `[item; item]`. A value without a name goes to the item's first reference column, else to its first one.
// - The nodes of a tree are listed depth first, and the item `end` closes the last open one.
class BattleTables {
public:
    // Empties every table but the game's configuration, whose two battle records start from their defaults.
    void Reset();

    template <class... A>
    std::int32_t Row(std::string_view kind, std::string_view columns = "", const A&... arguments) {
        return AddRow(kind, Format(columns, arguments...));
    }
    // Changes columns of a row, also when its record is already in use.
    template <class... A>
    void Set(std::int32_t id, std::string_view columns, const A&... arguments) {
        SetColumns(id, Format(columns, arguments...));
    }
    // The same for the battle configuration.
    template <class... A>
    void Config(std::string_view columns, const A&... arguments) {
        Set(battleConfigId, columns, arguments...);
    }
    static std::string List(const std::vector<std::int32_t>& ids);  // "[1; 2; 3]"

    static constexpr std::int32_t battleConfigId = 99900008;
    static constexpr std::int32_t damageConfigId = 99900024;

private:
    struct Written {
        FactoryBase* factory;
        const ModVO* kind;
        std::string columns;
    };

    std::int32_t AddRow(std::string_view kind, const std::string& columns);
    void SetColumns(std::int32_t id, const std::string& columns);
    static Written FindKind(std::string_view kind);

    std::map<std::int32_t, Written> _rows;
    std::deque<XmlDocument> _documents;  // the factories read their rows from these
};

}  // namespace battle

}  // namespace rail
