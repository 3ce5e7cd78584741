/*
 * Holds the list of runners and passes stop, pause, play and rebuild commands to the active ones
 * through one shared loop. A lock flag makes adding, removing, stopping and pausing log an error
 * and do nothing, while PlayAll and ReCreate don't look at it. The global variables get their
 * declarations from the manifest on first use, not when the manager is built.
 */
#include "home/behaviour/behavior_tree_mgr.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "home/behaviour/behavior_tree.h"
#include "home/behaviour/behavior_tree_mgr_cfg.h"

namespace rail::home::ai {

void BehaviorTreeMgr::AddTree(BehaviorTree& t) {
    if (!RefuseWhileLocked("AddTree")) _trees.emplace_back(t);
}

void BehaviorTreeMgr::RemoveTree(BehaviorTree& t) {
    if (RefuseWhileLocked("RemoveTree")) return;
    // The search runs backwards, so if a runner was added twice, its latest entry goes: A, B, A
    // becomes A, B. The base() of a reverse iterator lies one element further on, hence the
    // std::next.
    const auto found = std::find(_trees.rbegin(), _trees.rend(), Ref(t));
    if (found != _trees.rend()) _trees.erase(std::next(found).base());
}

// Last to first, over a copy: runners leave the list when they stop.
template <class Act>
void BehaviorTreeMgr::EachRunner(const Act& act) {
    for (const Ref<BehaviorTree>& runner : std::vector(_trees.rbegin(), _trees.rend())) {
        // Tested just before each call, so a runner that an earlier call made inactive is skipped.
        if (runner && runner->IsTreeAcitve()) act(*runner);
    }
}

void BehaviorTreeMgr::StopAll() {
    HOT_PATCH(BehaviorTreeMgr, StopAll);
    if (!RefuseWhileLocked("StopAll")) EachRunner([](BehaviorTree& runner) { runner.Stop(); });
}

void BehaviorTreeMgr::PauseAll() {
    HOT_PATCH(BehaviorTreeMgr, PauseAll);
    if (!RefuseWhileLocked("PauseAll")) EachRunner([](BehaviorTree& runner) { runner.Pause(); });
}

void BehaviorTreeMgr::PlayAll() {
    HOT_PATCH(BehaviorTreeMgr, PlayAll);
    EachRunner([](BehaviorTree& runner) { runner.RePlay(false); });
}

void BehaviorTreeMgr::ReCreate(const BehaviorTreeFileCfg& fileCfg) {
    EachRunner([&](BehaviorTree& runner) {
        if (runner.Cfg()->File() == &fileCfg) runner.ReCreate();
    });
}

void BehaviorTreeMgr::Clear() {
    HOT_PATCH(BehaviorTreeMgr, Clear);
    // Has to come before the list is emptied, because EachRunner walks that list.
    StopAll();
    _trees.clear();
    _valueMgr.Clear();
}

void BehaviorTreeMgr::Lock() {
    // A flag, not a counter: after two Locks a single Unlock opens the list.
    if (std::exchange(_isLocked, true)) engine::Log::Error("重复锁定");
}

void BehaviorTreeMgr::Unlock() {
    if (!std::exchange(_isLocked, false)) engine::Log::Error("重复解锁");
}

BehaviorTree* BehaviorTreeMgr::FindNextTree(const BehaviorTreeFileCfg& cfg, std::string_view behavior,
                                            const BehaviorTree* tree) const {
    const auto own = tree == nullptr ? _trees.end() : std::ranges::find(_trees, tree, &Ref<BehaviorTree>::Get);
    // With three runners and `tree` at index 2, first is 3, so the loop visits 0, 1 and then 2,
    // which is `tree` itself and is skipped. A null or unlisted `tree` starts at 0.
    const std::size_t first = own == _trees.end() ? 0 : static_cast<std::size_t>(own - _trees.begin()) + 1;
    for (std::size_t i = 0; i < _trees.size(); ++i) {
        BehaviorTree* runner = _trees[(first + i) % _trees.size()].Get();
        if (runner == nullptr || runner == tree || !runner->IsTreeAcitve() || runner->Cfg()->File() != &cfg) continue;
        if (behavior.empty() || runner->Cfg()->name == behavior) return runner;
    }
    return nullptr;
}

ValueMgr& BehaviorTreeMgr::Variables() {
    // If loading the manifest throws, the flag stays false and the next call tries again. Clear
    // leaves the flag set, since the declarations survive it and variables are created anew from
    // them.
    if (!_hasDeclarations) _valueMgr.SetCfg(BehaviorTreeMgrCfg::instance().valueMgrCfg);
    _hasDeclarations = true;
    return _valueMgr;
}

bool BehaviorTreeMgr::RefuseWhileLocked(std::string_view operation) const {
    if (_isLocked) engine::Log::Error(Format("逻辑出错，锁定中不能{0}", operation));
    return _isLocked;
}

}  // namespace rail::home::ai
