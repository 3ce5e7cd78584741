#pragma once

#include <functional>
#include <string_view>

#include "ui/components/ui_base.h"
#include "ui/support/string_utility.h"

namespace rail::ui {

// The Lua function for one event of a component. Unless a script sets it directly, it is looked up by name in the
// panel's table when first needed, and kept until the panel gets another table.
template <class... Arguments>
class ScriptHandler {
public:
    using Function = std::function<void(Arguments...)>;

    explicit ScriptHandler(std::string_view eventWord = {}) : _eventWord(eventWord) {}

    void SetEventWord(std::string_view eventWord) { _eventWord = eventWord; }
    void Set(Function function) {  // null goes back to the name
        _function = std::move(function);
        _source = nullptr;
    }

    String Name(const UIBase& owner) const {
        return StringUtility::GetCurrTransformCallBackName(&owner.GetTransform(), _eventWord);
    }
    const Function& Find(const UIBase& owner) const {
        const bool isFromOldTable = _source && _source != owner.ViewFunction;
        if ((!_function || isFromOldTable) && owner.ViewFunction && !_eventWord.empty()) {
            _function = Convert<Function>::Unbox(owner.ViewFunction->GetFunction(Name(owner)));
            _source = owner.ViewFunction;
        }
        return _function;
    }
    // Null until a panel has bound the component, even if a function was set.
    Function FindIfBound(const UIBase& owner) const { return owner.ViewFunction ? Find(owner) : nullptr; }

    void Call(const UIBase& owner, Arguments... arguments) const {
        if (const Function function = Find(owner)) function(arguments...);
    }
    void CallIfBound(const UIBase& owner, Arguments... arguments) const {
        if (const Function function = FindIfBound(owner)) function(arguments...);
    }

private:
    std::string_view _eventWord;
    mutable Function _function;
    mutable Shared<engine::LuaTable> _source;  // the table that it was found in; null if a script set it
};

}  // namespace rail::ui
