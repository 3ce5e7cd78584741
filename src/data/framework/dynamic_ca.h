#pragma once

#include "base/containers/ordered_map.h"
#include "data/framework/ca_base.h"

namespace rail {

// A record of a kind added by scripts. Its values are stored by name rather than in fields.
class DynamicCA final : public CABase {
public:
    static const RecordClass recordClass;

    OrderedMap<String, Value> data;

    void SetValue(std::string_view fieldName, const Value& value) override;  // the last value wins
    Value GetValue(std::string_view fieldName) const override;
};

}  // namespace rail
