#pragma once

#include <cstdint>

#include "ui/components/ui_base.h"

namespace rail::engine {
class RichLabel;
}

namespace rail::ui {

// Shows the last three digits of a cost as pictures: sprites 0 to 9 of the rich label on its object.
class UICardCost final : public UIBase {
public:
    void SetNum(std::int32_t num, bool isForce);  // redraws only a changed number, unless forced
    void SetNum(engine::RichLabel& text, std::int32_t num);

    engine::RichLabel* Tmp() const;

private:
    std::int32_t _currentNum = -1;
};

}  // namespace rail::ui
