#pragma once

#include <vector>

#include "core/util/singletons.h"
#include "home/behaviour/blackboard.h"

namespace rail::home::ai {

class BehaviorTree;
class BehaviorTreeFileCfg;

// Knows every runner that has a tree, and holds the global variables.
class BehaviorTreeMgr final : public SingletonMonoBehaviour<BehaviorTreeMgr> {
public:
    // While the list is locked, these are logged and ignored.
    void AddTree(BehaviorTree& t);
    void RemoveTree(BehaviorTree& t);
    void StopAll();
    void PauseAll();

    void PlayAll();
    void ReCreate(const BehaviorTreeFileCfg& fileCfg);  // the runners of that file; they end up paused
    void Clear();                                       // also forgets the global variables
    void Lock();
    void Unlock();

    // The next runner after `tree`, wrapping around, with a tree of that file and name. An empty name matches all.
    BehaviorTree* FindNextTree(const BehaviorTreeFileCfg& cfg, std::string_view behavior,
                               const BehaviorTree* tree) const;
    ValueMgr& Variables();  // throws if the manifest is damaged
    template <class T>
    ShareValue<T>* GetValue(const String& name) {
        return Variables().GetValue<T>(name);
    }
    template <class T>
    T GetValue(const String& name, T def) {
        const ShareValue<T>* variable = GetValue<T>(name);
        return variable == nullptr ? def : variable->ShareVal;
    }

private:
    bool RefuseWhileLocked(std::string_view operation) const;
    template <class Act>
    void EachRunner(const Act& act);

    std::vector<Ref<BehaviorTree>> _trees;  // in the order they were built
    ValueMgr _valueMgr;
    bool _hasDeclarations = false;
    bool _isLocked = false;
};

}  // namespace rail::home::ai
