#pragma once

#include <cstdint>

#include "base/text/string.h"
#include "records/enum_cards.h"

namespace rail::battle {

// Implemented by the effects that announce a played card.
class CutIn {
public:
    virtual void SetSkillName(const String& skillName) = 0;
    virtual void SetBGType(Enum_Cards::Color cardColor) = 0;
    virtual void SetHeadView(const String& path) = 0;
    virtual void SetSlot(std::int32_t y, bool isTween) = 0;  // its height in the strip of banners

protected:
    ~CutIn() = default;
};

}  // namespace rail::battle
