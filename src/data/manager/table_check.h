#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/files/xml.h"
#include "data/framework/kind_layout.h"

namespace rail {

class FactoryBase;

// Finds the mistakes of designers that the game forgives when it loads tables: a default applies, or a reference leads
// nowhere. All tables are needed, since they refer to each other.
class TableCheck {
public:
    struct Table {
        std::string file;  // for messages
        const FactoryBase* factory;
        XmlDocument content;
        std::string text;

        XmlElement FirstRow() const;
        std::string Place(XmlElement element) const;  // its file, line and name
    };
    // Faults stop the build. A column that no kind knows is only warned of: the format lets a table carry more.
    struct Report {
        std::vector<std::string> faults, warnings;
    };

    // The assets' paths below their folder, without extension, by the same in lower case: tables may write them in any
    // case. Without any, references to assets go unchecked.
    using AssetPaths = std::map<std::string, std::string>;
    TableCheck(std::span<const Table> tables, AssetPaths assets);

    Report Run();
    // What a column should hold in place of `text`; empty if it may hold that. Knows the rows' ids once `Run` is over.
    std::string ExpectedIn(const KindLayout::Column& column, std::string_view text) const;

private:
    struct Row {
        const Table* table;
        std::string kind;
        int line;
    };
    class RowCheck;

    void Collect(const Table& table);
    std::string ExpectedReference(const ModPropertyVO& property, std::int32_t id) const;
    std::string ExpectedAsset(std::string_view path) const;

    const std::span<const Table> _tables;
    const AssetPaths _assets;
    std::map<std::int32_t, Row> _rows;  // by id
    Report _report;
};

}  // namespace rail
