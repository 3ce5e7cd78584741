#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "base/value/callable.h"
#include "data/framework/manager_base.h"
#include "engine/lua/call.h"
#include "records/enum_event.h"

namespace rail::battle {

class CardSystem;

// Lets the scripts' test-level screen measure a battle: forwards damage and spent cost to the functions of
// `UITestLevelDataController`, and resets the leader card's conditions.
class BattleTestManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "BattleTestManager";
    using Listener = Shared<Callable>;

    void Clear() override;  // removes the listeners that are left
    void InitLuaDelegate();

    // Each call adds a listener and returns it. Throws before `InitLuaDelegate` has found the function.
    Listener StartRecordDamage();
    Listener StartRecordCardDamageOver();
    Listener StartRecordCostUse();
    void RemoveEventListener(Enum_Event e, const Listener& action);  // ignores any other event or listener

    void ClearLeaderCardCondition();
    void SetLeaderCardCondition();
    void LeaderCardConditionFinishCheck();

private:
    struct Recording {
        Enum_Event event;
        Listener listener;
    };

    template <class... A>
    Listener StartRecord(Enum_Event event, const engine::LuaCall<void(A...)>& function);
    static CardSystem& PlayerCards();

    engine::LuaCallList _calls;
    engine::LuaCall<void(std::int32_t finalDmg, std::int32_t cardId, String uniqueId)> _recordDamage{
        _calls, "UITestLevelDataController.RecordDamage"};
    engine::LuaCall<void(String uniqueId)> _recordCardDamageOver{_calls,
                                                                 "UITestLevelDataController.RecordCardDamageOver"};
    engine::LuaCall<void(std::int32_t usedCost)> _recordCostUse{_calls, "UITestLevelDataController.RecordCostUse"};
    std::vector<Recording> _recordings;
};

}  // namespace rail::battle
