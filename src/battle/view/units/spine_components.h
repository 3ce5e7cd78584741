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

// Plays animations on track 0 and reports the end of each one that doesn't loop. If a loop takes the place of such a
// one, the report comes at the end of the loop's first round.
class ReportedAnimations {
public:
    // Plays it at once, or after the current one. `onComplete` is ignored for a loop.
    void Play(engine::SkeletonPlayer& player, const String& aniName, bool isLoop, bool isChangeImmediately,
              std::function<void()> onComplete);
    void Forget() { _last = nullptr; }

private:
    std::function<void()> _last;
};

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
    // Ignores a name that the figure lacks. See `ReportedAnimations`.
    void SetAction(const String& aniName, bool isLoop, bool isChangeImmediately, std::function<void()> callBack);

    Ref<engine::SkeletonAnimation> skeletonAnimation;

private:
    ReportedAnimations _animations;
};

// Scripts set these to have skeletons built on a worker thread. They have no effect, since building one is cheap.
struct SpineThreadSetting {
    static inline bool MasterSwitch = false, HomeAnime = false, UnitView = false, PortraitAnime = false,
                       UINodeVfx = false, DormAnime = false, OtherQAnime = false, DialoguePortraitAnime = false,
                       UIBattleVfx = false, SkillVfx = false;
};

}  // namespace rail::battle
