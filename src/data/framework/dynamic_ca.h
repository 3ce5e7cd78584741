#pragma once

#include "base/containers/ordered_map.h"
#include "data/framework/ca_base.h"

namespace rail {

// The record of a kind that scripts added: its values have names instead of fields.
class DynamicCA final : public CABase {
public:
    static const RecordClass recordClass;

    OrderedMap<String, Value> data;

    void SetValue(std::string_view fieldName, const Value& value) override;  // the last value stays
    Value GetValue(std::string_view fieldName) const override;
};

}  // namespace rail
