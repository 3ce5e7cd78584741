#pragma once

#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"
#include "engine/testing/headless_app.h"
#include "records/tables.h"

namespace rail {

// The bus with a data manager, and tables given as text.
class SampleTables {
public:
    SampleTables() { CBus::Instance().RegManager(Make<DataManager>()); }
    ~SampleTables() { CBus::Instance().Destroy(); }

    template <class Factory = FactoryBase>
    static FactoryBase& Register(const char* name, const TableRows& rows, const std::string& xml) {
        CBus::Instance().RegFactory(name, Make<Factory>(&rows));
        FactoryBase& factory = *CBus::Instance().GetFactory(name);
        factory.RegProperties();
        factory.SetData(FactoryData::FromXml("<root>" + xml + "</root>", name));
        return factory;
    }

private:
    engine::HeadlessApp _app;
};

}  // namespace rail
