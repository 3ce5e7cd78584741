#pragma once

#include <cstdint>
#include <span>
#include <type_traits>
#include <vector>

#include "home/behaviour/blackboard.h"
#include "home/behaviour/node_ca.h"

namespace rail::home::ai {

class BehaviorTree;

enum class enNodeState : std::int32_t { inactive, success, failure, running };
enum class enExecute : std::int32_t { normal, interrupt };  // the second re-checks a condition

constexpr enNodeState StateOf(bool succeeded) { return succeeded ? enNodeState::success : enNodeState::failure; }
constexpr enNodeState StateOf(enNodeState state) { return state; }

// One runner's instance of a record. It is pushed when the runner enters it, executed on every tick until it returns
// something other than `running`, and popped when it is left for any reason.
//
// A hook that throws, usually for a missing input, makes the node fail. Only its first exception is logged. A fault of
// a slot (an input or output of the record) is logged once each time the tree is played, since a loop may run a node
// thousands of times in a tick.
class Node : public Object {
public:
    // Called by the runner.
    void InitNode(const NodeCA& cfg, BehaviorTree& tree, int idx, int parentIdx, int localIdx);
    void Enable(bool reset);
    void Disable() { ClearState(); }
    void ClearState();
    virtual void Push();
    enNodeState Execute(enExecute executeType);
    void Pop();

    const NodeCA& Cfg() const { return *_cfg; }
    BehaviorTree& Tree() const { return *_tree; }
    int Idx() const { return _idx; }  // in pre-order
    int ParentIdx() const { return _parentIdx; }
    int LocalIdx() const { return _localIdx; }
    enNodeState State() const { return _state; }
    bool IsInStack() const { return _isInStack; }

    template <class T>
    T* GetOwner() const {
        return dynamic_cast<T*>(Owner());
    }
    // Returns the variable that the slot names. If it names none, or a missing one, returns its own value.
    template <class T>
    T GetValue(const ValueOf<T>& slot) const {
        ValueMgr* variables = slot.IsVariable() ? Blackboard(slot) : nullptr;
        if (variables == nullptr) return slot.GetVal(this);
        if (const ShareValue<T>* variable = variables->GetValue<T>(slot.name)) return variable->ShareVal;
        ReportMissing(slot, "，不能获取");
        return slot.GetVal(this);
    }
    template <class T>
    void SetValue(const ValueOf<T>& slot, std::type_identity_t<T> value) const {
        ValueMgr* variables = CheckWritable(slot) ? Blackboard(slot) : nullptr;
        if (variables == nullptr) return;
        ShareValue<T>* variable = variables->GetValue<T>(slot.name);
        if (variable == nullptr) return ReportMissing(slot, ",不能设置");
        variable->ShareVal = std::move(value);
    }
    template <class T>
    ShareValue<T>* GetShareValue(const ValueOf<T>& slot) const {
        ValueMgr* variables = CheckShared(slot) ? Blackboard(slot) : nullptr;
        return variables == nullptr ? nullptr : variables->GetValue<T>(slot.name);
    }

    void LogError(std::string_view text) const;

protected:
    virtual void OnResetState() {}
    virtual void OnPush() {}
    virtual enNodeState OnExecute() { return enNodeState::success; }
    virtual void OnPop() {}

private:
    template <class Hook>
    bool Guarded(const Hook& hook);
    Object* Owner() const;
    ValueMgr* Blackboard(const ValueBase& slot) const;  // null for an unknown region, and for globals while quitting
    bool CheckWritable(const ValueBase& slot) const;
    bool CheckShared(const ValueBase& slot) const;
    void ReportMissing(const ValueBase& slot, std::string_view attempt) const;
    void ReportSlot(const ValueBase& slot, std::string_view text) const;

    const NodeCA* _cfg = nullptr;
    BehaviorTree* _tree = nullptr;
    int _idx = -1, _parentIdx = -1, _localIdx = -1;
    enNodeState _state = enNodeState::inactive;
    bool _isInStack = false;
    bool _hasPushFailed = false;
    bool _hasLoggedException = false;
    mutable std::vector<const ValueBase*> _reportedSlots;
};

// Gives the runner its children one by one, and is executed after the last of them.
class ParentNode : public Node {
public:
    void Push() override;
    int GetNextChildIdx() { return OnGetNextChildIdx(++_childCounter); }  // -1 for none
    void OnChildPop(enNodeState childState) { _lastNodeState = childState; }

    void AddChild(int idx) { _childrenIdx.push_back(idx); }
    std::span<const int> ChildrenIdx() const { return _childrenIdx; }

protected:
    virtual int OnGetNextChildIdx(int counter);  // each child once, in order
    enNodeState OnExecute() override { return _lastNodeState; }

    int _childCounter = -1;                             // the position of the child last handed out
    enNodeState _lastNodeState = enNodeState::success;  // of the last child; `success` before the first

private:
    std::vector<int> _childrenIdx;
};

// A node that, if its record asks for it, is checked again on every tick while its parent runs.
class Conditional : public Node {
public:
    bool CheckInterupt();
    const ConditionalCA& ConditionalCfg() const { return static_cast<const ConditionalCA&>(Cfg()); }

protected:
    virtual bool OnCustomInterupt();
};

// The base of a kind of node with the record class CA.
template <class CA, class Base = Node>
class NodeOf : public Base {
public:
    using Record = CA;

    const CA& CfgEx() const { return static_cast<const CA&>(this->Cfg()); }
};

}  // namespace rail::home::ai
