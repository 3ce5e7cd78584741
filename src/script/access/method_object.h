#pragma once

#include <functional>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/value/value.h"

namespace rail::as3r {

// A function that takes its arguments as one list. Unlike a closure, it doesn't convert or fill in arguments.
class MethodObject final : public Object {
public:
    using Arguments = std::vector<Value>;

    MethodObject() = default;
    template <class Function>
    explicit MethodObject(Function cb) {
        if constexpr (std::is_void_v<std::invoke_result_t<Function&, const Arguments&>>) {
            cbAction = std::move(cb);
        } else {
            cbFunc = std::move(cb);
        }
    }

    Value apply(const Value&, const Arguments& argArray) const {
        if (!cbAction) return cbFunc ? cbFunc(argArray) : Value();
        cbAction(argArray);
        return {};
    }
    // A void callback gets the receiver as its first argument.
    Value call(const Value& thisObject, const Arguments& argArray) const {
        if (!cbAction) return apply(thisObject, argArray);
        Arguments all = {thisObject};
        all.insert(all.end(), argArray.begin(), argArray.end());
        return apply(thisObject, all);
    }

    std::function<void(const Arguments&)> cbAction;  // only one of the two is set
    std::function<Value(const Arguments&)> cbFunc;
};

}  // namespace rail::as3r
