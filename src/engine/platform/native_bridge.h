#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/object/object.h"
#include "base/object/shared.h"
#include "engine/platform/outside_calls.h"

namespace rail::engine {

// A class of the phone's system or of a publisher's library, or an object of one, reached by names
// alone. It is released with its last owner; what a call throws reaches the caller.
class NativeObject : public Object {
public:
    NativeObject(std::string_view className, OutsideCalls::Answer answer)
        : _className(className), _answer(std::move(answer)) {}

    Value Call(std::string_view method, std::vector<Value> values = {});

private:
    std::string _className;
    OutsideCalls::Answer _answer;
};

// What `OutsideCalls` provides under the names of such classes stands in for them on this machine.
class NativeBridge {
public:
    // The class itself, for its static methods; throws MissingKey when this machine has none.
    static Shared<NativeObject> GetClass(std::string_view className);
    // An object of it: what "new" answers, or the stand-in itself if it keeps no objects apart.
    static Shared<NativeObject> Make(std::string_view className, std::vector<Value> values = {});
};

}  // namespace rail::engine
