/*
 * Keeps a list of script functions per event name and calls them in the order they were added.
 * Dispatch works on the live list, not on a snapshot, so changes made by a listener affect the
 * running dispatch.
 */
#include "core/events/simple_event_mgr.h"

#include <algorithm>

#include "core/hotpatch/hot_patch.h"
#include "core/util/one_instance.h"

namespace rail {

SimpleEventMgr& SimpleEventMgr::Instance() { return OneInstance<SimpleEventMgr>::Get(); }

void SimpleEventMgr::AddListener(std::string_view eventName, const Shared<Callable>& action) {
    HOT_PATCH(SimpleEventMgr, AddListener, eventName, action);
    // Duplicates are kept: a function added twice runs twice and needs two removals.
    _dictEvents[std::string(eventName)].push_back(action);
}

void SimpleEventMgr::RemoveListener(std::string_view eventName, const Shared<Callable>& action) {
    HOT_PATCH(SimpleEventMgr, RemoveListener, eventName, action);
    const auto found = _dictEvents.find(std::string(eventName));
    if (found == _dictEvents.end()) return;
    const auto first = std::ranges::find(found->second, action);
    if (first != found->second.end()) found->second.erase(first);
}

void SimpleEventMgr::Dispatch(std::string_view eventName, const Value& args) {
    HOT_PATCH(SimpleEventMgr, Dispatch, eventName, args);
    const auto found = _dictEvents.find(std::string(eventName));
    if (found == _dictEvents.end()) return;
    ActionList& actions = found->second;  // stays valid: names are never removed
    // Uses an index and rereads the size because a listener may add others, and a reallocation
    // would invalidate iterators.
    for (std::size_t i = 0; i < actions.size(); ++i) {
        // The copy keeps the function alive if it removes itself while running.
        const Shared<Callable> action = actions[i];
        action->Call({&args, 1});
    }
}

const SimpleEventMgr::ActionList* SimpleEventMgr::GetActionList(std::string_view eventName) const {
    const auto found = _dictEvents.find(std::string(eventName));
    return found == _dictEvents.end() ? nullptr : &found->second;
}

}  // namespace rail
