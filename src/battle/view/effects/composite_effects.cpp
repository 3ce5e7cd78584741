// The kinds that show nothing themselves: they play other effects or a sound, or pause the game.

#include <algorithm>
#include <utility>
#include <vector>

#include "base/registry/class_builder.h"
#include "base/text/format.h"
#include "battle/units/unit.h"
#include "battle/view/battle_sound.h"
#include "battle/view/effects/effect_families.h"
#include "battle/view/effects/effect_manager.h"
#include "battle/view/effects/spine_effect.h"
#include "battle/view/product_assets.h"
#include "battle/view/skill_video_hold.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "data/framework/product_rows.h"
#include "data/framework/product_use.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/effect_bomb_ca.h"
#include "records/effect_frame_sequence_ca.h"
#include "records/effect_group_ca.h"
#include "records/effect_group_fvo.h"
#include "records/effect_pause_ca.h"
#include "records/effect_sound_ca.h"

namespace rail::battle {

using engine::Vector3;

// The base of the kinds that play other effects.
class EffectComposite : public EffectBase {
public:
    void InitParams() override {
        EffectBase::InitParams();
        _lineage.assign(1, &ca());
    }

protected:
    // Null, with a line in the log, for an unknown id and for an effect that would play itself without end.
    template <class Look>
    EffectBase* ProduceChild(const Look& look) {
        FactoryBase& factory = *ca().factory;
        const std::int32_t id = look.effectId.id;
        if (id < 1) return nullptr;
        const auto* record = FindCA<EffectCA>(factory, id);
        if (record == nullptr || std::ranges::count(_lineage, record) > 0) {
            const char* fault = record == nullptr ? "was not found" : "contains itself";
            LogViewMistake(Format("{0} effectId: {1} {2}", ca().DebugName(), id, fault));
            return nullptr;
        }
        auto* child = factory.Produce<EffectBase>(id);
        if (auto* composite = dynamic_cast<EffectComposite*>(child)) {
            composite->_lineage.insert(composite->_lineage.end(), _lineage.begin(), _lineage.end());
        }
        if (auto* skeletal = dynamic_cast<SpineEffect*>(child)) skeletal->Restyle(look);
        return child;
    }

private:
    std::vector<const EffectCA*> _lineage;  // its own record and those of the effects that play it
};

// Plays a list of effects, once or in several cycles, and lasts until all of them have ended.
class EffectGroup : public ProductOf<EffectGroupCA, EffectComposite> {
    void InitParams() override {
        HOT_PATCH(EffectGroup, InitParams);
        EffectComposite::InitParams();
        _playTimeIndex = ca().playTime;
    }

    void RecyclePrivate() override {
        HOT_PATCH(EffectGroup, RecyclePrivate);
        // First, because the children's objects hang under its own, which may be destroyed at once.
        for (; !_childEffectList.empty(); _childEffectList.pop_back()) {
            if (EffectBase* child = _childEffectList.back().Get()) child->Recycle();
        }
        EffectComposite::RecyclePrivate();
    }

    void ExcutePrivate() override {
        HOT_PATCH(EffectGroup, ExcutePrivate);
        if (ca().isFollowCamera) HangUnderCamera();
        PlayCycle();
        if (ca().isUI && ca().centred) Centre();
    }

    void UpdatePrivate() override {
        HOT_PATCH(EffectGroup, UpdatePrivate);
        EffectComposite::UpdatePrivate();
        if (isRecycled) return;
        if (_playTimeIndex > 0 && _delayTurnIndex-- <= 0) PlayCycle();
        std::erase_if(_childEffectList, [](const ProductUse<EffectBase>& child) { return child.Get() == nullptr; });
        const auto hasEnded = [](const ProductUse<EffectBase>& child) { return child.Get()->isEnd(); };
        if (_playTimeIndex <= 0 && std::ranges::all_of(_childEffectList, hasEnded)) OnEnd();
    }

    void PlayCycle() {
        std::int32_t longestDelay = 0;
        for (const EffectGroupFVO& item : ca().effectList) {
            EffectBase* child = ProduceChild(item);
            if (child == nullptr) continue;
            longestDelay = std::max(longestDelay, item.delayFrame);
            _childEffectList.emplace_back(child);
            Start(*child, item);
        }
        --_playTimeIndex;
        _delayTurnIndex = longestDelay + ca().delayFrame;
    }

    void Start(EffectBase& child, const EffectGroupFVO& item) {
        if (!child.CoversScreen()) child.SetParent(&view()->GetTransform());
        child.SetDelayFrame(item.delayFrame);
        child.isCantPauseByEffectPause = isCantPauseByEffectPause;
        child.SetLocalPosition(AddRandom(item.offsetX, item.randomOffsetX), AddRandom(item.offsetY, item.randomOffsetY),
                               AddRandom(item.offsetZ, item.randomOffsetZ));
        child.SetScale(AddRandom(item.scaleX, item.randomScaleX), AddRandom(item.scaleY, item.randomScaleY),
                       AddRandom(item.scaleZ, item.randomScaleZ));
        child.SetRotation(AddRandom(item.startRotation, item.randomRotation));
        child.SetOwner(GetOwner());
        child.Excute();
    }

    std::vector<ProductUse<EffectBase>> _childEffectList;
    std::int32_t _playTimeIndex = 0;   // cycles left
    std::int32_t _delayTurnIndex = 0;  // updates until the next one
};

// Drops copies of one effect at random points around itself. They end by themselves.
class EffectBomb : public ProductOf<EffectBombCA, EffectComposite> {
    void InitParams() override {
        HOT_PATCH(EffectBomb, InitParams);
        EffectComposite::InitParams();
        _intervalIndex = 0;
        _playTimeIndex = ca().playTime;
    }

    void UpdatePrivate() override {
        HOT_PATCH(EffectBomb, UpdatePrivate);
        EffectComposite::UpdatePrivate();
        if (isRecycled || --_intervalIndex >= 0) return;
        PlayEffect();
        _intervalIndex = ca().intervalFrame;
        if (--_playTimeIndex <= 0) OnEnd();
    }

    // Its own offset counts twice and its scale three times. Existing tables rely on that.
    void PlayEffect() {
        const EffectBombCA& record = ca();
        EffectBase* drop = ProduceChild(record);
        if (drop == nullptr) return;
        const Vector3 offset{AddRandom(record.offsetX, record.randomOffsetX),
                             AddRandom(record.offsetY, record.randomOffsetY), 0};
        const Vector3 place = WorldPoint() + offset + RandomSpread(), scale = _use.scale;
        const auto product = [](double base, double span) { return AddRandom(base, span) * AddRandom(base, span); };
        drop->SetLocalPosition(place.x, place.y, place.z);
        drop->SetScale(scale.x * product(record.scaleX, record.randomScaleX),
                       scale.y * product(record.scaleY, record.randomScaleY), scale.z * scale.z);
        drop->SetRotation(AddRandom(record.startRotation, record.randomRotation) +
                          AddRandom(record.startRotation, record.randomRotation));
        drop->SetOwner(GetOwner());
        drop->Excute();
    }

    // A random point of a horizontal or vertical disc, moved by a random distance off that disc.
    Vector3 RandomSpread() const {
        const EffectBombCA& record = ca();
        const float upright = AddRandom(0, record.radiusVertical), flat = AddRandom(0, record.radiusHorizontal);
        const auto sine = [](float degrees) {
            return SafeMath::SafeNumberToFloat(static_cast<double>(SafeMath::GetSinSN(degrees)));
        };
        const float angle = AddRandom(0, 360), side = angle > 180 ? 1.0f : -1.0f, off = sine(AddRandom(0, 360));
        engine::Vector2 way{sine(angle + 90), sine(angle)};
        if (record.isOnlyX) {
            way = {side, 0};
        } else if (record.isHorizontal ? record.isOnlyZ : record.isOnlyY) {
            way = {0, side};
        }
        if (record.isHorizontal) return {flat * way.x, upright * off, flat * way.y};
        return {upright * way.x, upright * way.y, flat * off};
    }

    std::int32_t _intervalIndex = 0;
    std::int32_t _playTimeIndex = 0;  // drops left
};

// Stops the battle and most effects for some fixed steps. Of two at once, the first to end lifts the pause.
class EffectPause : public ProductOf<EffectPauseCA, EffectBase> {
public:
    void RegPauseEffect() {
        if (!isRecycled) _cbus->Get<EffectManager>().RegPauseEffect(this);
    }

private:
    void RecyclePrivate() override {
        HOT_PATCH(EffectPause, RecyclePrivate);
        if (isExcute()) OEF::Instance().isEffectPause = skillVideoHold == SkillVideoHold::Held;
        if (auto* manager = CBus::Instance().Find<EffectManager>()) manager->RegPauseEffect(nullptr);
        EffectBase::RecyclePrivate();
    }

    void ExcutePrivate() override {
        HOT_PATCH(EffectPause, ExcutePrivate);
        OEF::Instance().isEffectPause = true;
        _frameIndex = ca().frame;
    }

    void UpdateUIEffectPrivate() override {
        HOT_PATCH(EffectPause, UpdateUIEffectPrivate);
        if (isExcute() && !OEF::Instance().IsSysPause() && --_frameIndex <= 0) OnEnd();
    }

    std::int32_t _frameIndex = 0;  // steps left
};

void EffectManager::InitParams() {
    HOT_PATCH(EffectManager, InitParams);
    RegPauseEffect(nullptr);
}

void EffectManager::Clear() {
    HOT_PATCH(EffectManager, Clear);
    ManagerBase::Clear();
    RegPauseEffect(nullptr);
}

void EffectManager::RegPauseEffect(EffectBase* effect) {
    HOT_PATCH(EffectManager, RegPauseEffect, effect);
    EffectBase* held = std::exchange(_currentEffectPause, nullptr).Get();
    if (held != nullptr && held != effect) held->Recycle();
    _currentEffectPause = effect;
}

// Ends at once; its sound plays on.
class EffectSound : public ProductOf<EffectSoundCA, EffectBase> {
    void ExcutePrivate() override {
        HOT_PATCH(EffectSound, ExcutePrivate);
        if (Sound* sound = CreateSound(ca().soundId.id)) {
            sound->SetOwner(GetOwner());
            sound->Play();
        }
        OnEnd();
    }
};

// Only its record matters, which lists pictures to preload.
class EffectFrameSequence : public ProductOf<EffectFrameSequenceCA, EffectBase> {};

void DescribeCompositeEffects(ClassRegistry& classes) {
    AddProducts<EffectComposite, EffectGroup, EffectBomb, EffectSound, EffectFrameSequence>(classes);
    classes.Add<EffectPause, EffectBase>("EffectPause").Method("RegPauseEffect", &EffectPause::RegPauseEffect);
    classes.Add<EffectManager, ManagerBase>("EffectManager").Method("RegPauseEffect", &EffectManager::RegPauseEffect);
}

}  // namespace rail::battle
