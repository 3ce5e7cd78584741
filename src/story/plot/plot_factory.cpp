/*
 * Offers animation names for the properties "prepareAniName" and "aniName", which `EnumCallBack`
 * takes from the view in the row's "unitViewID".
 */
#include "story/plot/plot_factory.h"

#include "battle/view/editor/edited_factories.h"

namespace rail::story {

void PlotFactory::RegProperties() {
    FactoryBase::RegProperties();
    for (const char* key : {"prepareAniName", "aniName"}) battle::OfferAnimations(*this, EnumCallBack, key);
}

std::vector<String> PlotFactory::EnumCallBack(XmlElement row) { return battle::AnimationsOfView(row, "unitViewID"); }

}  // namespace rail::story
