#pragma once

#include "battle/view/effect_base.h"
#include "records/enum_cards.h"

namespace rail::battle {

// The banner that announces a played card.
class CutIn : public EffectBase {
public:
    virtual void SetSkillName(const String& /*name*/) {}
    virtual void SetBGType(Enum_Cards::Color /*color*/) {}
    virtual void SetHeadView(const String& /*path*/) {}
    virtual void SetSlot(std::int32_t /*y*/, bool /*isTween*/) {}  // among the banners that show together
};

}  // namespace rail::battle
