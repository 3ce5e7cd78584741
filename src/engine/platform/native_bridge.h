#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/object/object.h"
#include "base/object/shared.h"
#include "engine/platform/outside_calls.h"

namespace rail::engine {

// A reference-counted proxy for a native platform or SDK class or object, called by name. Exceptions propagate to the
// caller.
class NativeObject : public Object {
public:
    NativeObject(std::string_view className, OutsideCalls::Handler handler)
        : _className(className), _handler(std::move(handler)) {}

    Value Call(std::string_view method, std::vector<Value> values = {});

private:
    std::string _className;
    OutsideCalls::Handler _handler;
};

// Access to native classes. On this platform, the handlers registered with `OutsideCalls` under the class names stand
// in for them.
class NativeBridge {
public:
    // Returns the class, for static calls. Throws MissingKeyException if it isn't available.
    static Shared<NativeObject> GetClass(std::string_view className);
    // Creates an instance: the result of "new", or the class's handler itself if it has no per-instance state.
    static Shared<NativeObject> Make(std::string_view className, std::vector<Value> values = {});
};

}  // namespace rail::engine
