#pragma once

#include <memory>

namespace rail::engine {

// A running engine: all its services, alive from construction to the end of this object. One at a time.
class Engine {
public:
    Engine();
    ~Engine();

private:
    struct Services;
    std::unique_ptr<Services> _services;
};

}  // namespace rail::engine
