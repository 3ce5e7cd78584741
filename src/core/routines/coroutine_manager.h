#pragma once

#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"
#include "engine/time/routine.h"

namespace rail {

// Runs coroutines on one host and tracks them by owner, so that an owner can stop one or all of its own.
class CoroutineManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "CoroutineManager";

    explicit CoroutineManager(engine::RoutineHost& m) : _host(m) {}

    void Init() override;
    void Destroy() override;

    engine::RoutineHandle Reg(const Object& target, engine::Routine enumerator);
    void Stop(const Object& target, engine::RoutineHandle routine);
    void UnReg(const Object& target);
    void StartCoroutine(engine::Routine iCoroutine);  // not tracked

private:
    Ref<engine::RoutineHost> _host;
    std::unordered_map<Ref<const Object>, std::vector<engine::RoutineHandle>> _coroutineDic;  // in start order
};

class CoroutineHelper {
public:
    // Starts a coroutine on the entry behaviour. Does nothing if there isn't one.
    static void CoroutineReg(engine::Routine enumerator);
};

}  // namespace rail
