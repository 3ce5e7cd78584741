#pragma once

#include "base/error/exception.h"
#include "base/registry/type_name.h"

namespace rail::engine {

// A per-engine singleton, such as the clock, scenes or input. `Engine` owns them all; others use `T::Get()`.
template <class T>
class Service {
public:
    static T& Get() {
        if (_running == nullptr) [[unlikely]] {
            throw InvalidOperationException("no engine runs, so there is no " + ReadableTypeName(typeid(T).name()));
        }
        return *_running;
    }
    static T* Find() { return _running; }

protected:
    Service() { _running = static_cast<T*>(this); }
    ~Service() { _running = nullptr; }
    Service(const Service&) = delete;
    Service& operator=(const Service&) = delete;

private:
    static inline T* _running = nullptr;
};

}  // namespace rail::engine
