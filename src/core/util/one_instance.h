#pragma once

#include <memory>

#include "engine/time/loop.h"

namespace rail {

// A lazily created singleton. It is destroyed with the engine, after all scenes, so each run starts fresh.
template <class T>
class OneInstance {
public:
    static T& Get() {
        if (_instance == nullptr) [[unlikely]] {
            _instance = std::make_unique<T>();
            if (engine::Loop* loop = engine::Loop::Find()) {
                loop->Join(engine::Phase::Quit, [] { _instance.reset(); });
            }
        }
        return *_instance;
    }
    static T* Find() { return _instance.get(); }
    static void Release() { _instance.reset(); }

private:
    static inline std::unique_ptr<T> _instance;
};

}  // namespace rail
