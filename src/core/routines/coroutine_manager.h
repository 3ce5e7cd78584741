#pragma once

#include <unordered_map>
#include <vector>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"
#include "engine/time/routine.h"

namespace rail {

// Starts routines on one host and files them under the objects they belong to, so that an owner can
// stop one of its own, or all at once.
class CoroutineManager : public ManagerBase {
public:
    explicit CoroutineManager(engine::RoutineHost& m) : _host(m) {}

    void Init() override;
    void Destroy() override;

    engine::RoutineHandle Reg(const Object& target, engine::Routine enumerator);
    void Stop(const Object& target, engine::RoutineHandle routine);
    void UnReg(const Object& target);
    void StartCoroutine(engine::Routine iCoroutine);  // not filed

private:
    Ref<engine::RoutineHost> _host;
    std::unordered_map<Ref<const Object>, std::vector<engine::RoutineHandle>> _coroutineDic;  // by start
};

class CoroutineHelper {
public:
    // On the entry behaviour; nothing without one.
    static void CoroutineReg(engine::Routine enumerator);
};

}  // namespace rail
