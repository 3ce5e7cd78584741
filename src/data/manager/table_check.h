#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/files/xml.h"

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
    };
    // Faults stop the build. A column that no kind knows is only warned of: the format lets a table carry more.
    struct Report {
        std::vector<std::string> faults, warnings;
    };

    // `hasAsset` tells whether a path below the asset folder, without extension, exists.
    TableCheck(std::span<const Table> tables, std::function<bool(std::string_view path)> hasAsset);

    Report Run();

private:
    struct Row {
        const Table* table;
        std::string kind;
        int line;
    };
    class RowCheck;

    void Collect(const Table& table);
    std::string Place(const Table& table, XmlElement element) const;

    const std::span<const Table> _tables;
    const std::function<bool(std::string_view path)> _hasAsset;
    std::map<std::int32_t, Row> _rows;  // by id
    Report _report;
};

}  // namespace rail
