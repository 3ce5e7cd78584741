#pragma once

#include <vector>

#include "base/containers/ordered_map.h"
#include "train/journey/ctrl_base.h"

namespace rail::train {

class InternalTrainManager;

// Keeps idle coach objects, by kind of train, until the journey ends.
class PoolCtrl final : public CtrlBase<InternalTrainManager> {
public:
    explicit PoolCtrl(InternalTrainManager& journey);
    void Dispose() override;

    void Push(const String& key, engine::GameObject& obj);
    engine::GameObject* Pop(const String& key);  // the one pushed last; null if there is none

private:
    OrderedMap<String, std::vector<Ref<engine::GameObject>>> _cacheDic;
};

}  // namespace rail::train
