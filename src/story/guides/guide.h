#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "data/framework/product.h"

namespace rail {
class EventManager;
class GuideCA;
class LuaManager;
}  // namespace rail

namespace rail::story {

// One tutorial outside of battles. It waits for its trigger and its requirements, then hands its orders to Lua one at a
// time.
class Guide : public ProductOf<GuideCA> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;

    bool ExcuteTest();   // whether it may start now; a refusal for the loading screen alone sets `waitLoading`
    void ExcuteOrder();  // runs orders until one is pending or all are done
    bool TryStart();     // both of the above; returns whether it started
    void Update();       // polls the pending order

    // Triggers. Each starts the guide if it matches the record's.
    void OpenPanel(String name);
    void ProtocolCallback(const String& protocol);
    void TriggerOnMeetEvent(std::int32_t eventId);
    void CompleteQuest(const std::vector<std::int32_t>& questIds);
    void CloseLoading();

    void ReSendGuideNo();                                                // reports the number to the server
    void SendGuideNO(std::int32_t guideNO) { recordGuideNo = guideNO; }  // only stores it
    std::int32_t GetGuideNo() const { return recordGuideNo; }
    bool IsActiveInMainScene() const;  // true if it has no trigger, and so starts by itself

    std::int32_t recordGuideNo = -1;  // the number of its batch
    bool isRunning = false;           // from the first order on, also once finished
    bool isFinish = false;
    bool waitLoading = false;
    std::vector<String> triggerPanelNames;

private:
    bool MeetsRequirements() const;
    bool IsOrderFinish() const;
    std::size_t IndexOfOrder(std::int32_t orderId) const;  // the list's size if it isn't listed

    Ref<EventManager> _eventManager;
    Ref<LuaManager> _luaManager;
    float _timer = 0;             // seconds since the first order
    std::size_t _orderIndex = 0;  // of the next order
};

}  // namespace rail::story
