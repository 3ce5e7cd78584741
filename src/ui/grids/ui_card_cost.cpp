/*
 * Draws a cost as one sprite tag per decimal digit, and remembers the number last drawn to skip
 * needless redraws.
 */
#include "ui/grids/ui_card_cost.h"

#include <algorithm>
#include <string>

#include "base/error/exception.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/ui/text/label.h"

namespace rail::ui {

void UICardCost::SetNum(std::int32_t num, bool isForce) {
    HOT_PATCH(UICardCost, SetNum, num, isForce);
    if (num == _currentNum && !isForce) return;
    if (Tmp() == nullptr) throw NullReferenceException(Owner().name.Str() + " has no rich label to show a cost in");
    SetNum(*Tmp(), num);
    // Stored only after drawing, so a call that throws is not taken for a drawn number. The other
    // overload leaves it alone.
    _currentNum = num;
}

void UICardCost::SetNum(engine::RichLabel& text, std::int32_t num) {
    HOT_PATCH(UICardCost, SetNum, text, num);
    std::string tags;
    // 1234 shows sprites 2, 3 and 4; 1005 shows only 5; a negative cost shows 0.
    for (const char digit : std::to_string(std::max(num, 0) % 1000)) tags.append("<sprite=").append({digit, '>'});
    text.SetText(tags);
}

engine::RichLabel* UICardCost::Tmp() const { return GetComponent<engine::RichLabel>(); }

}  // namespace rail::ui
