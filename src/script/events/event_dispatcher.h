#pragma once

#include <memory>

#include "base/containers/ordered_map.h"
#include "script/access/listener_chain.h"
#include "script/dynamic/air_object.h"
#include "script/events/event.h"

namespace rail::as3r {

// The base of event sources. Listeners are held until removed and run in the order they were added; equal closures
// count as one. "enterFrame" listeners are called by `FlashCore`, with the object they were registered on.
class EventDispatcher : public AirObject {
public:
    EventDispatcher();
    ~EventDispatcher() override;

    // The parameters after the listener are ignored.
    virtual void addEventListener(const String& type, const Shared<MethodClosure>& listener, bool useCapture = false,
                                  std::int32_t priority = 0, bool useWeakReference = false);
    virtual void removeEventListener(const String& type, const MethodClosure& listener, bool useCapture = false);
    virtual void removeEventListeners(const String& type);  // null or empty removes all types

    // An exception in a listener aborts the dispatch and propagates.
    void dispatchEvent(Event& event);
    void dispatchEvent(const String& type);

    // These always throw NotImplementedException.
    virtual bool hasEventListener(const String& type) const;
    virtual bool willTrigger(const String& type) const;

protected:
    bool HasListeners(const String& type) const { return _eventDic.Find(type) != nullptr; }

private:
    // Shared with a running dispatch, which may outlive the entry and the dispatcher.
    OrderedMap<String, std::shared_ptr<ListenerChain>> _eventDic;
};

}  // namespace rail::as3r
