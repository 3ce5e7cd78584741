#include <cmath>
#include <string>

#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/loop.h"
#include "engine/time/routine.h"

namespace {

using namespace rail::engine;

Routine RunAhead(Transform& train) {
    for (int second = 1; second <= 3; ++second) {
        co_await Seconds{1};
        train.SetPosition(train.Position() + Vector3::forward * 10.0f);
        Log::Info("After " + std::to_string(second) + " s the train is at " +
                  std::to_string(std::lround(train.Position().z)) + " m");
    }
    Loop::Get().Quit();
}

}  // namespace

int main() {
    const Engine engine;
    GameObject& train = GameObject::Create("train");
    RoutineScheduler::Get().Start(train.GetTransform(), RunAhead(train.GetTransform()));
    while (!Loop::Get().IsOver()) Loop::Get().Frame(1.0 / 60);
    return 0;
}
