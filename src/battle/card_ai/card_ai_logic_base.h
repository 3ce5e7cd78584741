#pragma once

#include "data/framework/product.h"

namespace rail {
class CardAILogicBaseCA;
}

namespace rail::battle {

// A step that a logic script can take for the card AI: collect units, narrow them down, choose one. Nodes hand
// their results on through the control manager's `rtUnitList` and the blackboard of its `currentCore`.
// The kinds are in card_ai_logic_nodes.cpp.
class CardAILogicBase : public ProductOf<CardAILogicBaseCA> {
public:
    // With `onError`, an exception goes there and its message is returned.
    Value OnApply(const Value& context, const Value& args, const OnEnd& onEnd, const OnCancel& onCancel,
                  const OnError& onError) override;
    virtual Value Execute() { return {}; }
};

}  // namespace rail::battle
