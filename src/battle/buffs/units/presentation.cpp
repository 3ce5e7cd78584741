// The buffs that are there to be seen and heard.

#include "battle/buffs/units/presentation.h"

#include <algorithm>
#include <utility>

#include "battle/buffs/units/effect_placement.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_camera.h"
#include "battle/view/battle_screen.h"
#include "battle/view/battle_sound.h"
#include "battle/view/effect_base.h"
#include "battle/view/skill_video_hold.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_change_fovca.h"
#include "records/buff_change_sustain_effect_ca.h"
#include "records/buff_change_unit_color_ca.h"
#include "records/buff_effect_ca.h"
#include "records/buff_power_effect_ca.h"
#include "records/buff_random_effect_ca.h"
#include "records/buff_random_effect_fvo.h"
#include "records/buff_scale_effect_ca.h"
#include "records/buff_skill_video_ca.h"
#include "records/buff_skill_video_fvo.h"
#include "records/buff_sound_ca.h"
#include "records/buff_sound_loop_ca.h"

namespace rail::battle {

// Effects

class BuffEffect : public InstantBuff<BuffEffectCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffEffect, OnStart, target);
        BuffBase::OnStart(target);
        Unit* unit = target.AsUnit();
        EffectBase* effect = unit == nullptr ? nullptr : CreateEffect(OwnersEffectId(ca().effectId.id));
        if (effect == nullptr) return branch::all;
        PlaceOnUnit(*effect, *unit, {ca().effectPointType, ca().offsetX * OffsetSign(*unit), ca().offsetY});
        effect->SetDirection(snapshot().direction);
        effect->Excute();
        return branch::all;
    }

    int OffsetSign(const Unit& unit) const {
        if (ca().isUseSnapshotDirection) return Sign(snapshot().direction);
        return ca().effectPointType == Enum_Buff::EffectPoint::BattleCenter ? 1 : Sign(unit.direction());
    }
};

// Its pick changes nothing in the battle, so it takes no draw from the seeded streams.
class BuffRandomEffect : public InstantBuff<BuffRandomEffectCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffRandomEffect, OnStart, target);
        BuffBase::OnStart(target);
        const RecordList<BuffRandomEffectFVO>& list = ca().randomEffectList;
        Unit* unit = target.AsUnit();
        if (unit == nullptr || list.empty()) return branch::all;
        const auto& item = list[static_cast<std::size_t>(SafeMath::RandomUnsafe() * static_cast<double>(list.size()))];
        EffectBase* effect = CreateEffect(OwnersEffectId(item.effectId.id));
        if (effect == nullptr) return branch::all;
        PlaceOnUnit(*effect, *unit, TurnedAtHitPoint({item.effectPointType, item.offsetX, item.offsetY}, *unit));
        if (owner() != nullptr) effect->SetDirection(owner()->direction());
        effect->Excute();
        return branch::all;
    }
};

// An effect that grows for as long as the buff lasts. Later buffs can read its final scale.
class BuffScaleEffect : public LastingBuff<BuffScaleEffectCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffScaleEffect, OnStart, target);
        BuffSustain::OnStart(target);
        Unit* unit = target.AsUnit();
        if (unit == nullptr) return branch::all;
        const auto finalScale = static_cast<float>(ca().scalePreFrame * lastingFrame + ca().initScale);
        if (EffectBase* effect = CreateEffect(OwnersEffectId(ca().effectId.id))) {
            SetEffect(*effect, *unit, 0.2f, {ca().effectPointType, ca().offsetX, ca().offsetY});
            effect->SetTotalFrame(lastingFrame + ca().afterScaleFrame);
            effect->SetScaleTween(0, lastingFrame, static_cast<float>(ca().initScale), finalScale);
        }
        if (!ca().tag.IsNullOrEmpty()) {
            snapshot().SetCustomValueSN(SafeMath::FloatToSafeNumber(finalScale), ca().tag);
        }
        return branch::all;
    }
};

// An effect on the team's cost bar.
class BuffPowerEffect : public LastingBuff<BuffPowerEffectCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffPowerEffect, OnStart, target);
        BuffSustain::OnStart(target);
        Show();
        return branch::all;
    }

    void Overlay(BuffSustain& buff) override {
        HOT_PATCH_UPPER(BuffPowerEffect, Overlay, buff);
        BuffSustain::Overlay(buff);
        Show();
    }

    void Update() override {
        HOT_PATCH_UPPER(BuffPowerEffect, Update);
        BuffSustain::Update();
        EffectBase* effect = _effect.Get();
        if (effect == nullptr) return;
        const float filled = Peers().screen->GetEnergyBarPercent(), width = Peers().screen->GetBarWidth();
        if (ca().isCoverBar) {
            effect->SetLocalPosition((1 - filled) * width * -0.5f, 0, 0);
            effect->SetScale(filled, 1, 1);
        }
        if (ca().isFollowBar) effect->SetLocalPosition((filled - 0.5f) * width, 0, 0);
    }

    void OnEnd() override {
        HOT_PATCH_UPPER(BuffPowerEffect, OnEnd);
        Hide();
        BuffSustain::OnEnd();
    }

    void Show() {
        Hide();
        EffectBase* effect = IsEnd() ? nullptr : CreateEffect(OwnersEffectId(ca().effectId.id));
        if (effect == nullptr) return;
        _effect = effect;
        effect->Excute();
        if (effect->isRecycled) return;
        BattleScreen& screen = *Peers().screen;
        ca().isAbovePowerBar ? screen.AddEnergyBarEffectTop(*effect) : screen.AddEnergyBarEffect(*effect);
    }

    void Hide() {
        if (EffectBase* effect = std::exchange(_effect, {}).Get()) effect->Recycle();
    }

    ProductUse<EffectBase> _effect;
};

// While it is listed, another lasting buff of its carrier shows this record's effects in place of its own.
class BuffChangeSustainEffect : public LastingBuff<BuffChangeSustainEffectCA, SpecialEffect::ChangeSustainEffect> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffChangeSustainEffect, OnStart, target);
        BuffSustain::OnStart(target);
        BuffSustain* other = target.buffSystem().GetSpecifiedBuff(ca().buffId.id);
        if (other != nullptr && other->IsExistLastingEffect()) other->ChangeSustainEffect();
        return branch::all;
    }
};

engine::Color BuffChangeUnitColor::Tint() const {
    return ColorOfBytes(ca().r, ca().g, ca().b) * static_cast<float>(ca().aNormalize);
}

// Nothing takes the change back but a second buff with the opposite value.
class BuffChangeFOV : public InstantBuff<BuffChangeFOVCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffChangeFOV, OnStart, target);
        BuffBase::OnStart(target);
        Peers().camera->WidenFieldOfView(SafeMath::SafeNumberToFloat(static_cast<double>(ca().changeValue)));
        return branch::all;
    }
};

// Sounds

class BuffSound : public InstantBuff<BuffSoundCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSound, OnStart, target);
        BuffBase::OnStart(target);
        PlaySound(ca().soundId.id);
        return branch::all;
    }
};

class BuffSoundLoop : public LastingBuff<BuffSoundLoopCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSoundLoop, OnStart, target);
        BuffSustain::OnStart(target);
        _sound = IsEnd() ? nullptr : PlaySound(ca().soundId.id);
        if (Sound* sound = _sound.Get()) sound->SetIsLoop(true);
        return branch::all;
    }

    void OnEnd() override {
        HOT_PATCH_UPPER(BuffSoundLoop, OnEnd);
        BuffSustain::OnEnd();
        Sound* sound = std::exchange(_sound, {}).Get();
        if (sound == nullptr) return;
        sound->SetIsLoop(false);
        sound->delayDuration = static_cast<float>(ca().duration);
        if (ca().isStop) sound->Stop();
    }

    ProductUse<Sound> _sound;
};

// Videos

struct SkillVideoState {
    bool isWaiting = false;  // for the end of bullet time's slow step
    bool isHolding = false;  // the battle stands still, and the timed buffs are armed
    bool isShown = false;
    std::int32_t playFrame = 1;
};

// Holds the battle while a video plays, and gives the caster buffs at frames of that video. Without a video they
// all come at the end of the first step. To the battle that is the same, as it stands still during a video.
class BuffSkillVideo : public WithState<SkillVideoState, LastingBuff<BuffSkillVideoCA>> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffSkillVideo, OnStart, target);
        const bool isDecided =
            Peers().control->currentState == BattleControlManager::State::Victory || Peers().levels->IsGameOver();
        // Both phones of an arena battle need the timed buffs, so there the player's choice skips only the picture.
        if (isDecided || (BattleScreen::AreSkillVideosSkipped() && !Peers().levels->IsArena())) {
            OnEnd();
            return branch::all;
        }
        BuffSustain::OnStart(target);
        if (isRecycled) return branch::all;
        // One video at a time: whichever of two ended first would let the battle go on under the other.
        if (skillVideoHold != SkillVideoHold::None) {
            GiveRemainingBuffs();
            EndEarly();
            return branch::all;
        }
        if (!Peers().control->isBulletTime()) {
            Hold();
            return branch::all;
        }
        // In bullet time the units run this step later than the teams do. The timed buffs have to come after both, as
        // in a playback, which has no bullet time.
        state.isWaiting = true;
        skillVideoHold = SkillVideoHold::Due;
        OEF::Instance().Add(*this, {"BuffSkillVideo.HoldAfterStep", [this] {
                                        if (state.isWaiting && !Peers().control->IsStepSkipped()) Hold();
                                    }});
        return branch::all;
    }

    void Hold() {
        state.isWaiting = false;
        state.isHolding = OEF::Instance().isEffectPause = true;
        skillVideoHold = SkillVideoHold::Held;
        OEF::Instance().AddCantPauseLink(*this, {"BuffSkillVideo.CantPauseUpdate", [this] { CantPauseUpdate(); }});
        state.isShown =
            !BattleScreen::AreSkillVideosSkipped() &&
            Peers().screen->PlaySkillVideo(ca().videoPath, false, [self = Ref(this), use = ProductUse(this)] {
                if (self && use.Get() != nullptr) self->PlayLoopVideo();
            });
        if (state.isShown) Peers().screen->SkillVideoFade(std::max(ca().fadeInFrame, 0), 1, 0, {});
    }

    void RecyclePrivate() override {
        HOT_PATCH_UPPER(BuffSkillVideo, RecyclePrivate);
        if (Release() && state.isShown && !CBus::Instance().IsClearing) Peers().screen->CloseSkillVideo();
        BuffSustain::RecyclePrivate();
    }

    void CantPauseUpdate() {
        HOT_PATCH_UPPER(BuffSkillVideo, CantPauseUpdate);
        if (!state.isHolding) return;
        if (!state.isShown) return PlayLoopVideo();
        for (const BuffSkillVideoFVO& item : ca().buffList) {
            if (item.frame > state.playFrame) break;
            if (item.frame == state.playFrame) Apply(item.buffId, owner());
        }
        ++state.playFrame;
    }

    void PlayLoopVideo() {
        HOT_PATCH_UPPER(BuffSkillVideo, PlayLoopVideo);
        if (state.isHolding) GiveRemainingBuffs();
        if (!Release()) return;
        if (state.isShown) FinishPicture();
        EndEarly();
    }

    void FinishPicture() {
        BattleScreen& screen = *Peers().screen;
        if (!ca().loopVideoPath.IsNullOrEmpty()) screen.PlaySkillVideo(ca().loopVideoPath, true, {});
        // After the finishing blow the picture stays, and the battle comes to its end behind it.
        if (IsAnyEnemyLeft()) {
            screen.SkillVideoFade(std::max(ca().fadeOutFrame, 0), 0, 1, [&screen] { screen.CloseSkillVideo(); });
        }
    }

    void GiveRemainingBuffs() {
        for (const BuffSkillVideoFVO& item : ca().buffList) {
            if (item.frame >= state.playFrame) Apply(item.buffId, owner());
        }
    }

    // Returns whether it held the battle.
    bool Release() {
        if (std::exchange(state.isWaiting, false)) skillVideoHold = SkillVideoHold::None;
        if (!std::exchange(state.isHolding, false)) return false;
        skillVideoHold = SkillVideoHold::None;
        OEF::Instance().isEffectPause = false;
        return true;
    }

    static bool IsAnyEnemyLeft() {
        const LevelManager& levels = *Peers().levels;
        return levels.currentLevel->IsHaveNextWave(levels.currentEnemyWave() + 1) ||
               std::ranges::any_of(Peers().units->GetUnitList(2), [](const Unit* unit) { return unit->isAlive; });
    }
};

void DescribePresentationBuffs(ClassRegistry& classes) {
    AddProducts<BuffEffect, BuffRandomEffect, BuffScaleEffect, BuffPowerEffect, BuffChangeSustainEffect,
                BuffChangeUnitColor, BuffChangeFOV, BuffSound, BuffSoundLoop, BuffSkillVideo>(classes);
}

}  // namespace rail::battle
