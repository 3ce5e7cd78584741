#pragma once

#include <deque>
#include <vector>

#include "home/behaviour/behavior_tree.h"
#include "home/characters/character_part.h"
#include "home/rooms/tile.h"

namespace rail::train {
class HomeTimeManager;
}

namespace rail::home {

// Runs a character's behaviour tree. Behaviours are named "file:tree".
class AIPart final : public CharacterPart {
public:
    static constexpr std::string_view NoneAI = "", NPCAI = "test:walk", stopStr = "stop";

    explicit AIPart(HomeCharacter& owner) : CharacterPart(owner, enPart::ai) {}
    void OnCreate(engine::GameObject& view) override;
    void OnPostInit() override;
    void OnUpdate() override;
    void OnDestroy() override;

    // These act at once, so a node must not call them during a tick. It sets `nextTree` instead.
    void Play(const String& behavior);
    void Stop() { BehaviorTree().Stop(); }
    void Pause() { BehaviorTree().Pause(); }
    void RePlay(bool reset) { BehaviorTree().RePlay(reset); }
    void SafeStop() { nextTree = stopStr; }
    void Restart(const String& behavior);  // from its root, even if it is playing; after the tick, if one is running

    bool CanUpdateAI() const;  // not during an order; in a group, only the leader's tree runs
    bool IsPlaying() const { return m_behaviorTree && m_behaviorTree->IsPlaying(); }
    ai::BehaviorTree& BehaviorTree() const { return *m_behaviorTree; }
    train::HomeTimeManager* timeMgr() const;

    String curTree, lastTree;
    String nextTree = NoneAI;  // played at the next update; "stop" stays, and keeps the tree stopped

private:
    bool _isRestarting = false;  // the next update starts `nextTree` with `Restart`, not `Play`
    Ref<ai::BehaviorTree> m_behaviorTree;
    mutable Ref<train::HomeTimeManager> m_timeMgr;
};

// A queue of tiles, for scripts that walk a character themselves.
class AIPath final : public Object {
public:
    void SetPath(const std::vector<Ref<TileVO>>& tiles) { path.assign(tiles.begin(), tiles.end()); }
    TileVO* GoNext();  // null at the end

private:
    std::deque<Ref<TileVO>> path;
};

}  // namespace rail::home
