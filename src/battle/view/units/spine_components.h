#pragma once

// Components for skeletal animations outside the battle's views. A skeleton advances only when its player is updated.

#include <functional>

#include "base/text/string.h"
#include "core/util/better_behaviour.h"

namespace rail::engine {
class SkeletonAnimation;
class SkeletonGraphic;
class SkeletonPlayer;
}  // namespace rail::engine

namespace rail::battle {

// Plays or queues the animation on track 0, and calls `onComplete`, if set, when it first reaches its end.
void PlayAndReportOnce(engine::SkeletonPlayer& player, const String& aniName, bool isLoop, bool isChangeImmediately,
                       std::function<void()> onComplete);

// Advances the skeletons of its object by the frame time.
class SpineGraphicUpdate final : public engine::Behaviour {
    void Start() override;
    void Update() override;

    Ref<engine::SkeletonGraphic> _aniGraphic;
    Ref<engine::SkeletonAnimation> _ani;
};

// Plays a figure's animations by name.
class SpineAni final : public BetterBehaviour {
public:
    // Ignores a name that the figure lacks. `callBack` is ignored for a looping animation, which calls that of the last
    // one that didn't loop.
    void SetAction(const String& aniName, bool isLoop, bool isChangeImmediately, std::function<void()> callBack);

    Ref<engine::SkeletonAnimation> skeletonAnimation;

private:
    std::function<void()> _onComplete;
};

// Scripts set these to have skeletons built on a worker thread. They have no effect, since building one is cheap.
struct SpineThreadSetting {
    static inline bool MasterSwitch = false, HomeAnime = false, UnitView = false, PortraitAnime = false,
                       UINodeVfx = false, DormAnime = false, OtherQAnime = false, DialoguePortraitAnime = false,
                       UIBattleVfx = false, SkillVfx = false;
};

}  // namespace rail::battle
