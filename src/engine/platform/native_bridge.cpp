#include "engine/platform/native_bridge.h"

#include "base/error/exception.h"

namespace rail::engine {

Value NativeObject::Call(std::string_view method, std::vector<Value> values) {
    return OutsideCalls::Get().Call(_className, method, std::move(values), _handler);
}

Shared<NativeObject> NativeBridge::GetClass(std::string_view className) {
    const OutsideCalls::Handler* handler = OutsideCalls::Get().Find(className);
    if (handler == nullptr) {
        throw MissingKeyException("this machine has no native class " + std::string(className));
    }
    return MakeShared<NativeObject>(className, *handler);
}

Shared<NativeObject> NativeBridge::Make(std::string_view className, std::vector<Value> values) {
    Shared<NativeObject> nativeClass = GetClass(className);
    const Value made = nativeClass->Call("new", std::move(values));
    auto* object = dynamic_cast<NativeObject*>(made.GetObject());
    return object == nullptr ? nativeClass : Shared<NativeObject>(object);
}

}  // namespace rail::engine
