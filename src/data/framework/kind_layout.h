#pragma once

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "data/framework/mod_vo.h"

namespace rail {

class Field;

// The mapping from a kind's columns to record fields, computed once per kind.
class KindLayout {
public:
    struct Column {
        const ModPropertyVO* property;
        const Field* field;             // null if the class has no such field
        std::int32_t end = -1;          // for lists and trees, the index of the closing column
        std::int32_t firstOfName = -1;  // the first column with the same name, usually itself
        Value defaultValue;
        std::vector<String> options;  // for enums, in order
        String numberName;            // the Lua key for the option's numeric value
        int entryCount = 0;           // for lists, the size of an item's Lua table
    };

    explicit KindLayout(const ModVO& mod);

    const std::vector<Column>& Columns() const { return _columns; }
    int EntryCount() const { return _entryCount; }  // the size of a record's Lua table
    // Returns the index of the top-level column with that name, or -1.
    std::int32_t Find(std::string_view name) const;
    // The same among the columns `first` to `end`, such as those of a list's items.
    std::int32_t Find(std::string_view name, std::int32_t first, std::int32_t end) const;
    // Returns the index after this column, skipping a list's item columns and its "end".
    std::int32_t NextAfter(std::int32_t number) const {
        return std::max(number, _columns[static_cast<std::size_t>(number)].end) + 1;
    }

private:
    Column& Add(const ModPropertyVO& property, const Class* described);
    int CountEntries(std::int32_t first, std::int32_t end) const;

    int _entryCount = 0;
    std::vector<Column> _columns;
    std::unordered_map<std::string_view, std::int32_t> _byName;
};

}  // namespace rail
