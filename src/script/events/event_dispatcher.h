#pragma once

#include <memory>

#include "base/containers/ordered_map.h"
#include "script/access/listener_chain.h"
#include "script/dynamic/air_object.h"
#include "script/events/event.h"

namespace rail::as3r {

// Base of what raises events. It keeps its listeners until they are removed, and calls them in the
// order in which they joined; two closures that are equal count as one. Those for "enterFrame" are
// called by `FlashCore`, with what they were registered on.
class EventDispatcher : public AirObject {
public:
    EventDispatcher();
    ~EventDispatcher() override;

    // What follows the listener has no effect.
    virtual void addEventListener(const String& type, const Shared<MethodClosure>& listener, bool useCapture = false,
                                  std::int32_t priority = 0, bool useWeakReference = false);
    virtual void removeEventListener(const String& type, const MethodClosure& listener, bool useCapture = false);
    virtual void removeEventListeners(const String& type);  // of every type, if this one is null or empty

    // An error of a listener ends the dispatch and reaches the caller.
    void dispatchEvent(Event& event);
    void dispatchEvent(const String& type);

    // Always throw NotImplemented.
    virtual bool hasEventListener(const String& type) const;
    virtual bool willTrigger(const String& type) const;

protected:
    bool IsHeard(const String& type) const { return _eventDic.Find(type) != nullptr; }

private:
    // Shared with a dispatch under way, which may outlive the entry and the dispatcher.
    OrderedMap<String, std::shared_ptr<ListenerChain>> _eventDic;
};

}  // namespace rail::as3r
