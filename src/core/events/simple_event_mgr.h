#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/object/shared.h"
#include "base/value/callable.h"

namespace rail {

// String-keyed events for scripts. Listeners receive the arguments as one list. A listener added during a dispatch runs
// in that dispatch; if one removes itself, the next one is skipped.
class SimpleEventMgr : public Object {
public:
    using ActionList = std::vector<Shared<Callable>>;

    static SimpleEventMgr& Instance();

    void AddListener(std::string_view eventName, const Shared<Callable>& action);
    void RemoveListener(std::string_view eventName, const Shared<Callable>& action);
    void Dispatch(std::string_view eventName, const Value& args);
    const ActionList* GetActionList(std::string_view eventName) const;  // null for a name never used

private:
    std::unordered_map<std::string, ActionList> _dictEvents;
};

}  // namespace rail
