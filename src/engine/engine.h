#pragma once

#include <memory>

namespace rail::engine {

// Owns all engine services. Only one engine may exist at a time.
class Engine {
public:
    Engine();
    ~Engine();

private:
    struct Services;
    std::unique_ptr<Services> _services;
};

}  // namespace rail::engine
