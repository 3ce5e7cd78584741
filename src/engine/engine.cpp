#include "engine/engine.h"

#include "engine/log/log.h"
#include "engine/scene/object_life.h"
#include "engine/scene/scene_manager.h"
#include "engine/time/clock.h"
#include "engine/time/jobs.h"
#include "engine/time/loop.h"
#include "engine/time/main_queue.h"
#include "engine/time/routine.h"

namespace rail::engine {

// Each may use those above it, from its constructor to its destructor.
struct Engine::Services {
    Clock clock;
    Loop loop;
    MainQueue mainQueue;
    Jobs jobs;
    RoutineScheduler routines;
    ObjectLife objectLife;
    SceneManager scenes;
};

Engine::Engine() : _services(std::make_unique<Services>()) { _services->loop.Join(Phase::MainQueue, Log::Pump); }

Engine::~Engine() { _services->loop.End(); }

}  // namespace rail::engine
