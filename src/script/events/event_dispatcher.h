#pragma once

#include <memory>

#include "base/containers/ordered_map.h"
#include "script/access/listener_chain.h"
#include "script/dynamic/air_object.h"
#include "script/events/event.h"

namespace rail::as3r {

// A source of events, for classes that can't derive from `EventDispatcher`.
class IEventDispatcher {
public:
    virtual void addEventListener(const String& type, const Shared<MethodClosure>& listener, bool useCapture = false,
                                  std::int32_t priority = 0, bool useWeakReference = false) = 0;
    virtual void dispatchEvent(Event& event) = 0;
    virtual bool hasEventListener(const String& type) const = 0;
    virtual void removeEventListener(const String& type, const MethodClosure& listener, bool useCapture = false) = 0;
    virtual bool willTrigger(const String& type) const = 0;

protected:
    ~IEventDispatcher() = default;
};

// The base of event sources. Listeners are held until removed and run in the order they were added; equal closures
// count as one. "enterFrame" listeners are called by `FlashCore`, with the object they were registered on.
class EventDispatcher : public AirObject, public IEventDispatcher {
public:
    EventDispatcher();
    ~EventDispatcher() override;

    // The parameters after the listener are ignored.
    void addEventListener(const String& type, const Shared<MethodClosure>& listener, bool useCapture = false,
                          std::int32_t priority = 0, bool useWeakReference = false) override;
    void removeEventListener(const String& type, const MethodClosure& listener, bool useCapture = false) override;
    virtual void removeEventListeners(const String& type);  // null or empty removes all types

    // An exception in a listener aborts the dispatch and propagates.
    void dispatchEvent(Event& event) override;
    void dispatchEvent(const String& type);

    // These always throw NotImplementedException.
    bool hasEventListener(const String& type) const override;
    bool willTrigger(const String& type) const override;

protected:
    bool HasListeners(const String& type) const { return _eventDic.Find(type) != nullptr; }

private:
    // Shared with a running dispatch, which may outlive the entry and the dispatcher.
    OrderedMap<String, std::shared_ptr<ListenerChain>> _eventDic;
};

}  // namespace rail::as3r
