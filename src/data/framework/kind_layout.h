#pragma once

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "data/framework/mod_vo.h"

namespace rail {

class Field;

// Where the values of a kind's columns go, found out once for all its records.
class KindLayout {
public:
    struct Column {
        const ModPropertyVO* property;
        const Field* field;             // null when the class has none of that name
        std::int32_t end = -1;          // of lists and trees: the number of the column that closes them
        std::int32_t firstOfName = -1;  // its own number, unless an earlier column has the same name
        Value defaultValue;
        std::vector<String> options;  // of enumerations, in order
        String numberName;            // what scripts call the number of the option
        int entryCount = 0;           // of lists: how many entries their items have for scripts
    };

    explicit KindLayout(const ModVO& mod);

    const std::vector<Column>& Columns() const { return _columns; }
    int EntryCount() const { return _entryCount; }  // of a record for scripts
    // The number of the record's own column of that name, or -1; columns of items don't count.
    std::int32_t Find(std::string_view name) const;
    // What stands behind the column: for a list, its "end".
    std::int32_t Behind(std::int32_t number) const {
        return std::max(number, _columns[static_cast<std::size_t>(number)].end) + 1;
    }

private:
    Column& Add(const ModPropertyVO& property, const Class* described);
    int CountEntries(std::int32_t first, std::int32_t end) const;

    int _entryCount = 0;
    std::vector<Column> _columns;  // as many as the kind has
    std::unordered_map<std::string_view, std::int32_t> _byName;
};

}  // namespace rail
