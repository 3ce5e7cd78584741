#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "base/object/ref.h"
#include "battle/view/observers.h"
#include "data/framework/manager_base.h"
#include "story/guidance/lesson_holds.h"

namespace rail {
class EventManager;
}

namespace rail::story {

class Guildance;

// Runs the tutorials of a battle. The level hands over the guidances of one stage at a time (before the battle, and
// before, during and after each fight), and usually waits until all of them have completed.
class GuildanceManager : public ManagerBase, public battle::IGuidance {
public:
    void InitParams() override;
    void Clear() override;

    // Drops what is left of the previous stage. What dropped guidances hold is given back, see `LessonHolds`.
    void CreateStageStartGuildance(std::span<const LevelGuildanceFVO> list, std::function<void()> onComplete) override;
    void GameOver() override;
    void CreateGuildance(std::int32_t id);       // joins the current stage; ignores an id below 1
    void RemoveGuildance(Guildance& guildance);  // removing the last one completes the stage
    void RemoveAllGuildanceExceptSefe(const Guildance& guildance);
    void ClearGuildance();  // doesn't complete the stage
    void AddExcutedGuildance(std::int32_t id);
    void Complete();  // calls the stage's callback, which stays stored
    // Unlike the player's pause it leaves tweens running, which the tips and hints need.
    void PauseGame(bool isPaused);

    // These drive the time conditions.
    void Update();
    void UpdateCantPause();

    bool IsExcuted(std::int32_t id) const;
    const std::vector<Ref<Guildance>>& lastGuildanceList() const { return _lastGuildanceList; }
    const std::vector<std::int32_t>& excutedGuildanceID() const { return _excutedGuildanceID; }
    std::int64_t updateCount() const { return _updateCount; }  // of `UpdateCantPause`

    bool isGuild = false;  // from the start of a stage to its completion
    LessonHolds holds;

private:
    void Drop(const std::vector<Ref<Guildance>>& guidances, const LessonHolds::Records& remaining);
    void CompleteIfNoneIsLeft();

    Ref<EventManager> _eventManager;
    std::vector<Ref<Guildance>> _lastGuildanceList;  // waiting or running, oldest first
    std::vector<std::int32_t> _excutedGuildanceID;   // completed in this scene, with repeats
    std::function<void()> _completeFunc;
    bool _isCreatingStage = false;
    bool _hasTaught = false;  // since the scene began
    std::int64_t _updateCount = 0;
};

}  // namespace rail::story
