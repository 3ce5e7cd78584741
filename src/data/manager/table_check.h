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

// Finds mistakes in tables that the game doesn't report when it loads them, because it uses a default or a null
// reference instead. Needs all tables at once, since they refer to each other; an update may lack some.
class TableCheck {
public:
    struct Table : XmlSource {
        const FactoryBase* factory = nullptr;

        // An unreadable one has no rows, and nobody can say whether references to it are right.
        bool IsReadable() const { return static_cast<bool>(content.Root()); }
        XmlElement FirstRow() const;
    };
    // Faults stop the build. An unknown column gives only a warning, because the format allows extra ones.
    struct Report {
        std::vector<std::string> faults, warnings;

        void Add(Report other);
    };

    // The assets' paths below their folder, without extension. The keys are the same in lower case, because tables may
    // use any case. If this is empty, references to assets aren't checked.
    using AssetPaths = std::map<std::string, std::string>;
    TableCheck(std::span<const Table> tables, AssetPaths assets);

    Report Run();
    // Describes what the column should hold instead of `text`, or returns an empty string if `text` is valid. `Run`
    // must have collected the rows that references may lead to.
    std::string ExpectedIn(const KindLayout::Column& column, std::string_view text) const;
    std::string_view KindOf(std::string_view id) const;  // of a row; empty if there is none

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
