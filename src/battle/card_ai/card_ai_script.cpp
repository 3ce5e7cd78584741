#include "battle/card_ai/card_ai_script.h"

#include "base/text/format.h"

namespace rail::battle {

Value CardAIScript::Run(std::int32_t logicId) {
    throw NotSupportedException(Format("logic {0}: the card AI can't run logic scripts yet", logicId));
}

void CardAIScript::Recycle() {
    if (Product* logic = _logic.Get()) logic->Recycle();
}

}  // namespace rail::battle
