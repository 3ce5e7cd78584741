#pragma once

#include <memory>

#include "engine/time/loop.h"

namespace rail {

// Keeps the one instance of a class, made on first use. It ends with the engine, after all scenes, so
// that each run of the game starts afresh.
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
