#pragma once

#include "data/framework/factory_base.h"

// The factories of characters and of their growth, which only add rules for the table editor.
namespace rail::battle {

class UnitFactory : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;

    static void OnCostRestoreEdit(XmlElement row);  // derives the restoration per frame from that per second
};

class GrowthFactory : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;

    void CountProperty(XmlElement row);  // shows in three captions what the row gains over 99 levels
};

}  // namespace rail::battle
