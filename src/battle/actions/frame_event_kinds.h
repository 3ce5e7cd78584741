#pragma once

#include "battle/actions/frame_event.h"

namespace rail {
class FrameEventAddBuffCA;
class FrameEventAttackCA;
class FrameEventCreateBulletCA;
class FrameEventPlayMovieCA;
}  // namespace rail

namespace rail::battle {

// Gives its buff to every unit in its rectangle.
class FrameEventAttack final : public ProductOf<FrameEventAttackCA, FrameEventBase> {
    void Fire() override;
};

class FrameEventAddBuffToSelf final : public FrameEventBase {
    void Fire() override;
};

// Gives its buff to the action's targets, wherever they stand.
class FrameEventAddBuff final : public ProductOf<FrameEventAddBuffCA, FrameEventBase> {
    void Fire() override;
};

// Fires bullets that carry its buff.
class FrameEventCreateBullet final : public ProductOf<FrameEventCreateBulletCA, FrameEventBase> {
    void Fire() override;
    void CreateBullet(Unit* target, PointSN point, std::int32_t targetMask);
};

class FrameEventPlayMovie final : public ProductOf<FrameEventPlayMovieCA, FrameEventBase> {
    void Fire() override;
};

}  // namespace rail::battle
