#pragma once

#include <memory>
#include <string>

#include "base/registry/class_registry.h"
#include "data/files/xml.h"
#include "data/framework/ca_base.h"
#include "data/framework/describe_records.h"
#include "data/framework/factory_base.h"
#include "records/tables.h"

namespace rail {

// A factory with only its generated schema.
class Table : public FactoryBase {
public:
    explicit Table(const TableRows& rows) : FactoryBase(&rows) {
        SetUp();
        InitRegProperty();
    }

    // Reads a record of `kind` from these XML elements.
    template <class T>
    std::unique_ptr<T> Read(std::string_view kind, const std::string& columns) {
        _row = XmlDocument("<item id=\"1\" idCN=\"one\">" + columns + "</item>", "test");
        return std::unique_ptr<T>(dynamic_cast<T*>(Deserialize(_row.Root(), *GetMod(kind)).release()));
    }

private:
    XmlDocument _row;
};

}  // namespace rail
