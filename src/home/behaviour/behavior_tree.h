#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/behaviour.h"
#include "engine/time/listeners.h"
#include "home/behaviour/node.h"
#include "home/behaviour/tree_cfg.h"

namespace rail::home::ai {

enum class enReset : std::int32_t { none, clearOnDisable, resetOnEnable };

// Runs one tree for its owner, a few ticks a second. Nodes that take time stay on a stack, where the next tick resumes;
// a parallel node opens a further stack for each child.
//
// A runner is empty, built, or playing. Nothing may change that from inside a tick: such calls are logged and ignored.
class BehaviorTree final : public engine::Behaviour {
public:
    static constexpr int Short_Limit = 10;

    // These throw if the tree's file is damaged, and leave the runner as it was.
    void Play(std::string_view behavior);  // "file:tree"; an empty name stops
    void Play(std::string_view file, std::string_view behavior);
    void PlayAuto() { Play(m_playFile, m_playBehavior); }

    void Play(Shared<BehaviorTreeCfg> cfg, enReset resetType);
    void RePlay(bool reset);  // from the root; `reset` also resets the variables
    void Pause();             // pops all nodes
    void Stop();
    void ReCreate();  // rebuilds the nodes from the records, and leaves them paused
    void CallUpdate();

    void SetOwner(Object* owner);
    void ClearOwner() { _treeOwner = nullptr; }
    template <class T>
    T* GetOwner() const {
        return dynamic_cast<T*>(_treeOwner.Get());
    }
    ValueMgr& Variables() { return _valueMgr; }
    template <class T>
    ShareValue<T>* GetValue(const String& name) {
        return _valueMgr.GetValue<T>(name);
    }

    BehaviorTreeCfg* Cfg() const { return _cfg.Get(); }
    std::string BehaviorName() const { return _cfg ? _cfg->BehaviorName() : ""; }
    bool IsTreeAcitve() const { return static_cast<bool>(_cfg); }
    bool IsPlaying() const { return _isPlaying; }
    bool isUpdating() const { return _isUpdating; }
    std::int32_t RunCounter() const { return _runCounter; }  // passes from the root, counted from 0
    Node* Root() const { return _nodes.empty() ? nullptr : _nodes.front().node.get(); }
    Node& GetNode(int idx) const { return *At(idx).node; }  // throws OutOfRangeException

    // For nodes, during a tick.
    int AddStack(int idx);  // returns the new stack's index, or -1; it first runs on the next tick
    std::int64_t TickCount() const { return _tickCount; }
    bool MayRepeat() { return --_repeatsLeft >= 0; }  // bounds the work of one tick, whatever a file asks for

    engine::Listeners<> onChangeTree;       // after a tree was built or stopped
    engine::Listeners<> onStartOver;        // when a tree starts, unless it replaces one that was playing
    std::function<bool()> onCanUpdateTree;  // returning false skips a frame's tick
    String m_playFile = "", m_playBehavior = "";
    bool m_playOnEnable = true;
    enReset m_resetType = enReset::none;
    float m_intervalSecond = 10;  // ticks per second
    bool m_runtimeUpdateCancel = false;

private:
    struct Entry {
        std::unique_ptr<Node> node;
        ParentNode* asParent;
        Conditional* interrupter;  // if it is a condition that asks to be re-checked
        bool isIgnored;
    };
    struct Stack {
        std::vector<int> nodes;
        std::vector<Conditional*> interrupts;
    };

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void Update() override;

    bool RefuseInTick(std::string_view operation) const;
    void InternalCreate(Shared<BehaviorTreeCfg> cfg);
    int DoAddNode(const NodeCA& record, int parentIdx, int localIdx);
    void InternalPlay(bool reset);
    void InternalPause();
    void InternalStop();
    void FollowActivity();
    const Entry& At(int idx) const;

    // The tick (behavior_tree_tick.cpp). Stacks are passed by index, since nodes add more.
    void InternalUpdate();
    void RunStack(std::size_t stack);
    enNodeState RunNode(std::size_t stack, int idx);
    Node& PopNode(std::size_t stack);
    void Interrupt(std::size_t stack, const Conditional& condition);
    void DiagnoseShortCircuit(bool isRestarting);

    Shared<BehaviorTreeCfg> _cfg;
    std::vector<Entry> _nodes;
    std::vector<Stack> _stacks;  // the first is the main one
    std::vector<Stack> _spareStacks;
    ValueMgr _valueMgr;
    Ref<Object> _treeOwner;

    double _lastUpdateTime = 0;
    std::int64_t _tickCount = 0;
    std::int32_t _runCounter = -1;
    int _repeatsLeft = 0;
    bool _isPlaying = false;
    bool _isUpdating = false;
    bool _isFirstPlay = true;
    bool _isReplacing = false;  // the next tree to start replaces one that was playing
    bool _isDestroyed = false;

    const Node* _shortNode = nullptr;
    int _shortCounter = 0;
    bool _prevIsReRun = false;
};

}  // namespace rail::home::ai
