#pragma once

#include <vector>

#include "data/framework/factory_base.h"

namespace rail::story {

// Offers table editors the animations of a command's character.
class PlotFactory final : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;

    static std::vector<String> EnumCallBack(XmlElement row);  // the animation names of the view "unitViewID"
};

}  // namespace rail::story
