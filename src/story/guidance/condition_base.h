#pragma once

#include <optional>

#include "base/object/ref.h"
#include "core/events/event_manager.h"
#include "data/framework/product.h"

namespace rail::story {

class Guildance;

// What a guidance waits for. A kind listens to one event of the battle and reports when it is satisfied; the guidance
// then checks its other conditions. Conditions can only be produced in a battle.
class ConditionBase : public Product {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;

    // Called when another condition has reported, and when the guidance is created. By default a condition holds only
    // at the moment of its own report, so a guidance with two of those never starts.
    virtual void CheckCondition();
    void CheckAllConditions(const ConditionBase* condition) const;
    void SetGuildance(Guildance* guild);

    bool GetState() const { return _bReached; }

protected:
    // Until the condition is recycled.
    template <class... A, class Kind>
    void Listen(EventOf<A...> event, void (Kind::*handler)(A...)) {
        _subscription.emplace(Subscription{event.id, EventListener(static_cast<Kind&>(*this), handler)});
        _eventManager->AddListener(event.id, _subscription->listener);
    }
    void SetReached(bool isReached);  // reports if true

private:
    struct Subscription {
        Enum_Event event;
        EventListener listener;
    };

    Ref<EventManager> _eventManager;
    Ref<Guildance> _guildance;
    std::optional<Subscription> _subscription;
    bool _bReached = false;
};

}  // namespace rail::story
