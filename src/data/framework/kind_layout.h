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
        const Field* field;     // null when the class has none of that name
        std::int32_t end = -1;  // of lists and trees: the number of the column that closes them
        Value defaultValue;
    };

    explicit KindLayout(const ModVO& mod);

    const std::vector<Column>& Columns() const { return _columns; }
    // The number of the record's own column of that name, or -1; columns of items don't count.
    std::int32_t Find(std::string_view name) const;
    // What stands behind the column: for a list, its "end".
    std::int32_t Behind(std::int32_t number) const {
        return std::max(number, _columns[static_cast<std::size_t>(number)].end) + 1;
    }

private:
    std::vector<Column> _columns;  // as many as the kind has
    std::unordered_map<std::string_view, std::int32_t> _byName;
};

}  // namespace rail
