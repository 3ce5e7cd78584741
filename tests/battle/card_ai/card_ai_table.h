/*
 * Gives a test fixture a card AI on top of CardTable: the constructor installs a core, and a test
 * that needs other columns calls Install again before it goes on with core().
 */
#pragma once

#include <gtest/gtest.h>

#include "battle/card_ai/card_ai_actions.h"
#include "battle/card_ai/card_ai_core.h"
#include "tests/battle/card_table.h"

namespace rail::battle {

// A card table with a card AI that thinks whenever the test says so.
class CardAITable : public testing::Test, public CardTable {
protected:
    using enum Enum_Cards::CardPositionType;

    CardAITable() {
        Config("defaultUseCardActionId={0}", useCard);
        Install();
    }

    void Install(const std::string& columns = "") {
        team().InitCardAICore(Row("CardAICore", "thinkInterval=1 firstThinkDelay=0 {0}", columns), false);
        // Both pointers must follow each new core.
        control().playerCardAICore = control().currentCore = &core();
    }
    static CardAICore& core() { return *team().cardAICore(); }
    static void Think() { core().Update(); }
    std::int32_t Condition(const std::string& kind, const std::string& columns = "") {
        return Row("CardAICondition" + kind, "{0}", columns);
    }

    // Initialised before the constructor's body runs, which already puts it into the config.
    const std::int32_t useCard = Row("CardAIActionUseCard");
};

}  // namespace rail::battle
