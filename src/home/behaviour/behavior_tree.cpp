/*
 * Builds, starts, pauses and tears down a behaviour tree, and decides in each frame whether it
 * ticks. The public calls check the state and hand over to InternalCreate, InternalPlay,
 * InternalPause and InternalStop, which change it. A set `_cfg` means that a tree is built,
 * `_isPlaying` that it runs, and `_isUpdating` that changes must be refused for now. Update limits
 * the rate and calls CallUpdate, which runs the tick and then lets FollowActivity catch up with a
 * runner that was hidden or destroyed meanwhile.
 */
#include "home/behaviour/behavior_tree.h"

#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/time/clock.h"
#include "home/behaviour/behavior_tree_mgr.h"
#include "home/behaviour/behavior_tree_mgr_cfg.h"
#include "home/behaviour/catalogue.h"
#include "script/containers/random.h"

namespace rail::home::ai {

void BehaviorTree::Play(std::string_view behavior) {
    HOT_PATCH(BehaviorTree, Play, behavior);
    // The null record ends in Stop in the last overload.
    if (behavior.empty()) return Play(Shared<BehaviorTreeCfg>(), m_resetType);
    const std::optional<BehaviorAddress> address = BehaviorAddress::Parse(behavior);
    if (!address) return engine::Log::Error(Format("找不到行为:{0}", behavior));
    Play(address->file, address->tree);
}

void BehaviorTree::Play(std::string_view file, std::string_view behavior) {
    HOT_PATCH(BehaviorTree, Play, file, behavior);
    if (file.empty() || behavior.empty()) return;
    // The lookup comes before anything is stopped, so if it throws, the current tree is untouched.
    Shared<BehaviorTreeCfg> cfg = BehaviorTreeMgrCfg::instance().GetFile(file)->GetTree(behavior);
    if (cfg) Play(std::move(cfg), m_resetType);
}

void BehaviorTree::Play(Shared<BehaviorTreeCfg> cfg, enReset resetType) {
    HOT_PATCH(BehaviorTree, Play, cfg, resetType);
    // Stored even if the runner is disabled, since OnEnable and FollowActivity read it later.
    m_resetType = resetType;
    if (!IsEnabled() || _isDestroyed) return;
    const bool reset = resetType == enReset::resetOnEnable;
    // The same tree isn't rebuilt: if paused it starts again with its existing nodes. Testing
    // `_cfg` first keeps two null records from counting as the same tree.
    if (_cfg && cfg == _cfg) {
        if (!_isPlaying) return RePlay(reset);
        return engine::Log::Error(Format("逻辑错误，行为树重新播放了:{0}{1}", _cfg->FileName(), _cfg->name));
    }
    // Must be read before Stop, which clears the flag.
    const bool wasPlaying = _isPlaying;
    Stop();
    // Inside a tick, Stop has refused and the old tree is still there, so nothing may be built
    // over it.
    if (!cfg || RefuseInTick("初始化")) return;
    _isReplacing = wasPlaying;
    InternalCreate(std::move(cfg));
    RePlay(reset);
}

void BehaviorTree::RePlay(bool reset) {
    HOT_PATCH(BehaviorTree, RePlay, reset);
    if (IsEnabled() && _cfg && !_isPlaying) InternalPlay(reset);
}

void BehaviorTree::Pause() {
    HOT_PATCH(BehaviorTree, Pause);
    if (IsEnabled() && _isPlaying && !RefuseInTick("暂停")) InternalPause();
}

void BehaviorTree::Stop() {
    HOT_PATCH(BehaviorTree, Stop);
    if (IsEnabled() && _cfg && !RefuseInTick("停止")) InternalStop();
}

void BehaviorTree::ReCreate() {
    HOT_PATCH(BehaviorTree, ReCreate);
    if (!_cfg || RefuseInTick("停止")) return;
    // Keeps the record alive, because InternalStop clears `_cfg`.
    Shared<BehaviorTreeCfg> cfg = _cfg;
    InternalStop();
    InternalCreate(std::move(cfg));
}

void BehaviorTree::CallUpdate() {
    HOT_PATCH(BehaviorTree, CallUpdate);
    if (!IsEnabled() || !_isPlaying || _isUpdating) return;
    engine::Callback::Run([this] {  // a node may destroy the runner
        const bool wasActive = IsActiveAndEnabled();
        _isUpdating = true;
        engine::Callback::Run([this] { InternalUpdate(); });
        // Has to be cleared before FollowActivity, which returns at once while it is set.
        _isUpdating = false;
        if (wasActive != IsActiveAndEnabled() || _isDestroyed) FollowActivity();
    });
}

void BehaviorTree::SetOwner(Object* owner) {
    if (owner == nullptr) return engine::Log::Error("逻辑错误，不能用SetOwner设置一个空的持有者，请用ClearOwner()");
    _treeOwner = owner;
}

void BehaviorTree::OnEnable() {
    m_runtimeUpdateCancel = false;
    // Spreads the ticks of many characters over the frames.
    _lastUpdateTime = engine::Clock::Get().Time() + 1.0 / vj::Random::Range(1, 10);
    if (!m_playOnEnable) return;
    if (_cfg) return RePlay(m_resetType == enReset::resetOnEnable);
    PlayAuto();
}

void BehaviorTree::OnDisable() { FollowActivity(); }

void BehaviorTree::OnDestroy() {
    _isDestroyed = true;
    FollowActivity();
}

// If a node hides or destroys its own runner, this waits for the end of the tick.
void BehaviorTree::FollowActivity() {
    if (_isUpdating || !_cfg || engine::Application::Get().IsQuitting()) return;
    // Calls InternalStop directly, since Stop does nothing on a runner that isn't enabled.
    if (_isDestroyed) return InternalStop();
    if (IsActiveAndEnabled()) return;
    if (m_resetType == enReset::clearOnDisable) return Stop();
    Pause();
}

void BehaviorTree::Update() {
    if (onCanUpdateTree && !onCanUpdateTree()) return;
    const double now = engine::Clock::Get().Time();
    // Written as a negated comparison so that zero, negative and NaN rates all mean no ticks, and
    // the division isn't reached.
    if (m_runtimeUpdateCancel || !(m_intervalSecond > 0) || now - _lastUpdateTime <= 1.0 / m_intervalSecond) return;
    // Counts from now rather than from when the tick was due, so a long frame isn't followed by a
    // burst of ticks.
    _lastUpdateTime = now;
    CallUpdate();
}

bool BehaviorTree::RefuseInTick(std::string_view operation) const {
    if (!_isUpdating) return false;
    engine::Log::Error(Format("行为树逻辑错误，更新中不能{0}:{1}{2}", operation, _cfg->FileName(), _cfg->name));
    return true;
}

void BehaviorTree::InternalCreate(Shared<BehaviorTreeCfg> cfg) {
    if (_cfg) return engine::Log::Error("行为树逻辑错误,重复初始化");  // a listener has started another tree
    // The nodes are built before `_cfg` is set, so BehaviorName() is still empty while they
    // initialize. A root that fails adds no node, which leaves the runner empty.
    if (!cfg->root || DoAddNode(*cfg->root, -1, -1) == -1) {
        return engine::Log::Error(Format("The tree {0} has no root that can run", cfg->BehaviorName()));
    }
    _cfg = std::move(cfg);
    _runCounter = -1;
    _valueMgr.SetCfg(_cfg->valueMgrCfg);
    if (BehaviorTreeMgr* registry = BehaviorTreeMgr::instance()) registry->AddTree(*this);
    // Comes last because a listener may act on the runner, which must be complete by then.
    onChangeTree.Notify();
}

// Returns the node's index. A record that makes no node is left out with its subtree, and gives -1.
int BehaviorTree::DoAddNode(const NodeCA& record, int parentIdx, int localIdx) {
    std::unique_ptr<Node> node = BehaviorTreeFactory::CreateNode(record);
    if (!node) return -1;
    // Nodes are numbered parent first, in depth-first order, so the root is 0. If it has children
    // A and B, and A has one child, A is 1, its child 2 and B 3.
    const int idx = static_cast<int>(_nodes.size());
    node->InitNode(record, *this, idx, parentIdx, localIdx);
    auto* const parent = dynamic_cast<ParentNode*>(node.get());
    auto* const condition = dynamic_cast<Conditional*>(node.get());
    const bool interrupts = condition != nullptr && condition->ConditionalCfg().interrupt != enInterrupt::none;
    _nodes.push_back({std::move(node), parent, interrupts ? condition : nullptr, record.Ingore()});
    for (const Shared<NodeCA>& child : record.Children()) {
        // The local index counts the children kept so far: if the first record makes no node, the
        // second gets 0.
        const int childIdx = DoAddNode(*child, idx, static_cast<int>(parent->ChildrenIdx().size()));
        if (childIdx != -1) parent->AddChild(childIdx);
    }
    return idx;
}

void BehaviorTree::InternalPlay(bool reset) {
    if (RefuseInTick("播放")) return;
    _isPlaying = true;
    _shortNode = nullptr;
    _shortCounter = 0;
    _prevIsReRun = false;
    // The runner's first play counts as fresh whatever `reset` says. Otherwise the variables and
    // the pass counter carry on.
    const bool isFresh = std::exchange(_isFirstPlay, false) || reset;
    if (isFresh) {
        _valueMgr.Reset();
        _runCounter = -1;
    }
    for (const Entry& entry : _nodes) entry.node->Enable(isFresh);
    // InternalPause leaves no stacks behind, so this becomes the main one at index 0.
    _stacks.emplace_back();
    // The flag is used up here, so it silences a single start.
    if (!std::exchange(_isReplacing, false)) onStartOver.Notify();
}

void BehaviorTree::InternalPause() {
    // Makes RefuseInTick turn away calls that would change the stacks during this loop.
    _isUpdating = true;  // nodes that are popped may call back
    // Goes from the last stack to the main one, emptying each before it is removed.
    for (; !_stacks.empty(); _stacks.pop_back()) {
        while (!_stacks.back().nodes.empty()) PopNode(_stacks.size() - 1);
    }
    _isUpdating = false;
    for (const Entry& entry : _nodes) entry.node->Disable();
    _isPlaying = false;
}

void BehaviorTree::InternalStop() {
    // The nodes must be popped and disabled before they are destroyed below.
    if (_isPlaying) InternalPause();
    _nodes.clear();
    _cfg = nullptr;
    _runCounter = -1;
    if (BehaviorTreeMgr::IsExist()) BehaviorTreeMgr::instance()->RemoveTree(*this);
    onChangeTree.Notify();
}

const BehaviorTree::Entry& BehaviorTree::At(int idx) const {
    if (idx >= 0 && idx < std::ssize(_nodes)) return _nodes[static_cast<std::size_t>(idx)];
    throw OutOfRangeException(Format("The tree {0} has no node {1}", BehaviorName(), idx));
}

}  // namespace rail::home::ai
